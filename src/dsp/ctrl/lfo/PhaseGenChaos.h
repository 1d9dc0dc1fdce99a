#pragma once

#include <random>

namespace afx::dsp::ctrl::lfo
{

/** A phase between 0 and 1 that runs at a steady speed. */
struct PhaseGen
{
    double phase = 0;
    double step = 0; // per sample

    void tick (int nbr_spl);
};

/** A phase that strays now and then: it leaves its place and comes back, or gains or loses a whole cycle. */
class PhaseGenChaos
{
public:
    void set_speed (double sample_freq, double period);
    void set_chaos (double amount);
    void set_phase (double phase) { steady.phase = phase; }

    void tick (int nbr_spl);
    double get_phase() const;

    void clear_buffers();

private:
    enum class Shape
    {
        bell, // away and back
        step  // to the same place in another cycle
    };

    void startBump();

    PhaseGen steady;
    std::minstd_rand random;
    int level = 0;        // of 256; 0 is off
    double pauseLeft = 0; // samples until the next bump
    double pause = 0;     // samples between two bumps
    double position = -1; // within a bump, -1 to 1
    double step = 0;      // of the position, per sample; 0 between bumps
    double amplitude = 0; // of a bell; its sign is the direction of both shapes
    double deviation = 0; // in cycles
    Shape shape = Shape::bell;
};

} // namespace afx::dsp::ctrl::lfo
