#pragma once

/** Tells apart how a key is pressed: once, twice, or for long. Owned by a Telvor effect. Audio thread. */
class Key_Analyser
{
public:
    enum class Press
    {
        none,
        once, // told when no second press follows
        twice,
        longHold,
        longerHold // a second result of the same press
    };

    /** Once in each slice. @return a press that is complete with it */
    Press Process_Key (bool isHeld, double milliseconds);

private:
    enum class State
    {
        up,
        down,
        waiting, // for a second press
        longDown,
        longerDown
    };

    State state = State::up;
    bool wasHeld = false;
    double elapsed = 0.0; // milliseconds; while the key is held they count twice
};
