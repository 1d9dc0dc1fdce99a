#pragma once

#include "editor/mainview/Controls.h"
#include "tables/UserLocks.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** The lock modes: the marks on locked controls, and the menu and clicks by which the user chooses his own. Owned by
   the main view. Message thread. */
class Locks
{
public:
    /** Which controls a new preset leaves alone: a group of them, or the user's own choice. */
    enum class Mode
    {
        none = -1,
        group1,
        group2,
        group3,
        user
    };

    Locks (juce::Component& v, const Controls& c)
        : view (v)
        , controls (c)
    {
    }

    void setMode (Mode);
    Mode getMode() const { return mode; }
    bool isEditing() const { return mode == Mode::user; } // a click locks

    void press (int position, juce::ModifierKeys); // while the user chooses

    void advance (float seconds);
    void drawMark (juce::Graphics&, int position) const;

private:
    void openMenu();
    void choose (int menuItem);
    void apply (const UserLocks&);

    juce::Component& view;
    const Controls& controls;
    Mode mode = Mode::none;
    std::array<float, 4> fades{}; // by mode
    UserLocks locked{};
};
