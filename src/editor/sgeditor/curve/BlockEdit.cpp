/*
 * Cuts a range out of a curve shape and puts it back moved, copied, repeated or stretched. take()
 * keeps three shapes: the untouched one, the cut part, and the one with the range flattened to
 * zero. Every result starts from a copy of one of these, so a drag can ask again at each step
 * without adding up. Positions are fractions of the shape's width.
 */
#include "editor/sgeditor/curve/BlockEdit.h"

#include <cmath>

namespace
{
const fast_Bezier& table() { return fast_Bezier::shared(); }

/** A part of a shape as a shape of its own. */
std::optional<PAXE_SHAPE> cutOut (PAXE_SHAPE shape, juce::Range<float> range)
{
    // The shape comes by value, so both cuts change a copy and not the caller's shape.
    shape.Chop_Segment (range.getStart(), table());
    shape.Chop_Segment (range.getEnd(), table());
    return shape.copyOfRange (range.getStart(), range.getEnd());
}
} // namespace

void removeEmptySegments (PAXE_SHAPE& shape)
{
    auto& list = shape.segments;
    // One segment stays in any case. After an erase the index stands still, because the next
    // segment has moved into its place.
    for (size_t i = 0; i < list.size() && list.size() > 1;)
    {
        constexpr float hair = 1.0e-4f; // a wall that nobody sees would tear when a point on it is moved
        if (list[i].X1 != list[i].X2 || std::abs (list[i].Y2 - list[i].Y1) > hair)
        {
            ++i;
            continue;
        }
        if (i > 0 && i + 1 < list.size())
        {
            // Joins the neighbours where the tiny wall was, so the curve keeps no gap.
            list[i - 1].Y2 = list[i + 1].Y1;
            list[i - 1].update_size();
        }
        if (i + 1 < list.size())
            list[i + 1].point_selected |= list[i].point_selected;
        list.erase (list.begin() + static_cast<std::ptrdiff_t> (i));
    }
}

void pasteShape (PAXE_SHAPE& target, const PAXE_SHAPE& source, juce::Range<float> range)
{
    target.Chop_Segment (range.getStart(), table());
    target.Chop_Segment (range.getEnd(), table());
    target.insert_shape_STEP_no_repare (source, range.getStart(), range.getEnd(), true);
    target.Repare_in_case_lot_of_point_mess();
    removeEmptySegments (target);
}

std::optional<BlockEdit> BlockEdit::take (const PAXE_SHAPE& shape, juce::Range<float> block)
{
    if (block.getLength() < narrowest)
        return std::nullopt;
    auto content = cutOut (shape, block);
    if (! content)
        return std::nullopt;

    PAXE_SHAPE ground;
    ground.segments.emplace_back (segmentBetween ({ 0.0f, 0.0f }, { 1.0f, 0.0f }));
    BlockEdit edit;
    edit.original = edit.hollow = shape;
    edit.content = std::move (*content);
    edit.block = block;
    pasteShape (edit.hollow, ground, block);
    return edit;
}

PAXE_SHAPE BlockEdit::placed (const PAXE_SHAPE& ground, juce::Range<float> to) const
{
    // At its old place the block needs no pasting, so the shape comes back without cuts at its
    // ends.
    if (to == block)
        return original;
    auto result = ground;
    pasteShape (result, content, to);
    return result;
}

PAXE_SHAPE BlockEdit::moved (float start) const { return placed (hollow, block.movedToStartAt (start)); }
PAXE_SHAPE BlockEdit::copied (float start) const { return placed (original, block.movedToStartAt (start)); }
PAXE_SHAPE BlockEdit::stretched (juce::Range<float> to) const
{
    // A range that covers the old block overwrites all of it. Squeezing 0.2-0.4 to 0.2-0.3
    // uncovers 0.3-0.4, which has to be flat.
    return placed (to.contains (block) ? original : hollow, to);
}

PAXE_SHAPE BlockEdit::repeatedTo (float end) const
{
    auto result = original;
    const auto width = block.getLength();
    const auto isLeft = end < block.getStart();
    const auto way = isLeft ? block.getStart() - end : end - block.getEnd();
    // The small allowance keeps rounding from adding a sliver. With block 0.2-0.4 and end 0.7, a
    // full copy goes to 0.4-0.6 and half a copy to 0.6-0.7.
    for (int k = 0; static_cast<float> (k) * width < way - 1.0e-5f; ++k)
    {
        const auto done = static_cast<float> (k) * width;
        const auto length = juce::jmin (width, way - done), share = length / width;
        const auto from = isLeft ? block.getStart() - done - length : block.getEnd() + done;
        if (share > 0.999f)
            pasteShape (result, content, { from, juce::jmin (1.0f, from + length) });
        else if (const auto part =
                     cutOut (content, isLeft ? juce::Range (1.0f - share, 1.0f) : juce::Range (0.0f, share)))
            pasteShape (result, *part, { from, juce::jmin (1.0f, from + length) });
    }
    return result;
}
