#pragma once

#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/core/Vf32.h"
#include "dsp/iir/Oversampling.h"

namespace afx::pi::cdsp
{

/** A signal's way through four times its sample rate, where distortions fold less of their harmonics back. */
class Oversampled
{
public:
    explicit Oversampled (const dsp::iir::OversamplerDesign& design = dsp::iir::designA())
        : up (design)
        , down (design)
    {
    }

    /** Works in place. `step (samples, count)` changes the raised signal. */
    template <typename Step>
    void process_block (core::Vf32 buf[], int nbr_spl, Step step)
    {
        core::Vf32 raised[4 * piapi::maxBlock];
        up.process_block (raised, buf, nbr_spl);
        step (raised, 4 * nbr_spl);
        down.process_block (buf, raised, nbr_spl);
    }

    void clear_buffers()
    {
        up.clear_buffers();
        down.clear_buffers();
    }

private:
    dsp::iir::Upsampler4xSimd<core::Vf32> up;
    dsp::iir::Downsampler4xSimd<core::Vf32> down;
};

} // namespace afx::pi::cdsp
