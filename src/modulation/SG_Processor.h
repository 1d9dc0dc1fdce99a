#pragma once

#include "modulation/SG.h"
#include "modulation/SliceContext.h"

#include <memory>
#include <span>
#include <vector>

class SG_Processor;

/** Names a master node: within a rack, slot 0. */
struct SG_Address
{
    int rack = -1;
    int level = -1;
    int index = -1;

    bool names (const SG& node) const noexcept
    {
        return node.SG_PROPS.ID_RK == rack && node.SG_PROPS.ID_LV == level && node.SG_PROPS.ID_SG == index;
    }
};

/** What the shape-generator editor is told of the node it shows. Owned by the chain, which sets the first two before
    each slice; the node's processor fills in the rest. Audio thread. */
struct SG_EDITOR_SGC_FOR_GUI_UPDATE
{
    bool editorOpen = false;
    SG_Address open;

    bool updated = false; // the values below changed; whoever reads them clears it
    float in = 0.0f;
    float out = 0.0f;
    float follow = 0.0f;
    sgc::Values component_value{};
};

/** What a new tree of processors is built from. */
struct SG_Build
{
    std::span<const std::unique_ptr<SG>> nodes;             // the chain's
    std::vector<std::unique_ptr<SG_Processor>>& processors; // takes every processor made here; empty at first
    std::span<const int> levelColours;                      // one for each level
    SG_Address open;                                        // the node in the shape-generator editor
};

/** What may have changed since the last plan. */
struct SG_Plan
{
    std::vector<SG_Processor*>& order; // emptied by the chain, filled here: every processor that the plan reached
    double sampleRate = 44100.0;
    double barSeconds = 2.0;
    bool treeRebuilt = false; // or a value was set from outside
    bool tempoChanged = false;
    bool forced = false;
    const std::vector<bool>& activeEffects; // one for each slot
};

/** What a slice is computed from. */
struct SG_Slice
{
    const SliceContext& context;
    std::span<const std::unique_ptr<SG>> nodes; // the chain's
    const float* inputL = nullptr;              // the slice's sound as it reaches the chain
    const float* inputR = nullptr;
    SG_EDITOR_SGC_FOR_GUI_UPDATE& update;
    bool treeRebuilt = false;
    bool tempoChanged = false;
    bool readAhead = false; // a Volume slot delays the sound, so that shapes may run early
};

/** The values of something during one slice, 0 to 1. */
struct SG_Curve
{
    /** Entry count is the next slice's first value, computed one sample early. */
    std::array<float, sliceSamples + 1> out{};

    /** Off: only out[0] counts, and it holds for the whole slice. */
    bool varies = false;

    float operator[] (std::size_t sample) const noexcept { return varies ? out[sample] : out[0]; }
};

/** Computes one node, slice by slice; the result is its curve.

    Processors form a tree over the nodes. Its roots are those of the effects' parameters, made by the slots; the build
    makes the rest, one for each node however many follow it. After a change of the structure the chain drops them all
    and builds anew. Everything here runs on the thread that drives the engine. Only the build allocates. */
class SG_Processor : public SG_Curve
{
public:
    explicit SG_Processor (SG& node, const fast_Bezier& curves = fast_Bezier::shared());
    ~SG_Processor();
    SG_Processor (const SG_Processor&) = delete;
    SG_Processor& operator= (const SG_Processor&) = delete;

    /** Links this processor to those of the node's parent and modulators. Call it on each root. */
    void SG_Process_node_construct (SG_Build&);

    /** Decides which nodes must run until the next plan. Call it on each root; true: this one must. */
    bool SG_Process_node_Pre_Process_Init (SG_Plan&);

    /** Begins a slice without a new plan. Call it on every processor of the order. */
    void startSlice() noexcept { processed = false; }

    /** Computes the node, after all that it depends on. Call it on each root. */
    void SG_Process_node_Process (SG_Slice&);

    /** The shape-generator editor opens or closes a node: while it is open, the node's component values work like
        modulators that stand still. Call them on each root. */
    void SG_Process_Store_Value_To_Fake (const SG_Address& opened);
    void SG_Process_Restore_Value_From_Fake (const SG_Address& closed);

    SG& node() const noexcept { return sg; }

    // At the end of the last slice.
    float cur_in = 0.0f;
    float cur_out = 0.0f;    // after the shape
    float follow_out = 0.0f; // after the slide

private:
    SG& sg;
    bool processed = false;
};
