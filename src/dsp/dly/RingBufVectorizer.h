#pragma once

#include <algorithm>
#include <array>

namespace afx::dsp::dly
{

/** Cuts a block into runs in which none of some positions in a ring buffer passes the end of the ring:
    `for (RingBufVectorizer<2> ring (length, nbr_spl, { write, read }); ring.run() > 0; ring.next())` */
template <std::size_t count>
class RingBufVectorizer
{
public:
    RingBufVectorizer (int ringLength, int nbr_spl, const std::array<int, count>& positionsToUse)
        : length (ringLength)
        , remaining (nbr_spl)
        , positions (positionsToUse)
    {
        measure();
    }

    /** Samples in this run; 0 when the block is done. */
    int run() const { return runLength; }
    /** Where a position stands at the start of this run; after the block, where the next one goes on. */
    int operator[] (std::size_t index) const { return positions[index]; }

    void next()
    {
        remaining -= runLength;
        for (int& position : positions)
            position = position + runLength == length ? 0 : position + runLength;
        measure();
    }

private:
    void measure()
    {
        runLength = remaining;
        for (int position : positions)
            runLength = std::min (runLength, length - position);
    }

    int length, remaining, runLength = 0;
    std::array<int, count> positions;
};

} // namespace afx::dsp::dly
