/*
 * Loads the built plugin through HostedPlugin and checks what a host can see of it: description,
 * channel layouts, saved state, preset changes and how it bears senseless input. The Host tests
 * run once for each entry of formats, and SetUp loads a fresh plugin for them; the last test loads
 * the VST2 by itself. Sound is processed only after prepare, and the transport handed to the
 * plugin must live as long as it is in use.
 */
#include "HostedPlugin.h"
#include "tests/dsp/Allocations.h"
#include <gtest/gtest.h>

namespace
{
struct Format
{
    const char* name;
    const char* path;
    int uniqueId; // 0: made up by the host
};

void PrintTo (const Format& format, std::ostream* out) { *out << format.name; }

const Format formats[]{ { "VST3", CALYTH_VST3, 0 }, { "VST", CALYTH_VST2, 0x43797468 } }; // "Cyth"

/** A transport that jumps about and tells nonsense, another one each time. */
struct StrayTransport final : juce::AudioPlayHead
{
    juce::Optional<PositionInfo> getPosition() const override
    {
        using Limits = std::numeric_limits<double>;
        constexpr double numbers[]{ 0.0, 1.0, 999.0, -3.0, 1e300, 1e-300, Limits::quiet_NaN(), Limits::infinity() };
        const auto any = [&] { return numbers[random.nextInt (std::size (numbers))]; };
        PositionInfo position;
        position.setBpm (any());
        position.setTimeSignature (TimeSignature{ random.nextInt (3), random.nextInt (3) });
        // One time in four this is the largest position there is, where adding a block length
        // would overflow. Otherwise it is a value of either sign, up to about 2^30.
        position.setTimeInSamples (random.nextInt (4) == 0 ? std::numeric_limits<juce::int64>::max()
                                                           : random.nextInt() / 2);
        position.setTimeInSeconds (any());
        position.setPpqPosition (any());
        position.setIsPlaying (random.nextBool());
        return position;
    }

    // Mutable because getPosition is const yet has to draw numbers. The fixed seed makes a failure
    // repeatable.
    mutable juce::Random random{ 1 };
};

/** Runs each test with the built VST3 and the built VST2. */
struct Host : testing::TestWithParam<Format>
{
    void SetUp() override
    {
        juce::String error;
        plugin = HostedPlugin::load (juce::String::fromUTF8 (GetParam().path), error);
        ASSERT_NE (plugin, nullptr) << error;
    }

    std::unique_ptr<HostedPlugin> plugin;
};
} // namespace

TEST_P (Host, SeesWhoThePluginIs)
{
    const auto description = plugin->instance().getPluginDescription();
    EXPECT_EQ (description.descriptiveName, "QOLT Calyth Pro");
    EXPECT_EQ (description.manufacturerName, "QOLT Audio");
    EXPECT_EQ (description.pluginFormatName, GetParam().name);
    EXPECT_FALSE (description.isInstrument);
    EXPECT_TRUE (plugin->instance().acceptsMidi());
    EXPECT_TRUE (plugin->instance().producesMidi());
    EXPECT_TRUE (plugin->instance().hasEditor());
    EXPECT_EQ (plugin->instance().getLatencySamples(), 0);
    EXPECT_LE (plugin->instance().getNumPrograms(), 1);
    // Only the VST2 has an id to compare; the 0 of the VST3 lets any id pass.
    EXPECT_TRUE (GetParam().uniqueId == 0 || GetParam().uniqueId == description.uniqueId);
}

TEST_P (Host, OffersMonoAndStereo)
{
    plugin->prepare (48000.0, 512); // as the tool does before it knows the file
    EXPECT_TRUE (plugin->setChannels (1, 1));
    EXPECT_TRUE (plugin->setChannels (1, 2));
    EXPECT_TRUE (plugin->setChannels (2, 2));
    if (GetParam().uniqueId == 0) // this host asks a VST2 only about more channels than it has
    {
        EXPECT_FALSE (plugin->setChannels (2, 1));
    }
    EXPECT_FALSE (plugin->setChannels (4, 4));
}

TEST_P (Host, GetsBackWhatItSaved)
{
    plugin->prepare (48000.0, 512);
    auto* morph = plugin->parameter ("Filter Morph");
    ASSERT_NE (morph, nullptr);
    const auto play = [this]
    {
        juce::AudioBuffer<float> silence (2, 4096);
        silence.clear();
        juce::MidiBuffer midi;
        plugin->process (silence, midi);
    };

    morph->setValue (0.75f); // and no sound until the project is saved
    // The state must already hold 0.75, although no block has been processed since it was set.
    juce::MemoryBlock state;
    plugin->instance().getStateInformation (state);
    morph->setValue (0.25f);
    play();
    plugin->instance().setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    play();
    EXPECT_NEAR (morph->getValue(), 0.75f, 1e-4f);
}

TEST_P (Host, ChangesPresetsOnANoteWithoutAClick)
{
    // What the user does beforehand: a preset named after a note, and the preference that lets notes call it.
    const auto folder = juce::File::getSpecialLocation (juce::File::userApplicationDataDirectory)
                            .getChildFile ("QOLT Audio/QOLT Calyth Pro");
    plugin.reset(); // has written what the factory gives
    ASSERT_TRUE (folder.getChildFile ("Presets/QOLT Factory - Enhancer/Warm Velvet Edge.txt")
                     .copyFileTo (folder.getChildFile ("Presets/=D3.txt")));
    folder.getChildFile ("Preferences/use_PRESETCH2.txt").replaceWithText ("ON");
    // Called by hand to load the plugin again, now that the preset and the preference are in
    // place.
    SetUp();
    plugin->prepare (48000.0, 512);

    constexpr int length = 100'000, change = 80'000;
    juce::AudioBuffer<float> sound (2, length);
    for (int i = 0; i < length; ++i)
        for (int channel = 0; channel < 2; ++channel)
            sound.setSample (channel, i, 0.5f * std::sin (static_cast<float> (i % 480) * 0.0130899694f)); // 100 Hz
    juce::MidiBuffer midi;
    // Note 62 is D3 where middle C is C3, which fits the name of the copied preset.
    midi.addEvent (juce::MidiMessage::noteOn (2, 62, juce::uint8{ 100 }), change);
    plugin->process (sound, midi);

    // The 9600 samples before the change are compared with those 19200 later, from 89600 on. The
    // new preset thus has 0.2 s to come in, and the last index read, 99199, stays within the
    // buffer.
    constexpr int apart = 40 * 480; // whole periods: the same sound would be the same there
    auto difference = 0.0f;
    for (int i = change - apart / 2; i < change; ++i)
        difference = std::max (difference, std::abs (sound.getSample (0, i + apart) - sound.getSample (0, i)));
    EXPECT_GT (difference, 0.05f) << "another sound";
    // The sine itself moves by at most 0.5 * 0.0131, about 0.0065 per sample. The limit of 0.03
    // leaves the effect some room and still catches a jump.
    for (int i = change - 1000; i < change + 1000; ++i)
        ASSERT_LT (std::abs (sound.getSample (0, i) - sound.getSample (0, i - 1)), 0.03f) << i - change;
}

TEST_P (Host, PlaysOnWhateverTheHostDoes)
{
    using Limits = std::numeric_limits<float>;
    constexpr float samples[]{
        0.5f, -0.5f, 1e30f, Limits::max(), Limits::denorm_min(), Limits::quiet_NaN(), -Limits::infinity()
    };
    auto& instance = plugin->instance();
    StrayTransport transport;
    instance.setPlayHead (&transport);
    juce::Random random (1);
    juce::MidiBuffer midi;

    constexpr struct
    {
        double rate;
        int inputs, outputs;
    } setups[]{ { 8000.0, 1, 1 }, { 44100.0, 1, 2 }, { 192000.0, 2, 2 }, { 48000.0, 2, 2 } };
    for (const auto& [rate, inputs, outputs] : setups)
    {
        SCOPED_TRACE (rate);
        // Released before the channels change, then prepared for 8192 samples, the longest block
        // of the loop.
        instance.releaseResources();
        ASSERT_TRUE (plugin->setChannels (inputs, outputs));
        plugin->prepare (rate, 8192);
        for (const auto length : { 0, 1, 63, 65, 8192, 512, 512, 512 })
        {
            instance.setNonRealtime (random.nextBool());
            for (auto* parameter : plugin->parameters())
                parameter->setValue (random.nextFloat());
            juce::MemoryBlock state;
            instance.getStateInformation (state);
            // Spoils one byte of a state just saved, so that loading meets data that is nearly
            // right.
            state[random.nextInt (static_cast<int> (state.getSize()))] = 'x';
            instance.setStateInformation (state.getData(), static_cast<int> (state.getSize()));

            juce::AudioBuffer<float> block (2, length);
            // Here i takes both channels in turn. A length of 0 fills nothing, and processBlock
            // gets an empty block.
            for (int i = 0; i < 2 * length; ++i)
                block.setSample (i % 2, i / 2, samples[random.nextInt (std::size (samples))]);
            // The same MIDI buffer serves all blocks, so whatever one block leaves in it goes into
            // the next.
            instance.processBlock (block, midi);
            // Only the channels of the layout count: with one output, the second channel is not
            // looked at.
            for (int i = 0; i < outputs * length; ++i)
                ASSERT_TRUE (std::isfinite (block.getSample (i % outputs, i / outputs))) << length;
        }
    }
    // The stray transport is local and ends before the plugin does, so the plugin must not keep
    // pointing to it.
    instance.setPlayHead (&plugin->transport);
}

/** In a VST3 the framework itself takes some for each block. */
TEST (Vst2, NeitherTakesNorFreesMemoryWhileAllItsControlsMove)
{
    juce::String error;
    const auto plugin = HostedPlugin::load (juce::String::fromUTF8 (CALYTH_VST2), error);
    ASSERT_NE (plugin, nullptr) << error;
    plugin->prepare (48000.0, 512);

    juce::AudioBuffer<float> block (2, 512);
    juce::MidiBuffer midi;
    const auto play = [&] (int blocks)
    {
        long calls = 0;
        for (int i = 0; i < blocks; ++i)
        {
            // The index sets the speed: parameter 0 rests at 0.5, while parameter 100 moves on by
            // one radian per block. The values stay between 0 and 1.
            for (auto* parameter : plugin->parameters())
                parameter->setValue (
                    0.5f + 0.5f * std::sin (0.01f * static_cast<float> (i * parameter->getParameterIndex())));
            for (int sample = 0; sample < 512; ++sample)
                for (int channel = 0; channel < 2; ++channel)
                    block.setSample (channel, sample, std::sin (0.05f * static_cast<float> (sample)));
            // Counts only what happens within processBlock, not what setting the parameters takes.
            const auto before = testing_dsp::allocations();
            plugin->instance().processBlock (block, midi);
            calls += testing_dsp::allocations() - before;
            plugin->transport.sample += 512;
        }
        return calls;
    };
    // The result is dropped: memory taken while the plugin warms up, over 500 blocks or about 5.3
    // s, does not count.
    play (500);
    EXPECT_EQ (play (1000), 0);
}

INSTANTIATE_TEST_SUITE_P (Formats, Host, testing::ValuesIn (formats),
                          [] (const auto& test) { return test.param.name; });
