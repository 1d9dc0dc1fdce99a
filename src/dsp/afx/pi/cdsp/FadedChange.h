#pragma once

#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/mix/Mix.h"

#include <optional>

namespace afx::pi::cdsp
{

/** A filter whose settings may jump: during the next block the old one fades out and the new one in. */
template <typename Filter>
class FadedChange
{
public:
    /** The filter, for a change. It keeps the sound it holds. Of several changes before a block only the last one is
        heard. */
    Filter& change()
    {
        if (! leaving)
            leaving = filter;
        return filter;
    }

    template <typename Sample>
    void process_block (Sample buf[], int nbr_spl)
    {
        if (! leaving)
        {
            filter.process_block (buf, nbr_spl);
            return;
        }

        Sample old[piapi::maxBlock];
        std::copy_n (buf, nbr_spl, old);
        leaving->process_block (old, nbr_spl);
        filter.process_block (buf, nbr_spl);
        dsp::mix::copy_xfade_2_1_vlrauto (buf, old, buf, nbr_spl, { 0, 1 });
        leaving.reset();
    }

    void clear_buffers()
    {
        filter.clear_buffers();
        leaving.reset();
    }

private:
    Filter filter;
    std::optional<Filter> leaving;
};

} // namespace afx::pi::cdsp
