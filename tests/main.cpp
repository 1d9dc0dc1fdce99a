#include "tools/common/TemporaryHome.h"
#include "tools/host/WindowManagerAtoms.h"

#include <gtest/gtest.h>
#include <juce_events/juce_events.h>

/** Runs the tests with a home folder of their own, so that they never touch the user's files. */
int main (int argc, char** argv)
{
    const TemporaryHome home;
    testing::InitGoogleTest (&argc, argv);
    const WindowManagerAtoms atoms;
    const juce::ScopedJuceInitialiser_GUI framework;
    return RUN_ALL_TESTS();
}
