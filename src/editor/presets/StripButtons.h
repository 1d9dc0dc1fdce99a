#pragma once

#include "editor/widgets/IconButton.h"

// The strip's buttons that show more than an icon. Owned by the preset browser; message thread.

/** The product's name. Now and then, when the window opens, it flickers like a neon sign. */
class LogoButton final : public IconButton
{
public:
    LogoButton();
    void paint (juce::Graphics&) override;

private:
    bool advance (float seconds) override;

    float flicker_delay = 0.0f; // seconds until it begins
    float flicker_time = 0.0f;  // seconds left
    bool flicker_toggle = false;
};

/** A padlock with the number of the lock set: 0 none, 1 to 3, 4 the user's own. */
class LockButton final : public IconButton
{
public:
    LockButton();
    void setLock (int number);
    void paint (juce::Graphics&) override;

private:
    int lock_state = 0;
};

/** A MIDI socket. A pin lights up with each sign of life, a small lock says that mappings stay when a preset loads. */
class MidiButton final : public IconButton
{
public:
    MidiButton();
    void setMapped (bool hasMappings);
    void setKept (bool);
    void showActivity();
    void paint (juce::Graphics&) override;

private:
    bool advance (float seconds) override;

    bool mapped = false, kept = false;
    int activity_dot = 0;
    float activity_fade = 0.0f;
};

/** A gear that turns under the pointer. */
class PAXE_PREFERENCE_SHOW final : public IconButton
{
public:
    PAXE_PREFERENCE_SHOW();

private:
    bool advance (float seconds) override;

    float phase = 0.0f; // radians
};
