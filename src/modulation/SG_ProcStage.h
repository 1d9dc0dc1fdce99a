#pragma once

#include "modulation/SG.h"
#include "modulation/SG_Curve.h"

#include <vector>

/** Steps of the Proc component: how a node's curve is combined with others. Saved in documents as step / 47; the ones
    that are missing here change nothing. */
namespace procStep
{
constexpr int last = 47;

enum Step : int
{
    thru = 0,
    plus = 1,
    plusCentred = 2,
    minus = 3,
    minusCentred = 4,
    multiply = 5,
    multiplyFromCentre = 6,
    multiplyFromTop = 7,
    minimum = 8,
    maximum = 9,
    input = 10,
    inputLevel = 11,
    subInput = 12,
    subLevel = 13,
    crossFade = 14,
    crossFadeSquare = 15,
    dryWet = 16,
    noise = 17,
    multiply100 = 18,
    multiply10 = 19,
    derive = 20,
    retime = 21, // acts in playback
    invert = 22,
    playStop = 23,
    divide16 = 24,
    delay = 25,
    parentSwitch = 26,
    chaos = 27, // a playing node doesn't play its shape then
    multiplyBipolar = 28,
    minusInverted = 30,
    parentBeforeRange = 31,
    parentSwitchProduct = 32,
    holdOnTrigger = 33,
    addBipolar = 34,
    crossFadeBipolar = 35,
    velocity = 36,
    plusMinusOne = 37,
    noteNumber = 38,
    crossFadeProduct = 39
};

/** The step's result may change although everything that the node depends on stands still. */
bool runsByItself (int step) noexcept;

/** The step never looks at the Other component while the Mixer stands at this value. */
bool ignoresOther (int step, const SG_Values& mixer) noexcept;
} // namespace procStep

/** Applies the Proc step to a node's curve. Belongs to its processor. Audio thread. */
class SG_ProcStage
{
public:
    /** Null where there is none. */
    struct Sources
    {
        SG_Values other;
        SG_Values mixer;
        const SG_Curve* parent = nullptr;
        const SG_Curve* otherNode = nullptr; // a node of its own drives the component
        const SG_Curve* mixerNode = nullptr;
        float mixerFollow = 0.0f; // what that node shows
        const float* inputL = nullptr;
        const float* inputR = nullptr;
    };

    /** Allocates once, when the user has chosen the delay. */
    void run (int step, SG& node, SG_Curve& curve, const Sources&, const SliceContext&);

private:
    void deriveFrom (SG_Curve&, const SG_Values& other, int count) noexcept;
    void delayBy (SG_Curve&, const SG_Values& other, const SG_Values& mixer, const SliceContext&);
    void holdOnTrigger (SG_Curve&, const Sources&, const SliceContext&) noexcept;
    void walk (SG&, SG_Curve&, const Sources&, const SliceContext&) noexcept;
    void beginSegment (float longest) noexcept;

    juce::Random random{ reinterpret_cast<std::intptr_t> (this) }; // so that no two nodes hiss alike
    bool walks = false;
    float lastDerived = 0.5f;
    float held = -1.0f; // of holdOnTrigger; negative: nothing yet
    std::vector<float> delayRing;
    std::size_t delayPosition = 0;
    float SG_VELOCITY = 1.0f; // of the last note

    // Of chaos: a walk between -1 and 1 in half-cosine segments.
    float SG_CHAOS_Y = 0.0f;
    float SG_CHAOS_LENGTH = 0.0f;
    float SG_CHAOS_STEP = 1.0f;
    float SG_CHAOS_COUNTER = 0.0f;
    float SG_CHAOS_CENTER = 0.0f;
    bool SG_CHAOS_PLAYING = false;
    std::int64_t SG_CHAOS_BEAT = 0;
    int SG_CHAOS_RESTART_COUNTDOWN = -1;
    std::int64_t SG_CHAOS_RESTART = -1;
    std::int64_t SG_CHAOS_START_STEP = 0;
    double SG_CHAOS_RATE = 0.0;
};
