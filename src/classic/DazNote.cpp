/*
 * Finds a note in two stages. An averaged spectrum gives a rough pitch, then shifting the sound
 * against itself by a note's period tells how well that note explains it. The second test chooses
 * between neighbouring notes and may go down an octave.
 */
#include "classic/DazNote.h"

#include "dsp/NoteFrequencies.h"
#include "dsp/fft/RealFft.h"

#include <algorithm>
#include <memory>
#include <vector>

namespace
{
using Fft = afx::dsp::fft::RealFftOf<131072>;

/** The frequency of the lowest strong partial, in hertz. */
double findPartial (const std::vector<float>& sound, double sampleRate)
{
    constexpr std::size_t numWindows = 8;
    const auto fft = std::make_unique<Fft>();
    const auto spectrum = std::make_unique<Fft::Spectrum>();
    std::vector<float> window (Fft::size);
    std::vector<double> magnitudes (Fft::bins);
    for (std::size_t k = 0; k < numWindows; ++k)
    {
        const auto start = k * sound.size() / numWindows;
        // The windows overlap: with 80000 samples they start at 0, 10000 and so on up to 70000,
        // each running to the end of the sound with zeros behind. The copy fits only because
        // findNote passes fewer samples than the transform has.
        std::ranges::fill (
            std::ranges::copy (sound.begin() + static_cast<std::ptrdiff_t> (start), sound.end(), window.begin()).out,
            window.end(), 0.0f);
        fft->do_fft (*spectrum, window.data());
        // Bin 0 stays at 0, so that a constant offset in the sound can't pass for a partial.
        for (std::size_t bin = 1; bin < magnitudes.size(); ++bin)
            magnitudes[bin] += std::hypot (spectrum->re[bin], spectrum->im[bin]);
    }

    const auto half = 0.5 * *std::ranges::max_element (magnitudes);
    // Takes the first bin with half the strongest magnitude, then climbs to the top of that peak.
    // At 44100 Hz a bin is about 0.336 Hz wide, so bin 1308 means about 440 Hz.
    auto peak = std::ranges::find_if (magnitudes, [half] (double magnitude) { return magnitude >= half; });
    while (peak + 1 != magnitudes.end() && peak[1] > peak[0])
        ++peak;
    return static_cast<double> (peak - magnitudes.begin()) * sampleRate / Fft::size;
}

/** How much a sound differs from itself a period later, in parts of its level. */
double difference (const std::vector<float>& sound, double period)
{
    // A period is seldom a whole number of samples: 440 Hz at 44100 is 100.227, so the shifted
    // sample lies 0.227 of the way from the 100th to the 101st.
    const auto shift = static_cast<std::size_t> (period);
    const auto fraction = static_cast<float> (period - static_cast<double> (shift));
    double sum = 0.0, level = 0.0;
    for (std::size_t i = 0; i + shift + 1 < sound.size(); ++i)
    {
        sum += std::abs (sound[i] - std::lerp (sound[i + shift], sound[i + shift + 1], fraction));
        level += std::abs (sound[i]);
    }
    // Silence, or a sound shorter than the period, counts as not explained at all.
    return level > 0.0 ? sum / level : 1.0;
}
} // namespace

int findNote (const float* left, const float* right, std::int64_t length, double sampleRate)
{
    constexpr std::int64_t enough = 80000; // samples
    std::vector<float> sound (static_cast<std::size_t> (std::min (length, enough)));
    for (std::size_t i = 0; i < sound.size(); ++i)
        sound[i] = 0.5f * (left[i] + right[i]);

    constexpr int lastNote = 127;
    const auto pitch = findPartial (sound, sampleRate);
    const auto differenceOf = [&] (int note)
    { return difference (sound, sampleRate / NOTE_TO_FREQ[static_cast<std::size_t> (note)]); };

    const auto nearest = static_cast<int> (
        std::ranges::min_element (NOTE_TO_FREQ, {}, [pitch] (double hz) { return std::abs (hz - pitch); })
        - NOTE_TO_FREQ.begin());
    const auto above = std::min (nearest + 1, lastNote);
    auto note = differenceOf (above) < differenceOf (nearest) ? above : nearest;

    // A weak fundamental hides below its octave. Then the octave alone doesn't explain the sound.
    constexpr int octave = 12;
    constexpr double explained = 0.1;
    // With 0.3 unexplained, an octave below that leaves 0.15 wins, as 0.225 is less; one that
    // leaves 0.25 doesn't. The lowest twelve notes have no octave below them in the table.
    if (const auto missing = differenceOf (note);
        note >= octave && missing > explained && 1.5 * differenceOf (note - octave) < missing)
        note -= octave;
    return note;
}
