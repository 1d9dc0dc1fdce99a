/*
 * Measures a key's time from its press in one running total and steps through states until the
 * press is told as single, double or long.
 */
#include "classic/Key_Analyser.h"

#include <utility>

Key_Analyser::Press Key_Analyser::Process_Key (bool isHeld, double milliseconds)
{
    constexpr double pauseLimit = 430.0, longLimit = 2200.0, longerLimit = 7000.0;

    const auto isPressed = ! std::exchange (wasHeld, isHeld) && isHeld;
    // Held time counts double, so a long hold is told after 1100 ms of holding and the longer one
    // after 3500.
    elapsed += isHeld && state != State::waiting ? 2.0 * milliseconds : milliseconds;
    switch (state)
    {
        case State::up:
            if (isPressed)
            {
                state = State::down;
                elapsed = 0.0;
            }
            return Press::none;

        case State::waiting:
            // The total still includes the first press: held for 100 ms, it leaves 230 ms for the
            // second.
            if (elapsed <= pauseLimit && ! isPressed)
                return Press::none;
            state = State::up;
            return elapsed > pauseLimit ? Press::once : Press::twice;

        case State::down:
            if (! isHeld)
                state = State::waiting;
            else if (elapsed > longLimit)
            {
                state = State::longDown;
                return Press::longHold;
            }
            return Press::none;

        case State::longDown:
            if (! isHeld)
                state = State::up;
            else if (elapsed > longerLimit)
            {
                state = State::longerDown;
                return Press::longerHold;
            }
            return Press::none;

        case State::longerDown:
            if (! isHeld)
                state = State::up;
            return Press::none;
    }
    return Press::none;
}
