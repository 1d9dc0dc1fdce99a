#pragma once

/** A control belongs to one lock group, 0 to 6; the three preset locks each keep the controls of four groups. */
constexpr int numLockSets = 3;

constexpr bool isInLockSet (int set, int group)
{
    constexpr unsigned groups[numLockSets]{ 0b1011001, 0b1101010, 0b1110100 };
    return group >= 0 && group <= 6 && (groups[set] >> group & 1u) != 0;
}
