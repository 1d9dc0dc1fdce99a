/*
 * Moves normalised values towards their targets in linear ramps, block by block. set_val sets
 * target and slope and marks the parameter in chg_bits, process_block visits the marked ones only,
 * and takeChanges hands over the groups that changed and forgets them.
 */
#include "dsp/afx/pi/ParamStateSet.h"

#include <bit>
#include <cassert>

namespace afx::pi
{

ParamStateSet::ParamStateSet (std::span<const param::ParamDesc> descToUse)
    : desc (descToUse)
    , state_arr (desc.size())
{
    assert (desc.size() <= 64); // one bit each in chg_bits
    for (std::size_t i = 0; i < desc.size(); ++i)
        state_arr[i].val_tgt = std::clamp (desc[i].conv_nat_to_nrm (desc[i].start), 0.0, 1.0);
    clear_buffers();
}

void ParamStateSet::set_val (int index, double val)
{
    if (index < 0 || index >= static_cast<int> (state_arr.size()) || std::isnan (val))
        return;

    auto& state = state_arr[static_cast<std::size_t> (index)];
    const auto& row = desc[static_cast<std::size_t> (index)];
    val = std::clamp (val, 0.0, 1.0);

    if (row.rampTime == 0)
    {
        state.val_cur = val;
    }
    else
    {
        // A ramp that already runs in this direction only ever gets faster.
        const double step = (val - state.val_cur) / (row.rampTime * sample_freq);
        // A product of 0 means that no ramp runs, a negative one that the direction turns; both
        // take the new slope.
        if (step * state.step <= 0 || std::abs (step) > std::abs (state.step))
            state.step = step;
    }
    state.val_tgt = val;
    changedGroups |= row.groups;
    chg_bits |= std::uint64_t{ 1 } << index;
}

void ParamStateSet::process_block (int nbr_spl)
{
    for (auto bits = chg_bits; bits != 0; bits &= bits - 1)
    {
        const auto index = static_cast<std::size_t> (std::countr_zero (bits));
        auto& state = state_arr[index];

        const double before = state.val_beg;
        state.val_beg = state.step != 0 ? state.val_cur : state.val_tgt;
        state.val_cur += state.step * nbr_spl;
        // True once the target is reached or passed, in either direction: 0.9 with a step of 0.01
        // over 32 samples gives 1.22, so a target of 1 is set exactly.
        if ((state.val_cur - state.val_tgt) * state.step >= 0)
        {
            state.val_cur = state.val_tgt;
            state.step = 0;
        }
        state.val_end = state.val_cur;

        if (state.val_beg != state.val_end || state.val_beg != before)
            changedGroups |= desc[index].groups;
        // The block in which a ramp ends still has two different ends, so the parameter is visited
        // once more and settles with both equal before its bit goes.
        if (state.val_beg == state.val_end)
            chg_bits &= ~(std::uint64_t{ 1 } << index);
    }
}

void ParamStateSet::set_sample_freq (double freq)
{
    sample_freq = freq;
    clear_buffers();
}

void ParamStateSet::clear_buffers()
{
    for (auto& state : state_arr)
    {
        state.val_beg = state.val_end = state.val_cur = state.val_tgt;
        state.step = 0;
    }
    for (const auto& row : desc)
        changedGroups |= row.groups;
}

unsigned ParamStateSet::takeChanges()
{
    const auto groups = changedGroups;
    changedGroups = 0;
    return groups;
}

} // namespace afx::pi
