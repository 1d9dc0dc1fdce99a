/*
 * Turns a node's shapes and its morph position into the one shape that plays, and recognises
 * shapes simple enough to compute as lines or levels. Update_Morph must follow a change to the
 * list: it cuts neighbouring shapes to equal segment counts, so that mixing can go segment by
 * segment. The position is then placed between two shapes and their mix kept in morph.mix until
 * position, mode, shape count or the dirty flag changes. The classification is cached as well, in
 * SG_FAST_PROCESS. Nothing here locks a node, so one thread must own it meanwhile.
 */
#include "modulation/SG.h"

#include "tables/StepIndex.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace
{
/** The curve handle of a segment as a point of the shape. */
juce::Point<float> handleOf (const PAXE_SHAPE_SEGMENT_Store& s)
{
    return { s.X1 + s.CX * (s.X2 - s.X1), s.Y1 + s.CY * (s.Y2 - s.Y1) };
}

/** Slows a morph down near its two shapes. */
float eased (float x)
{
    constexpr auto pi = juce::MathConstants<float>::pi;
    const auto ease = [] (float v) { return clampUnit ((std::sin (v * pi - 0.5f * pi) + 1.0f) * 0.5f); };

    // Each pass is half a cosine wave that keeps 0, 0.5 and 1 in place; the second flattens the
    // ends further. At 0.25, once is 0.146, its second pass 0.052 and the result 0.104.
    const auto once = ease (x);
    return 0.45f * ease (once) + 0.55f * once;
}

/** The start of segment i; behind the last one, where that ends. */
juce::Point<float> pointAt (const PAXE_SHAPE_Store& shape, std::size_t i)
{
    // The shape needs at least one segment, since back() of an empty list is undefined.
    const auto& segments = shape.segments;
    return i < segments.size() ? juce::Point (segments[i].X1, segments[i].Y1)
                               : juce::Point (segments.back().X2, segments.back().Y2);
}

/** For each point of `to`, the index of the point of `from` that stands for it: those that both have stand for
    themselves, the others are spread over what lies between. Rises from 0 to the last index of `from`. */
void matchPoints (const PAXE_SHAPE_Store& from, const PAXE_SHAPE_Store& to, std::vector<int>& match)
{
    const auto last = to.segments.size();
    match.assign (last + 1, -1);

    // Both run from left to right: one pass finds what they share.
    const auto lastFrom = from.segments.size();
    for (std::size_t i = 0, left = 0; i <= last; ++i)
    {
        const auto point = pointAt (to, i);
        // left stops at the first point with this x and stays there, because several points of
        // `to` may share an x at a jump. The inner loop tries all candidates at that x.
        while (left <= lastFrom && pointAt (from, left).x < point.x)
            ++left;
        for (auto k = left; k <= lastFrom && pointAt (from, k).x == point.x && match[i] < 0; ++k)
            if (pointAt (from, k) == point)
                match[i] = static_cast<int> (k);
    }
    // The ends are tied whatever was found, so the search for the next match below always stops.
    match.front() = 0;
    match.back() = static_cast<int> (from.segments.size());

    for (std::size_t i = 1; i < last; ++i)
    {
        if (match[i] >= 0)
            continue;

        auto end = i;
        while (match[end] < 0)
            ++end;
        const auto before = match[i - 1];
        // Spreads the indices between two matches over the open points. With matches 0 and 3
        // around four open points the step is 2 / 4 = 0.5, the sums are 0.5, 1, 1.5, 2 and the
        // indices 1, 1, 2, 2.
        const auto step = std::max (0.0f, static_cast<float> (match[end] - before - 1) / static_cast<float> (end - i));
        for (auto sum = static_cast<float> (before) + step; i < end; ++i, sum += step)
            match[i] = static_cast<int> (std::floor (sum + 0.55f));
    }

    // Where two neighbours skip a point, the skip is spread over as many neighbours as it takes.
    for (std::size_t i = 0; i < last;)
    {
        if (match[i + 1] - match[i] < 2)
        {
            ++i;
            continue;
        }

        // A skipped point would be lost from the cut shape. The window grows until it has enough
        // steps, then is numbered one by one: 0, 0, 2, 2 becomes 0, 1, 2, 3. That can pass the
        // last index, which the caller clamps.
        auto first = i, end = i + 1;
        while (match[end] - match[first] > static_cast<int> (end - first) && (first > 0 || end < last))
        {
            first -= first > 0 ? 1 : 0;
            end += end < last ? 1 : 0;
        }
        for (auto k = first + 1; k <= end; ++k)
            match[k] = match[k - 1] + 1;
        // Renumbering may open a skip further left, so the scan starts over.
        i = 0;
    }

    std::sort (match.begin(), match.end());
}
} // namespace

SG::SG()
    : SG_LFO_SHAPE{ PAXE_SHAPE_Store::ramp() }
{
    Update_Morph();
    Update_SG_LFO_SHAPE_MORPHED();
}

// The derived Morph is rebuilt, not copied. history is a shared pointer, so both nodes then point
// at the same ShapeHistory.
SG::SG (const SG& other)
    : SG_PROPS (other.SG_PROPS)
    , SG_LFO_SHAPE (other.SG_LFO_SHAPE)
    , history (other.history)
    , shapeSteps (other.shapeSteps)
{
    Update_Morph();
    Update_SG_LFO_SHAPE_MORPHED();
}

SG& SG::operator= (const SG& other)
{
    // The copy is made first and then moved in, so a copy that throws leaves this node unchanged.
    if (this != &other)
        *this = SG (other);
    return *this;
}

void SG::Morph::update (const std::vector<PAXE_SHAPE_Store>& shapes)
{
    std::size_t mostSegments = 1;
    for (const auto& shape : shapes)
        mostSegments = std::max (mostSegments, shape.segments.size());
    // Takes room for the largest shape now, so that later mixes of these shapes need not allocate.
    mix.segments.reserve (mostSegments);

    const auto pairs = shapes.empty() ? 0 : shapes.size() - 1;
    start.resize (pairs);
    end.resize (pairs);
    if (pairs > 0)
        match.reserve (mostSegments + 1);
    // Each of two neighbours is cut to the other, so both get the larger count: shapes of 2, 5 and
    // 3 segments give two pairs of 5.
    for (std::size_t k = 0; k < pairs; ++k)
    {
        Create_Morph_Extra_Point (shapes[k], shapes[k + 1], start[k], match);
        Create_Morph_Extra_Point (shapes[k + 1], shapes[k], end[k], match);
    }
}

void SG::Update_Morph()
{
    morph.update (SG_LFO_SHAPE);
    // -1 has the shape classified anew at the next request. The mix also waits, for the next
    // Update_SG_LFO_SHAPE_MORPHED.
    SG_PROPS.SG_FAST_PROCESS = -1;
    morph_dirty = true;
}

// result must be neither a nor b, as it is cleared while the source is still being read.
void SG::Create_Morph_Extra_Point (const PAXE_SHAPE_Store& a, const PAXE_SHAPE_Store& b, PAXE_SHAPE_Store& result,
                                   std::vector<int>& match)
{
    static const auto ramp = PAXE_SHAPE_Store::ramp();
    const auto& from = a.segments.empty() ? ramp : a;
    if (from.segments.size() >= b.segments.size())
    {
        result = from;
        return;
    }

    matchPoints (from, b, match);
    const auto lastPoint = static_cast<int> (from.segments.size());

    result.LI = false;
    result.ST = from.ST;
    result.SP = from.SP;
    result.segments.clear();
    result.segments.reserve (b.segments.size());
    for (std::size_t i = 0; i + 1 < match.size(); ++i)
    {
        const auto first = static_cast<std::size_t> (std::clamp (match[i], 0, lastPoint));
        const auto last = static_cast<std::size_t> (std::clamp (match[i + 1], 0, lastPoint));
        auto s = segmentBetween (pointAt (from, first), pointAt (from, last));
        // Equal indices give a segment without length, which opens during the morph. A ramp cut to
        // three segments can match 0, 0, 0, 1: two such segments at its start, then the whole ramp
        // with its own bend.
        if (first != last)
        {
            s.CX = from.segments[first].CX;
            s.CY = from.segments[first].CY;
        }
        result.push_segment (s);
    }
}

bool SG::playsLastShape() const noexcept
{
    constexpr std::size_t madeByGrid = 20;
    return ! SG_LFO_SHAPE.empty() && SG_LFO_SHAPE.back().eS[madeByGrid] == 1;
}

float SG::morphPosition() const noexcept
{
    if (SG_LFO_SHAPE.size() < 2)
        return 0.0f;
    if (playsLastShape())
        return 1.0f;
    const auto own = SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::morph];
    // The exact comparison ends the hold as soon as MORPH stands anywhere else.
    const auto isHeld = SG_PROPS.heldMorph >= 0.0f && own == SG_PROPS.heldMorphAt;
    const auto position = clampUnit (isHeld ? SG_PROPS.heldMorph : own);

    // Hosts know a hundredth of a percent: a third is 33.33 % to them, and means the shape that stands there.
    constexpr auto hostStep = 0.0001f;
    const auto last = static_cast<int> (SG_LFO_SHAPE.size()) - 1;
    // With four shapes, 0.3333 lies within 0.0001 of 1/3 and becomes exactly that, so morphPlace
    // can test for equality.
    const auto shape = static_cast<float> (stepIndex (position, last)) / static_cast<float> (last);
    return std::abs (position - shape) < hostStep ? shape : position;
}

SG::MorphPlace SG::morphPlace() const noexcept
{
    if (SG_LFO_SHAPE.size() < 2)
        return {};

    const auto last = static_cast<int> (SG_LFO_SHAPE.size()) - 1;
    const auto steps = static_cast<float> (last);
    const auto position = morphPosition();
    const auto nearest = stepIndex (position, last);
    const auto ownPosition = static_cast<float> (nearest) / steps;
    if (SG_PROPS.SG_SHAPE_MORPH_MODE == 0 || position == ownPosition)
        return { static_cast<std::size_t> (nearest), 0.0f };

    // The nearest shape may lie on either side. With four shapes, position 0.6 and nearest 2,
    // lower is 1 and the fraction (0.6 - 1/3) * 3 = 0.8.
    const auto lower = position > ownPosition ? nearest : nearest - 1;
    const auto fraction = (position - static_cast<float> (lower) / steps) * steps;
    return { static_cast<std::size_t> (lower), SG_PROPS.SG_SHAPE_MORPH_MODE == 1 ? eased (fraction) : fraction };
}

void SG::mixInto (PAXE_SHAPE_Store& result, const MorphPlace& place) const
{
    if (SG_LFO_SHAPE.empty())
    {
        result = PAXE_SHAPE_Store::ramp();
        return;
    }

    if (place.towardsNext <= 0.0f || place.shape >= morph.start.size())
    {
        result = SG_LFO_SHAPE[place.shape];
        // A shape without segments reads as 0.5, yet the pairs treat it as a ramp. The default
        // segment makes it agree with the mixes around it.
        if (result.segments.empty() && SG_LFO_SHAPE.size() > 1)
            result.push_segment ({});
        return;
    }

    const auto& start = morph.start[place.shape];
    const auto& end = morph.end[place.shape];
    const auto mix = [b = place.towardsNext] (float from, float to) { return (1.0f - b) * from + b * to; };

    result.LI = false;
    result.ST = mix (start.ST, end.ST);
    result.SP = mix (start.SP, end.SP);
    // Clears what an earlier plain copy of a shape may have left in result.
    result.eS = {};
    result.segments.resize (std::min (start.segments.size(), end.segments.size()));
    for (std::size_t i = 0; i < result.segments.size(); ++i)
    {
        const auto& s = start.segments[i];
        const auto& e = end.segments[i];
        const juce::Point<float> from{ mix (s.X1, e.X1), mix (s.Y1, e.Y1) }, to{ mix (s.X2, e.X2), mix (s.Y2, e.Y2) };
        const auto startHandle = handleOf (s), endHandle = handleOf (e);
        // Handles are mixed as points of the whole shape and then made relative to the mixed box.
        // CX and CY count in boxes of different sizes, so mixing them directly would not move the
        // handle evenly.
        const auto pair =
            curvePairThrough (from, to, { mix (startHandle.x, endHandle.x), mix (startHandle.y, endHandle.y) });
        result.segments[i] = { from.x, from.y, pair.x, pair.y, to.x, to.y };
    }
}

PAXE_SHAPE_Store& SG::Update_SG_LFO_SHAPE_MORPHED (bool* changed, bool force)
{
    const auto count = SG_LFO_SHAPE.size();
    const auto position = morphPosition();
    const auto mode = SG_PROPS.SG_SHAPE_MORPH_MODE;
    // An edit inside a shape shows in none of these values; it reaches the mix through morph_dirty
    // or force.
    if (! force && ! morph_dirty && position == morph_cached_position && mode == morph_cached_mode
        && count == morph_cached_count)
        return morph.mix;

    mixInto (morph.mix, morphPlace());
    morph_cached_position = position;
    morph_cached_mode = mode;
    morph_cached_count = count;
    morph_dirty = false;
    static std::atomic<std::uint32_t> mixes{ 0 };
    // All nodes draw from one counter, atomic so that updates on different threads get different
    // numbers.
    morph_number = ++mixes;

    const auto isShown = SG_PROPS.SG_IS_CONNECTED_TO_MASTER && SG_PROPS.SG_GUI_SHOWS_AS == 5;
    // changed is set but never cleared here, so one flag can gather several nodes; the caller
    // resets it.
    if (changed != nullptr && (force || (isShown && count > 0)))
        *changed = true;
    return morph.mix;
}

PAXE_SHAPE_Store SG::get_Current_Morph_Mix() const
{
    PAXE_SHAPE_Store result;
    // Leaves the cached mix and its number alone but reads the prepared pairs, so Update_Morph
    // must have run since the last edit.
    mixInto (result, morphPlace());
    return result;
}

PAXE_SHAPE_Store SG::get_Current_Follow_Curve() const
{
    return SG_LFO_SHAPE.empty() ? PAXE_SHAPE_Store::ramp() : SG_LFO_SHAPE.front();
}

int SG::is_in_out_fast_process()
{
    // The kind also depends on ID_LV, SG_MODE and how the node is shown. Whoever changes those
    // must set SG_FAST_PROCESS back to -1.
    if (SG_PROPS.SG_FAST_PROCESS < 0)
        SG_PROPS.SG_FAST_PROCESS = classifyShape();
    return SG_PROPS.SG_FAST_PROCESS;
}

int SG::classifyShape() noexcept
{
    auto& r = SG_PROPS;
    const auto line = [&r] (float from, float to)
    {
        r.SG_FAST_A = to - from;
        r.SG_FAST_B = from;
    };
    // Starts as the identity, A = 1 and B = 0, which a negative ID_LV then uses whatever its shape
    // is.
    line (0.0f, 1.0f);
    if (r.ID_LV < 0)
        return 1;
    if (r.SG_MODE != sgMode::follow || (r.SG_IS_CONNECTED_TO_MASTER && r.SG_GUI_SHOWS_AS > 3))
        return 0;
    if (SG_LFO_SHAPE.size() != 1 || SG_LFO_SHAPE.front().ST != 0.0f || SG_LFO_SHAPE.front().SP != 1.0f)
        return 0;

    const auto& segments = SG_LFO_SHAPE.front().segments;
    const auto isStraight = [&] (std::size_t i) { return segments[i].CX == segments[i].CY; };

    if (segments.size() == 1 && isStraight (0))
    {
        const auto& s = segments[0];
        line (s.Y1, s.Y2);
        constexpr std::array<std::array<float, 2>, 6> known{
            { { 0, 1 }, { 1, 0 }, { 0, 0.5f }, { 0, 0 }, { 1, 1 }, { 0.5f, 0.5f } }
        };
        // The table index plus one is the kind: a line from 1 to 0 is kind 2, with A = -1 and B =
        // 1.
        if (s.X1 == 0.0f && s.X2 == 1.0f)
            for (std::size_t k = 0; k < known.size(); ++k)
                if (s.Y1 == known[k][0] && s.Y2 == known[k][1])
                    return static_cast<int> (k) + 1;
        return 7;
    }

    // The bounds on the knee keep both divisors below from being 0.
    if (segments.size() == 2 && isStraight (0) && isStraight (1) && segments[0].X2 > 0.0f && segments[0].X2 < 1.0f
        && segments[1].X1 < 1.0f)
    {
        const auto& s = segments[0];
        r.SG_FAST_A = (s.Y2 - s.Y1) / s.X2;
        r.SG_FAST_B = s.Y1;
        r.SG_FAST_C = (segments[1].Y2 - s.Y2) / (1.0f - s.X2);
        // D is where the second line would cross x = 0. Through (0, 0), (0.5, 0.2) and (1, 1), A
        // is 0.4, C is 0.8 / 0.5 = 1.6 and D is 0.2 - 0.8 = -0.6.
        r.SG_FAST_D = s.Y2 - s.X2 * r.SG_FAST_C;
        r.SG_FAST_KNEE = s.X2;
        return 8;
    }

    // Two nearly flat levels around a vertical jump; a slope below 0.05 is dropped. From 0.1 to
    // 0.12, a jump at 0.3, then 0.9 throughout gives A = 0.1, B = 0.9 and the knee 0.3.
    if (segments.size() == 3 && segments[1].X1 == segments[1].X2 && std::abs (segments[0].Y1 - segments[0].Y2) < 0.05f
        && std::abs (segments[2].Y1 - segments[2].Y2) < 0.05f)
    {
        r.SG_FAST_A = segments[0].Y1;
        r.SG_FAST_B = segments[2].Y2;
        r.SG_FAST_KNEE = segments[1].X1;
        return 9;
    }
    return 0;
}
