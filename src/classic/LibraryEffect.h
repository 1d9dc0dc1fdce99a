#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"
#include "dsp/afx/piapi/PluginInterface.h"

#include <memory>
#include <vector>

/** Runs an effect of the DSP library in a slot, or inside another effect. Turns the slot's curves into the effect's
    parameter changes and adds the mix and the on/off fade. Effects that need more derive from it. Owned by its slot
    or by that effect. Audio thread. */
class LibraryEffect : public EffectModule
{
public:
    /** `dryWet` and `onSwitch` are the slot's parameters of these roles. Those before the mix drive the effect's own,
        in the same order. */
    LibraryEffect (const afx::piapi::PluginDesc& desc, std::size_t dryWetIndex, std::size_t onSwitchIndex,
                   OnOffFade::Shape fadeShape = OnOffFade::Shape::linear);

    /** What the effect does while it is mixed out: most rest, some go on, so that their echoes keep their time. */
    enum class MixedOut
    {
        rests,
        runs
    };
    void setMixedOut (MixedOut behaviour) { mixedOut = behaviour; }

    void prepare (double sampleRate) override;
    void process (EffectSlice&) override;
    void clear() override {}
    void empty() override
    {
        forget();
        dry.clear();
        fade.rest();
    }
    bool isActive() const override { return fade.isAudible(); }

    /** Replaces the slice by the wet sound alone, for an effect around this one: mix and switch have no say. */
    virtual void processWet (EffectSlice&);

    /** The same in parts that are counted in the song, for an effect that shapes move: so it sounds the same in blocks
       of any length. */
    void processWetInParts (EffectSlice&);

    /** The next slice is the first that it hears. */
    void forget() noexcept { mustForget = true; }

    /** How late the wet sound is. */
    int lateSamples() const noexcept { return dry.lateSamples(); }

protected:
    /** Called instead of all else while the effect is off or mixed out. */
    virtual void rest() {}

    /** May change what both the dry and the wet sound start from. */
    virtual void prepareInput (StereoSpan, int) {}

    /** Tells the effect a parameter: only what changed, and of a varying curve the slice's first value. */
    void send (std::size_t index, CurveView);
    void sendNow (std::size_t index, float value);

    /** Runs the effect in place, with all that was sent since the last run. `gate` is for the noise gate alone. */
    void run (StereoSpan audio, int count, afx::piapi::NoiseGateRecord* gate = nullptr);

    /** Runs a slice in parts that are counted in the song, so that what moves sounds the same in blocks of any length.
        The effect glides to what it is told: `tell (sample)` sends each part the values of its end. */
    template <typename Tell>
    void runInParts (EffectSlice& slice, bool moves, Tell tell)
    {
        constexpr int longest = 16;
        const auto count = slice.count();
        for (int start = 0, end = 0; start < count; start = end)
        {
            const auto left = longest - static_cast<int> (slice.context.placeIn (longest, start));
            end = moves ? std::min (count, start + left) : count;
            tell (end);
            run (slice.audio.from (start), end - start);
        }
    }

private:
    std::unique_ptr<afx::piapi::PluginInterface> effect;
    const std::size_t dryWet, onSwitch;
    const std::size_t numDriven;
    MixedOut mixedOut = MixedOut::rests;

    std::vector<float> lastSent;
    std::vector<afx::piapi::EventTs> events; // of the next run
    bool mustForget = true;                  // the first slice begins with its settings instead of gliding there

    OnOffFade fade;
    SliceCopy input;
    LateCopy dry; // by as much as the effect is: mixed with its own echo, the sound would lose its treble
};
