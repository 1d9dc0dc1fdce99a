#include "processor/PluginProcessor.h"

juce::AudioProcessorEditor* createEditor (PAXEAudioProcessor& processor)
{
    return new juce::GenericAudioProcessorEditor (processor);
}
