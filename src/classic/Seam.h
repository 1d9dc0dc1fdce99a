#pragma once

/** Where another sound takes over at once, it rises out of the last sample of the old one instead of clicking. One
    channel. Owned by whoever changes the sound. Audio thread. */
class Seam
{
public:
    /** The next sample is the first of the new sound. */
    void begin() noexcept
    {
        from = last;
        share = 1.0f;
    }

    /** Call with all that is heard. */
    void apply (float* samples, int count, double sampleRate) noexcept;

private:
    float last = 0.0f;  // of what came out
    float from = 0.0f;  // the old sound's end
    float share = 0.0f; // of it: 1 at the start of a seam, 0 when there is none
};
