#include "classic/WR_Export_Class.h"

#include "classic/SoundFile.h"
#include "tables/Preferences.h"

#include <utility>

FreezeTake::FreezeTake (double rate, std::int64_t maxSamples)
    : left (static_cast<float*> (std::calloc (static_cast<std::size_t> (maxSamples), sizeof (float))))
    , right (static_cast<float*> (std::calloc (static_cast<std::size_t> (maxSamples), sizeof (float))))
    , sampleRate (rate)
    , capacity (maxSamples)
{
}

WR_Export_Class::WR_Export_Class()
    : Thread ("WR_Export_to_Destop")
{
}

WR_Export_Class::~WR_Export_Class() { waitForThreadToExit (-1); }

void WR_Export_Class::write (FreezeTake&& take)
{
    jassert (! isBusy());
    current = std::move (take);

    // Allowed here: starting a thread, once for each recording that the user ends.
    if (! startThread())
        current = {};
}

void WR_Export_Class::run()
{
    const auto take = std::exchange (current, {});

    const juce::File folder (_get_QOLT_Preference_text (preference::exportFolder));
    folder.createDirectory();

    const auto name = "FREEZE #" + juce::String (juce::Time::currentTimeMillis() % 1000000) + " - BAR "
                      + juce::String (take.bar + 1) + ".wav";

    // The number repeats after a quarter of an hour, and an older recording is never touched.
    const auto file = folder.getChildFile (name).getNonexistentSibling();
    const float* const channels[]{ take.left.get(), take.right.get() };
    writeSoundFile (file, channels, take.length, { .sampleRate = take.sampleRate });
}
