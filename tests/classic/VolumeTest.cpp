/*
 * Runs the effect of type 6 and checks its sound: panning, level, dry mix, polarity, delay and
 * recording to WAV files. The tests set parameters and mostly call settle() before they measure,
 * so that no glide from the start values disturbs the result. The recording tests search the
 * desktop for FREEZE*.wav, so it must hold no such files beforehand, and they delete what they
 * made.
 */
#include "EffectRunner.h"

#include <juce_audio_formats/juce_audio_formats.h>
#include <numbers>

namespace
{
constexpr int volumeType = 6;

TEST (Volume, PansByFourLaws)
{
    struct Case
    {
        float law, pan, left, right;
    };
    constexpr auto rootTwo = std::numbers::sqrt2_v<float>;
    // The law parameter selects in thirds. Turned fully to one side, an input of 1 comes out as
    // 1.5, 1.414, 1.414 or 1; the last case checks that the third law leaves the middle at 1.
    for (const auto& [law, pan, left, right] : { Case{ 0.0f, 0.0f, 1.5f, 0.0f },
                                                 { 1.0f / 3, 0.0f, rootTwo, 0.0f },
                                                 { 2.0f / 3, 0.0f, rootTwo, 0.0f },
                                                 { 1.0f, 0.0f, 1.0f, 0.0f },
                                                 { 0.0f, 1.0f, 0.0f, 1.5f },
                                                 { 2.0f / 3, 0.5f, 1.0f, 1.0f } })
    {
        EffectRunner volume (volumeType);
        volume["P.LAW"] = law;
        volume["Pan"] = pan;
        volume.settle();
        const auto out = volume.run (Sound (64, 1.0f));
        EXPECT_NEAR (out.left[0], left, 1e-5f) << law << " " << pan;
        EXPECT_NEAR (out.right[0], right, 1e-5f) << law << " " << pan;
    }
}

TEST (Volume, ReplacesTheLevelByTheFineOne)
{
    EffectRunner volume (volumeType);
    volume["V.F ON"] = 1.0f;
    volume["V.F DB"] = 1.0f;
    volume["VOL.FINE"] = 1.0f;
    volume.settle();
    // The top of the fine range is 17.5 dB, as 10^(17.5 / 20) = 7.49894.
    EXPECT_NEAR (volume.run (Sound (64, 1.0f)).left[0], 7.49894f, 1e-4f);

    // Half the range is 0 dB, a gain of 1. Without settle() here, the new level has to hold from
    // the first sample.
    volume["VOL.FINE"] = 0.5f;
    EXPECT_FLOAT_EQ (volume.run (Sound (64, 1.0f)).left[0], 1.0f);
}

TEST (Volume, TakesItsDrySoundFromTheMainInput)
{
    EffectRunner volume (volumeType);
    volume["Main D/W"] = 1.0f;
    volume["SYNC"] = 1.0f;
    volume["16offset"] = 0.25f;
    volume.settle();
    EXPECT_TRUE (volume.context.followTransport);
    EXPECT_EQ (volume.beatOffset, 0.25f);

    // Fully dry, the output must equal mainDry at 0.25 and show nothing of the input at 1.
    volume["Dry/Wet"] = 0.0f;
    volume.mainDry = Sound (64, 0.25f);
    EXPECT_EQ (volume.run (Sound (64, 1.0f)), volume.mainDry);
}

TEST (Volume, TurnsPolarityWithoutAStep)
{
    EffectRunner volume (volumeType);
    volume.settle();

    // Going from 1 to -1 in steps of at most 0.0051 takes at least 393 samples, so a block of 640
    // leaves room to finish the turn.
    for (const auto inverted : { 1.0f, 0.0f })
    {
        volume["PH INV"] = inverted;
        const auto out = volume.run (Sound (640, 1.0f));
        EXPECT_FLOAT_EQ (out.left.back(), inverted > 0.5f ? -1.0f : 1.0f);
        for (std::size_t i = 1; i < out.left.size(); ++i)
            ASSERT_LE (std::abs (out.left[i] - out.left[i - 1]), 0.0051f) << i;
    }
}

TEST (Volume, DelaysBySmoothGlides)
{
    const auto wave = [] (int i) { return std::sin (0.02f * static_cast<float> (i)); };
    EffectRunner volume (volumeType);
    volume.settle();

    // On, longer, shorter and off again: never a jump, and in between the delay that was asked for.
    volume["PH SHF"] = 0.01f; // 1 ms: 45 samples and 3 for the interpolation
    volume["HAS DLY"] = 1.0f;
    const auto on = volume.run (Sound (2000, wave));
    EXPECT_NEAR (on.left[1999], wave (1999 - 48), 1e-3f);

    volume["HAS DLY"] = 0.0f;
    // The input goes on at sample 2000, where the first run stopped, so the two outputs can be
    // joined below without a seam of their own.
    const auto off = volume.run (Sound (2000, [&] (int i) { return wave (2000 + i); }));
    EXPECT_FLOAT_EQ (off.left[1999], wave (3999));

    auto whole = on.left;
    whole.insert (whole.end(), off.left.begin(), off.left.end());
    // The sine alone moves by up to 0.02 a sample. The limit of 0.03 leaves some room for the
    // glide but none for a jump.
    for (std::size_t i = 1; i < whole.size(); ++i)
        ASSERT_LE (std::abs (whole[i] - whole[i - 1]), 0.03f) << i;
}

/** The recordings in the export folder. */
juce::Array<juce::File> findRecordings()
{
    return juce::File::getSpecialLocation (juce::File::userDesktopDirectory)
        .findChildFiles (juce::File::findFiles, false, "FREEZE*.wav");
}

// Gives an empty buffer when the file can't be read as WAV. The reader takes over the released
// stream, and the true makes JUCE delete it if opening fails.
juce::AudioBuffer<float> readRecording (const juce::File& file)
{
    const std::unique_ptr<juce::AudioFormatReader> reader (
        juce::WavAudioFormat().createReaderFor (file.createInputStream().release(), true));
    if (reader == nullptr)
        return {};
    EXPECT_EQ (reader->numChannels, 2u);
    EXPECT_EQ (reader->bitsPerSample, 32u);
    EXPECT_EQ (reader->sampleRate, 44100.0);

    juce::AudioBuffer<float> samples (2, static_cast<int> (reader->lengthInSamples));
    reader->read (&samples, 0, samples.getNumSamples(), 0, true, true);
    return samples;
}

TEST (Volume, FreezesWholeBarsToAFile)
{
    constexpr int length = 4 * 44100;
    {
        EffectRunner volume (volumeType);
        volume["WET REC"] = 1.0f;
        volume.settle();
        volume.context.timeSeconds = 4.5; // a quarter into the third bar at 120 bpm
        volume["Export"] = 1.0f;
        volume.run (Sound (length, 0.25f));
        volume["Export"] = 0.0f;
        // The effect sees the parameter only while it runs, so one more short block is needed to
        // end the recording.
        volume.run (Sound (64));
    } // it finishes its file before it goes

    const auto files = findRecordings();
    ASSERT_EQ (files.size(), 1);
    EXPECT_TRUE (files[0].getFileName().matchesWildcard ("FREEZE #* - BAR 3.wav", false));
    const auto samples = readRecording (files[0]);
    // At 120 bpm a bar lasts 2 s and the third begins at 4 s. Starting at 4.5 s leaves 0.5 s, or
    // 22050 samples, of silence before the recorded sound.
    ASSERT_EQ (samples.getNumSamples(), 22050 + length);
    EXPECT_EQ (samples.getSample (0, 22000), 0.0f); // from the bar's start to the first sound
    EXPECT_EQ (samples.getSample (1, 22100), 0.25f);
    files[0].deleteFile();
}

TEST (Volume, KeepsEachOfManyRecordings)
{
    {
        EffectRunner volume (volumeType);
        volume["WET REC"] = 1.0f;
        volume.context.bpm = 0.0; // as some hosts say before they play
        volume.settle();
        for (int take = 1; take <= 10; ++take)
        {
            // The takes share the same start time, so their place in the song can't tell their
            // files apart.
            volume.context.timeSeconds = 0.0;
            volume["Export"] = 1.0f;
            volume.run (Sound (1000 * take, 0.25f));
            volume["Export"] = 0.0f;
            // The next take starts only once the file of this one can be found in the folder.
            while (findRecordings().size() < take) // one waits for the other
                volume.run (Sound (64));
        }
    }

    auto lengths = 0;
    for (const auto& file : findRecordings())
    {
        lengths += readRecording (file).getNumSamples();
        file.deleteFile();
    }
    // 1000 * (1 + 2 + ... + 10) = 55000. A take that was lost, overwritten or padded would change
    // the sum.
    EXPECT_EQ (lengths, 55000);
}
} // namespace
