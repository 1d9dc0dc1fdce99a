/*
 * Fills the table of single-cycle waveforms that the oscillators read, each with its mean beside
 * it. A source is either a function of the place in the cycle or a drawing made of bent segments;
 * one overload of cycleOf samples each kind into an array of the mip map's base length. makeAll
 * goes through the sources in a fixed order, so a waveform's place in that order is its index. The
 * first call of all() runs this once, and later calls return the same vector.
 */
#include "classic/OscillatorWaveforms.h"

#include "modulation/PAXE_SHAPE_Store.h"

#include <cmath>
#include <numbers>
#include <numeric>

namespace
{
/** sin (half turns * pi * t): an odd number of them changes its sign from cycle to cycle. */
double sine (double halfTurns, double t) { return std::sin (halfTurns * std::numbers::pi * t); }

double square (double x) { return x * x; }

/** -1 to 1, drawn towards -1 or towards 1. */
double lowered (double x) { return 2.0 * square (square (0.5 * (x + 1.0))) - 1.0; }
// Both leave -1 and 1 in place and move what lies between: 0 becomes 2 * 0.0625 - 1 = -0.875 when
// lowered and about 0.68 when raised. An x below -1 would make this root NaN.
double raised (double x) { return 2.0 * std::pow (0.5 * (x + 1.0), 0.25) - 1.0; }

double triangle (double t) { return t <= 0.5 ? 4.0 * t - 1.0 : 3.0 - 4.0 * t; }
double saw (double t) { return 2.0 * t - 1.0; }
// Rises slowly at first and steeply at the end: 0.5 still gives 1 - 2 * 0.866 = -0.73, and the
// repeat then jumps from nearly 1 back to -1.
double quarterCircle (double t) { return 1.0 - 2.0 * std::sqrt (1.0 - t * t); }
double arch (double t) { return 2.0 * std::sqrt (1.0 - square (saw (t))) - 1.0; }

template <int lowSamples>
double pulse (double t)
{
    // The width is a template argument so that each pulse is a plain function without captures, as
    // cycleOf takes it. pulse<256> is low for the first quarter, which gives it a mean of 0.5.
    return t < lowSamples / 1024.0 ? -1.0 : 1.0;
}

/** A cycle as somebody drew it: where each segment begins, in 64ths of the cycle and 100000ths of the height, and what
    bends it. The last one ends as high as the first begins. */
struct Corner
{
    double x, y, bendX, bendY;
};
using Drawing = std::vector<Corner>;

std::vector<Drawing> drawnSaws()
{
    return {
        { { 0, 50000, 23499, 79491 },
          { 37.8136, 96201, 50000, 50000 },
          { 39.0940, 92765, 50000, 50000 },
          { 39.7231, 98562, 50000, 50000 },
          { 40.5564, 0, 40285, 0 },
          { 41.1980, 7501, 28191, 100000 },
          { 42.4820, 4621, 54086, 23160 } },
        { { 0, 50167, 40659, 74354 },
          { 41.3120, 93306, 45195, 57520 },
          { 41.8889, 99178, 36319, 50000 },
          { 42.2263, 93609, 50000, 50000 },
          { 42.8132, 98872, 50000, 50000 },
          { 43.2932, 94585, 50000, 50000 },
          { 43.9771, 98297, 50000, 50000 },
          { 44.5831, 1547, 66987, 77849 } },
        { { 0, 50167, 98262, 100000 },
          { 32.6495, 100000, 31395, 0 },
          { 33.8431, 4711, 50000, 50000 },
          { 34.4125, 8609, 50000, 50000 },
          { 35.1673, 5097, 38864, 87260 },
          { 36.2822, 1447, 26193, 1863 },
          { 45.1258, 17490, 50000, 50000 },
          { 46.9802, 17575, 50000, 50000 } },
        { { 0, 49832, 50000, 50000 }, { 39.8618, 1489, 49842, 100000 }, { 41.7861, 76479, 10431, 0 } },
    };
}

std::vector<Drawing> drawnSquares()
{
    // Two corners may share an x: at 31.8701 the second drawing drops from 72946 to 2198 in a
    // segment of no width.
    return {
        { { 0, 49715, 50000, 50000 },
          { 0.4052, 1960, 50000, 50000 },
          { 0.7668, 9873, 50000, 50000 },
          { 1.2331, 924, 50000, 50000 },
          { 1.8045, 8289, 50000, 50000 },
          { 2.4856, 4482, 52058, 71724 },
          { 31.7419, 26028, 7536, 59845 },
          { 32.4052, 98039, 50000, 50000 },
          { 32.7668, 90126, 50000, 50000 },
          { 33.2331, 99075, 50000, 50000 },
          { 33.8045, 91710, 50000, 50000 },
          { 34.4856, 95517, 33649, 79216 },
          { 63.4214, 62746, 50000, 50000 } },
        { { 0, 49715, 8537, 100000 },
          { 1.8672, 98013, 35085, 0 },
          { 5.2213, 94990, 29578, 45670 },
          { 31.1833, 69693, 50000, 50000 },
          { 31.8701, 72946, 50000, 50000 },
          { 31.8701, 2198, 50000, 50000 },
          { 32.4100, 4526, 51976, 83336 },
          { 62.8716, 26864, 50000, 50000 },
          { 63.1251, 23568, 50000, 50000 },
          { 63.3984, 27305, 50000, 50000 },
          { 63.7921, 25329, 50000, 50000 } },
        { { 0, 49715, 50000, 50000 },
          { 0.9190, 80566, 61916, 100000 },
          { 5.1373, 97603, 50000, 50000 },
          { 28.3462, 97045, 70211, 0 },
          { 31.5011, 44577, 23877, 22717 },
          { 31.9542, 12844, 50000, 50000 },
          { 32.3087, 16270, 8490, 93716 },
          { 33.9665, 2156, 50000, 50000 },
          { 41.9053, 4172, 43276, 3 },
          { 44.1662, 1598, 50000, 50000 },
          { 59.3508, 3696, 77753, 66 } },
        { { 0, 49715, 24024, 100000 },
          { 3.1858, 97816, 50000, 50000 },
          { 30.2349, 97045, 62031, 0 },
          { 31.6731, 9470, 5900, 100000 },
          { 37.2069, 3274, 50683, 0 },
          { 60.9159, 4760, 83010, 2366 } },
    };
}

std::array<float, resamp_mip::MipMapFlt::length> cycleOf (const Drawing& corners)
{
    PAXE_SHAPE_Store shape;
    for (std::size_t i = 0; i < corners.size(); ++i)
    {
        const auto& [x, y, bendX, bendY] = corners[i];
        // The last corner has no successor to read, so its segment runs to 64 at the first
        // corner's height and the cycle closes without a step.
        const auto isLast = i + 1 == corners.size();
        shape.add_segment_abcdef (x, y, bendX, bendY, isLast ? 64.0 : corners[i + 1].x,
                                  isLast ? corners[0].y : corners[i + 1].y);
    }

    std::array<float, resamp_mip::MipMapFlt::length> cycle;
    for (std::size_t i = 0; i < cycle.size(); ++i)
    {
        const auto place = static_cast<float> (i) / static_cast<float> (cycle.size());
        const auto y = 2.0f * shape.get_value_at_X_Position (place, fast_Bezier::shared()) - 1.0f;
        // Squares the value but keeps its sign, which draws the middle towards 0: a height of 0.75
        // gives y = 0.5 and a sample of 0.25, a height of 0.25 gives -0.25.
        cycle[i] = y * std::abs (y);
    }
    return cycle;
}

std::array<float, resamp_mip::MipMapFlt::length> cycleOf (double (*function) (double))
{
    // t goes from 0 to just below 1, as the sample at 1 is the next cycle's first. The clamp
    // doesn't stop a NaN, so a function must stay defined over the whole range.
    std::array<float, resamp_mip::MipMapFlt::length> cycle;
    for (std::size_t i = 0; i < cycle.size(); ++i)
        cycle[i] = static_cast<float> (
            std::clamp (function (static_cast<double> (i) / static_cast<double> (cycle.size())), -1.0, 1.0));
    return cycle;
}

std::vector<OscillatorWaveform> makeAll()
{
    std::vector<OscillatorWaveform> waveforms;
    const auto add = [&] (const auto& source)
    {
        const auto cycle = cycleOf (source);
        // The start value is 0.0 and not 0, since accumulate adds in its type: an int would cut
        // off each sample's fraction.
        const auto sum = std::accumulate (cycle.begin(), cycle.end(), 0.0);
        waveforms.push_back (
            { resamp_mip::MipMapFlt (cycle), static_cast<float> (sum / static_cast<double> (cycle.size())) });
    };
    using Function = double (*) (double);

    // Indices 0 to 23. The products of sines are 0 at both ends, so even those with an odd number
    // of half turns close without a jump when the table repeats.
    for (const Function function :
         {
             Function ([] (double t) { return sine (2, t); }),
             Function ([] (double t) { return lowered (sine (2, t)); }),
             Function ([] (double t) { return raised (sine (2, t)); }),
             Function (triangle),
             Function ([] (double t) { return lowered (triangle (t)); }),
             Function ([] (double t) { return raised (triangle (t)); }),
             Function ([] (double t) { return square (sine (1, t)) * sine (2, t); }),
             Function ([] (double t) { return sine (1, t) * sine (2, t) * sine (4, t); }),
             Function ([] (double t) { return square (sine (1, t)) * sine (5, t); }),
             Function ([] (double t) { return sine (2, t) * square (sine (3, t)); }),
             Function ([] (double t) { return sine (2, t) * square (sine (5, t)); }),
             Function ([] (double t) { return sine (3, t) * square (sine (4, t)); }),
             Function ([] (double t) { return sine (1, t) * sine (3, t) * sine (5, t); }),
             Function ([] (double t) { return sine (1, t) * sine (3, t) * sine (7, t); }),
             Function ([] (double t) { return sine (1, t) * sine (3, t) * sine (8, t); }),
             Function (quarterCircle),
             Function ([] (double t) { return lowered (quarterCircle (t)); }),
             Function ([] (double t) { return 2.0 * std::sqrt (std::abs (quarterCircle (t))) - 1.0; }),
             Function (arch),
             Function ([] (double t) { return lowered (arch (t)); }),
             Function ([] (double t) { return 2.0 * square (arch (t)) - 1.0; }),
             Function (saw),
             Function ([] (double t) { return 2.0 * square (saw (t)) - 1.0; }),
             Function ([] (double t) { return raised (saw (t)); }),
         })
        add (function);
    // Indices 24 to 27; the pulses after them take 28 to 30.
    for (const auto& drawing : drawnSaws())
        add (drawing);
    for (const Function function : { pulse<512>, pulse<256>, pulse<128> })
        add (function);
    // Indices 31 to 34; the narrower pulses take 35 to 38, down to one that is low for 4 of 1024
    // parts. The total must stay at OscillatorWaveform::count.
    for (const auto& drawing : drawnSquares())
        add (drawing);
    for (const Function function : { pulse<64>, pulse<32>, pulse<16>, pulse<4> })
        add (function);
    return waveforms;
}
} // namespace

const std::vector<OscillatorWaveform>& OscillatorWaveform::all()
{
    // A local static is made by the first caller while other threads wait, so that call belongs
    // before the audio starts. The vector never changes afterwards, and pointers to its cycles
    // stay valid until the process ends.
    static const auto waveforms = makeAll();
    return waveforms;
}
