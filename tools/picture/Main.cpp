#include "editor/EditorSize.h"
#include "editor/PluginEditor.h"
#include "tools/SongPlayHead.h"

#include <iostream>

/** Takes a picture of the window while sound plays: calyth_picture OUT.png [WIDTH [PARAMETER=VALUE...]]. Needs no
    display. */
int main (int argc, char** argv)
{
    if (argc < 2)
    {
        std::cerr << "calyth_picture OUT.png [WIDTH [PARAMETER=VALUE...]]\n";
        return 2;
    }
    const juce::ScopedJuceInitialiser_GUI framework;
    const auto workingFolder = juce::File::getCurrentWorkingDirectory();

    constexpr int blockSize = 512;
    constexpr double sampleRate = 48000.0;
    SongPlayHead song (sampleRate);
    PAXEAudioProcessor processor;
    processor.setPlayHead (&song);
    processor.setPlayConfigDetails (2, 2, sampleRate, blockSize);
    processor.setNonRealtime (true); // its clock follows the samples
    processor.prepareToPlay (sampleRate, blockSize);

    const std::unique_ptr<juce::AudioProcessorEditor> owner (processor.createEditorIfNeeded());
    auto& editor = dynamic_cast<PAXEAudioProcessorEditor&> (*owner);
    const auto width = argc > 2 ? juce::String (argv[2]).getIntValue() : 1056;
    editor.setSize (width, (int) (width / editorSize::aspect (processor.chain.view.proportion)));

    // Some seconds of a pulsing chord, with all that fades in between.
    juce::AudioBuffer<float> block (2, blockSize);
    juce::MidiBuffer midi;
    double time = 0.0;
    const auto play = [&] (int blocks)
    {
        for (int b = 0; b < blocks; ++b)
        {
            for (int i = 0; i < blockSize; ++i, time += 1.0 / sampleRate)
            {
                const auto pulse = std::exp (-3.0 * std::fmod (time, 0.5));
                for (int channel = 0; channel < 2; ++channel)
                    block.setSample (
                        channel, i,
                        (float) (0.3 * pulse * (std::sin (690.0 * time) + std::sin (1035.0 * time + channel))));
            }
            processor.processBlock (block, midi);
            song.samples += blockSize;
            editor.tick();
            editor.getMainWindow().advance ((float) (blockSize / sampleRate));
        }
    };
    play (100);
    for (int i = 3; i < argc; ++i)
    {
        const juce::String setting (argv[i]);
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100) == setting.upToFirstOccurrenceOf ("=", false, false))
                parameter->setValueNotifyingHost (setting.fromFirstOccurrenceOf ("=", false, false).getFloatValue());
    }
    play (400);

    const auto picture = editor.createComponentSnapshot (editor.getLocalBounds());
    const auto file = workingFolder.getChildFile (argv[1]);
    file.deleteFile();
    juce::FileOutputStream out (file);
    return out.openedOk() && juce::PNGImageFormat().writeImageToStream (picture, out) ? 0 : 1;
}
