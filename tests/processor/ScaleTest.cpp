#include "tests/processor/Instance.h"

#include <gtest/gtest.h>

namespace
{
enum class Note
{
    root,
    fifth
};

/** The loop alone, held to a scale, on a song of 4/4. Its second pitch shape ends a fifth above the note that it begins
    with, so that the note falls back where the shape starts again. */
struct PlayedLoop
{
    PlayedLoop (double sampleRate, double tempo)
        : hostRate (sampleRate)
        , bpm (tempo)
    {
        processor.setPlayHead (&host);
        processor.setNonRealtime (true);
        processor.prepareToPlay (hostRate, longestBlock);
        for (const auto& [name, value] :
             { std::pair ("Loop Mix", 1.0f), { "Scale", 1.0f }, { "Pitch Morph", 1.0f / 3.0f } })
            set (name, value);
        play (0, static_cast<juce::int64> (0.6 * hostRate)); // the effect fades in
    }
    ~PlayedLoop() { processor.setPlayHead (nullptr); }

    void set (const juce::String& name, float value)
    {
        for (auto* parameter : processor.getParameters())
            if (parameter->getName (100) == name)
                parameter->setValue (value);
    }

    double barSamples() const { return 240.0 / bpm * hostRate; }

    /** Of a bar, as most hosts tell it. */
    juce::int64 startOf (int bar) const { return static_cast<juce::int64> (bar * barSamples()); }

    std::vector<float> play (juce::int64 from, juce::int64 to, bool isPlaying = true)
    {
        std::vector<float> heard;
        juce::MidiBuffer midi;
        for (auto at = from; at < to;)
        {
            juce::AudioBuffer<float> block (2, static_cast<int> (std::min<juce::int64> (longestBlock, to - at)));
            for (int i = 0; i < block.getNumSamples(); ++i)
                for (int channel = 0; channel < 2; ++channel)
                    block.setSample (channel, i, 0.5f * (random.nextFloat() - 0.5f));
            host.position.setBpm (bpm);
            host.position.setIsPlaying (isPlaying);
            host.position.setTimeInSamples (at);
            host.position.setTimeInSeconds (static_cast<double> (at) / hostRate);
            host.position.setPpqPosition (static_cast<double> (at) / hostRate * bpm / 60.0);
            processor.processBlock (block, midi);
            heard.insert (heard.end(), block.getReadPointer (0), block.getReadPointer (0) + block.getNumSamples());
            at += isPlaying ? block.getNumSamples() : 0;
            to -= isPlaying ? 0 : block.getNumSamples();
        }
        return heard;
    }

    /** The last eighth of a bar and what follows, with so many samples of a slice before the bar line. */
    Note playOver (int bar, int offset)
    {
        const auto before = longestBlock * static_cast<juce::int64> (barSamples() / 8.0 / longestBlock) + offset;
        return noteIn (play (startOf (bar) - before, startOf (bar) + noteLength()), static_cast<size_t> (before));
    }

    /** The last eighth of a bar, then a stop there. */
    void stopBefore (int bar)
    {
        const auto stop = startOf (bar) - static_cast<juce::int64> (barSamples() / 32.0);
        play (startOf (bar) - static_cast<juce::int64> (barSamples() / 8.0), stop);
        play (stop, stop + static_cast<juce::int64> (0.15 * hostRate), false);
    }

    Note startAt (int bar) { return noteIn (play (startOf (bar), startOf (bar) + noteLength()), 0); }

    juce::int64 noteLength() const { return static_cast<juce::int64> (0.06 * hostRate); }

    /** What sounds as soon as an old note has faded. */
    Note noteIn (const std::vector<float>& heard, size_t barLine) const
    {
        const auto likeness = [&] (double hz)
        {
            const auto lag = static_cast<size_t> (std::lround (hostRate / hz));
            double same = 0.0, all = 0.0;
            for (auto i = barLine + static_cast<size_t> (0.03 * hostRate); i + lag < heard.size(); ++i)
            {
                same += static_cast<double> (heard[i] * heard[i + lag]);
                all += 0.5 * static_cast<double> (heard[i] * heard[i] + heard[i + lag] * heard[i + lag]);
            }
            return same / all;
        };
        constexpr double note = 130.813, fifthAbove = 195.998; // the loop sounds an octave below its note
        return likeness (note) > likeness (fifthAbove) ? Note::root : Note::fifth;
    }

    static constexpr juce::int64 longestBlock = 512;
    const double hostRate, bpm;
    PlayHead host;
    PAXEAudioProcessor processor;
    juce::Random random{ 1 };
};
} // namespace

TEST (Scale, TheNoteChangesWithTheShape)
{
    for (const auto hostRate : { 44100.0, 48000.0, 96000.0 })
        for (double bpm = 60.0; bpm <= 180.0; bpm += 15.0)
        {
            PlayedLoop loop (hostRate, bpm);
            int wrong = 0, wrongStarts = 0, wrongPasses = 0;
            for (const auto bar : { 1, 2, 12, 301 })
            {
                for (const auto offset : { 0, 1, 30, sliceSamples - 1 })
                    wrong += loop.playOver (bar, offset) != Note::root;
                loop.stopBefore (bar);
                wrongStarts += loop.startAt (bar) != Note::root;
            }

            loop.set ("Pitch Rate", 3.0f / 24.0f); // two bars
            for (int pass = 0; pass < 4; ++pass)
            {
                loop.playOver (5, 0); // settles the rate
                loop.play (loop.startOf (6) - static_cast<juce::int64> (loop.barSamples() / 8.0), loop.startOf (6));
                wrongPasses += loop.startAt (5) != Note::root;
            }
            loop.set ("Pitch Rate", 0.0f); // four bars, of which the last is the fifth
            for (const auto bar : { 3, 7, 303 })
            {
                loop.stopBefore (bar);
                wrongStarts += loop.startAt (bar) != Note::fifth;
            }
            EXPECT_EQ (wrong, 0) << hostRate << " " << bpm;
            EXPECT_EQ (wrongStarts, 0) << hostRate << " " << bpm;
            EXPECT_EQ (wrongPasses, 0) << hostRate << " " << bpm;
        }
}
