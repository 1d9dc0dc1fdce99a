#pragma once

#include "bus/POST_COMMAND.h"
#include "editor/widgets/Animation.h"
#include "editor/widgets/Dialogs.h"
#include "editor/widgets/PAXE_SG_SELECTOR.h"
#include "tables/Preferences.h"

#include <array>
#include <functional>
#include <memory>

/** The page of switches for the user's preferences. It opens below the strip, over the main view, so that its words are
    readable at every size of the window. Owned by the preset browser; message thread.

    The engine writes the preferences and reports back what holds. */
class PAXE_SETTINGS final : public juce::Component, public POST_COMMAND
{
public:
    PAXE_SETTINGS();

    /** What the pointer is over: a preference, or -1. */
    std::function<void (int topic)> onHover;

    void setPreference (int index, bool value);
    void setOpen (bool);
    bool isOpen() const { return open; }

    /** Where it opens: it keeps to the right end. */
    void setPlace (juce::Rectangle<int> below);

    /** One step of its opening; false when it rests. */
    bool advance (float seconds);

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void store (int preference);
    void chooseExportFolder();
    void layOut();

    std::array<std::unique_ptr<PAXE_SG_SELECTOR>, preference::count> toggles;
    Dialogs dialogs{ *this };
    juce::Rectangle<int> place;
    bool open = false;
    float open_fade = 0.0f;
    Animation animation{ [this] (float s) { return advance (s); } };
};
