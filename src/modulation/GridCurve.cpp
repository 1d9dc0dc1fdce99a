/*
 * Draws a record as a closed curve. Pulses walks through the steps and collects corner points
 * between 0 and 1, closedShape joins them into segments over the whole cycle, and the last
 * function scales these between the record's bottom and top before it repairs, smooths, chops and
 * normalises the shape as asked. The random values come from two generators started from the base
 * cell and the record, so equal input gives an equal curve as long as the order of draws stays the
 * same.
 */
#include "modulation/GridComposer.h"
#include "modulation/PAXE_SHAPE.h"

#include <cmath>
#include <vector>

using Point = juce::Point<float>;
using Record = MSH_COMPOSER_SG_DATA;

namespace
{
// These have to match the numbering of the categories in the composer, which passes them in
// through GridCurveFinish.
constexpr int stairs = 1, simpleSmooth = 3, irregular = 4, gated = 7;
constexpr Point straight{ 0.5f, 0.5f };

/** A parameter as a part of its range. */
float part (const Record& record, Record::Parameter p)
{
    return static_cast<float> (record.effective (p) & 255) / 255.0f;
}

/** Points, and with each the curve pair of the segment that starts there. */
struct PointList
{
    void add (Point p, Point pair = straight) { entries.push_back ({ p, pair }); }

    struct Entry
    {
        Point at, pair;
    };

    std::vector<Entry> entries;
};

/** Draws the pulses of a record one after the other. */
class Pulses
{
public:
    // Keeps a reference to the record, which must outlive this object. longestPulse() runs among
    // the initialisers and reads record, category and steps, so these have to be declared before
    // longest.
    Pulses (const Record& r, int baseCell, int styleCategory)
        : record (r)
        , category (styleCategory)
        , steps (r.stepCount())
        , turned ((r.effective (Record::rotation) % 65) % steps)
        , accent (part (r, Record::accent))
        , bend (2.0f * part (r, Record::bend) - 1.0f)
        , jitter (part (r, Record::jitter))
        , mode (r.effective (Record::mode))
        , longest (longestPulse())
    {
        const auto start = [&] (Record::Parameter offset, juce::uint64 plus, juce::uint64 times)
        {
            // Calculated without a sign, because a product too large for 64 bits then wraps around
            // in a defined way, where a signed one would be undefined.
            const auto s =
                static_cast<juce::uint64> (static_cast<juce::int64> (baseCell) + (r.effective (offset) & 255));
            return static_cast<juce::int64> (s * (s + plus) * times + static_cast<juce::uint64> (r.cell));
        };

        edges.restart (start (Record::mode, 55, 23));
        // A generator of its own for the plateaus: they draw only when there is jitter, and that
        // must not shift the values of the edges.
        plateaus.restart (start (Record::jitterStart, 86, 77));
        sharedFall = edges.unit();
        sharedRise = edges.unit();
    }

    PointList draw()
    {
        for (int step = 0; step < steps;)
        {
            std::array<float, 4> flips;

            for (auto& f : flips)
                f = edges.unit();

            // With an accent below 1 a silent step has a level above 0 as well. One at the start
            // of the cycle then gets a pulse that lasts until the first sounding step; with full
            // accent it is passed over.
            step += levelAt (step) > 0.0f ? drawPulse (step, flips) : 1;
        }

        return std::move (points);
    }

private:
    float valueAt (int step) const { return record.step_value[static_cast<size_t> ((step + turned) % steps)]; }
    float levelAt (int step) const { return valueAt (step) * accent + (1.0f - accent); }

    /** In steps, up to the next sounding one or to the end of the cycle. */
    int lengthAt (int step) const
    {
        int length = 1;

        // Doesn't wrap round: with 8 steps of which 0 and 3 sound, the lengths are 3 and 5.
        while (step + length < steps && valueAt (step + length) <= 0.0f)
            ++length;

        return length;
    }

    int longestPulse() const
    {
        int most = 1, length = 0;

        for (int i = 0; i < steps; ++i)
        {
            length = record.step_value[static_cast<size_t> (i)] > 0.0f ? 1 : length + 1;
            most = std::max (most, length);
        }

        return category < gated ? most : std::max (1, most % 3);
    }

    /** Returns the pulse's length in steps. */
    int drawPulse (int step, const std::array<float, 4>& flips)
    {
        const bool isGated = category == gated;
        const int length = lengthAt (step);
        const float level = levelAt (step);
        const float next = isGated ? 0.0f : levelAt (step + length); // at the end the first step's

        float plateau = part (record, Record::plateau);

        if (jitter > 0.0f)
            plateau = clampUnit (plateau + (plateaus.unit() - 0.5f) * 2.0f * jitter);

        float fall = part (record, Record::fall), rise = part (record, Record::rise);

        if (category == irregular)
            for (auto* steepness : { &fall, &rise })
                *steepness = std::clamp (*steepness + edges.unit() - 0.5f, 0.0f, 0.999f);

        // Both are drawn even if the shared forms are used, so that the mode doesn't shift the
        // draws of later pulses.
        const float ownFall = edges.unit(), ownRise = edges.unit();
        // The bits of the mode work separately: 1 and 2 give rise and fall a form of their own, 4
        // and 8 make the form small. Mode 10 thus gives each fall its own small form and leaves
        // the rises shared and full.
        const float fallForm = (mode & 2) == 0 ? sharedFall : ownFall;
        const float riseForm = (mode & 1) == 0 ? sharedRise : ownRise;
        const auto fallPair =
            isGated ? foldedPair (fallForm) : edgePair (fallForm, (mode & 8) != 0, flips[0], flips[1]);
        const auto risePair = isGated ? Point (0.05f, 0.95f) : edgePair (riseForm, (mode & 4) != 0, flips[2], flips[3]);

        // From here on x counts from 0 at the start of the pulse to 1 at its end.
        const float ratio = isGated ? 1.0f : static_cast<float> (length) / static_cast<float> (longest);
        // Dividing by the ratio makes plateaus last equally long in time. A plateau of 0.8 gives
        // 0.4096: if the longest pulse has 4 steps, one of 2 steps has ratio 0.5 and top 0.8192,
        // and both hold for about 1.64 steps.
        const float top = clampUnit (std::pow (plateau, 4.0f) / ratio); // where the plateau ends
        const float start = static_cast<float> (step) / static_cast<float> (steps);
        const float width = static_cast<float> (isGated ? 1 : length) / static_cast<float> (steps);
        const auto add = [&] (float x, float y, Point pair = straight) { points.add ({ start + x * width, y }, pair); };

        // Otherwise the start is left out, since the previous pulse has as a rule already ended
        // there at this level.
        if (step == 0 || top >= 1.0f)
            add (0.0f, level);

        if (isGated && step > 0)
            add (top * static_cast<float> (length), 0.0f);

        add (top, level, fallPair);

        if (top >= 1.0f)
        {
            add (1.0f, level);
            return length;
        }

        const auto slope = [ratio] (float steepness)
        {
            constexpr float steepest = 0.999f;
            // 0 is the steepest and 1 is flat; 0.5 gives an angle of 0.75 and a slope of about
            // 2.41. The limit stays short of a right angle, where the tangent has no bound. The
            // ratio keeps edges equally steep in time for short and long pulses.
            const float angle = std::clamp (1.0f - steepness * steepness, 0.0f, steepest);
            return std::tan (angle * juce::MathConstants<float>::halfPi) * ratio;
        };

        const float down = -slope (fall), up = slope (rise);
        // The fall is the line through (top, level), the rise the line through (1, next). With top
        // 0, both levels 1 and slopes of 2.41 they meet at 0.5, at a level of about -0.21.
        const float knee = (next - level - up + down * top) / (down - up); // where both edges meet
        const float kneeLevel = level + down * (knee - top);

        // Written as a negation so that a knee that isn't a number, from two flat edges, is caught
        // too. The edges then meet halfway between the plateau and the end.
        if (! (knee > 0.0f && knee < 1.0f))
        {
            add ((top + 1.0f) / 2.0f, (level + next) / 2.0f, risePair);
        }
        else if (kneeLevel < 0.0f)
        {
            // The edges would cross below 0, so the curve rests on the floor between them: in the
            // example above from about 0.41 to 0.59. A level below 0 requires both slopes to
            // differ from 0, so neither division is by zero.
            const float riseStart = 1.0f - next / up;
            add (isGated ? riseStart : top - level / down, 0.0f);
            add (riseStart, 0.0f, risePair);
        }
        else
        {
            add (knee, kneeLevel, risePair);
        }

        add (1.0f, next);
        return length;
    }

    Point edgePair (float form, bool isSmall, float flipX, float flipY) const
    {
        const auto bent = [this] (float value, float flip)
        { return clampUnit (((flip > 0.5f ? 1.0f - value : value) - 0.5f) * bend + 0.5f); };

        // Form 0.2 gives (0.2, 0.8) at full bend, (0.5, 0.5) at none and (0.8, 0.2) at -1, if
        // nothing is flipped. A flip mirrors one coordinate before the bend is applied.
        return { bent (isSmall ? form * 0.05f : form, flipX), bent (1.0f - form, flipY) };
    }

    static Point foldedPair (float form)
    {
        constexpr float fold = 0.26f;
        const float x = form, y = 1.0f - form;
        // Keeps x below 0.74 and y at 0.26 or above: form 0.9 becomes (0.1, 0.9), and form 0.3
        // becomes (0.7, 0.7).
        return { x > fold ? 1.0f - x : x, y < fold ? 1.0f - y : y };
    }

    const Record& record;
    const int category, steps, turned;
    const float accent, bend, jitter;
    const int mode, longest;
    GridRandom edges, plateaus;
    float sharedFall = 0.0f, sharedRise = 0.0f;
    PointList points;
};

// Needs at least one point. The first and last are pulled to the ends of the cycle, since a first
// pulse may start later than step 0.
PAXE_SHAPE closedShape (PointList list, int category)
{
    auto& entries = list.entries;
    entries.front().at.x = 0.0f;
    entries.back().at.x = 1.0f;

    if (category == gated)
        entries.back().at.y = 0.0f;

    constexpr float sameX = 0.0017f;

    for (size_t i = 0; i + 1 < entries.size();)
    {
        const auto a = entries[i].at, b = entries[i + 1].at;

        // Only points of equal height are merged; two at the same x with different heights are a
        // jump and stay. The later one survives, with the curve pair of the segment that follows
        // it.
        if (a.y == b.y && std::abs (a.x - b.x) < sameX)
        {
            entries.erase (entries.begin() + static_cast<std::ptrdiff_t> (i));
            // One step back, because the point before now has a new neighbour to be compared with.
            i -= i > 0 ? 1 : 0;
        }
        else
        {
            ++i;
        }
    }

    // Set again, because the loop may have erased the first point.
    entries.front().at.x = 0.0f;
    entries.back().at.x = 1.0f;

    // The cycle has to end where it begins to repeat without a jump. Stairs and gated curves keep
    // their own last level.
    if (category != stairs && category != gated)
        entries.back().at.y = entries.front().at.y;

    PAXE_SHAPE shape;

    for (size_t i = 0; i + 1 < entries.size(); ++i)
        shape.segments.emplace_back (segmentBetween (entries[i].at, entries[i + 1].at, entries[i].pair));

    return shape;
}

/** Hands the level at the end to the first point, so that the chopped shape can be rolled round. */
void closeStep (PAXE_SHAPE& shape)
{
    auto &first = shape.segments.front(), &last = shape.segments.back();
    // An upright last segment is a jump, so the level before it counts as the level at the end.
    first.Y1 = clampUnit (last.X1 == last.X2 ? last.Y1 : last.Y2);
    first.X1 = 0.0f;
    last.X2 = last.X1;
    first.update_size();
    last.update_size();
}

void chopAndRoll (PAXE_SHAPE& shape, const GridCurveFinish& finish)
{
    const auto& table = fast_Bezier::shared();
    const auto smooth = [&] (int times)
    {
        for (int i = 0; i < times; ++i)
            shape.applyFunction (1, 0, i, table);
    };

    closeStep (shape);
    shape.applyFunction (14, finish.chop, 0, table);
    // Chopping has made new first and last segments, so the ends are closed once more before the
    // rolling.
    closeStep (shape);

    for (int i = 0; i < finish.shifts; ++i)
        shape.applyFunction (12, 0, 0, table);

    // More shifts bring more smoothing: 23 of them give 3 rounds.
    smooth (finish.shifts / 7);

    if (finish.category == simpleSmooth)
        smooth (13);

    shape.applyFunction (4, 0, 0, table);
}
} // namespace

PAXE_SHAPE_Store MSH_create_curve_LOCKED_STAR (const Record& record, int baseCell, const GridCurveFinish& finish)
{
    const auto& table = fast_Bezier::shared();
    auto shape = closedShape (Pulses (record, baseCell, finish.category).draw(), finish.category);

    const float low = part (record, Record::bottom), high = part (record, Record::top);

    for (auto& s : shape.segments)
    {
        // With 0.2 as bottom and 0.8 as top, a height of 0.25 becomes 0.35.
        s.Y1 = low + s.Y1 * (high - low);
        s.Y2 = low + s.Y2 * (high - low);
        s.update_size();
    }

    shape.Repare_in_case_lot_of_point_mess();

    // Whole-number division turns the low byte into 0 to 16 rounds. Stairs get none, as smoothing
    // would round off their steps.
    const int smoothing = finish.category == stairs ? 0 : (record.effective (Record::smoothing) & 255) * 17 / 256;

    for (int i = 0; i < smoothing; ++i)
        shape.applyFunction (1, 0, smoothing, table);

    if (finish.chop > 0)
        chopAndRoll (shape, finish);

    if (finish.normalise)
        shape.applyFunction (4, 0, 0, table);

    return PAXE_SHAPE_Store (shape);
}
