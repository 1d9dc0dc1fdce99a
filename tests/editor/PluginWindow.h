/*
 * Runs the real processor and, once open() has made it, the editor on the test's own thread:
 * play() ticks the window after each block.
 */
#pragma once

#include "editor/PluginEditor.h"

#include <gtest/gtest.h>

/** The whole plug-in with its window, without a display. */
struct PluginWindow : testing::Test
{
    PluginWindow()
    {
        processor.setPlayConfigDetails (2, 2, 48000.0, 256);
        processor.setNonRealtime (true); // its clock follows the samples
        processor.prepareToPlay (48000.0, 256);
    }

    void play (int blocks)
    {
        juce::MidiBuffer midi;
        for (int i = 0; i < blocks; ++i)
        {
            juce::AudioBuffer<float> block (2, 256);
            block.clear();
            processor.processBlock (block, midi);
            if (editor != nullptr)
                editor->tick();
        }
    }

    void open()
    {
        // createEditorIfNeeded returns an editor that already exists, so an old one has to be gone
        // before this.
        editor.reset (dynamic_cast<PAXEAudioProcessorEditor*> (processor.createEditorIfNeeded()));
        ASSERT_NE (editor, nullptr);
    }

    PAXEAudioProcessor processor;
    // Declared after the processor, so it is destroyed before it.
    std::unique_ptr<PAXEAudioProcessorEditor> editor;
};
