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
        run (juce::StringArray (values + 1, count - 1));
        return 0;
    }
    catch (const std::exception& error)
    {
        std::cerr << error.what() << '\n';
        return 1;
    }
}
