#pragma once

#include "dsp/afx/pi/ParamStateSet.h"
#include "dsp/afx/piapi/ProcInfo.h"
#include "dsp/mix/Glide.h"

#include <memory>
#include <span>
#include <string_view>

namespace afx::piapi
{

class PluginInterface;

/** What an effect module is: its identity, its parameters and how to make one. Constant data, one per module. */
struct PluginDesc
{
    std::string_view unique_id;
    std::string_view name; // variants of different length, separated by line breaks
    std::span<const pi::param::ParamDesc> params;
    std::unique_ptr<PluginInterface> (*create) (const PluginDesc&);
};

/** The frame of every effect: parameters, their ramps and the order of work. A module derives from it and fills in the
    do_ steps. Belongs to one thread at a time. Construction and reset allocate, processing doesn't. */
class PluginInterface
{
public:
    /** Lets a module take over this constructor, so that it needs none of its own. */
    explicit PluginInterface (const PluginDesc& desc)
        : params (desc.params)
    {
    }
    virtual ~PluginInterface() = default;

    PluginInterface (const PluginInterface&) = delete;
    PluginInterface& operator= (const PluginInterface&) = delete;

    /** Prepares for a sample rate and silences the effect; parameters stay and running ramps arrive. Comes before the
        first block. Returns the latency in samples. */
    int reset (double sample_freq);

    /** The events take effect with the first sample. After a reset they jump, later on they ramp. */
    void process_block (const ProcInfo&);

    /** The last value asked for, normalised, even while a ramp is on its way there. */
    double get_param_val (int index) const { return params.get_val_tgt (index); }

protected:
    /** Sizes buffers and computes what depends on `rate` alone. Returns the latency in samples. */
    virtual int do_reset() { return 0; }

    /** Computes what depends on the parameters whose group bits are set. A reset sets all bits. */
    virtual void update_param (unsigned groups) = 0;

    /** Forgets all sound, also what a NaN would survive in. Coefficients stay. */
    virtual void clear_buffers() = 0;

    /** Fills the outputs of the first min (inputs, outputs) channels. Further outputs get a copy of output 0
        afterwards, unless writesAllOutputs says that the effect fills them too. */
    virtual void do_process_block (const ProcInfo&) = 0;
    virtual bool writesAllOutputs() const { return false; }

    /** Ends what glides or fades from one block to the next. Comes after every block and after clear_buffers. */
    virtual void arrive() {}

    /** The natural value of a parameter, also as a switch, a whole number or an enumeration. */
    template <typename Value = float>
    Value value (int index) const
    {
        return static_cast<Value> (params.get_val_end_nat (index));
    }

    /** The natural value of a parameter with a ramp, at both ends of the present block. */
    dsp::mix::Glide ramp (int index) const
    {
        return { static_cast<float> (params.get_val_beg_nat (index)), value (index) };
    }

    pi::ParamStateSet params;
    double rate = 44100; // Hz

private:
    void forgetSound();

    bool steadyRequested = false;
};

/** The `create` of an effect class. */
template <typename Effect>
std::unique_ptr<PluginInterface> create (const PluginDesc& desc)
{
    return std::make_unique<Effect> (desc);
}

} // namespace afx::piapi
