#pragma once

#include "dsp/ctrl/env/AdsrRc.h"
#include "modulation/SG.h"
#include "modulation/SG_Curve.h"
#include "modulation/SG_EDITOR_SGC_FOR_GUI_UPDATE.h"
#include "modulation/SG_ProcStage.h"
#include "modulation/SG_Slide.h"
#include "modulation/SG_Triggers.h"

#include <array>
#include <memory>
#include <span>
#include <vector>

class SG_Processor;

/** What a new tree of processors is built from. */
struct SG_Build
{
    std::span<const std::unique_ptr<SG>> nodes;             // the chain's
    std::vector<std::unique_ptr<SG_Processor>>& processors; // takes every processor made here; empty at first
    std::span<const int> levelColours;                      // one for each level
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
    std::uint32_t number = 0;      // one more each time: tells a node that it has missed some
    const float* inputL = nullptr; // the slice's sound as it reaches the chain
    const float* inputR = nullptr;
    SG_EDITOR_SGC_FOR_GUI_UPDATE& update;
    SG_Address open; // the node that it tells of
    bool treeRebuilt = false;
    bool tempoChanged = false;
    bool readAhead = false;  // a Volume slot delays the sound, so that shapes may run early
    bool isNewSound = false; // the first slice of all, or of a preset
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

    SG& node() const noexcept { return sg; }

    /** The node that this one follows; null when it follows none. */
    SG* nodeAbove() const noexcept { return parent != nullptr ? &parent->sg : nullptr; }

    // At the end of the last slice.
    float cur_in = 0.0f;
    float cur_out = 0.0f;    // after the shape
    float follow_out = 0.0f; // after the slide

private:
    // Tree
    SG_Processor* link (SG_Build&, int level, int slot, int index);

    // Components. Each is driven by a node, or stands at the value in the record.
    SG_Values input (std::size_t component) const noexcept; // null: no node drives it, and no hand ever set it
    float settingOf (std::size_t component) const noexcept;
    int currentProcStep() const noexcept;
    void processModulators (SG_Slice&, bool isShown);

    // Rate
    void updateSpeed() noexcept;
    void updateRate (const SG_Slice&) noexcept;

    // Modes
    void follow (const SG_Slice&) noexcept;
    void play (const SG_Slice&) noexcept;
    void readWithTriggers (const PAXE_SHAPE_Store&, std::size_t size, const SliceContext&, bool runsOn) noexcept;
    void runEnvelope (const SliceContext&) noexcept;
    void copyParent() noexcept;
    void stand (float value) noexcept;

    void shape (float* values, int size) noexcept;
    float shaped (float x) noexcept;
    void askForReadAhead (SG_Processor& source) const noexcept;
    bool isPlainKnob() const noexcept;
    void softenFall (float before, int count) noexcept;

    // What all modes share
    void applyProcStep (const SG_Slice&);
    void applyRangeAndOffset (int count) noexcept;

    // The view
    void publish() noexcept;
    void writeTrail (const SG_Slice&, float startIn) noexcept;
    void tellEditor (SG_EDITOR_SGC_FOR_GUI_UPDATE&) const noexcept;

    // Asked of every node in every slice.
    bool must_process = true;
    bool processed = false;
    bool isAlone = false; // a parameter that follows nothing

    SG& sg;
    const fast_Bezier& bezier;
    PAXE_SHAPE_Store::Cursor cursor;

    SG_Processor* parent = nullptr;
    std::array<SG_Processor*, sgc::count> modulator{};
    const SG* shownInstead = nullptr; // the view shows its value in place of this one's
    bool runsAhead = false;           // where the sound is late, its shape may come early
    enum class Build
    {
        no,
        running,
        done
    } build = Build::no;
    std::size_t orderPlace = 0; // in the last plan

    double sample_rate = 44100.0;
    int proc_step = 0;
    float expected = 0.0f;   // the next slice's first value, as the last one saw it
    float read_ahead = 0.0f; // seconds that a follower's slide asks this node to run early

    struct RateInputs
    {
        float rate = -1.0f, sync = -1.0f;
        int sourceSync = 0;
        double sampleRate = 0.0;
        bool operator== (const RateInputs&) const = default;
    } rateInputs;
    float rate = 0.0f;       // in the unit of SG_SYNC
    float last_speed = 1.0f; // of the shape
    int second_counter = 0;  // samples
    std::uint32_t lastSlice = 0;
    int SG_TRAIL_COUNT = 0; // samples since the last point

    struct Retime;
    SG_Slide slider;
    SG_Triggers triggers;
    SG_ProcStage procStage;

    std::unique_ptr<afx::dsp::ctrl::env::AdsrRc> adsr; // of an envelope node
    bool adsr_gate = false;
    std::array<float, 4> adsr_settings{ -1.0f, -1.0f, -1.0f, -1.0f };
};
