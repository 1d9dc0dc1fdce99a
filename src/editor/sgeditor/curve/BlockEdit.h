#pragma once

#include "modulation/PAXE_SHAPE.h"

#include <optional>

/** A block of a shape, taken out to be put elsewhere. Every result is made from the shape as it was, so a drag never
    adds up. Message thread. */
class BlockEdit
{
public:
    static constexpr float narrowest = 0.001f;

    /** Nothing for a narrower block. */
    static std::optional<BlockEdit> take (const PAXE_SHAPE&, juce::Range<float> block);

    juce::Range<float> range() const { return block; }

    PAXE_SHAPE moved (float start) const; // leaves the ground behind
    PAXE_SHAPE copied (float start) const;

    /** Copies side by side from the block to an end further out; the last one is cut. */
    PAXE_SHAPE repeatedTo (float end) const;

    /** Squeezed or stretched. Where it gets smaller it leaves the ground behind. */
    PAXE_SHAPE stretched (juce::Range<float> to) const;

private:
    PAXE_SHAPE placed (const PAXE_SHAPE& ground, juce::Range<float> to) const;

    PAXE_SHAPE original, content, hollow;
    juce::Range<float> block;
};

/** Puts a whole shape in place of a range. */
void pasteShape (PAXE_SHAPE& target, const PAXE_SHAPE& source, juce::Range<float> range);

/** Takes out segments without any length, which edits leave where their parts meet. */
void removeEmptySegments (PAXE_SHAPE&);
