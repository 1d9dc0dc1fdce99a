#pragma once

#include "classic/EffectModule.h"
#include "classic/SliceMix.h"

#include <memory>
#include <vector>

class SG;
class SG_Processor;
class VISUALIZER_Structure;
class fast_Bezier;
struct ScopeArea;

namespace juce
{
class XmlElement;
}

/** One effect slot: what it is, its parameters and its one effect. Owned by its chain. The chain's thread builds it,
    all the rest is the audio thread's. */
class Engine_FX
{
public:
    /** Reads the slot from its element of the structure document: the type of its effect and the nodes of its
        parameters. A parameter without an element starts as its type's table says. */
    Engine_FX (const juce::XmlElement* element, bool shortNames);
    ~Engine_FX();

    /** A rate below 2000 Hz counts as 44100 Hz. The same rate again changes nothing. */
    void prepareToPlay (double sampleRate);

    /** Makes the processor of each parameter. They belong to `processors`; the slot reads their curves, so it must be
        called again whenever that list is made anew. */
    void SG_Process_Construct_LEVEL_FX (std::vector<std::unique_ptr<SG_Processor>>& processors,
                                        const fast_Bezier& bezier);

    /** Runs the effect on one slice, in place, once the processors have filled the slice's curves. The slot sets
        `slice.curves` itself. Sound that is not finite, or absurdly loud, ends here: the slice is passed on dry and the
        effect starts afresh. A slot that isn't prepared or whose type has no effect leaves the slice alone. */
    void process_Stereo (EffectSlice& slice);

    /** The clear of a preset change or a jump in the song. Only a few effects react. */
    void Clear_Buffers();

    /** See Engine_FX_Chain. */
    void beginSong();
    void goOn();

    /** Whether the slot's shapes must run: its effect sounds, or its "On" is up and it soon will. */
    bool get_is_active() const;

    /** A main Volume that reads ahead. */
    bool wantsReadAhead() const;

    /** Whether this is the VISUALS slot that draws scope 0, the one that the window can place. */
    bool hasScope() const;
    void setScopeArea (const ScopeArea& area);

    int type() const noexcept { return fx_type; }
    int index() const noexcept { return fx_id; } // of the slot in the chain

    /** One node for each parameter, in the order of the type's table. */
    const std::vector<std::unique_ptr<SG>>& parameters() const noexcept { return sg_list; }

private:
    int rank = 0;
    int level = 0;
    int fx_id = 0;
    int fx_type = 0;

    std::vector<std::unique_ptr<SG>> sg_list;
    std::vector<CurveView> curves; // those of the parameters' processors; empty until they are made
    int onSwitch = -1;             // parameter that switches the effect on, -1: none
    std::vector<const SG_Processor*> sg_proc;

    double sample_rate = -1.0; // negative: not prepared
    std::unique_ptr<EffectModule> effect;
    VISUALIZER_Structure* visualizer = nullptr; // the effect of a VISUALS slot
    SliceCopy input;
};
