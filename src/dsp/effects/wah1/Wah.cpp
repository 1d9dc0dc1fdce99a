#include "dsp/afx/piapi/PluginInterface.h"
#include "dsp/iir/Biquad.h"

namespace afx::pi::wah1
{
namespace
{

enum Param
{
    frequencyParam,
    selectivityParam
};

constexpr param::ParamDesc params[]{
    { .names = "Frequency\nFreq",
      .map = param::MapLog{ 120, 3840 },
      .unit = "Hz",
      .show = { "%6.1f" },
      .start = 678.8225099390856, // in the middle
      .rampTime = 0.01 },
    { .names = "Selectivity\nQ", .map = param::MapLog{ 1, 32 }, .show = { "%4.1f" }, .start = 5, .rampTime = 0.01 },
};

/** One resonance that a pedal would move. */
class Wah final : public piapi::PluginInterface
{
public:
    using PluginInterface::PluginInterface;

private:
    int do_reset (double sample_freq) override
    {
        rate = static_cast<float> (sample_freq);
        return 0;
    }

    void update_param (unsigned) override
    {
        const double freq = params.get_val_end_nat (frequencyParam), q = params.get_val_end_nat (selectivityParam);

        // The damping falls towards 70 Hz, as the resonance gets narrower.
        const double high = freq / (1000 * q), band = 0.0015 * freq;
        const double width = (freq - 70) / freq;
        const auto resonance =
            dsp::iir::bilinear2<double> ({ 0, band, 0.5 * high }, { 1, width * width * high, 1 },
                                         dsp::iir::k_prewarp_fast (static_cast<float> (freq) / rate));
        for (auto& filter : filters)
            filter.set_z_eq (resonance);
    }

    void clear_buffers() override
    {
        for (auto& filter : filters)
            filter.clear_buffers();
    }

    void do_process_block (const piapi::ProcInfo& info) override
    {
        for (std::size_t c = 0; c < std::min (info.src_arr.size(), info.dst_arr.size()); ++c)
        {
            auto filter = filters[c]; // a copy that the output can't overlap stays in registers
            for (int i = 0; i < info.nbr_spl; ++i)
                info.dst_arr[c][i] = static_cast<float> (filter.process_sample (info.src_arr[c][i]));
            filters[c] = filter;
        }
    }

    float rate = 0;
    // In double precision: the lowest and narrowest resonance would drown in the rounding errors of a float section.
    std::array<dsp::iir::BiquadOf<double>, piapi::maxChannels> filters;
};

} // namespace

extern const piapi::PluginDesc desc{ "wah1", "Wah-wah", params, piapi::create<Wah> };

} // namespace afx::pi::wah1
