#pragma once

#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/mix/Lanes.h"

namespace afx::piapi
{

/** The frame of an effect that treats all channels alike: it gets them side by side, each in a lane of its own, so that
    one pass runs them all. */
class LaneEffect : public PluginInterface
{
protected:
    using PluginInterface::PluginInterface;

    /** Works in place. A single input is in both lanes. */
    virtual void processLanes (core::Vf32 signal[], int nbr_spl) = 0;

private:
    void do_process_block (const ProcInfo& info) final
    {
        const auto src = info.stereoInput();
        core::Vf32 signal[maxBlock];
        dsp::mix::copyToLanes (signal, src, info.nbr_spl);
        processLanes (signal, info.nbr_spl);
        dsp::mix::copyFromLanes (info.dst_arr, signal, info.nbr_spl);
    }
};

} // namespace afx::piapi
