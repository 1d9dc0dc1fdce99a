#include "tools/common/TemporaryHome.h"
#include "tools/host/WindowManagerAtoms.h"

#include <gtest/gtest.h>
#include <juce_events/juce_events.h>

/** What the thread sanitizer shall not report. The C library guards its time zone with a lock that it doesn't see. When
    the framework makes its desktop, it asks gsettings for the theme and then closes that pipe twice. */
extern "C" [[gnu::visibility ("default")]] const char* __tsan_default_suppressions()
{
    return "race:tzset_internal\nrace:juce::XWindowSystem::isDarkModeActive\n";
}

/** Runs the tests with a home folder of their own, so that they never touch the user's files. */
int main (int argc, char** argv)
{
    const TemporaryHome home;
    testing::InitGoogleTest (&argc, argv);
    const WindowManagerAtoms atoms;
    const juce::ScopedJuceInitialiser_GUI framework;
    return RUN_ALL_TESTS();
}
