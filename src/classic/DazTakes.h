#pragma once

#include "classic/WR_Export_Class.h"

#include <array>

/** A recorded sound in the memory of a DAZ2 recorder. */
struct DazTake
{
    std::int64_t start = 0, length = 0; // in samples; a length of 0: there is none
    double sampleRate = 44100.0;
    int number = 0; // in the order of recording
    int note = -1;  // 0 to 127, -1: nobody has looked for it yet
    bool isSelected = false;

    explicit operator bool() const noexcept { return length > 0; }
};

/** The takes of a DAZ2 recorder in their 128 slots, and the memory that holds their sound. Owned by the recorder. Used
    by its worker while that moves takes, else by the audio thread. */
class DazTakes
{
public:
    static constexpr int numSlots = 128;
    using Slots = std::array<DazTake, numSlots>;

    enum class Order
    {
        peak, // the loudest first
        meanPeak,
        length, // the longest first
        date,   // the oldest first
        note    // the lowest first
    };

    /** The first free slot from `from` on, and round. -1: all are taken. */
    int findFreeSlot (int from) const noexcept;

    /** Frees the slots of the selected takes, and the memory too. The others keep theirs. */
    void removeSelected();

    /** Puts the takes into the first slots. `isInverted`: the other way round. */
    void sort (Order, bool isInverted);

    Slots slots;
    FreezeTake memory; // its length: how much is in use
};

/** The loudest sample of a take. */
float peakOf (const DazTake&, const FreezeTake& memory);
