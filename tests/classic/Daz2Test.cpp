#include "EffectRunner.h"
#include "classic/Vantor_FX_DAZ2.h"
#include "tests/FullDisk.h"

#include <juce_audio_formats/juce_audio_formats.h>
#include <numbers>

namespace
{
constexpr int daz2 = 13, second = 44100;

juce::File exportFolder() { return juce::File::getSpecialLocation (juce::File::userDesktopDirectory); }

juce::Array<juce::File> findExports() { return exportFolder().findChildFiles (juce::File::findDirectories, false); }

/** Records sounds and presses buttons. */
class Recorder
{
public:
    Recorder()
    {
        effect["Record"] = 1.0f;
        effect["Export Aif"] = 0.0f;
        exportFolder().createDirectory();
    }
    ~Recorder()
    {
        for (const auto& folder : findExports())
            folder.deleteRecursively();
    }

    void play (double hz, float level, double seconds, double silence = 1.0)
    {
        const auto sine = [=] (int i)
        { return level * static_cast<float> (std::cos (2.0 * std::numbers::pi * hz * i / second)); };
        effect.run (Sound (static_cast<int> (seconds * second), sine));
        effect.run (Sound (static_cast<int> (silence * second)));
    }

    void press (std::string_view button)
    {
        effect[button] = 1.0f;
        effect.run (Sound (64));
        effect[button] = 0.0f;
        effect.run (Sound (64));
    }

    void finish()
    {
        while (effect.effectAs<Vantor_FX_DAZ2>().isWorking())
            effect.run (Sound (64));
    }

    /** Writes all takes anew. @return the files by name, with their length in seconds */
    std::map<juce::String, double> exportAll()
    {
        for (const auto& folder : findExports())
            folder.deleteRecursively();
        effect.run (Sound (3 * second)); // else a second press opens the last folder
        press ("Select All");
        press ("Export");
        finish();

        std::map<juce::String, double> result;
        for (const auto& folder : findExports())
            for (const auto& file : folder.findChildFiles (juce::File::findFiles, false))
                result[file.getFileName()] = lengthOf (file);
        return result;
    }

    /** In seconds; 0 for a file that isn't a whole recording. */
    double lengthOf (const juce::File& file)
    {
        const std::unique_ptr<juce::AudioFormatReader> reader (
            juce::WavAudioFormat().createReaderFor (file.createInputStream().release(), true));
        if (reader == nullptr)
            return 0.0;
        EXPECT_EQ (reader->numChannels, 2u);
        EXPECT_EQ (reader->bitsPerSample, 16u);
        return static_cast<double> (reader->lengthInSamples) / reader->sampleRate;
    }

    EffectRunner effect{ daz2 };
};

TEST (Daz2, WritesEachSoundToAFile)
{
    Recorder recorder;
    recorder.play (440.0, 0.5f, 1.0);
    recorder.play (660.0, 0.5f, 1.0);

    // A program that is asked to show a folder, and writes down which.
    const auto tools = exportFolder().getSiblingFile ("tools"), shown = tools.getChildFile ("shown");
    const auto opener = tools.getChildFile ("xdg-open");
    tools.createDirectory();
    opener.replaceWithText ("#!/bin/sh\necho \"$1\" > '" + shown.getFullPathName() + "'\n", false, false, "\n");
    opener.setExecutePermission (true);
    const juce::String path = std::getenv ("PATH");
    setenv ("PATH", (tools.getFullPathName() + ":" + path).toRawUTF8(), 1);

    recorder.press ("Export");
    recorder.press ("Export");
    while (! shown.loadFileAsString().endsWith ("\n"))
        recorder.effect.run (Sound (64));
    setenv ("PATH", path.toRawUTF8(), 1);

    const auto folders = findExports();
    ASSERT_EQ (folders.size(), 1);
    EXPECT_EQ (shown.loadFileAsString().trim(), folders[0].getFullPathName());
    EXPECT_TRUE (folders[0].getFileName().matchesWildcard ("DAZ * *-*h*m*", false)) << folders[0].getFileName();
    EXPECT_EQ (folders[0].getNumberOfChildFiles (juce::File::findFiles), 2);
    for (const auto* name : { "DAZ Slot 1.wav", "DAZ Slot 2.wav" })
        EXPECT_NEAR (recorder.lengthOf (folders[0].getChildFile (name)), 1.0, 0.001) << name;
    tools.deleteRecursively();
}

TEST (Daz2, WritesAiffAsItStarts)
{
    Recorder recorder;
    recorder.effect["Export Aif"] = 1.0f;
    recorder.play (440.0, 0.5f, 0.5);
    recorder.press ("Export");
    recorder.finish();
    ASSERT_EQ (findExports().size(), 1);
    EXPECT_GT (findExports()[0].getChildFile ("DAZ Slot 1.aif").getSize(), 0.5 * second * 4);
}

TEST (Daz2, TellsSoundsApart)
{
    Recorder recorder;
    Sound leftOnly (second / 2, [] (int i) { return 0.5f * std::cos (0.06f * static_cast<float> (i)); });
    std::ranges::fill (leftOnly.right, 0.0f);
    for (int i = 0; i < 2; ++i)
    {
        recorder.effect.run (leftOnly);
        recorder.effect.run (Sound (second));
    }
    EXPECT_EQ (recorder.exportAll().size(), 2u);

    recorder.effect.run (leftOnly);
    recorder.effect.effectAs<Vantor_FX_DAZ2>().prepare (second); // ends what was recorded, and begins nothing new
    recorder.effect.run (Sound (second));
    EXPECT_EQ (recorder.exportAll().size(), 3u);
}

TEST (Daz2, LosesNoTakeOnAFullDisk)
{
    Recorder recorder;
    recorder.play (440.0, 0.5f, 0.5);
    {
        const FullDisk full;
        recorder.press ("Export");
        recorder.finish();
    }
    EXPECT_TRUE (findExports().isEmpty());
    EXPECT_EQ (recorder.exportAll().size(), 1u);
}

TEST (Daz2, SortsItsTakes)
{
    struct Case
    {
        const char* button;
        std::array<double, 3> lengths; // as they follow each other
    };

    Recorder recorder;
    recorder.play (440.0, 0.9f, 0.3);
    recorder.play (110.0, 0.3f, 0.8);
    recorder.play (220.0, 0.5f, 0.1);
    for (const auto& [button, lengths] :
         { Case{ "Reorder Peak", { 0.3, 0.1, 0.8 } }, Case{ "Reorder Length", { 0.8, 0.3, 0.1 } },
           Case{ "Reorder Date", { 0.3, 0.8, 0.1 } }, Case{ "Reorder Note", { 0.8, 0.1, 0.3 } } })
    {
        recorder.press (button);
        std::size_t i = 0;
        for (const auto& [name, length] : recorder.exportAll())
            EXPECT_NEAR (length, lengths[i++], 0.002) << button << ": " << name;
        EXPECT_EQ (i, lengths.size());
    }
    EXPECT_TRUE (recorder.exportAll().begin()->first.startsWith (" Slot 1 - A3 - "));
}

TEST (Daz2, KeepsWhatItRecordsWhileOthersAreDeleted)
{
    using Files = std::map<juce::String, double>;

    Recorder recorder;
    recorder.play (440.0, 0.5f, 0.1);
    recorder.play (440.0, 0.5f, 0.2);
    recorder.press ("Select All");
    recorder.play (440.0, 0.5f, 0.3, 0.0); // still sounds
    recorder.press ("Delete");
    recorder.finish();
    recorder.play (440.0, 0.5f, 0.4);

    auto files = recorder.exportAll();
    EXPECT_EQ (files.size(), 2u);
    EXPECT_NEAR (files["DAZ Slot 3.wav"], 0.3, 0.01);
    EXPECT_NEAR (files["DAZ Slot 1.wav"], 0.4, 0.01);

    recorder.press ("Reset All");
    EXPECT_EQ (recorder.exportAll(), Files{});
}

TEST (Daz2, StopsWhenItsSlotsAreFull)
{
    Recorder recorder;
    recorder.effect["Decay"] = 0.0f; // ready for the next sound at once
    for (int take = 0; take < 128; ++take)
        recorder.play (440.0, 0.5f, 0.02, 0.2);
    recorder.play (440.0, 0.5f, 0.1, 0.2);

    const auto files = recorder.exportAll();
    EXPECT_EQ (files.size(), 128u);
    for (const auto& [name, length] : files)
        EXPECT_NEAR (length, 0.02, 0.001) << name;
}
} // namespace
