#pragma once

#include <array>

namespace afx::dsp::ctrl::env
{

/** An attack-decay-sustain-release envelope with exponential curves, as a capacitor charges: each curve aims a little
    past its target and ends when it gets there. Never jumps, whatever changes while it runs. Belongs to one thread. */
class AdsrRc
{
public:
    AdsrRc();

    void set_sample_freq (float hz);
    void set_atk_time (float seconds);
    void set_dcy_time (float seconds);
    void set_sus_lvl (float level);
    void set_rls_time (float seconds);

    /** Attacks from the present value. */
    void note_on();
    void note_off();

    void process_block (float dst[], int n);

private:
    enum Segment
    {
        idle,
        attack,
        decay,
        sustain, // holds the value it starts with
        release,
        segmentCount
    };

    struct Curve
    {
        double time; // seconds
        double target;
        double threshold;      // how far past the target the curve aims
        double start;          // distance from the aim that takes `time` to shrink to the threshold
        double multiplier = 1; // per sample
    };

    double value() const { return asymptote + x; }
    void start (Segment);
    void finishSegments();
    void update (Segment);
    void setTime (Segment, float seconds);

    std::array<Curve, segmentCount> curves;
    double sampleRate = 44100;

    Segment current = idle;
    double asymptote = 0;
    double x = 0;      // distance from the asymptote
    int remaining = 0; // samples; idle and sustain don't count
};

} // namespace afx::dsp::ctrl::env
