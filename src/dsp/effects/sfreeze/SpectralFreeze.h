#pragma once

#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/effects/sfreeze/FreezeChannel.h"

#include <array>

namespace afx::pi::sfreeze
{

/** Captures the spectrum of the present sound and holds it, in up to four slots. Reports 1 as its signal while a slot
    plays. One that plays can be handed over to another object, made from the same row of the registry. */
class SpectralFreeze final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

    /** Whether a slot has its sound and plays it, on both channels. */
    bool plays (int slot) const;

    /** Takes over what a slot of `master` plays and goes on from there, at its own gain; all other sound ends. Both
        objects have the same sample rate. */
    void set_all_bins_from_master (const SpectralFreeze& master, int slot);

private:
    int do_reset() override;
    void update_param (unsigned groups) override;
    void clear_buffers() override;
    void do_process_block (const piapi::ProcInfo&) override;
    void countSound (const piapi::ProcInfo&);

    // Each starts at a time of its own: the second channel half a hop later, the output a block before the input.
    std::array<FreezeChannel, 2> channels{ FreezeChannel{ 0, 960 }, FreezeChannel{ 512, 448 } };
    FreezeTools tools;
};

} // namespace afx::pi::sfreeze
