#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <atomic>
#include <memory>

class SG;

/** It has ways of its own with parameters. */
inline bool isHostQtractor()
{
    return juce::File::getSpecialLocation (juce::File::hostApplicationPath)
        .getFileName()
        .containsIgnoreCase ("qtractor");
}

/** Binds one of the host's parameters to one control of the main view. Owned by the root chain, which makes all of them
    once, when the structure document is loaded; they live as long as it does.

    Host and window move the parameter, on any thread. Once a block the engine looks for what has changed and takes it
    over into the control's SG_GUI_POS_CURRENT_IN, the value that it works with. */
struct PAXE_HOST_PARAM
{
    /** Moves the parameter from here. The engine then knows that it was no move of the host's. False: it was there. */
    bool moveUntold (float value)
    {
        // A parameter takes only its own steps; hosts need not hear of the others.
        const auto exact = param->convertTo0to1 (param->convertFrom0to1 (value));
        if (param->getValue() == exact)
            return false;
        own_value = exact;
        param->setValue (exact);
        return true;
    }

    /** The same, and tells the host. */
    bool moveTo (float value)
    {
        const auto hasMoved = moveUntold (value);
        if (hasMoved)
            param->sendValueChangedMessageToListeners (param->getValue());
        return hasMoved;
    }

    juce::RangedAudioParameter* param = nullptr; // float_param or choice_param; owned by the framework once registered
    juce::AudioParameterFloat* float_param = nullptr;
    juce::AudioParameterChoice* choice_param = nullptr;
    std::unique_ptr<juce::RangedAudioParameter> unregistered; // the object itself, until the processor takes it

    juce::String name;     // also the parameter's identifier in the host
    int host_slot = -1;    // the host lists the parameters in this order
    SG* control = nullptr; // the node that it moves; null: the structure has none
    int choice_count = 0;
    bool is_choice = false;
    bool has_follow = false; // the view moves the input value and leaves the output to the engine

    // The control may be ahead of it: a shape that is chosen moves its MORPH knob first, and the window tells the host.
    float last_value = 0.0f;                   // what the engine last found or put there, 0 to 1. Audio thread
    std::uint32_t last_host_change_ms = 0;     // when the host last moved it itself while playing, 0: not
    std::atomic<float> own_value{ -1.0f };     // last value sent from here: when it comes back, the host moved nothing
    std::atomic<bool> gesture_active{ false }; // the view holds the control. Written by the message thread
};
