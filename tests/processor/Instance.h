#pragma once

#include "modulation/SG_Processor.h"
#include "processor/EditorLink.h"
#include "processor/PluginProcessor.h"

#include <algorithm>
#include <vector>

inline constexpr double rate = 44100.0;

/** A host's transport that stands at a given place. */
struct PlayHead final : juce::AudioPlayHead
{
    PositionInfo position;
    juce::Optional<PositionInfo> getPosition() const override { return position; }
};

/** An instance whose chain has no effect slots, so that only the road itself is heard. */
struct Instance
{
    Instance()
    {
        processor.chain.node_processors.clear();
        processor.chain.slot_fx.clear();
        processor.chain.order_dirty = true;
        processor.setNonRealtime (true);
        processor.prepareToPlay (rate, 512);
    }

    /** Plays a steady value in blocks of one length and returns what comes out on the left. */
    std::vector<float> play (float value, int total, int block)
    {
        std::vector<float> heard;
        for (int start = 0; start < total; start += block)
        {
            juce::AudioBuffer<float> buffer (2, std::min (block, total - start));
            for (int channel = 0; channel < 2; ++channel)
                juce::FloatVectorOperations::fill (buffer.getWritePointer (channel), value, buffer.getNumSamples());
            juce::MidiBuffer midi;
            processor.processBlock (buffer, midi);
            heard.insert (heard.end(), buffer.getReadPointer (0), buffer.getReadPointer (0) + buffer.getNumSamples());
        }
        return heard;
    }

    /** As if the last block were more than a second ago. */
    void loseHost()
    {
        processor.releaseResources();
        processor.lastBlockMs = processor.lastBlockMs - 1001;
    }

    PAXEAudioProcessor processor;
};

/** A window's end of the bus that keeps what it is sent. */
struct Window : POST_COMMAND
{
    explicit Window (PAXEAudioProcessor& processor)
        : link (processor)
    {
        link.execute = [this] (CommandList& batch)
        {
            for (auto& message : batch)
                received.push_back (std::move (message));
        };
        link.gather = [this] (CommandList& list) { fill_all_posts (list); };
    }

    const COMMAND_POST* find (int id) const
    {
        const auto found =
            std::find_if (received.begin(), received.end(), [id] (auto& message) { return message->id == id; });
        return found != received.end() ? found->get() : nullptr;
    }

    template <NamedMessage T>
    const T* find() const
    {
        for (auto& message : received)
            if (const auto* content = contentOf<T> (*message))
                return content;
        return nullptr;
    }

    CommandList received;
    EditorLink link;
};
