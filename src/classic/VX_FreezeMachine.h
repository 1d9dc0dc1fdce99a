#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "dsp/effects/sfreeze/SpectralFreeze.h"

#include <array>
#include <span>
#include <vector>

/** Freezes up to four moments of the sound, one after the other as its control rises, and plays them in place of the
    sound. A window can wander over them. Owned by its slot. Audio thread. */
class VX_FreezeMachine final : public EffectModule
{
public:
    static constexpr std::size_t numVoices = 4;

    /** Which of the slot's parameters plays a moment. The colours may be missing: then they stand at 0. */
    struct VoiceParameters
    {
        std::size_t level;
        std::span<const std::size_t> colours = {}; // crystalise amount and radius, comb spacing and depth
    };

    struct Parameters
    {
        std::size_t freeze, gap, scan, scanWidth, dryWet, onSwitch;
        std::array<VoiceParameters, numVoices> voices;
    };
    static const Parameters freezeMachine, zizavoza; // of the two types that are freeze machines

    explicit VX_FreezeMachine (const Parameters&);

    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override { mustForget = true; }
    bool isActive() const override { return fade.isAudible(); }

private:
    using Curve = std::array<float, sliceSamples>;
    using Effect = afx::pi::sfreeze::SpectralFreeze;

    struct Voice
    {
        Voice();

        Effect effect;
        std::vector<afx::piapi::EventTs> events;                    // of the next run
        std::array<float, 4> colours{ -1.0f, -1.0f, -1.0f, -1.0f }; // as last sent; none yet
        bool plays = false;
        float window = 1.0f; // how far the scan lets it through
        Curve gain{};
    };

    void followFreeze (CurveView freeze, float gap, int count);
    void capture (int count);
    void scan (CurveView position, float width, int count);
    void addVoice (std::size_t index, const EffectSlice&, StereoSpan sum);
    void blend (StereoSpan audio, StereoSpan frozen, int count);

    const Parameters& parameters;
    double rate = 44100.0;

    Effect master; // captures the moments, and is never heard
    std::array<bool, numVoices> wanted{};
    std::array<Voice, numVoices> voices;

    float level = 0.0f;                    // how many moments the freeze has reached, 0 to 4
    float wet = 0.0f;                      // rises to 1 once a moment is captured
    float riseStep = 0.0f, wetStep = 0.0f; // of both, for each sample
    Curve levels{}, loudness{};
    bool mustForget = false;

    OnOffFade fade;
    SliceCopy input;
};
