#include "tests/FullDisk.h"
#include "tests/dsp/Allocations.h"
#include "tests/processor/Instance.h"

#include "chain/FactoryPresets.h"
#include "chain/SettingMessages.h"
#include "tables/Preferences.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"
#include "tables/UserLocks.h"

#include <gtest/gtest.h>

using namespace midiMessage;
using namespace presetMessage;

#if JUCE_LINUX
// Atomic because file jobs may run on another thread than the test that reads the count.
static std::atomic<int> waitsForDisk{ 0 };

/** In place of the system's: a wait for a disk. */
extern "C" int fsync (int)
{
    // A definition in the test program is taken before the one in the C library, so the wait is
    // counted and success reported without touching a disk.
    ++waitsForDisk;
    return 0;
}
#endif

namespace
{
/** An instance on a machine that has the factory presets, and a window. */
struct Presets : testing::Test
{
    // Runs after the members below are made. The 30000 samples let whatever the start sets off
    // settle, so that a test begins from a resting sound.
    Presets() { play (0.0f, 30000, 512); }

    static juce::File folder() { return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets(); }

    // Feeds a constant input value for the given number of samples, cut into blocks, and returns
    // the output.
    std::vector<float> play (float value, int total, int block) { return instance->play (value, total, block); }

    // Throws for an unknown name, so that a misspelt one fails its test instead of handing out a
    // null reference.
    juce::AudioProcessorParameter& param (const juce::String& name) const
    {
        for (auto* parameter : instance->processor.getParameters())
            if (parameter->getName (100) == name)
                return *parameter;
        throw std::runtime_error (name.toStdString());
    }

    /** Moves a parameter as the window does. param().setValue moves it as the host does. */
    void set (const juce::String& name, float value) const
    {
        // Writes own_value along with the parameter. A move by the host goes through setValue
        // alone, and that difference is what the tests about automation rest on.
        for (auto& record : instance->processor.chain.host_params)
            if (record->name == name)
            {
                record->own_value = value;
                record->param->setValue (value);
            }
    }

    /** What the engine works with. */
    float node (const juce::String& name) const
    {
        // Reads the control in the chain and not the host's parameter, since the two can disagree.
        // The -1 for an unknown name lies outside the 0 to 1 used here, so a comparison with it
        // fails.
        for (auto& sg : instance->processor.chain.sg_list)
            if (sg->SG_PROPS.SG_NAME.view() == name.toRawUTF8())
                return sg->SG_PROPS.SG_GUI_POS_CURRENT_IN;
        return -1.0f;
    }

    /** Sends a message and waits until everything that follows from it is done. */
    void command (COMMAND_POST message)
    {
        // Emptied first, so that a later find() sees only what this message has brought about.
        window->received.clear();
        window->post (std::move (message));
        window->link.tick();
        for (int pass = 0; pass < 3; ++pass) // files may ask for files
        {
            // A block may hand out file jobs and a later block may take up their results, so the
            // two alternate. With the block after the loop this comes to 4 * 64 = 256 samples, far
            // less than a fade: a preset queued this way is still on its way when command()
            // returns.
            play (0.0f, 64, 64);
            instance->processor.files.finishAll();
        }
        // Lets the processor take up what the last file job left, before the tick collects the
        // answers.
        play (0.0f, 64, 64);
        window->link.tick();
    }

    // Calls processBlock directly with the event at sample 0, so a test can look at the parameters
    // right after the very block that held the message.
    void sendMidi (const juce::MidiMessage& message) const
    {
        juce::AudioBuffer<float> block (2, 64);
        block.clear();
        juce::MidiBuffer midi;
        midi.addEvent (message, 0);
        instance->processor.processBlock (block, midi);
    }

    // Hands back the path whether or not the write succeeded. The saved preset is also the current
    // one afterwards, which many tests use to choose the preset they start from.
    juce::File save (const juce::String& name)
    {
        const auto file = folder().getChildFile (name + ".txt");
        command (named (SavePreset{ file }));
        return file;
    }

    /** Through the fade. */
    void load (const juce::File& file)
    {
        // The 13000 samples outlast the fade, which AreLoadedBehindAFade finds finished after 262
        // ms. The tick then fetches the answers that came only at its end.
        command (named (QueuePreset{ file }));
        play (0.0f, 13000, 512);
        window->link.tick();
    }

    // Members are made in the order they are declared, so this one has to stay above the instance.
    // Further down it would delete the files that the instance has just installed.
    struct CleanHome
    {
        CleanHome() { userFolders::_get_path_QOLT().deleteRecursively(); }
    } home;
    // A pointer, so that tests can end the instance early or put a second one in its place.
    std::unique_ptr<Instance> instance = std::make_unique<Instance>();
    // Declared after the instance whose processor it refers to, and therefore destroyed before it.
    std::unique_ptr<Window> window = std::make_unique<Window> (instance->processor);
};
} // namespace

// A state is read into a second instance, compared there, and written again: both blocks must
// agree byte for byte, so nothing may be lost or added on the way.
TEST_F (Presets, HostStateCarriesEverything)
{
    // A fixed seed gives the same values on each run, so a failure can be repeated.
    juce::Random random (1);
    for (auto* parameter : instance->processor.getParameters())
        parameter->setValue (random.nextFloat());
    instance->processor.chain.preset.name = "X"; // short names count
    command (named (SetPresetEdited{ true }));
    command (named (SetFavourite{ true }));
    instance->processor.editorHeight = 333;
    juce::MemoryBlock state, again;
    instance->processor.getStateInformation (state);

    Instance other;
    other.processor.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    for (auto* parameter : other.processor.getParameters())
        EXPECT_EQ (parameter->getValue(), param (parameter->getName (100)).getValue()) << parameter->getName (100);
    EXPECT_EQ (other.processor.chain.preset.name, "X");
    EXPECT_TRUE (other.processor.chain.preset.star && other.processor.chain.preset.favourite);
    // Blocks are played first, so that the second state is also taken from an instance that has
    // been running.
    other.play (0.0f, 512, 64);
    other.processor.getStateInformation (again);
    EXPECT_EQ (state, again) << "saved again without a window";

    // A name may itself begin with a star, and the edited mark must be told apart from it. "*star"
    // without edits has to come back as "*star" with the mark off, not as "star" with the mark on.
    for (const auto* name : { "*star", "**" })
        for (const auto isEdited : { false, true })
        {
            auto& preset = instance->processor.chain.preset;
            preset.name = name;
            preset.star = isEdited;
            instance->processor.getStateInformation (state);
            other.processor.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
            EXPECT_EQ (other.processor.chain.preset.name, name);
            EXPECT_EQ (other.processor.chain.preset.star, isEdited) << name;
        }
}

TEST_F (Presets, ProjectsMissNothingWhenNoSoundPlays)
{
    set ("Scale", 0.0f);
    const auto file = save ("Bass");
    param ("Dirt").setValue (0.9f);
    param ("Scale").setValue (1.0f);
    // Saves the instance as it stands into a project, opens that in a fresh one and returns the
    // parameter found there, or -1 if there is none. It plays no block, so the state itself has to
    // fetch the latest values.
    const auto reopened = [this] (const char* name)
    {
        juce::MemoryBlock state;
        instance->processor.getStateInformation (state);
        Instance other;
        other.processor.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
        for (auto* parameter : other.processor.getParameters())
            if (parameter->getName (100) == name)
                return parameter->getValue();
        return -1.0f;
    };
    EXPECT_FLOAT_EQ (reopened ("Dirt"), 0.9f) << "moved since the last block";
    EXPECT_EQ (reopened ("Scale"), 1.0f);

    // No block is played from here on. The preset is chosen and the window destroyed without a
    // tick, yet the next project must already hold the preset's Scale of 0 and not the 1 set
    // before.
    instance->loseHost();
    window->post (named (QueuePreset{ file }));
    window.reset();
    EXPECT_EQ (reopened ("Scale"), 0.0f) << "chosen just before the window closed";

    window = std::make_unique<Window> (instance->processor);
    // The greeting is asked for by hand here, and it must come before the tick that delivers it.
    instance->processor.greetEditor();
    window->link.tick();
    EXPECT_NE (window->find<BrowserState>(), nullptr) << "a new window says at once which preset it is";
}

TEST_F (Presets, AreSavedAndReported)
{
    set ("Dirt", 0.3f);
    const auto file = save ("Bass");
    EXPECT_EQ (window->find<PresetSaved>()->file, file);
    EXPECT_EQ (instance->processor.chain.preset.name, "Bass");
    const auto text = file.loadFileAsString();
    // The text ends with the name and a short tag. Its last digit follows the favourite flag: A10
    // here, A11 for the favourite below.
    EXPECT_TRUE (text.startsWith ("QOLT Calyth Pro_PRESET:") && text.endsWith (":ENDBass(A10)"));

    // Only the last ".txt" is the extension, and the folder belongs to the name: "Live/My.txt.txt"
    // becomes "Live/My.txt". Nothing in the test makes the folder, so saving has to.
    const auto inPack = folder().getChildFile ("Live/My.txt.txt");
    command (named (SavePreset{ .file = inPack, .isFavourite = true }));
    EXPECT_EQ (instance->processor.chain.preset.name, "Live/My.txt");
    EXPECT_TRUE (inPack.loadFileAsString().endsWith (":ENDLive/My.txt(A11)"));

    command (named (SetPresetEdited{ true }));
    // The copy overwrites Bass while Live/My.txt stays the current preset, so the edited mark has
    // to outlast this save.
    command (named (SavePreset{ .file = file, .isCopy = true }));
    EXPECT_EQ (window->find<PresetSaved>(), nullptr) << "quietly";
    EXPECT_TRUE (instance->processor.chain.preset.star) << "its own file still lacks the edits";
    // A regular file can't have children, which makes this save fail on any system.
    command (named (SavePreset{ file.getChildFile ("inside a file.txt") }));
    EXPECT_NE (window->find<PresetSaveFailed>(), nullptr);
    EXPECT_EQ (window->find<PresetSaved>(), nullptr);

    set ("Dirt", 0.9f);
    load (file);
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.3f);
    EXPECT_FLOAT_EQ (node ("Dirt"), 0.3f);
}

TEST_F (Presets, StoreAShapeOfTheGridAsAnyOther)
{
    // An index into eS, which the file stores as the attribute eS20.
    constexpr size_t madeByGrid = 20;
    auto& live = instance->processor.chain.get_SG (0, 34, 0, 0)->SG_LFO_SHAPE.front();
    live.eS[madeByGrid] = 1;
    // Saving must leave the mark out of the file without clearing it in the live shape, so both
    // are looked at after the same save.
    const auto preset = presetFile::read (save ("Previewed"));
    EXPECT_EQ (live.eS[madeByGrid], 1) << "the user still looks at it";
    ASSERT_NE (preset.root, nullptr);
    EXPECT_FALSE (preset.root->toString().contains ("eS20=\"1\""));
}

TEST_F (Presets, AreLoadedBehindAFade)
{
    set ("Output", 0.5f);
    const auto file = save ("Quiet");
    set ("Output", 1.0f);
    // Lets the new level settle, so that the first sample heard below is at full level.
    play (1.0f, 512, 64);

    // One entry to undo, so that the emptied history can be told from one that was never filled.
    instance->processor.parameterHistory.AddPrevValue ({ 0, 0.5f });
    instance->processor.queuePreset (file);
    // The input is a constant 1, so the output is the gain of the fade itself and any jump in it
    // is a click.
    const auto heard = play (1.0f, 13000, 64);
    EXPECT_EQ (instance->processor.parameterHistory.undoCount(), 0) << "values of the sound before";
    const auto ms = [] (double time) { return static_cast<size_t> (time * rate / 1000.0); };
    EXPECT_NEAR (heard[0], 1.0f, 0.01f);
    EXPECT_GT (heard[ms (40.0)], 0.0f);
    // The window of silence is where the sound is exchanged. It must be exactly zero, not just
    // quiet, or the change could be heard.
    for (auto i = ms (44.0); i < ms (213.0); ++i)
        ASSERT_EQ (heard[i], 0.0f) << i;
    EXPECT_GT (heard[ms (220.0)], 0.0f);
    EXPECT_NEAR (heard[ms (262.0)], 1.0f, 1e-6f);
    // Neighbouring samples may differ by less than 0.002, which holds for a gradual fade but not
    // for a jump to or from silence.
    for (size_t i = 1; i < heard.size(); ++i)
        ASSERT_LT (std::abs (heard[i] - heard[i - 1]), 0.002f) << "a click at " << i;
    EXPECT_FLOAT_EQ (param ("Output").getValue(), 0.5f);
}

// A project may be saved at any moment of a load. The name, the marks and the values in it must
// then all belong to the old preset or all to the new one.
TEST_F (Presets, ProjectsHoldANameAndItsOwnSound)
{
    set ("Output", 0.5f);
    const auto next = save ("Next");
    set ("Output", 0.25f);
    save ("Mine");
    command (named (SetFavourite{ true }));
    command (named (SetPresetEdited{ true }));

    // Notes the preset's name each time the plugin reports a change outside its parameters, which
    // shows when the host was told and what it would have saved then.
    struct Host final : juce::AudioProcessorListener
    {
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override {}
        void audioProcessorChanged (juce::AudioProcessor* plugin, const ChangeDetails& details) override
        {
            if (details.nonParameterStateChanged)
                heard.push_back (static_cast<PAXEAudioProcessor*> (plugin)->chain.preset.name);
        }
        std::vector<juce::String> heard;
    } host;
    instance->processor.addListener (&host);
    window->post (named (QueuePreset{ next }));
    window.reset(); // else it would tell the host, once the hand rests

    Instance other;
    int changes = 0;
    // 13000 / 64 gives 203 blocks. A project is saved after each of them and opened in the second
    // instance, so a mixture of both presets would show at whichever block it occurs.
    for (int block = 0; block < 13000 / 64; ++block)
    {
        play (0.5f, 64, 64);
        juce::MemoryBlock project;
        instance->processor.getStateInformation (project);
        other.processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
        const auto& preset = other.processor.chain.preset;
        const auto isNew = preset.name == "Next";
        ASSERT_TRUE (isNew || preset.name == "Mine") << preset.name;
        ASSERT_EQ (preset.favourite, ! isNew) << block;
        ASSERT_EQ (preset.star, ! isNew) << block;
        // 0.5 and 0.25 are the values of Output saved with "Next" and "Mine".
        ASSERT_FLOAT_EQ (other.processor.chain.host_params[0]->param->getValue(), isNew ? 0.5f : 0.25f) << block;
        // Counts the blocks after which a project already holds the new preset while the host has
        // heard nothing. Such a block would leave the host with a change it doesn't know of.
        changes += isNew && host.heard.empty() ? 1 : 0;
    }
    EXPECT_EQ (other.processor.chain.preset.name, "Next");
    EXPECT_EQ (changes, 0) << "the host hears of it when it is done";
    EXPECT_EQ (host.heard, std::vector<juce::String>{ "Next" });
    // The listener is a local and the instance outlives it, so it has to be taken off before it
    // goes.
    instance->processor.removeListener (&host);
}

// The project is opened after the preset was queued but before a block was played. The preset must
// be dropped then, not arrive later and replace the project's sound.
TEST_F (Presets, GiveWayToAProjectThatOpensMeanwhile)
{
    set ("Output", 0.5f);
    const auto next = save ("Next");
    set ("Output", 0.25f);
    save ("Mine");
    juce::MemoryBlock project;
    instance->processor.getStateInformation (project);
    instance->processor.queuePreset (next);
    instance->processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    play (0.0f, 13000, 512);
    EXPECT_EQ (instance->processor.chain.preset.name, "Mine");
    EXPECT_FLOAT_EQ (param ("Output").getValue(), 0.25f);
}

TEST_F (Presets, LoadAtOnceWhereNobodyHearsThem)
{
    set ("Output", 0.5f);
    const auto file = save ("Quiet");
    set ("Output", 1.0f);
    play (0.0f, 64, 64);
    instance->loseHost();
    window->post (named (QueuePreset{ file }));
    window->link.tick();
    // No block is played once the host is lost, so the load depends on these calls alone.
    // Finishing the file jobs first makes sure that each call finds their results.
    for (int look = 0; look < 2; ++look)
    {
        instance->processor.files.finishAll();
        instance->processor.driveWithoutHost();
    }
    EXPECT_EQ (instance->processor.chain.preset.name, "Quiet");
    EXPECT_FLOAT_EQ (param ("Output").getValue(), 0.5f);
}

// The message is posted without a tick, then both window and instance are destroyed. Their ends
// must still carry the message over and finish the write, since the file is read right afterwards.
TEST_F (Presets, AreWrittenAlthoughTheWindowClosesAtOnce)
{
    const auto file = folder().getChildFile ("Last words.txt");
    window->post (named (SavePreset{ file }));
    window.reset();
    instance.reset();
    EXPECT_EQ (presetFile::read (file).error, 0);
}

TEST_F (Presets, KeepTheirNameWhenTheNextOneIsDamaged)
{
    save ("Mine");
    const auto broken = folder().getChildFile ("Broken.txt");
    broken.replaceWithText ("QOLT Calyth Pro_PRESET:!!!:ENDBroken(A00)");
    // The 7 goes out with the request and has to come back in the answer, although the preset that
    // is on has not changed.
    command (named (QueuePreset{ broken, 7 }));
    play (0.0f, 13000, 512);
    window->link.tick();
    const auto* answer = window->find<PresetIsOn>();
    ASSERT_NE (answer, nullptr);
    EXPECT_EQ (answer->preset.name, "Mine");
    EXPECT_EQ (answer->choice, 7);
    EXPECT_EQ (instance->processor.chain.preset.name, "Mine");
}

// The file name says what calls a preset: "=C3 Lead" answers to note 60 and "=64" to program 64,
// on channel 2 as the cases show.
TEST_F (Presets, AreCalledByNotesAndPrograms)
{
    instance->processor.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
    set ("Scale", 1.0f);
    save ("=C3 Lead");
    set ("Scale", 0.0f);
    save ("=64");
    // Marks the sound as edited, so that the cleared star after a call proves something.
    command (named (SetPresetEdited{ true }));

    struct Case
    {
        juce::MidiMessage message;
        const char* name; // null: nothing happens
        float scale;
    };
    using M = juce::MidiMessage;
    // The cases run in order, and each starts from the sound the last one left. Note 60 on channel
    // 1 calls nothing, on channel 2 it brings Scale to 1. Letting go of it and program 63, which
    // has no file, leave it there, and program 64 brings it back to 0.
    const Case cases[]{ { M::noteOn (1, 60, 1.0f), nullptr, 0.0f },
                        { M::noteOn (2, 60, 1.0f), "=C3 Lead", 1.0f },
                        { M::noteOff (2, 60), nullptr, 1.0f },
                        { M::programChange (2, 63), nullptr, 1.0f },
                        { M::programChange (2, 64), "=64", 0.0f } };
    for (const auto& [message, name, scale] : cases)
    {
        SCOPED_TRACE (message.getDescription());
        window->received.clear();
        sendMidi (message);
        // 512 samples are far fewer than the fade of a preset chosen in the window takes: one
        // called by a note has to be there sooner.
        play (0.0f, 512, 64);
        window->link.tick();
        // Activity is reported for notes, even those that call nothing, but not for program
        // changes.
        EXPECT_EQ (window->find (command::midiActivity) != nullptr, ! message.isProgramChange());
        EXPECT_EQ (param ("Scale").getValue(), scale);
        const auto* told = window->find<PresetIsOn>();
        ASSERT_EQ (told != nullptr, name != nullptr);
        if (told != nullptr)
        {
            EXPECT_EQ (told->preset.name, name);
            EXPECT_EQ (instance->processor.chain.preset.name, name);
            EXPECT_FALSE (instance->processor.chain.preset.star);
        }
    }
}

TEST_F (Presets, CalledByNotesAreAsAnyTrackSavedThemLast)
{
    instance->processor.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
    set ("Scale", 1.0f);
    const auto file = save ("=C3 Lead");
    // The text with Scale at 1, kept to be put back at the end as if another process had written
    // it.
    const auto first = file.loadFileAsString();
    const auto call = [this] { sendMidi (juce::MidiMessage::noteOn (2, 60, 1.0f)); };

    // An edited one, called again in an auto-save session, is what was saved.
    command (named (SetAutoSaveSession{ true }));
    set ("Dirt", 0.7f);
    command (named (SetPresetEdited{ true }));
    call();
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.7f);
    // The new window is made before the old one is destroyed by the assignment. The auto-save
    // session must end with the old one all the same, so the 0.1 set next is not saved.
    window = std::make_unique<Window> (instance->processor);
    set ("Dirt", 0.1f);
    command (named (SetPresetEdited{ true }));
    call();
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.7f) << "the session ended with its window";

    play (0.0f, 512, 64); // what the note has called settles
    // The second instance takes the fixture's place for a while, because set() and save() work on
    // whatever stands there.
    auto track = std::exchange (instance, std::make_unique<Instance>());
    // Needs the new instance in place already, as the window is made for its processor.
    auto itsWindow = std::exchange (window, std::make_unique<Window> (instance->processor));
    set ("Scale", 0.0f);
    save ("=C3 Lead");
    // Puts the first instance back. It must now learn of a file that the other one has saved.
    std::swap (track, instance);
    std::swap (itsWindow, window);
    juce::AudioBuffer<float> block (2, 64);
    juce::MidiBuffer midi;
    // Counted after the buffers are made, so that only allocations inside processBlock would show.
    const auto before = testing_dsp::allocations();
    instance->processor.processBlock (block, midi);
    EXPECT_EQ (testing_dsp::allocations(), before) << "others' files are no matter of the audio thread";
    // Takes up what another instance in this process has saved. The command after it is there for
    // its blocks and file jobs, not for its own effect.
    instance->processor.presetWatch.follow();
    command ({ .id = command::refreshActiveSlots }); // passes go by
    call();
    EXPECT_FLOAT_EQ (param ("Scale").getValue(), 0.0f);
    itsWindow.reset();

    // Another process says nothing.
    replaceFileSafely (file, first);
    // No save announces the text put back above, so the files themselves have to be looked at.
    // After that the note brings the first sound again, with Scale at 1.
    instance->processor.presetWatch.walk();
    command ({ .id = command::setHelpShown });
    call();
    EXPECT_FLOAT_EQ (param ("Scale").getValue(), 1.0f);
}

// In an auto-save session the edits are saved before a note replaces them. A sound without a file
// has nowhere to go, so it gets a new file that must not overwrite one of the same name.
TEST_F (Presets, CalledByNotesReplaceNoEditsOfASoundWithoutAFile)
{
    instance->processor.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
    save ("=C3 Lead");
    const auto mine = save ("Mine");
    const auto text = mine.loadFileAsString();
    command (named (SetAutoSaveSession{ true }));
    // Mine.txt exists, so the edits of "Mine" go to "Mine(2).txt", and those of "INIT" to
    // "INIT(2).txt". Of "../../Other" only the last part counts: they go to "Other.txt" inside the
    // presets folder, not two levels above it.
    for (const juce::String name : { "Mine", "INIT", "../../Other" })
    {
        instance->processor.chain.preset.file = juce::File(); // it came with a project
        instance->processor.chain.preset.name = name;
        set ("Dirt", 0.7f);
        command (named (SetPresetEdited{ true }));
        sendMidi (juce::MidiMessage::noteOn (2, 60, 1.0f));
        EXPECT_NE (param ("Dirt").getValue(), 0.7f) << "the note is heard at once";
        // Serves only to let the blocks and file jobs run that write the edits.
        command ({ .id = command::setHelpShown });
        const auto kept = name.fromLastOccurrenceOf ("/", false, false);
        load (folder().getChildFile (kept + (name == kept ? "(2).txt" : ".txt")));
        EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.7f) << name;
    }
    EXPECT_EQ (mine.loadFileAsString(), text);
}

// The called preset is heard before the save of the edits is known to have failed. The edited
// sound must then come back whole, with its values, star, file and name, as it exists nowhere
// else.
TEST_F (Presets, CalledByNotesGiveWayToEditsThatTheDiskHasNoRoomFor)
{
    instance->processor.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
    const auto mine = save ("Mine");
    save ("=C3 Lead");
    command (named (SetAutoSaveSession{ true }));
    for (const auto& file : { mine, juce::File() }) // the second sound came with a project
    {
        load (mine);
        instance->processor.chain.preset.file = file;
        set ("Dirt", 0.7f);
        command (named (SetPresetEdited{ true }));
        // The disk counts as full as long as this lives. It ends with each pass of the loop, so
        // the load at the start of the next one has room again.
        const FullDisk full;
        sendMidi (juce::MidiMessage::noteOn (2, 60, 1.0f));
        EXPECT_NE (param ("Dirt").getValue(), 0.7f);
        command ({ .id = command::setHelpShown });
        EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.7f);
        EXPECT_TRUE (instance->processor.chain.preset.star);
        EXPECT_EQ (instance->processor.chain.preset.file, file);
        EXPECT_EQ (instance->processor.chain.preset.name, "Mine");
        EXPECT_NE (window->find<PresetSaveFailed>(), nullptr) << "the user is told";
    }
}

TEST_F (Presets, KeepTheEditsOfInitOnceAndNeverLoseThem)
{
    const auto next = save ("Next");
    load (folder().getChildFile ("INIT.txt"));
    command (named (SetAutoSaveSession{ true }));
    const auto edit = [this]
    {
        set ("Dirt", 0.7f);
        command (named (SetPresetEdited{ true }));
    };
    edit();
    // Three commands take 3 * 256 = 768 samples, so INIT is still on and edited when the second
    // and third choice arrive. The edits must go to one file, INIT(2), and not to one for each
    // choice.
    for (int i = 0; i < 3; ++i) // faster than presets come
        command (named (QueuePreset{ next }));
    EXPECT_TRUE (folder().getChildFile ("INIT(2).txt").existsAsFile());
    EXPECT_FALSE (folder().getChildFile ("INIT(3).txt").exists());

    load (folder().getChildFile ("INIT.txt"));
    edit();
    // A regular file in place of the folder makes the save fail. The next preset must then stay
    // away, because loading it would lose the edits.
    instance->processor.presetsFolder = next; // no folder: nothing can be saved there
    load (next);
    EXPECT_EQ (instance->processor.chain.preset.name, "INIT");
    EXPECT_TRUE (instance->processor.chain.preset.star);
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.7f);
}

TEST_F (Presets, KeepWhatALearnedControllerTurned)
{
    // "Mine" is saved last and is therefore the preset that the controller changes.
    const auto next = save ("Next"), mine = save ("Mine");
    command (named (SetAutoSaveSession{ true }));
    const auto dirt = instance->processor.chain.get_SG (0, 6, 0, 0)->SG_PROPS.hostParamIndex;
    command (named (EditMidiBinding{ dirt, EditMidiBinding::How::learn }));
    // The first controller message after the request is bound to Dirt and moves it as well: 127 of
    // 127 is 1. No message marks the preset as edited, so turning the controller alone has to get
    // it saved.
    sendMidi (juce::MidiMessage::controllerEvent (2, 20, 127));
    load (next);
    EXPECT_NE (param ("Dirt").getValue(), 1.0f);
    load (mine);
    EXPECT_EQ (param ("Dirt").getValue(), 1.0f);
}

TEST_F (Presets, KeepTheirStarAndTheirPlaceInAnAutoSaveSession)
{
    const auto next = save ("Next"), starred = folder().getChildFile ("Starred.txt"),
               moved = folder().getChildFile ("Moved.txt");
    command (named (SavePreset{ .file = starred, .isFavourite = true }));
    load (next);
    load (starred);
    command (named (SetAutoSaveSession{ true }));
    starred.moveFileTo (moved);
    // The edits made afterwards must go to the new place. If the old path were kept, saving would
    // bring Starred.txt back and leave the moved file as it was.
    command (named (PresetFileMoved{ moved }));
    command (named (SetPresetEdited{ true }));
    load (next);
    EXPECT_FALSE (starred.exists());
    // value_or lets a file without a tag fail the check instead of reading an empty optional.
    EXPECT_TRUE (PresetTag::of (moved).value_or (PresetTag()).isFavourite());
}

TEST_F (Presets, AreSavedAsTheyAreShownWhileTheyLoad)
{
    set ("Output", 0.5f);
    const auto next = save ("Next");
    set ("Output", 0.25f);
    save ("Mine");
    const auto broken = folder().getChildFile ("Broken.txt"), copy = folder().getChildFile ("Copy.txt");
    broken.replaceWithText ("QOLT Calyth Pro_PRESET:!!!:ENDBroken(A00)");
    // The broken one has to come first, because the second pass leaves Copy.txt behind. The save
    // arrives while the chosen preset still loads and has to wait for it: if that fails nothing is
    // written, else the file holds the new sound.
    for (const auto& [chosen, isThere] : { std::pair (broken, false), { next, true } })
    {
        command (named (QueuePreset{ chosen }));
        command (named (SavePreset{ copy }));
        play (0.0f, 13000, 512);
        command ({ .id = command::setHelpShown });
        EXPECT_EQ (copy.exists(), isThere);
        EXPECT_EQ (instance->processor.chain.preset.name, isThere ? "Copy" : "Mine");
    }
    // Moves Output away from the saved value, so that the 0.5 below can only come from the copy.
    set ("Output", 0.25f);
    load (copy);
    EXPECT_FLOAT_EQ (param ("Output").getValue(), 0.5f);
}

// While the host plays, a value it has just moved outranks the preset's. Values that an earlier
// preset has set must not be mistaken for such moves.
TEST_F (Presets, LeaveToTheHostWhatTheHostHasJustMoved)
{
    std::array<juce::File, 2> files;
    for (const auto i : { 0, 1 })
    {
        set ("Dirt", i == 0 ? 0.2f : 0.7f);
        set ("Scale", i == 0 ? 0.0f : 1.0f);
        files[static_cast<size_t> (i)] = save (i == 0 ? "One" : "Two");
    }
    PlayHead host;
    host.position.setIsPlaying (true);
    instance->processor.setPlayHead (&host);

    // One preset after the other: what the first one set doesn't count as the host's.
    load (files[0]);
    load (files[1]);
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.7f);

    param ("Dirt").setValue (0.9f);
    // One block between the move and the load lets the processor notice that the host has moved
    // Dirt.
    play (0.0f, 64, 64);
    load (files[0]);
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.9f);
    EXPECT_FLOAT_EQ (node ("Dirt"), 0.9f) << "engine and host agree";
    EXPECT_EQ (param ("Scale").getValue(), 0.0f) << "lists always follow the preset";
    // The play head is a local that the processor still points to, so it is taken away before it
    // is destroyed.
    instance->processor.setPlayHead (nullptr);
}

// A value that the host sends after a load, or during it, must win over the loaded one in the
// engine too, within a single block.
TEST_F (Presets, GiveWayToTheFirstPointOfAutomation)
{
    auto& plugin = instance->processor;
    plugin.set_QOLT_Preference (preference::midiLoadsPresets, true, {});
    PlayHead host; // stands still: else presets would leave to it what it has just moved
    plugin.setPlayHead (&host);

    /** The host's lanes, which may also run on while it is being told of new values. */
    struct Lanes final : juce::AudioProcessorListener
    {
        explicit Lanes (juce::AudioProcessor& p)
            : processor (p)
        {
            processor.addListener (this);
        }
        ~Lanes() override { processor.removeListener (this); }

        void say (float value) const
        {
            for (auto* parameter : processor.getParameters())
                parameter->setValue (value);
        }
        void audioProcessorParameterChanged (juce::AudioProcessor*, int, float) override
        {
            // Emptied before the values are sent, so that notifications caused by say() can't
            // start it over again.
            if (const auto value = std::exchange (next, std::nullopt))
                say (*value);
        }
        void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails&) override {}

        juce::AudioProcessor& processor;
        // Empty except while a project opens: then it holds the value to send from within the
        // first notification.
        std::optional<float> next;
    } lanes (plugin);

    for (const auto said : { 0.0f, 1.0f })
    {
        // Project and preset hold the opposite of what the lanes say. With said at 0 both hold 1,
        // so a control that ends at 1 has missed the host's value.
        lanes.say (1.0f - said);
        save ("=C3 Lead");
        juce::MemoryBlock project;
        plugin.getStateInformation (project);
        const auto restore = [&]
        { plugin.setStateInformation (project.getData(), static_cast<int> (project.getSize())); };

        const std::pair<const char*, std::function<void()>> cases[]{
            { "after a project", [&] { restore(), lanes.say (said); } },
            { "while a project opens", [&] { lanes.next = said, restore(); } },
            { "after a preset", [&] { sendMidi (juce::MidiMessage::noteOn (2, 60, 1.0f)), lanes.say (said); } },
        };
        for (const auto& [when, run] : cases)
        {
            lanes.say (said); // as before, which is no reason to miss it
            play (0.0f, 64, 64);
            run();
            play (0.0f, 64, 64);
            // Looks at the controls of the engine, because the host's parameters would show the
            // right value even if the engine had missed it.
            for (const auto& record : plugin.chain.host_params)
            {
                EXPECT_EQ (record->control->SG_PROPS.SG_GUI_POS_CURRENT_IN, said) << record->name << ' ' << when;
            }
        }
    }
    plugin.setPlayHead (nullptr);
}

// All five controls are saved at 1 and set to 0 before each load, so a 1 afterwards means loaded
// and a 0 means left alone.
TEST_F (Presets, LeaveLockedControlsAlone)
{
    const std::array names{ "Volume Rate", "Pitch Rate", "Filter Rate", "Dirt", "Scope Mode" };
    for (const auto* name : names)
        set (name, 1.0f);
    const auto file = save ("All up");
    juce::MemoryBlock state;
    instance->processor.getStateInformation (state);

    UserLocks locks{};
    locks[static_cast<size_t> (instance->processor.chain.get_SG (0, 35, 0, 1)->SG_PROPS.masterIndex)] =
        true; // the pitch rate
    // Handed over apart from the lock mode. In the table below, these locks count only in mode 3.
    _QOLT_set_all_lock_user (locks);

    struct Case
    {
        int mode;
        std::array<bool, 5> loaded; // what only shows something never is
    };
    // Mode -1 locks nothing. Modes 0 to 2 spare the volume, pitch or filter rate in turn, and Dirt
    // with it. Mode 3 spares only what the user has locked, here the pitch rate. Scope Mode stays
    // at 0 in all of them.
    constexpr Case cases[]{ { -1, { true, true, true, true, false } },
                            { 0, { false, true, true, false, false } },
                            { 1, { true, false, true, false, false } },
                            { 2, { true, true, false, false, false } },
                            { 3, { true, false, true, true, false } } };
    for (const auto& [mode, loaded] : cases)
    {
        for (const auto* name : names)
            set (name, 0.0f);
        command (named (SetLockMode{ mode }));
        load (file);
        for (size_t i = 0; i < names.size(); ++i)
            EXPECT_EQ (param (names[i]).getValue(), loaded[i] ? 1.0f : 0.0f) << names[i] << " in mode " << mode;
    }
    // Mode 3 is still on here, but locks hold back presets and not projects.
    instance->processor.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    EXPECT_EQ (param ("Scope Mode").getValue(), 1.0f) << "a project takes everything back";

    set ("Volume Rate", 0.0f);
    command (named (SetLockMode{ -1 }));
    // Cleared, so that the star below can only come from loading the part.
    instance->processor.chain.preset.star = false;
    command (named (LoadPresetPart{ file, 0 }));
    EXPECT_TRUE (instance->processor.chain.preset.star) << "what comes of it is saved nowhere";
    EXPECT_EQ (param ("Volume Rate").getValue(), 0.0f);
    load (file);
    EXPECT_EQ (param ("Volume Rate").getValue(), 1.0f) << "a part locks the rest only for itself";

    set ("Volume Rate", 0.0f);
    command (named (SetLockMode{ 0 }));
    // The mode is set and the preset queued by a window that is gone before the load ends. The
    // load has to keep the mode it was asked for with, while the chain itself goes back to -1.
    window->post (named (QueuePreset{ file }));
    window.reset();
    play (0.0f, 13000, 512);
    EXPECT_EQ (param ("Volume Rate").getValue(), 0.0f) << "also when the window closes at once";
    EXPECT_EQ (instance->processor.chain.preset.lock_mode, -1);
}

TEST_F (Presets, BrokenFilesChangeNothingAndSayWhy)
{
    set ("Dirt", 0.3f);
    const auto broken = folder().getChildFile ("Broken.txt");
    broken.replaceWithText ("QOLT Calyth Pro_PRESET:!!!:ENDBroken(A00)");
    load (broken);
    // The codes tell the cases apart: 3 for a damaged text, 10 for a file that isn't there, and 0
    // further down for a project cut in half.
    EXPECT_EQ (window->find<PresetLoadFailed>()->error, 3);
    load (folder().getChildFile ("Nowhere.txt"));
    EXPECT_EQ (window->find<PresetLoadFailed>()->error, 10);

    // A project is opened before anybody can see a message.
    window.reset();
    juce::MemoryBlock project;
    instance->processor.getStateInformation (project);
    // Half of the bytes make a state that can't be read. There is no window to tell, so the
    // failure has to be kept until one is greeted, and the sound must stay as it was.
    instance->processor.setStateInformation (project.getData(), static_cast<int> (project.getSize() / 2));
    play (0.0f, 512, 64);
    window = std::make_unique<Window> (instance->processor);
    instance->processor.greetEditor();
    window->link.tick();
    ASSERT_NE (window->find<PresetLoadFailed>(), nullptr);
    EXPECT_EQ (window->find<PresetLoadFailed>()->error, 0);
    EXPECT_FLOAT_EQ (param ("Dirt").getValue(), 0.3f);

    // The host found a whole one before anybody looked.
    window.reset();
    // First half the state, then the whole one. The success must wipe out the failure remembered
    // before it, or the next window would report a problem that is over.
    for (const auto part : { 2, 1 })
        instance->processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()) / part);
    window = std::make_unique<Window> (instance->processor);
    instance->processor.greetEditor();
    window->link.tick();
    EXPECT_EQ (window->find<PresetLoadFailed>(), nullptr);
}

TEST_F (Presets, FactoryPresetsAreInstalledOnceAndAgain)
{
    instance->processor.files.finishAll();
    const auto presets = folder().findChildFiles (juce::File::findFiles, true, "*.txt");
    ASSERT_EQ (static_cast<size_t> (presets.size()), PRESET_BUNDLE_STRINGS.size());

    // Three files, three rules for the next start: one with the user's text stays, a deleted one
    // stays away, and an empty one is written anew.
    presets[0].replaceWithText ("the user's own");
    presets[1].deleteFile();
    presets[2].replaceWithText ({}); // a power cut leaves this of a new file
    // A second processor on the same home folder stands for the next start of the plugin.
    PAXEAudioProcessor next;
    next.files.finishAll();
    EXPECT_FALSE (presets[1].exists());
    EXPECT_EQ (presetFile::read (presets[2]).error, 0);

    // Asked for by hand, the installation also brings back the deleted file, but still leaves the
    // user's text alone.
    command ({ .id = command::installFactory });
    ASSERT_NE (window->find<FactoryInstalled>(), nullptr);
    EXPECT_EQ (window->find<FactoryInstalled>()->failures, 0);
    EXPECT_EQ (presets[0].loadFileAsString(), "the user's own");
    EXPECT_TRUE (presets[1].existsAsFile());
}

#if JUCE_LINUX
TEST_F (Presets, TheFirstOnePickedWaitsForNoOther)
{
    // Ends the file jobs of the fixture's own instance first, so that their waits are not counted
    // below.
    instance->processor.files.finishAll();
    ASSERT_TRUE (folder().deleteRecursively());
    const auto before = waitsForDisk.load();
    Instance first;
    first.processor.files.finishAll();
    // A wait for each of the files would exceed this many times over, so they can't be synced one
    // by one during the installation.
    EXPECT_LT (waitsForDisk - before, 10) << "the sound rests until the factory presets are there";
}
#endif

TEST_F (Presets, FactoryPresetsComeOnceThereIsRoom)
{
    instance->processor.files.finishAll();
    folder().deleteRecursively();
    {
        // Declared before the processor and so destroyed after it: the disk is still full while
        // the processor ends its file jobs. The failed attempt must not count as installed, or the
        // next start would skip it.
        const FullDisk full;
        PAXEAudioProcessor first;
    }
    PAXEAudioProcessor next;
    next.files.finishAll();
    EXPECT_EQ (static_cast<size_t> (presetFile::findIn (folder()).size()), PRESET_BUNDLE_STRINGS.size());
}

TEST_F (Presets, FactoryPresetsFillTheirFoldersAndLoad)
{
    instance->processor.files.finishAll();
    // The counts add up to 400, and each folder is searched without its subfolders.
    const std::map<juce::String, int> folders{
        { "QOLT Factory - Enhancer", 74 }, { "QOLT Factory - Replacer", 95 }, { "QOLT Factory - Sequence", 103 },
        { "QUILM AUDIO Bass", 40 },        { "QUILM AUDIO Drum", 40 },        { "QUILM AUDIO Fx", 8 },
        { "QUILM AUDIO Melody", 40 },
    };
    EXPECT_EQ (folder().getNumberOfChildFiles (juce::File::findDirectories), 7);
    std::set<juce::String> names;
    for (const auto& [pack, count] : folders)
    {
        const auto files = folder().getChildFile (pack).findChildFiles (juce::File::findFiles, false);
        EXPECT_EQ (files.size(), count) << pack;
        for (const auto& file : files)
        {
            const auto name = file.getFileNameWithoutExtension();
            // Compared in lower case and across all packs, as names that differ only in case would
            // clash on some file systems.
            EXPECT_TRUE (names.insert (name.toLowerCase()).second) << name << " is there twice";
            EXPECT_LT (name.length(), 23) << name << " doesn't fit into the preset bar";
            EXPECT_TRUE (name.containsChar (' ')) << name << " has no family";

            const auto tag = PresetTag::of (file);
            // The tag in the file must repeat the path it is stored under, pack and name with a
            // slash between, and carry neither the user's mark nor the favourite's.
            EXPECT_TRUE (tag && tag->name == pack + "/" + name && ! tag->isUsers() && ! tag->isFavourite()) << name;
            const auto preset = presetFile::read (file);
            EXPECT_TRUE (preset.error == 0 && instance->processor.chain.Load_QOLT_Preset (preset, false)) << name;
        }
    }
}

// The settings are sent by one window and read from the greeting of the next, so the processor has
// to keep them in between.
TEST_F (Presets, AndAllElseInTheirBarStayAsTheLastWindowLeftThem)
{
    command (named (settingMessage::SetHelpShown{ true }));
    command (named (settingMessage::SetSettingsShown{ true }));
    command (named (settingMessage::SetMeterMode{ 2 }));
    window.reset();
    window = std::make_unique<Window> (instance->processor);
    instance->processor.greetEditor();
    window->link.tick();
    const auto* state = window->find<BrowserState>();
    ASSERT_NE (state, nullptr);
    EXPECT_TRUE (state->showsHelp && state->showsSettings);
    EXPECT_EQ (state->meterMode, 2);
}

TEST_F (Presets, ControllersAreLearnedForTheProjectWhileAWindowIsOpen)
{
    const auto& chain = instance->processor.chain;
    const auto dirt = chain.get_SG (0, 6, 0, 0)->SG_PROPS.hostParamIndex;
    // The closed window comes first, while the map is still empty. Closing it has to end the
    // learning, so the controller adds nothing. The second pass, with a window open, adds one
    // entry and counts as a change to the project.
    for (const auto isOpen : { false, true })
    {
        command (named (EditMidiBinding{ dirt, EditMidiBinding::How::learn }));
        if (! isOpen)
            window.reset();
        play (0.0f, 64, 64);
        const auto changes = instance->processor.projectChanges.load();
        sendMidi (juce::MidiMessage::controllerEvent (2, 20, 1));
        EXPECT_EQ (chain.midi.map.size(), isOpen ? 1u : 0u);
        EXPECT_EQ (instance->processor.projectChanges > changes, isOpen)
            << "the host asks before it closes the project";
        if (! isOpen)
            window = std::make_unique<Window> (instance->processor);
    }
    const auto changes = instance->processor.projectChanges.load();
    command ({ .id = command::clearMidiMappings });
    EXPECT_GT (instance->processor.projectChanges, changes);
}

TEST_F (Presets, DefaultMidiMapSurvivesARestart)
{
    const auto flag = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile ("midiauto.txt");
    // Switches the default map on. The refresh further down then stores the learned map, which the
    // next instance finds without being given a project.
    flag.replaceWithText ("On");
    const auto& chain = instance->processor.chain;
    const auto dirt = chain.get_SG (0, 6, 0, 0)->SG_PROPS.hostParamIndex;
    command (named (EditMidiBinding{ dirt, EditMidiBinding::How::learn }));
    sendMidi (juce::MidiMessage::controllerEvent (2, 20, 1));
    command ({ .id = command::refreshMidiDefault });

    Instance other;
    ASSERT_EQ (other.processor.chain.midi.map.size(), 1u);
    EXPECT_EQ (other.processor.chain.midi.map[0].channel, 2);
    EXPECT_EQ (other.processor.chain.midi.map[0].host_param_index, dirt);

    // It stays out of a project that has a map of its own.
    auto& own = other.processor.chain;
    // Replaces the binding that came with the default map: Dirt now answers to controller 30 on
    // channel 3.
    own.setMidiBinding (dirt, 3, 30);
    juce::MemoryBlock project;
    other.processor.getStateInformation (project);
    Instance later;
    later.processor.setStateInformation (project.getData(), static_cast<int> (project.getSize()));
    // One entry, not two: the project's map takes the place of the default one and is not added to
    // it.
    ASSERT_EQ (later.processor.chain.midi.map.size(), 1u);
    EXPECT_EQ (later.processor.chain.midi.map[0].channel, 3);

    command ({ .id = command::clearMidiMappings });
    // The answer comes with this second command, as each command() first empties what the window
    // has received. It must show the map as the clearing left it.
    command (named (SetMidiLearn{ false }));
    const auto* answer = window->find<MidiMapChanged>();
    ASSERT_NE (answer, nullptr);
    EXPECT_TRUE (answer->map.empty());
}
