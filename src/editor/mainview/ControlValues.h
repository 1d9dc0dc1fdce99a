#pragma once

#include "bus/POST_COMMAND.h"
#include "editor/mainview/Controls.h"

#include <juce_gui_basics/juce_gui_basics.h>

/** The host's parameters as the main view moves them. The editor binds it to the processor. Message thread. */
struct HostParameters
{
    virtual ~HostParameters() = default;

    virtual int size() const = 0;
    virtual bool isChoice (int slot) const = 0;
    virtual juce::StringArray choices (int slot) const = 0; // texts of a choice parameter
    virtual int numChoices (int slot) const = 0;            // 0 for a float parameter
    virtual bool keepsOutput (int slot) const = 0;          // the engine alone moves the control's output value

    // The host hears of each change between one begin and one end.
    virtual void beginGesture (int slot) = 0;
    virtual void setValue (int slot, float value) = 0; // 0 to 1
    virtual void endGesture (int slot) = 0;
};

/** The one way to change a control: it tells the host and the engine, leaves a step for undo and wakes what slept.
   Owned by the main view, whose gestures and menus go through it. Message thread. */
class ControlValues
{
public:
    enum class Change
    {
        set,   // inside a running gesture
        begin, // the host hears that a gesture begins
        end,
        click, // a whole gesture, with a step for undo
        follow // a whole gesture that the engine asked for: no step for undo
    };

    /** The view hears of every edit of the preset, by componentMessage::valueEdited. */
    ControlValues (Controls& c, POST_COMMAND& o, juce::Component& v)
        : controls (c)
        , outbox (o)
        , view (v)
    {
    }

    HostParameters* host = nullptr;                        // null until the processor has its parameters
    std::function<void (int master)> onWake = [] (int) {}; // was switched on for a control that needs it

    /** `before` is the value before the gesture, for undo; without it, the present one.
        True: the control shows its value while it is touched. */
    bool set (int position, Change, float value, std::optional<float> before = {});

    /** One change, told to the host and marked as an edit of the preset when it is one. */
    void click (int position, float value);

    /** The same by a switch or a double click, after which the engine tells all values in words again. */
    void jump (int position, float value);

    /** Switches on what the control needs. False: it was awake. */
    bool wake (int position);

    int numSteps (const FFX_Element&) const; // 0: continuous
    juce::StringArray choices (const FFX_Element&) const;
    void edited();

private:
    bool hasParameter (const FFX_Element& e) const { return e.paramSlot >= 0 && e.paramSlot < host->size(); }

    Controls& controls;
    POST_COMMAND& outbox;
    juce::Component& view;
};
