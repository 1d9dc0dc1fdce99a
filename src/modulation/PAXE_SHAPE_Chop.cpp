#include "modulation/PAXE_SHAPE_Store.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr float atOnePlace = 1.0e-5f;      // x positions this close are the same
constexpr float leastJump = 1.0f / 256.0f; // smaller steps are drawn as a slope

/** A point of the resampled shape, with the curve that leads from it to the next one. */
struct Knot
{
    juce::Point<float> point;
    juce::Point<float> middle{ 0.5f, 0.5f }; // the curve passes its handle through it ...
    bool isCurvePair = false;                // ... unless it is the curve pair itself
};

/** Reads the shape while its segments are still the old ones. */
class Resampler
{
public:
    Resampler (const PAXE_SHAPE_Store& source, const fast_Bezier& curveTable)
        : shape (source)
        , table (curveTable)
    {
    }

    float valueAt (float x) { return shape.get_value_at_X_Position (x, table, cursor); }

    /** The segment that the last value came from, or null. */
    const PAXE_SHAPE_SEGMENT_Store* lastSegment() const
    {
        return cursor.segment < (int) shape.segments.size() ? &shape.segments[(size_t) cursor.segment] : nullptr;
    }

    juce::Point<float> pointAt (float x) { return { x, valueAt (x) }; }

    /** A vertical segment up to the given point where the shape jumps there. */
    void addJumpTo (juce::Point<float> point)
    {
        if (point.x <= atOnePlace)
            return;

        const float before = valueAt (point.x - atOnePlace);

        if (std::abs (point.y - before) > leastJump)
            knots.push_back ({ { point.x, before } });
    }

    enum class FlatCurve
    {
        throughMiddle,
        straight
    };

    /** What the knots make. Two at least are needed; with fewer the old segments stay. */
    std::vector<PAXE_SHAPE_SEGMENT_Store> segments (FlatCurve flat = FlatCurve::throughMiddle) const
    {
        if (knots.size() < 2)
            return shape.segments;

        std::vector<PAXE_SHAPE_SEGMENT_Store> result;
        result.reserve (knots.size() - 1);

        for (size_t i = 0; i + 1 < knots.size(); ++i)
        {
            const auto &from = knots[i], &to = knots[i + 1];
            auto& segment = result.emplace_back (segmentBetween (from.point, to.point, from.middle));

            if (from.isCurvePair)
                continue;

            const bool straight = flat == FlatCurve::straight && from.point.y == to.point.y;
            const auto curve =
                straight ? juce::Point<float> (0.5f, 0.5f) : curvePairThrough (from.point, to.point, from.middle);
            segment.CX = curve.x;
            segment.CY = curve.y;
        }

        result.back().X2 = 1.0f;
        return result;
    }

    std::vector<Knot> knots;

private:
    const PAXE_SHAPE_Store& shape;
    const fast_Bezier& table;
    PAXE_SHAPE_Store::Cursor cursor;
};
} // namespace

void PAXE_SHAPE_Store::chop_on_grid (int cells, const fast_Bezier& table)
{
    if (cells < 1 || segments.empty())
        return;

    Resampler sampler (*this, table);
    const float width = 1.0f / (float) cells;

    for (int i = 0; i <= cells; ++i)
    {
        const auto point = sampler.pointAt (i < cells ? (float) i * width : 1.0f);
        sampler.addJumpTo (point);
        sampler.knots.push_back ({ point, sampler.pointAt (clampUnit (point.x + width / 2.0f)) });
    }

    segments = sampler.segments();
}

void PAXE_SHAPE_Store::chop_on_grid_keep_vertical (int cells, const fast_Bezier& table)
{
    if (cells < 1 || segments.empty())
        return;

    Resampler sampler (*this, table);
    const float width = 1.0f / (float) cells;
    const auto same = [] (float a, float b) { return std::abs (a - b) < atOnePlace; };

    for (int i = 0; i <= cells; ++i)
    {
        const float x = i < cells ? (float) i * width : 1.0f;
        const auto middle = sampler.pointAt (clampUnit (x + width / 2.0f));
        bool startsHere = false;

        for (const auto& s : segments)
        {
            if (! same (s.X1, x))
                continue;

            startsHere = true;

            if (same (s.X2, (float) (i + 1) * width))
                sampler.knots.push_back ({ { x, s.Y1 }, { clampUnit (s.CX, 0.5f), clampUnit (s.CY, 0.5f) }, true });
            else
                sampler.knots.push_back ({ { x, s.Y1 }, middle });
        }

        if (! segments.empty() && same (segments.back().X2, x))
            sampler.knots.push_back ({ { x, segments.back().Y2 } });
        else if (! startsHere)
            sampler.knots.push_back ({ sampler.pointAt (x), middle });
    }

    segments = sampler.segments();
}

void PAXE_SHAPE_Store::chop_on_grid_from_vector (const std::vector<float>& positions, const fast_Bezier& table)
{
    if (segments.empty())
        return;

    Resampler sampler (*this, table);

    for (size_t i = 0; i < positions.size(); ++i)
    {
        const auto point = sampler.pointAt (positions[i]);
        sampler.addJumpTo (point);

        // A jump at the very start has no curve before it to show it.
        const auto* used = sampler.lastSegment();
        const bool standsOnJump = used != nullptr && used->X1 == used->X2;

        if (standsOnJump)
        {
            sampler.knots.push_back ({ point, { used->CX, used->CY } });
            sampler.knots.push_back ({ { used->X2, used->Y2 } });
        }
        else
        {
            sampler.knots.push_back ({ point });
        }

        const float next = i + 1 < positions.size() ? positions[i + 1] : 1.0f;
        auto& knot = sampler.knots.back();
        const auto kept = std::find_if (segments.begin(), segments.end(),
                                        [&] (const auto& s) { return s.X1 == point.x && s.X2 == next; });

        if (kept != segments.end())
        {
            knot.middle = { kept->CX, kept->CY };
            knot.isCurvePair = true;
        }
        else
        {
            knot.middle = sampler.pointAt ((point.x + next) / 2.0f);
        }
    }

    segments = sampler.segments (Resampler::FlatCurve::straight);
}
