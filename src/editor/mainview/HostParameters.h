#pragma once

#include <juce_core/juce_core.h>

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
