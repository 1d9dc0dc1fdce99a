#pragma once

#include "dsp/afx/pi/param/ParamDesc.h"

#include <cstdint>
#include <span>
#include <vector>

namespace afx::pi
{

/** The live parameter values of one effect, normalised, each with a linear ramp towards its target. Belongs to the
    effect and runs on its thread. Parameters at rest cost nothing. */
class ParamStateSet
{
public:
    explicit ParamStateSet (std::span<const param::ParamDesc>);

    /** Takes a new target. Values outside 0 to 1 are clamped; NaN and unknown parameters are ignored. */
    void set_val (int index, double val);

    /** Moves every changing parameter on by one block. */
    void process_block (int nbr_spl);

    /** Also does what clear_buffers does. */
    void set_sample_freq (double);

    /** Every parameter jumps to its target and counts as changed. */
    void clear_buffers();

    /** The groups of the parameters that changed since the last call. */
    unsigned takeChanges();

    double get_val_tgt (int index) const { return at (index).val_tgt; }
    double get_val_end (int index) const { return at (index).val_end; }
    double get_val_beg_nat (int index) const { return toNat (index, at (index).val_beg); }
    double get_val_end_nat (int index) const { return toNat (index, at (index).val_end); }

private:
    struct ParamState
    {
        double val_beg = 0, val_end = 0; // at both ends of the present block
        double val_tgt = 0;
        double val_cur = 0;
        double step = 0; // per sample; 0 when no ramp runs
    };

    const ParamState& at (int index) const { return state_arr[static_cast<std::size_t> (index)]; }
    double toNat (int index, double nrm) const { return desc[static_cast<std::size_t> (index)].conv_nrm_to_nat (nrm); }

    std::span<const param::ParamDesc> desc;
    std::vector<ParamState> state_arr;
    std::uint64_t chg_bits = 0; // parameters that the next process_block has to visit
    unsigned changedGroups = 0;
    double sample_freq = 44100;
};

} // namespace afx::pi
