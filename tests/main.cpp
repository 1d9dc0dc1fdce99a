#include "tools/host/WindowManagerAtoms.h"
#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <juce_events/juce_events.h>

/** Runs the tests with a home folder of their own, so that they never touch the user's files. */
int main (int argc, char** argv)
{
    auto pattern = (std::filesystem::temp_directory_path() / "calyth-test-XXXXXX").string();
    if (mkdtemp (pattern.data()) == nullptr)
        return 2;
    setenv ("HOME", pattern.c_str(), 1);

    testing::InitGoogleTest (&argc, argv);
    int result = 0;
    {
        const WindowManagerAtoms atoms;
        const juce::ScopedJuceInitialiser_GUI framework;
        result = RUN_ALL_TESTS();
    }
    std::error_code ignored;
    std::filesystem::remove_all (pattern, ignored);
    return result;
}
