#include "processor/PluginProcessor.h"

PAXEAudioProcessor::PAXEAudioProcessor()
    : AudioProcessor (BusesProperties()
                          .withInput ("Input", juce::AudioChannelSet::stereo(), true)
                          .withOutput ("Output", juce::AudioChannelSet::stereo(), true))
{
}

void PAXEAudioProcessor::prepareToPlay (double, int) {}

void PAXEAudioProcessor::processBlock (juce::AudioBuffer<float>&, juce::MidiBuffer&) {}

bool PAXEAudioProcessor::isBusesLayoutSupported (const BusesLayout& layout) const
{
    const auto in = layout.getMainInputChannels();
    const auto out = layout.getMainOutputChannels();
    return (in == 1 && (out == 1 || out == 2)) || (in == 2 && out == 2);
}

juce::AudioProcessorEditor* PAXEAudioProcessor::createEditor() { return ::createEditor (*this); }

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter() { return new PAXEAudioProcessor(); }
