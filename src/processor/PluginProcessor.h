#pragma once

#include "bus/CommandRing.h"
#include "chain/ENGINE_FX_CHAIN.h"
#include "chain/PresetMessages.h"
#include "classic/Seam.h"
#include "modulation/ChangesManager.h"
#include "processor/EngineClock.h"
#include "processor/FileWorker.h"
#include "processor/GridCurves.h"
#include "processor/HeldNotes.h"
#include "processor/MidiPresetTable.h"
#include "processor/PresetWatch.h"
#include "processor/SongPosition.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <array>
#include <atomic>
#include <optional>

/** One instance of the plug-in: what the host talks to, and the spine between the engine and the window. Created and
    deleted by the format wrapper.

    The engine, that is the chain and every member that isn't atomic, belongs to whoever drives it: the audio thread in
    processBlock, which the wrapper calls with the callback lock held. Any other thread takes that lock first, and holds
    it neither while it reads a file or builds a window nor while it notifies the host.

    Its concerns have source files of their own:
        PluginProcessor.cpp   identity, life cycle, preferences
        AudioRoad.cpp         one block of sound
        KnobFeed.cpp          what moves on the screen
        HostState.cpp         the block that the host saves, and what a new window is told
        PresetSaving.cpp      preset files of the present sound
        EngineCommands.cpp    what the window asks for */
class PAXEAudioProcessor final : public juce::AudioProcessor
{
public:
    PAXEAudioProcessor();
    ~PAXEAudioProcessor() override;

    //==================================================================================================================
    // The host's side

    const juce::String getName() const override { return JucePlugin_Name; }
    bool acceptsMidi() const override { return true; }
    bool producesMidi() const override { return true; }
    bool isMidiEffect() const override { return false; }
    double getTailLengthSeconds() const override { return 0.0; }
    bool isBusesLayoutSupported (const BusesLayout&) const override;

    int getNumPrograms() override { return 1; }
    int getCurrentProgram() override { return 0; }
    void setCurrentProgram (int) override {}
    const juce::String getProgramName (int) override { return {}; }
    void changeProgramName (int, const juce::String&) override {}

    void prepareToPlay (double hostSampleRate, int) override;
    void releaseResources() override { isRendering = false; }
    void processBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    using AudioProcessor::processBlock;

    /** Fades to the plain input and back as when the transport stops. */
    void processBlockBypassed (juce::AudioBuffer<float>&, juce::MidiBuffer&) override;
    using AudioProcessor::processBlockBypassed;

    void getStateInformation (juce::MemoryBlock&) override;
    void setStateInformation (const void*, int) override;

    bool hasEditor() const override { return true; }
    juce::AudioProcessorEditor* createEditor() override;

    //==================================================================================================================
    // The window's side. Message thread; EditorLink uses it.

    CommandRing engineToEditor, editorToEngine;
    std::atomic<bool> editorOpen{ false };
    std::atomic<bool> pageUpHeld{ false }, pageDownHeld{ false }; // while the window has the keyboard
    std::atomic<bool> destroying{ false };
    std::atomic<std::uint64_t> blockCount{ 0 };
    std::atomic<std::uint32_t> lastBlockMs{ 0 }; // of the wall clock
    std::atomic<int> projectChanges{ 0 };        // counts what markProjectChanged was told

    /** Whether the host has sent audio lately, within the last second if nothing else is said. */
    bool isHostProcessing (std::uint32_t withinMs = 1000) const noexcept;

    /** The window is built: everything that it shows is sent to it. */
    void greetEditor();

    /** Tells the host what markProjectChanged left to the window: once for all that a hand did in one go. */
    void tellHostOfChange();

    /** Runs the engine on silence while the host sends no audio, so that the window stays alive. Gives way at once when
        the host is back, and leaves a render alone that pauses. */
    void driveWithoutHost();

    //==================================================================================================================
    // The engine's side. The thread that drives the engine.

    /** Tells the window something, in one row with what the chain tells it. */
    void post (COMMAND_POST message) { chain.post (std::move (message)); }

    /** One pass of the bus: runs the window's commands and sends it what was posted since. */
    void COMMAND_RING_Main_POST_Routine_ENGINE();

    /** Loads a preset behind a fade: out, a pause in which the tails end, the preset, and in. A second one replaces the
        first. */
    void queuePreset (const juce::File&);

    /** Once the preset has come that is on its way, if there is one. */
    void savePreset (const presetMessage::SavePreset&);

    /** Who calls the next preset. */
    enum class Caller
    {
        hand,
        note
    };

    /** In an auto-save session the edited preset is saved before another one replaces it. A sound without a file gets a
        new one. Only a hand can be asked for it: the answer is false then. */
    bool saveEdits (Caller);

    /** Another preset sounds from now on: window and host hear of it, and undo starts afresh. */
    void presetIsOn();

    /** Other values throughout: the old ones must not come back. */
    void forgetHistory();

    /** The main view gets every control anew. */
    void resendNodes();

    /** Tells the window which preset is on. Answers each load, also one that failed. */
    void postPreset();

    /** It isn't any more what its file holds. */
    void presetIsEdited();

    /** Lets the present sound stay on. False: no preset was on its way. */
    bool cancelQueuedPreset();

    /** More than parameters changed: the host asks before it closes the project without saving. An open window tells
        it, since the framework takes a lock for that on the audio thread. */
    void markProjectChanged();

    /** Something new is heard from the next slice on: keeps it from clicking. */
    void soundChangesAtOnce() noexcept
    {
        for (auto& seam : seams)
            seam.begin();
    }

    double getBpm() const noexcept { return position.bpm; }

    int get_QOLT_Preference (int index);

    /** The window is told as soon as the file is written, or could not be: the value holds until the plug-in is closed.
        `folder`: see preference::write. */
    void set_QOLT_Preference (int index, bool value, const juce::String& folder);

    /** The present MIDI map becomes the user's default, if the user wants one: the flag file "midiauto.txt" says so. */
    void saveMidiDefault();
    void postMidiMap();

    /** Writes the factory presets that are missing, then tells the window. */
    void installFactoryPresets();

    /** The user has changed files of presets: every instance reads those that notes load again. */
    void refreshMidiPresets();

    Engine_FX_Chain chain;
    PresetWatch presetWatch{ *this }; // outlives the worker that runs its tasks
    FileWorker files{ *this };
    GridCurves gridCurves{ *this };
    MidiPresetTable midiPresets;
    EngineClock clock;
    ChangesManager<std::pair<int, float>> parameterHistory; // element and value before the change

    int editorHeight = 0; // as last reported, 0: none
    bool midiLearn = false;
    bool presetChanged = false; // the next pass tells the window
    bool projectFailed = false; // the same: its sound could not be read
    int windowsChoice = 0;      // number of the last preset that the window asked for

    juce::File presetsFolder;

    /** What the preset browser keeps while no window is open. */
    struct Browser
    {
        bool helpShown = false;
        bool settingsShown = false;
        int meterMode = 0;
        bool savesEdits = false; // in an auto-save session, which ends with the window
        PresetInfos presets;
    } browser;

private:
    struct StereoInput
    {
        const float* left = nullptr; // null: silence
        const float* right = nullptr;
    };

    void PAXE_processBlock (const SongPosition&, StereoInput, StereoSpan output, int length, juce::MidiBuffer&);
    void PAXE_processBlock_SUB (const SongPosition&, StereoInput, StereoSpan output, int offset, int length,
                                juce::MidiBuffer&);
    void beginOutOfSilence();
    void beginSong();
    void readPosition();
    void followSampleRate (const juce::AudioPlayHead::PositionInfo&);
    void update_Sync (bool gap, double previousBlockMs);
    void readMidi (const juce::MidiBuffer&, int from, int to);
    void loadMidiPresets (const juce::MidiMessage&);
    void fadeAroundPreset (StereoSpan, int length);
    void loadQueuedPreset();
    void endPresetLoad (bool isOn);
    void settle();
    bool isPresentProject (const void* data, size_t size);
    void postBrowserState();
    presetMessage::ShownPreset shownPreset() const;
    void Update_Knobs_in_SG_CHAIN();
    void feedNode (SG&);
    void COMMAND_Process_Messages_ENGINE_POST_To_ENGINE();

    CommandList incoming, outgoing; // of the engine's pass; only their storage survives it
    bool isInPass = false;
    std::atomic<int> toldChanges{ 0 };
    std::atomic<std::size_t> takenProject{ 0 }; // the hash of what the host took last

    /** Qtractor takes a project for changed only when a parameter speaks. */
    const bool hostHearsOnlyParameters = isHostQtractor();
    std::atomic<bool> isRendering{ false }; // offline, until the host stops the plug-in

    void update_midiauto();
    void applyPreference (int index, bool value);

    const juce::File preferencesFolder;
    bool midiLoadsPresets = false; // preferences that the audio road asks for
    bool midiMovesNote = true;
    bool fastAnimation = true;

    double sampleRate = 44100.0; // never below

    // The song.
    SongPosition hostPosition;     // as the host told it last
    SongPosition position;         // the same, moved by the beat offset
    SongPosition previousPosition; // of the block before
    SongPosition expectedPosition; // of the next block, counted from the song's last jump
    bool hostHasPosition = false;
    bool resyncRequested = true;
    bool followTransport = false; // else every block counts as playing
    bool bypassed = false;        // the host's switch: no block counts as playing
    bool wasPlaying = false;      // the last slice
    double silentMs = 0.0;        // that the input has been silent for while the song stands
    float beatOffset = 0.5f;      // written by a Volume slot
    float previousBeatOffset = -1.0f;
    SliceContext::Triggers triggers;

    // Notes.
    HeldNotes heldNotes;
    float lastNote = 0.5f;                            // 0 to 1
    juce::RangedAudioParameter* centreNote = nullptr; // follows the notes played, null: no such parameter

    // Gains, all 0 to 1.
    float startUp = 0.0f; // from the plain input into the effect, once
    float wet = 0.0f;     // share of the effect while the transport starts and stops
    float presetGain = 1.0f;

    struct PresetLoad
    {
        bool pending = false;
        bool clearPending = false;
        bool fadingIn = false;
        int countdown = 0; // samples of pause left
        int number = 0;    // tells a preset from an earlier one that is still being read
        std::optional<presetFile::Document> preset{};
        std::vector<presetMessage::SavePreset> saves{}; // asked for since
    } presetLoad;

    std::array<Seam, 2> seams; // between the sounds of two presets that change without a fade

    // Times, in the engine's milliseconds.
    double lastBlockTime = 0.0;
    double lastBlockLength = 0.0;
    double lastKnobFeed = 0.0;
    double inputMeterMs = 0.0, outputMeterMs = 0.0; // since the last meter messages

    bool feedSawEditor = false;
    int fullFeedsLeft = -1; // knob updates that send everything, after a window opened
    bool blockSawEditor = false;
};

/** Builds the window, greets it and lets it tick once. Declared here and defined in the editor's folder, so that the
    processor needs no window code. */
juce::AudioProcessorEditor* createEditor (PAXEAudioProcessor&);
