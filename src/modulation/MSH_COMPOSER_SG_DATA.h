#pragma once

#include "modulation/GridRandom.h"

#include <array>

/** What the composer draws a grid cell's curve from: its parameters and its pattern of steps.

    It depends on the cell's number only. The composition then imposes some of the parameters. Made and thrown away
    within one composition, on its thread. */
class MSH_COMPOSER_SG_DATA
{
public:
    /** Places of the parameters. Those behind them are drawn, but nothing reads them. */
    enum Parameter
    {
        stepTable, // which number of steps
        pulses,
        rotation, // of the pattern, in steps
        accent,   // from here on mostly 0 to 255; 0: all steps are equally high
        smoothing,
        bottom,
        top,
        rise, // steepness, as for the fall
        plateau,
        fall,
        bend, // of the edges
        mode, // bits that choose how the edges are bent
        jitter,
        jitterStart,
        parameterCount = 21
    };

    explicit MSH_COMPOSER_SG_DATA (int cell);

    /** The parameter as imposed, otherwise as drawn. */
    int effective (Parameter) const noexcept;

    void impose (Parameter, int value) noexcept;

    /** Only the range and no jitter stay imposed, as for a new record. */
    void imposeDefaults() noexcept;

    int stepCount() const noexcept;
    int pulseCount() const noexcept; // 1 to 32, also where there are fewer steps

    /** Draws the pattern of steps anew from the current parameters. */
    void init_Slot_Step_Value_ONE (int offset);

    std::array<bool, parameterCount> use_override{};
    std::array<int, parameterCount> override_value{};
    std::array<int, parameterCount> param{};
    std::array<float, 32> step_value{}; // 0 for a silent step
    int cell;
};
