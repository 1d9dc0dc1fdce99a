#pragma once

#include "dsp/ctrl/lfo/LfoModule.h"
#include "dsp/dly/DelayLineReader.h"
#include "dsp/iir/OnePole.h"
#include "dsp/mix/Glide.h"

namespace afx::pi::flancho
{

/** One channel of the flanger and chorus: up to four voices read the same delay, each at a place that its own LFO
    moves. The first one feeds it back. */
class FlanchoChn
{
public:
    static constexpr int maxVoices = 4;

    enum class Waveform
    {
        sine,
        triangle,
        parabola,
        invertedParabola,
        rampUp,
        rampDown,
        random
    };

    /** The LFOs run ahead by this part of a cycle. */
    explicit FlanchoChn (double phaseToUse)
        : phase (phaseToUse)
    {
    }

    /** Silences the channel. Allocates only when it needs more room than ever before. */
    void set_sample_freq (double, dsp::dly::Interpolation);

    void set_period (double seconds);
    /** The delay swings around its centre by this part of it. */
    void set_delay (double centreSeconds, double depth);
    void set_feedback (float gain) { feedback.end = gain; }
    /** A shape of -1 to 1 keeps the wave longer at one side. */
    void set_waveform (Waveform, double shape);
    /** A negative sign takes the voices away from the dry sound. */
    void set_voices (int count, float sign);
    void set_phase (double);

    /** Writes the sum of the voices. */
    void process_block (float dst[], const float src[], int nbr_spl);

    void clear_buffers();

private:
    struct Voice
    {
        dsp::ctrl::lfo::LfoModule lfo;
        dsp::dly::DelayLineReader reader;
        dsp::mix::Glide gain;

        bool sounds() const { return gain.start != 0 || gain.end != 0; }
    };

    /** Bends the wave between its ends, which stay. */
    class Bend
    {
    public:
        void set_shape (double shape);
        double operator() (double x) const { return saturate (x * scaleIn + offsetIn) * scaleOut + offsetOut; }

    private:
        static double saturate (double x);

        double scaleIn = 1, offsetIn = 0, scaleOut = 1, offsetOut = 0;
    };

    double delayOf (const Voice&) const;
    void jump (Voice&);
    void updateSegment();
    int readable() const;

    double phase;
    double rate = 44100;
    double period = 1, centre = 0.02, depth = 0.5;
    int segmentLength = 256; // samples from one LFO value to the next
    int voiceCount = 0;
    Waveform waveform = Waveform::sine;
    Bend bend;

    dsp::dly::DelayLine line;
    std::array<Voice, maxVoices> voices;
    dsp::mix::Glide feedback;
    dsp::iir::OnePole<float> feedbackHighPass;
};

} // namespace afx::pi::flancho
