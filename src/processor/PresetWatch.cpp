#include "processor/PresetWatch.h"

#include "processor/PluginProcessor.h"

void PresetWatch::timerCallback()
{
    if (! isUnderWay)
        look (std::abs (juce::Time::currentTimeMillis() - lastWalk) >= periodMs); // clocks are set back, too
}

void PresetWatch::look (bool walks)
{
    isUnderWay = true;
    processor.files.run (
        [this, walks, folder = processor.presetsFolder]
        {
            constexpr juce::int64 second = 1000; // the folders' times are no finer
            if (walks)
                if (const auto since = lastWalk.exchange (juce::Time::currentTimeMillis());
                    presetFile::latestChange (folder).toMilliseconds() >= since - since % second)
                    tellAll();

            std::optional<MidiPresetTable> fresh;
            if (const auto present = changes.load(); std::exchange (known, present) != present)
                fresh.emplace().ACTIVATOR_STORE_ALL_TEXTS (folder);
            return [this, table = std::move (fresh)] (PAXEAudioProcessor& p) mutable
            {
                isUnderWay = false;
                if (table)
                    std::swap (p.midiPresets, *table);
            };
        });
}
