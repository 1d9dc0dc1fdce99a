#pragma once

/** Lets a value follow its target slowly: by a top speed for each direction, or with a mass that overshoots.
    Belongs to its processor. Audio thread. */
class SG_Slide
{
public:
    /** Each from 0 (at once) to 1 (8 seconds for the whole way). */
    void set (float up, float down, float inertia, double sampleRate) noexcept;

    /** How long the whole way up takes. */
    double upSeconds() const noexcept { return seconds (last.up); }

    /** Replaces the targets 0 to count by what follows them. Returns the value at sample count - 1, at which the next
        slice goes on. `stands`: all targets are the same, so that an overshooting value may come to rest. */
    float run (float* targets, int count, float from, bool stands) noexcept;

private:
    static double seconds (float setting) noexcept;
    static float perSample (float setting, double sampleRate) noexcept;
    float next (float from, float target, bool stands) noexcept;

    struct Settings
    {
        float up = -1.0f, down = -1.0f, inertia = -1.0f;
        double sampleRate = 0.0;
        bool operator== (const Settings&) const = default;
    } last;

    // The most that the value moves in a sample; 1: it jumps.
    float stepUp = 1.0f, stepDown = 1.0f;
    float force = 1.0f; // of the mass, a sample; 1: it has none
    float velocity = 0.0f;
};
