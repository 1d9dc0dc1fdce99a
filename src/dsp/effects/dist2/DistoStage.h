#pragma once

#include "dsp/afx/pi/cdsp/Oversampled.h"
#include "dsp/afx/pi/cdsp/Shaper.h"
#include "dsp/iir/Butterworth.h"
#include "dsp/mix/Glide.h"

namespace afx::pi::dist2
{

/** One of the two distortions in series. A gain above 1 makes the signal louder, one below 1 only less distorted. */
class DistoStage
{
public:
    struct Settings
    {
        float highPassHz, lowPassHz;
        cdsp::Shaper::Type type;
        dsp::mix::Glide bias, gain;
    };

    /** Returns the latency in samples. */
    double reset (double sample_freq);
    void update (const Settings&);

    /** `dst` may be `src`. */
    void process_block (core::Vf32 dst[], const core::Vf32 src[], int nbr_spl);

    void clear_buffers();

private:
    double rate = 44100;
    Settings settings{};
    dsp::iir::Butterworth<core::Vf32, dsp::iir::Pass::high> highPass;
    dsp::iir::Butterworth<core::Vf32, dsp::iir::Pass::low> lowPass, envelopeFilter;
    cdsp::Oversampled oversampled;
    cdsp::Shaper shaper;
};

} // namespace afx::pi::dist2
