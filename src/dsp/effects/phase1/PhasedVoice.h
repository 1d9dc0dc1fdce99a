#pragma once

#include "dsp/effects/phase1/AllPass1pChain.h"
#include "dsp/halfband/PhaseHalfPi.h"

namespace afx::pi::phase1
{

/** One channel of the phaser. Splits the sound into two, a quarter period apart, and turns them against each other: one
    output rises by the speed of the sweep, the other one falls. What they make together comes back to the input. */
class PhasedVoice
{
public:
    /** What all voices share. Angles in turns. */
    struct Settings
    {
        double speed = 0;  // of the sweep, in turns per sample
        double angle = 0;  // added to the sweep
        double colour = 0; // angle of the feedback
        float feedback = 0;
        int depth = 0; // the larger, the lower the frequencies that it reaches
    };

    /** Silences the voice. Allocates only when it needs more room than ever before. */
    void set_sample_freq (double);

    /** A delay before all else, in samples. */
    void set_delay (float samples, float coef);

    /** Writes both outputs. Changed settings glide. */
    void process_block (float* const dst[2], const float src[], int nbr_spl, const Settings&);

    /** The sweep goes on where it is. */
    void clear_buffers();

private:
    template <typename Operation>
    void withNetwork (int depth, Operation);

    template <typename Split>
    void turn (float* const dst[2], const float src[], int nbr_spl, const Settings&, Split);

    halfband::PhaseHalfPi<4> smallest{ 0.01 };
    halfband::PhaseHalfPi<8> small{ 0.001 };
    halfband::PhaseHalfPi<16> large{ 0.00005 };
    halfband::PhaseHalfPi<32> largest{ 0.00005 };

    AllPass1pChain chain, lastChain;
    bool hasNewChain = false;

    double sweep = 0; // in turns
    Settings last;
    bool isSteady = true; // settings jump
    float fedBack = 0;
};

} // namespace afx::pi::phase1
