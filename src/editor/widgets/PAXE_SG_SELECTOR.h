#pragma once

#include "editor/widgets/IconButton.h"

/** A choice of the user's: one of a list, with arrows to step through it and a menu of all, or a switch with its name.
    Message thread. */
class PAXE_SG_SELECTOR final : public HoverPart
{
public:
    enum class Kind
    {
        list,
        toggle
    };

    explicit PAXE_SG_SELECTOR (Kind);

    std::function<void()> onChoose; // by the user

    /** A switch shows the first one as its name. */
    void add_selection (const juce::String&);

    /** -1: none yet. */
    int selected() const { return selected_index; }
    void select (int index);

    bool isOn() const { return toggled; }
    void setOn (bool);

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    void choose (int index);
    void openMenu();
    void paintList (juce::Graphics&) const;
    void paintToggle (juce::Graphics&) const;

    const Kind kind;
    juce::StringArray entries;
    int selected_index = -1;
    bool toggled = false;
    IconButton previous, next;
};
