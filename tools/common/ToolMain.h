#pragma once

#include <exception>
#include <iostream>
#include <juce_events/juce_events.h>

/** The main function of a command-line tool: `run` gets the arguments and throws when something is wrong with them. */
template <typename Run>
int toolMain (int count, char** values, Run&& run)
{
    const juce::ScopedJuceInitialiser_GUI framework;
    try
    {
        juce::StringArray arguments;
        for (int i = 1; i < count; ++i)
            arguments.add (juce::String::fromUTF8 (values[i])); // a folder's name may have accents
        run (arguments);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
