#include "HostedPlugin.h"
#include <gtest/gtest.h>

namespace
{
struct Format
{
    const char* name;
    const char* path;
    int uniqueId; // 0: made up by the host
};

const Format formats[]{ { "VST3", CALYTH_VST3, 0 }, { "VST", CALYTH_VST2, 0x43797468 } }; // "Cyth"

/** Runs each test with the built VST3 and the built VST2. */
struct Host : testing::TestWithParam<Format>
{
    void SetUp() override
    {
        juce::String error;
        plugin = HostedPlugin::load (juce::File (GetParam().path), error);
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
    EXPECT_TRUE (GetParam().uniqueId == 0 || GetParam().uniqueId == description.uniqueId);
}

TEST_P (Host, OffersMonoAndStereo)
{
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

    morph->setValue (0.75f);
    play();
    juce::MemoryBlock state;
    plugin->instance().getStateInformation (state);
    morph->setValue (0.25f);
    play();
    plugin->instance().setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    play();
    EXPECT_NEAR (morph->getValue(), 0.75f, 1e-4f);
}

INSTANTIATE_TEST_SUITE_P (Formats, Host, testing::ValuesIn (formats),
                          [] (const auto& test) { return test.param.name; });
