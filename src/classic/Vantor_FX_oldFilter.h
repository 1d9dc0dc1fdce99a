#pragma once

#include "classic/EffectModule.h"
#include "classic/Key_Analyser.h"

#include <array>
#include <vector>

/** Telvor: Page Up and Page Down lead a host through songs and their markers, by MIDI. Voices tell what happens, if the
    user has recorded some. The sound passes. Owned by its slot. Audio thread, except construction, which reads the
    voices. */
class Vantor_FX_oldFilter final : public EffectModule
{
public:
    Vantor_FX_oldFilter();

    void prepare (double sampleRate) override { rate = sampleRate; }
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override {}
    bool isActive() const override { return true; }

private:
    static constexpr float usualLevel = 0.8538f;
    static constexpr double announcePeriod = 2.7; // seconds

    enum class Action
    {
        nextSong,
        go, // starts the song that was chosen, or leads to its next marker
        record,
        stopRecording,
        undo,
        clearLoop,
        quieter,
        louder,
        resetLevel,
        resetAndStop
    };

    struct Voice
    {
        std::vector<float> samples;
        double rate = 44100.0;
    };

    void takeParameters (const EffectSlice&);
    void followKeys (EffectSlice&);
    void Send_TELVOR_Message (EffectSlice&, Action);
    void speak (int voice);
    void playVoice (StereoSpan audio, int count);

    double rate = 44100.0;
    Key_Analyser pageUp, pageDown;

    int slicesToStart = 10; // in these the parameters say where to start
    int song = 0;
    int marker = 0;
    float level = usualLevel;
    bool isChoosing = true; // the song, until "go"
    bool isRecording = false;
    bool canClear = false;  // the last action was an undo: the next one clears
    bool setsLevel = false; // while Page Up stays down

    std::array<Voice, 32> voices;
    int speaking = -1;                      // -1: none
    double position = 0.0;                  // in the voice, in its samples
    double sinceAnnounced = announcePeriod; // the song that is being chosen; seconds
};
