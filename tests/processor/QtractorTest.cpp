/*
 * Plays the host's part in two ways: it writes each parameter's reading back, floored for
 * many-stepped ones, and it listens for changes through Song while a window's link ticks after
 * edits.
 */
#include "tests/processor/Instance.h"
#include <gtest/gtest.h>

#include <cmath>

namespace
{
/** Counts changes as Qtractor does: news is only what another parameter says than the last one. */
struct Song final : juce::AudioProcessorListener
{
    void audioProcessorParameterChanged (juce::AudioProcessor*, int index, float) override
    {
        // The indices 5, 5, 7, 5 count as three changes, and the -1 at the start lets the first
        // one count.
        changes += std::exchange (lastIndex, index) != index;
    }
    void audioProcessorChanged (juce::AudioProcessor*, const ChangeDetails&) override {}

    int changes = 0;
    int lastIndex = -1;
};
} // namespace

TEST (Qtractor, KeepsEachKnobWhereItIs)
{
    Instance instance;
    for (auto* parameter : instance.processor.getParameters())
        for (const auto value : { 0.0f, 0.45f, 1.0f })
        {
            parameter->setValue (value);
            const auto left = parameter->getValue();
            // A reading of 0.45 here goes back as 0, so the check fails unless the parameter still
            // reads 0.45 afterwards.
            const auto takenForStep = parameter->isDiscrete() && parameter->getNumSteps() > 2;
            parameter->setValue (takenForStep ? std::floor (left) : left);
            EXPECT_EQ (parameter->getValue(), left) << parameter->getName (100);
        }
}

TEST (Qtractor, HearsOfEachStrokeSoon)
{
    Instance instance;
    Window window (instance.processor);
    Song song;
    instance.processor.addListener (&song);
    for (int stroke = 1; stroke <= 3; ++stroke)
    {
        const auto before = song.changes;
        instance.processor.markProjectChanged();
        for (int tick = 0; tick < 6; ++tick) // no more than it grants a window in so short a time
        {
            juce::Thread::sleep (30);
            window.link.tick();
        }
        // The last index outlives the stroke, so repeating it alone counts nothing.
        EXPECT_GT (song.changes, before) << stroke;
    }
    instance.processor.removeListener (&song);
}
