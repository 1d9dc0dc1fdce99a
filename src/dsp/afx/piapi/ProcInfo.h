#pragma once

#include <algorithm>
#include <array>
#include <span>

namespace afx::piapi
{

inline constexpr int maxBlock = 64; // samples; effects size their scratch arrays with it
inline constexpr int maxChannels = 2;

/** One change that an effect applies at the start of a block. */
struct EventTs
{
    enum class Type
    {
        param = 2, // `index` takes the value `val`
        state = 4  // `steady` and `clear`
    };

    Type type = Type::param;
    int index = 0;
    float val = 0;       // normalised, 0 to 1
    bool steady = false; // every running ramp arrives at once
    bool clear = false;  // the effect forgets the sound it holds
};

/** What the multiband noise gate and its owner exchange besides the audio. The owner keeps it between blocks. */
struct NoiseGateRecord
{
    std::array<float*, maxChannels> residual{};               // what the gate removed; null when nobody listens
    std::array<std::array<float*, 8>, maxChannels> monitor{}; // each band of each channel alone; null when absent
    std::array<float, 64> control{};                          // settings in, gains and meters out
};

/** One block of audio for one effect. Fill it by name: what isn't named is absent. Everything is lent for the call. */
struct ProcInfo
{
    std::span<float* const> dst_arr;       // one buffer per output channel, apart from the input buffers
    std::span<const float* const> src_arr; // one buffer per input channel
    int nbr_spl = 0;                       // 1 to maxBlock
    std::span<const EventTs> evt_arr = {};
    std::span<const float* const> fmSrc = {}; // second source, for frequency modulation: one buffer per input channel
    float* signalOut = nullptr;               // one value per block that an effect may report
    NoiseGateRecord* gate = nullptr;

    /** Channels with an input and an output of their own. */
    std::size_t channelCount() const { return std::min (src_arr.size(), dst_arr.size()); }

    /** For effects that always work in stereo: a single input is both. */
    std::array<const float*, maxChannels> stereoInput() const { return { src_arr.front(), src_arr.back() }; }
};

} // namespace afx::piapi
