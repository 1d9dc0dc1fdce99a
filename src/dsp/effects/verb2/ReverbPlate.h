#pragma once

#include "dsp/afx/pi/cdsp/FadedChange.h"
#include "dsp/effects/verb2/Delays.h"
#include "dsp/iir/Band.h"

#include <array>
#include <cstdint>

namespace afx::pi::verb2
{

/** The plate: two halves that feed each other, each of two all-pass filters and two delays. Both outputs collect their
    sound from many places of it. All settings may move while it sounds. */
class ReverbPlate
{
public:
    ReverbPlate();

    /** Silences the plate. Allocates only when it needs more room than ever before. */
    void set_sample_freq (double);

    /** What the outputs pass. With the high cut below the low one a gap lies between them. */
    void set_output (double lowCutHz, double highCutHz, float diffusion);
    /** What goes round. */
    void set_tank (double lowCutHz, double highCutHz, float diffusion);
    void set_decay (float gain) { decay = gain; }
    /** 1 is the natural size; up to 4. */
    void set_room_size (double);

    enum class Shift
    {
        single, // once on each way round
        multi   // a quarter of it at each all-pass filter
    };
    void set_pitch_shift (double octaves, Shift);

    /** Keeps all sound and lets no new one in. */
    void set_freeze (bool);

    void process_block (float* const dst[2], const float* const src[2], int nbr_spl);

    /** Empties the plate. Its movement goes on. */
    void flush_tank();
    /** The movement starts anew too. */
    void clear_buffers();

private:
    static constexpr std::size_t halves = 2;

    /** How the delay of an all-pass filter moves: slowly at random, and in a saw for the pitch. */
    struct Modulation
    {
        double delay = 0;            // seconds at the natural size
        double phase = 0, step = 0;  // of the saw, -1 to 1
        double value = 0, slope = 0; // random, -1 to 1
        double untilTurn = 0;        // seconds
    };

    struct Half
    {
        DelayAllPass first, second;
        Modulation firstModulation, secondModulation;
        Delay line1, line2;
        cdsp::FadedChange<dsp::iir::Band<float>> damping;
    };

    struct Output
    {
        std::array<DelayAllPass, 4> diffusers;
        cdsp::FadedChange<dsp::iir::Band<float>> filter;
    };

    struct Cuts
    {
        double low = 0, high = 0; // Hz

        void applyTo (cdsp::FadedChange<dsp::iir::Band<float>>&, double sampleRate) const;
    };

    void updateDamping();
    void updateStep();
    Way advance (Modulation&, int nbr_spl);
    void holdLevel (const float signal[], int nbr_spl);
    void runHalf (Half&, float buf[], int nbr_spl);
    void collect (std::size_t output, float dst[], int nbr_spl) const;

    double rate = 44100;
    int maxStep = 1, lastMaxStep = 1; // samples that the shortest delay gives before the first new one is due
    std::array<Half, halves> tank;
    std::array<Output, 2> outputs;
    dsp::dly::DelayLineData<float> loop; // from the second half back to the first one

    double size = 1;
    double sweepDepth = 0; // seconds
    float decay = 0;
    Cuts dampingCuts;
    bool isFrozen = false;

    /** How loud the frozen sound is, round by round. */
    struct
    {
        double energy = 0; // of this round
        int samples = 0;
        double first = -1; // power of the first round; negative before it ends
        double last = 0;   // power of the last one
        float gain = 1;    // of a whole round
    } level;

    dsp::mix::Glide loopGain, inputGain;
    std::uint32_t randomCount = 0;
};

} // namespace afx::pi::verb2
