#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

/** The keys that are down, for the envelopes and the steps of the shapes that follow notes. The newest counts; when it
    is let go, the one before it counts again. Owned by the processor; the engine's thread. */
class HeldNotes
{
public:
    void press (int note, float velocity) noexcept
    {
        release (note);
        if (count == keys.size())
            std::move (keys.begin() + 1, keys.end(), keys.begin());
        else
            ++count;
        keys[count - 1] = { note, velocity };
    }

    void release (int note) noexcept
    {
        const auto end = keys.begin() + static_cast<std::ptrdiff_t> (count);
        const auto kept = std::remove_if (keys.begin(), end, [note] (const Key& key) { return key.note == note; });
        count = static_cast<size_t> (kept - keys.begin());
    }

    void releaseAll() noexcept { count = 0; }

    int note() const noexcept { return count > 0 ? keys[count - 1].note : -1; } // -1: none
    float velocity() const noexcept { return count > 0 ? keys[count - 1].velocity : 0.0f; }

private:
    struct Key
    {
        int note = -1;
        float velocity = 0.0f;
    };
    std::array<Key, 16> keys;
    size_t count = 0;
};
