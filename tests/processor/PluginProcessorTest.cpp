#include "processor/PluginProcessor.h"
#include <gtest/gtest.h>

TEST (PluginProcessor, AcceptsMonoAndStereoOnly)
{
    PAXEAudioProcessor processor;
    using Set = juce::AudioChannelSet;
    const auto accepts = [&] (const Set& in, const Set& out) {
        return processor.isBusesLayoutSupported ({ { in }, { out } });
    };
    EXPECT_TRUE (accepts (Set::mono(), Set::mono()));
    EXPECT_TRUE (accepts (Set::mono(), Set::stereo()));
    EXPECT_TRUE (accepts (Set::stereo(), Set::stereo()));
    EXPECT_FALSE (accepts (Set::stereo(), Set::mono()));
    EXPECT_FALSE (accepts (Set::quadraphonic(), Set::quadraphonic()));
}
