#include "processor/PluginProcessor.h"
#include "chain/FactoryPresets.h"
#include "chain/SettingMessages.h"
#include "tables/Preferences.h"
#include "tables/UserFolders.h"

#include <iostream>

namespace
{
constexpr double lowestSampleRate = 44100.0;
constexpr double highestSampleRate = 1536000.0; // above any sound card; delay lines grow with it

/** The parameter that follows the notes played, or null. */
juce::RangedAudioParameter* findCentreNote (const Engine_FX_Chain& chain)
{
    for (auto& record : chain.host_params)
        if (record->name.equalsIgnoreCase ("Quvex Center Note"))
            return record->param;
    return nullptr;
}

bool wantsMidiDefault (const juce::File& preferencesFolder)
{
    return preferencesFolder.getChildFile ("midiauto.txt").existsAsFile();
}
} // namespace

PAXEAudioProcessor::PAXEAudioProcessor()
    : AudioProcessor (BusesProperties()
                          .withInput ("Input", juce::AudioChannelSet::stereo(), true)
                          .withOutput ("Output", juce::AudioChannelSet::stereo(), true))
    , preferencesFolder (userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences())
{
    incoming.reserve (CommandRing::capacity);
    outgoing.reserve (CommandRing::capacity);

    fastAnimation = get_QOLT_Preference (preference::fastAnimation) == 1;
    midiMovesNote = get_QOLT_Preference (preference::midiToNote) == 1;
    midiLoadsPresets = get_QOLT_Preference (preference::midiLoadsPresets) == 1;
    chain.compute_waveforms = get_QOLT_Preference (preference::waveforms) == 1;
    chain.aligns_grid = get_QOLT_Preference (preference::optimizeOnGridExit) == 1;

    browser.helpShown = preferencesFolder.getChildFile ("helpactive.txt").existsAsFile();
    update_midiauto();
    chain.prepareToPlay (sampleRate);
    userFolders::_get_path_QOLT_CURRENT_PLUGIN_Updates();
    chain.loadBuiltInStructure();

    userFolders::_get_path_QOLT_SHAPES_LFO();
    userFolders::_get_path_QOLT_SHAPES_MESHMOD();
    userFolders::_get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN_TRAINING_DATA();
    const auto lacksPresets = areFactoryPresetsDue();
    presetsFolder = userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets();
    Create_factory_presets_from_bundle (true);
    if (lacksPresets)
        installFactoryPresets();
    else
        files.run (
            []
            {
                mendFactoryPresets();
                return [] (PAXEAudioProcessor&) {};
            });

    for (auto& record : chain.host_params)
        addParameter (record->unregistered.release());
    centreNote = findCentreNote (chain);

    if (const auto standard = presetsFolder.getChildFile ("INIT.txt"); standard.existsAsFile())
        chain.Load_QOLT_Preset (Engine_FX_Chain::readPreset (standard), true);
    chain.HOST_PARAM_update_from_host (true, false); // parameters round to their own steps
    if (midiLoadsPresets)
    {
        presetWatch.start();
        midiPresets.ACTIVATOR_STORE_ALL_TEXTS (presetsFolder);
    }
}

PAXEAudioProcessor::~PAXEAudioProcessor()
{
    destroying = true;
    presetWatch.stop();
}

bool PAXEAudioProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    const auto in = layout.getMainInputChannelSet();
    const auto out = layout.getMainOutputChannelSet();
    const auto mono = juce::AudioChannelSet::mono();
    const auto stereo = juce::AudioChannelSet::stereo();
    return (in == mono && (out == mono || out == stereo)) || (in == stereo && out == stereo);
}

void PAXEAudioProcessor::prepareToPlay (double hostSampleRate, int)
{
    {
        const juce::ScopedLock lock (getCallbackLock()); // the window may be driving the engine
        sampleRate =
            hostSampleRate > lowestSampleRate ? std::min (hostSampleRate, highestSampleRate) : lowestSampleRate;
        chain.prepareToPlay (sampleRate);
        resyncRequested = true;
        beginOutOfSilence();
        lastBlockMs = juce::Time::getMillisecondCounter();
    }
    setLatencySamples (0);
}

/** Audacity switches a VST2 on with its window and sets the project's sample rate later, when the framework no longer
    passes it on. Its seconds still tell it. A host that tells beats as well is a DAW, and sets its rate in time. */
void PAXEAudioProcessor::followSampleRate (const juce::AudioPlayHead::PositionInfo& told)
{
    constexpr juce::int64 enoughSamples = 256; // they are whole, the seconds are not
    const auto samples = told.getTimeInSamples().orFallback (0);
    const auto seconds = told.getTimeInSeconds().orFallback (0.0);
    if (wrapperType != wrapperType_VST || told.getPpqPosition().hasValue() || samples < enoughSamples || seconds <= 0.0)
        return;

    constexpr double tolerance = 0.01;
    const auto rate =
        std::clamp (std::round (static_cast<double> (samples) / seconds), lowestSampleRate, highestSampleRate);
    if (std::abs (rate / sampleRate - 1.0) <= tolerance)
        return;

    const auto heard = seams;
    prepareToPlay (rate, 0); // Allowed here: it happens once, else every shape plays out of time.
    seams = heard;
    soundChangesAtOnce();
}

bool PAXEAudioProcessor::isHostProcessing (std::uint32_t withinMs) const noexcept
{
    return juce::Time::getMillisecondCounter() - lastBlockMs.load (std::memory_order_relaxed) <= withinMs;
}

//======================================================================================================================

int PAXEAudioProcessor::get_QOLT_Preference (int index) { return preference::read (preferencesFolder, index) ? 1 : 0; }

void PAXEAudioProcessor::set_QOLT_Preference (int index, bool value, const juce::String& folder)
{
    if (! juce::isPositiveAndBelow (index, preference::count))
        return;

    files.run (
        [index, value, folder, where = preferencesFolder]
        {
            return [index, holds = preference::write (where, index, value, folder)] (PAXEAudioProcessor& p)
            { p.applyPreference (index, holds); };
        });
}

void PAXEAudioProcessor::applyPreference (int index, bool value)
{
    post (named (settingMessage::PreferenceChanged{ index, value }));

    if (index == preference::midiLoadsPresets)
    {
        midiLoadsPresets = value;
        refreshMidiPresets();
        value ? presetWatch.start() : presetWatch.stop(); // Allowed here: the user switched it.
    }
    else if (index == preference::midiToNote)
        midiMovesNote = value;
    else if (index == preference::fastAnimation)
        fastAnimation = value;
    else if (index == preference::waveforms)
        chain.compute_waveforms = value;
    else if (index == preference::optimizeOnGridExit)
        chain.aligns_grid = value;
}

void PAXEAudioProcessor::update_midiauto()
{
    chain.midi.user_default =
        Engine_FX_Chain::loadMIDIMappingFromFile (Engine_FX_Chain::midiDefaultFile (preferencesFolder));
    chain.set_MIDIAUTO_ON (wantsMidiDefault (preferencesFolder), false);
}

void PAXEAudioProcessor::saveMidiDefault()
{
    files.run (
        [folder = preferencesFolder, map = chain.midi.map]
        {
            const auto isWanted = wantsMidiDefault (folder);
            if (isWanted)
                Engine_FX_Chain::saveMIDIMappingToFile (map, Engine_FX_Chain::midiDefaultFile (folder));
            return [isWanted] (PAXEAudioProcessor& p) { p.chain.set_MIDIAUTO_ON (isWanted, true); };
        });
}

void PAXEAudioProcessor::installFactoryPresets()
{
    files.run (
        []
        {
            return [failures = Create_factory_presets_from_bundle (false)] (PAXEAudioProcessor& p)
            {
                p.post (named (presetMessage::FactoryInstalled{ failures }));
                p.refreshMidiPresets();
            };
        });
}

void PAXEAudioProcessor::refreshMidiPresets()
{
    PresetWatch::tellAll();
    if (midiLoadsPresets)
        presetWatch.follow();
}

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter()
{
    // The framework's own program goes on without a display until it crashes.
    if (juce::PluginHostType::getPluginLoadedAs() == juce::AudioProcessor::wrapperType_Standalone
        && juce::Desktop::getInstance().getDisplays().displays.isEmpty())
    {
        std::cerr << "QOLT Calyth Pro needs a display, and \""
                  << juce::SystemStats::getEnvironmentVariable ("DISPLAY", {}) << "\" doesn't answer.\n";
        juce::Process::terminate();
    }
    return new PAXEAudioProcessor();
}
