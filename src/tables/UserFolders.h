#pragma once

#include <juce_core/juce_core.h>

/** The folders that hold the user's files, shared by all instances on this machine. Each getter returns its folder and
    creates it, parents included, when it is missing. No shared state: any thread may call them, except that the audio
    thread has no business with files.

        QOLT Audio                  the maker's folder, in the user's application data
          Shapes                    shape files of all the maker's programs
            LFO  SEQ  ENV
          QOLT Calyth Pro           the product's folder
            Preferences             one small file for each setting
              MESHMOD               flag files of the grid
            Presets
            Updates
            AI Training
              TRAINING DATA */
namespace userFolders
{
juce::File _get_path_QOLT();
juce::File _get_path_QOLT_SHAPES();
juce::File _get_path_QOLT_SHAPES_LFO();
juce::File _get_path_QOLT_SHAPES_SEQ();
juce::File _get_path_QOLT_SHAPES_ENV();

juce::File _get_path_QOLT_CURRENT_PLUGIN();
juce::File _get_path_QOLT_CURRENT_PLUGIN_Preferences();
juce::File _get_path_QOLT_CURRENT_PLUGIN_Presets();
juce::File _get_path_QOLT_SHAPES_MESHMOD();
juce::File _get_path_QOLT_CURRENT_PLUGIN_Updates();
juce::File _get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN();
juce::File _get_path_QOLT_SHAPES_MESHMOD_DEEP_LEARN_TRAINING_DATA();
} // namespace userFolders
