#include "processor/PluginProcessor.h"

#include <gtest/gtest.h>

TEST (HostStateX, AllParametersComeBack)
{
    PAXEAudioProcessor first, second;
    juce::Random random (1);
    for (auto* param : first.getParameters())
        param->setValue (random.nextFloat());
    juce::AudioBuffer<float> buffer (2, 64);
    juce::MidiBuffer midi;
    first.prepareToPlay (48000.0, 64);
    first.processBlock (buffer, midi);
    juce::MemoryBlock state;
    first.getStateInformation (state);
    second.setStateInformation (state.getData(), static_cast<int> (state.getSize()));
    for (int i = 0; i < first.getParameters().size(); ++i)
        EXPECT_EQ (first.getParameters()[i]->getValue(), second.getParameters()[i]->getValue())
            << first.getParameters()[i]->getName (100);
}
