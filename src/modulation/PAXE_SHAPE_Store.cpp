/*
 * Reads, reshapes and converts curves that are kept as a list of segments in x order. A look-up
 * finds the segment under x, starting where the cursor last stopped, and leaves the bend inside it
 * to fast_Bezier, so reads close together stay cheap. Flipping and blending change the list in
 * place, while shaper works on copies and chains blending, flipping, tiling and cutting in that
 * order. Nothing here locks, so a shape must not change while another thread reads it.
 */
#include "modulation/PAXE_SHAPE_Store.h"

#include "modulation/PAXE_SHAPE.h"
#include "tables/Base62.h"

#include <algorithm>
#include <cmath>

// Holds the handle inside the segment's box and divides its distance from the start by the box's
// size. From (0.2, 0.8) to (0.6, 0.4) with the handle at (0.3, 0.5), CX is 0.1 / 0.4 = 0.25 and CY
// is -0.3 / -0.4 = 0.75.
juce::Point<float> curvePairThrough (juce::Point<float> start, juce::Point<float> end,
                                     juce::Point<float> handle) noexcept
{
    const float x1 = clampUnit (std::min (start.x, end.x)), x2 = clampUnit (std::max (start.x, end.x));
    const float y1 = clampUnit (start.y), y2 = clampUnit (end.y);
    const float x = std::clamp (clampUnit (handle.x, 0.5f), x1, x2);
    const float y = clampUnit (handle.y, 0.5f);

    // In a box without width or height the pair bends nothing; the handle's own place is kept then.
    return { x1 < x2 ? clampUnit ((x - x1) / (x2 - x1)) : x,
             y1 != y2 ? clampUnit ((std::clamp (y, std::min (y1, y2), std::max (y1, y2)) - y1) / (y2 - y1)) : y };
}

PAXE_SHAPE_Store::PAXE_SHAPE_Store (const PAXE_SHAPE& shape) { update_from_SHAPE (shape); }

PAXE_SHAPE_Store PAXE_SHAPE_Store::ramp()
{
    PAXE_SHAPE_Store shape;
    shape.segments.emplace_back();
    return shape;
}

float PAXE_SHAPE_Store::get_value_at_X_Position (float x, const fast_Bezier& table, Cursor& cursor) const noexcept
{
    if (segments.empty())
        return 0.5f;

    const int count = (int) segments.size();

    if (x <= 0.0f)
    {
        cursor.segment = 0;
        return segments.front().Y1;
    }

    if (x >= 1.0f)
    {
        cursor.segment = count - 1;
        return segments.back().Y2;
    }

    // The cursor may come from a shape with more segments, so its index is checked first. The
    // search walks forwards from there and wraps, visiting each segment at most once.
    int index = cursor.segment >= 0 && cursor.segment < count ? cursor.segment : 0;

    for (int tries = 0; tries < count; ++tries)
    {
        const auto& segment = segments[(size_t) index];

        // The end belongs to the next segment: at a join the right-hand one answers, and a
        // vertical jump with X1 == X2 never matches, so the value at a jump is the one after it.
        if (segment.X1 <= x && x < segment.X2)
        {
            cursor.segment = index;
            return table.get_Y_01_from_X_01_DATA (x, segment, cursor.curve);
        }

        index = index + 1 < count ? index + 1 : 0;
    }

    // Reached when no segment holds x, as in a gap or when x is not a number. The cursor keeps its
    // old segment then.
    const auto& first = segments.front();
    return x == first.X2 ? table.get_Y_01_from_X_01_DATA (x, first, cursor.curve) : 0.5f;
}

float PAXE_SHAPE_Store::get_value_at_X_Position (float x, const fast_Bezier& table) const noexcept
{
    Cursor cursor;
    return get_value_at_X_Position (x, table, cursor);
}

void PAXE_SHAPE_Store::get_values (std::span<float> xs, const fast_Bezier& table, Cursor& cursor) const noexcept
{
    for (size_t i = 0; i < xs.size();)
    {
        xs[i] = get_value_at_X_Position (xs[i], table, cursor);
        ++i;

        if (segments.empty())
            continue;

        const auto s = segments[(size_t) cursor.segment];
        const float width = s.X2 - s.X1, height = s.Y2 - s.Y1;

        // Strictly inside the segment just found no search is needed, and width and height serve
        // the whole run. The first x outside goes through the full look-up again. Sixteen values
        // within one segment cost one search.
        for (; i < xs.size() && xs[i] > s.X1 && xs[i] < s.X2; ++i)
            xs[i] = table.get_Y_01_from_X_01_DATA (xs[i], s, width, height, cursor.curve);
    }
}

std::vector<juce::Point<float>> PAXE_SHAPE_Store::get_points_vector() const
{
    if (segments.empty())
        return ramp().get_points_vector();

    std::vector<juce::Point<float>> points;
    // Inner ends are taken to be the next segment's start, so n segments give n + 1 points.
    points.reserve (segments.size() + 1);

    for (const auto& segment : segments)
        points.emplace_back (segment.X1, segment.Y1);

    points.emplace_back (segments.back().X2, segments.back().Y2);
    return points;
}

void PAXE_SHAPE_Store::push_segment (const PAXE_SHAPE_SEGMENT_Store& segment) { segments.push_back (segment); }

void PAXE_SHAPE_Store::add_segment_abcdef (double X1, double Y1, double CX, double CY, double X2, double Y2)
{
    // 0.015625 is 1/64: a stored x of 32 becomes 0.5, a stored y of 25000 becomes 0.25. The bend
    // uses the y scale on both axes.
    const auto x = [] (double stored) { return clampUnit ((float) (stored * 0.015625), 0.5f); };
    const auto y = [] (double stored) { return clampUnit ((float) (stored * 0.00001), 0.5f); };
    push_segment ({ x (X1), y (Y1), y (CX), y (CY), x (X2), y (Y2) });
}

void PAXE_SHAPE_Store::function_FLIP_H()
{
    // Mirroring turns the x order around; reversing the list keeps it rising.
    std::reverse (segments.begin(), segments.end());

    for (auto& s : segments)
    {
        const bool backwards = s.X2 < s.X1; // stays as it is, so that it can still be told apart
        // The braces read all old values before any is overwritten. Start and end trade places, so
        // the bend turns on both axes: (0, 0) to (0.25, 1) with bend (0.2, 0.7) becomes (0.75, 1)
        // to (1, 0) with (0.8, 0.3).
        s = { 1.0f - s.X2, s.Y2, 1.0f - s.CX, 1.0f - s.CY, 1.0f - s.X1, s.Y1 };

        if (backwards)
            std::swap (s.X1, s.X2);
    }
}

void PAXE_SHAPE_Store::blend (float amount) noexcept
{
    if (amount == 1.0f || ! std::isfinite (amount))
        return;

    // On the diagonal y equals x and the bend is (0.5, 0.5), so x itself stays. Amount 0.5 moves
    // the point (0.25, 1) to y = 0.125 + 0.5 = 0.625.
    const auto mix = [amount] (float diagonal, float value) { return (1.0f - amount) * diagonal + amount * value; };

    for (auto& s : segments)
        s = { s.X1, mix (s.X1, s.Y1), mix (0.5f, s.CX), mix (0.5f, s.CY), s.X2, mix (s.X2, s.Y2) };
}

PAXE_SHAPE_Store PAXE_SHAPE_Store::blended (float amount) const
{
    auto result = *this;
    result.blend (amount);
    return result;
}

PAXE_SHAPE_Store PAXE_SHAPE_Store::shaper (float amount) const
{
    constexpr float mostSegments = 1024.0f;

    auto content = segments.empty() ? ramp() : *this;

    // Each segment returns in about 2 * SP tiles. Past the limit one straight line replaces the
    // detail: 20 segments at SP 30 would make 1200.
    if (2.0f * (float) content.segments.size() * SP > mostSegments)
    {
        float lowest = 1.0f, highest = 0.0f;

        for (const auto& s : content.segments)
        {
            lowest = std::min (lowest, s.Y1);
            highest = std::max (highest, s.Y2);
        }

        content.segments = { { 0.0f, lowest, 0.5f, 0.5f, 1.0f, highest } };
    }

    // Blending comes before the flip, so that both tile variants carry it. Amounts of 1 and more
    // change nothing here.
    if (amount < 1.0f)
        content = content.blended (amount);

    auto reversed = content;
    reversed.function_FLIP_H();

    // Tiles of equal width lie on both sides of the centre; when the speed is no whole number the outer two reach past
    // the ends and are cut there.
    const float speed = std::isfinite (SP) ? std::clamp (SP, 1.0f, 64.0f) : 1.0f;
    // Speed 1.5 gives two tiles a side, each 1/3 wide, the first starting at -1/6.
    const int tilesPerSide = (int) std::ceil (speed);
    const float width = 0.5f / speed;
    const float left = 0.5f - (float) tilesPerSide * width;

    auto result = *this;
    result.segments.clear();

    for (int tile = 0; tile < 2 * tilesPerSide; ++tile)
    {
        // Counted from the centre; & 3 also maps negative counts, so the tile just left of it is
        // -1 & 3 = 3. A ramp runs 0.5, 1, 0.5, 0, 0.5 to the right, without a jump between tiles.
        const int variant = (tile - tilesPerSide) & 3; // upright, reversed, upside down, both
        const bool lowerHalf = variant >= 2;
        const float offset = left + (float) tile * width;
        const auto placedX = [&] (float x) { return x * width + offset; };
        const auto placedY = [&] (float y) { return lowerHalf ? (1.0f - y) * 0.5f : y * 0.5f + 0.5f; };

        for (const auto& source : ((variant & 1) != 0 ? reversed : content).segments)
        {
            // CX and CY are relative to the segment's box, so they stay valid when it is scaled or
            // turned upside down.
            auto s = source;
            s.X1 = placedX (source.X1);
            s.X2 = placedX (source.X2);
            s.Y1 = placedY (source.Y1);
            s.Y2 = placedY (source.Y2);

            if (s.X2 < 0.0f || (s.X1 >= 1.0f && s.X2 > 1.0f))
                continue;

            // The copy keeps the uncut ends, so the second cut does not build on what the first
            // one moved. A cut follows the straight chord, not the curve.
            const auto chordAt = [chord = s] (float x)
            { return chord.Y1 + (chord.Y2 - chord.Y1) * (x - chord.X1) / (chord.X2 - chord.X1); };

            if (s.X1 < 0.0f)
            {
                s.Y1 = chordAt (0.0f);
                s.X1 = 0.0f;
            }

            if (s.X2 > 1.0f)
            {
                s.Y2 = chordAt (1.0f);
                s.X2 = 1.0f;
            }

            result.push_segment (s);
        }
    }

    // Rounding can leave the outer ends just short of 0 and 1, and a gap there would read as 0.5.
    if (! result.segments.empty())
    {
        result.segments.front().X1 = 0.0f;
        result.segments.back().X2 = 1.0f;
    }

    return result;
}

//==============================================================================
void PAXE_SHAPE_Store::update_to_SHAPE (PAXE_SHAPE& shape) const
{
    shape.segments.clear();
    shape.segments.reserve (segments.size());

    for (const auto& segment : segments)
        shape.segments.emplace_back (segment);

    shape.LI = LI;
    shape.ST = ST;
    shape.SP = SP;
}

void PAXE_SHAPE_Store::update_from_SHAPE (const PAXE_SHAPE& shape)
{
    segments.assign (shape.segments.begin(), shape.segments.end());
    LI = shape.LI;
    ST = shape.ST;
    SP = shape.SP;
    // A composition still pending would replace the curve just taken over, so it is called off. eS
    // stays as it was.
    awaited = 0;
}

void PAXE_SHAPE_Store::copy_from_store_keep_ELS (const PAXE_SHAPE_Store& other)
{
    segments = other.segments;
    LI = other.LI;
    ST = other.ST;
    SP = other.SP;
    awaited = 0;
}

//==============================================================================
juce::Colour PAXE_SHAPE_Store::MSH_get_colour (int kind, float alpha)
{
    constexpr std::array<juce::uint32, 3> colours{ 0xffaeaeae, 0xffffc65d, 0xffb8f4b8 };
    // A kind outside the table gives white instead of an index past its end.
    const auto colour = kind >= 0 && kind < (int) colours.size() ? colours[(size_t) kind] : 0xffffffff;
    return juce::Colour (colour).withAlpha (clampUnit (alpha));
}

juce::Colour PAXE_SHAPE_Store::MSH_get_level_colour (int level, float alpha)
{
    const auto base = level == 1   ? juce::Colour (255, 203, 107)
                      : level == 2 ? juce::Colour (190, 245, 190)
                                   : juce::Colour (181, 181, 181);
    return base.interpolatedWith (juce::Colours::white, 0.1f).withAlpha (clampUnit (alpha));
}

juce::String PAXE_SHAPE_Store::MSH_hexafull_to_string (int number)
{
    if (number < 0)
        return {};

    constexpr int base = (int) charset_base62.size();
    juce::String text;

    // The body runs once even for 0, which still gets a character. Digits come lowest first and go
    // in front: with 62 characters, 125 gives index 1, then index 2 before it.
    do
    {
        text = juce::String::charToString ((juce::juce_wchar) charset_base62[(size_t) (number % base)]) + text;
        number /= base;
    } while (number > 0);

    return text;
}
