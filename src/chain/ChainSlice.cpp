/*
 * Runs the chain for one slice of audio. process_Stereo first turns MIDI controllers into a new
 * binding or into moves of host parameters, then lets the nodes calculate their values, and last
 * sends the audio through the slots in order. The nodes follow a plan, an order and a list of
 * roots, which is kept from slice to slice and made anew when something that it depends on
 * changes. The planning state is shared: processNodes decides there whether scopes are shown, and
 * processSlots relies on it, so the nodes must come first.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "modulation/SG_Processor.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr double burstPeriod = 0.017; // seconds between the plans that follow a large change
constexpr int burstPlans = 3;
constexpr double scanPeriod = 0.37; // seconds between looks at which slots are active
constexpr unsigned slicesPerPlan = 500;

constexpr int distortion = 2, volume = 6, permutator = 14, visuals = 20; // effect types

/** Some effects keep running while the host is stopped, for the switches that they set. */
bool runsWhileStopped (int effectType)
{
    return effectType == distortion || effectType == volume || effectType == permutator;
}

/** A scope rests while nobody looks, with the shapes that only it needs. */
bool rests (const Engine_FX& slot, bool showsScopes) { return ! showsScopes && slot.type() == visuals; }

/** A controller, pitch bend or channel pressure, as the MIDI map knows them. */
struct Control
{
    int channel = 0; // 1 to 16, 0: another kind of message
    int controller = 0;
    float value = 0.0f;
};

Control toControl (const juce::MidiMessageMetadata& event)
{
    // Messages of a single byte carry no value; channel 0 makes the caller pass over them.
    if (event.numBytes < 2)
        return {};

    // The low four bits count channels from 0, the map from 1: a status of 0xb2 is channel 3.
    const int status = event.data[0], first = event.data[1], second = event.numBytes > 2 ? event.data[2] : 0;
    const auto channel = (status & 0x0f) + 1;
    // The middle is exactly the middle, and a knob turned up all the way reaches the end.
    const auto share = [] (int value, int range)
    { return value == range - 1 ? 1.0f : static_cast<float> (value) / static_cast<float> (range); };

    // A controller at 64 gives 64 / 128 = 0.5 and at 127 exactly 1. Pitch bend sends its low seven
    // bits first, so the bytes 0 and 64 make 64 * 128 + 0 = 8192, again 0.5.
    switch (status & 0xf0)
    {
        case 0xb0: return { channel, first, share (second, 128) };
        case 0xe0: return { channel, MIDIMAP_Structure::pitchBend, share (second * 128 + first, 16384) };
        case 0xd0: return { channel, MIDIMAP_Structure::channelPressure, static_cast<float> (first) / 127.0f };
        default: return {};
    }
}

/** The events that fall into the slice, in order. */
template <typename Action>
void forEachControl (const ChainSlice& slice, Action&& action)
{
    // The end is excluded: with offset 64 and count 32 the samples 64 to 95 belong here, and an
    // event at 96 waits for the next slice. An action that returns false ends the walk.
    const auto end = slice.context.offset + slice.context.count;
    for (auto event = slice.midi.findNextSamplePosition (slice.context.offset); event != slice.midi.cend(); ++event)
    {
        if ((*event).samplePosition >= end)
            return;
        if (const auto control = toControl (*event); control.channel > 0 && ! action (control))
            return;
    }
}

bool isControllerOrNote (const juce::MidiMessageMetadata& event)
{
    // The mask 0xe0 lets both 0x80 and 0x90 through, which are note off and note on.
    return (event.data[0] & 0xf0) == 0xb0 || (event.data[0] & 0xe0) == 0x80;
}
} // namespace

void Engine_FX_Chain::beginSong()
{
    sound_is_new = true; // shapes begin in place instead of sliding there from where they stood
    for (auto& slot : slot_fx)
        slot->beginSong();
}

void Engine_FX_Chain::goOn()
{
    sound_is_new = true;
    for (auto& slot : slot_fx)
        slot->goOn();
}

void Engine_FX_Chain::process_Stereo (ChainSlice& slice, bool stopped)
{
    if (! slice.midi.isEmpty())
    {
        // Learning clears learn_host_param as soon as it succeeds, so the movement that was
        // learned also moves its parameter in this slice. While learning still waits, the map is
        // not applied.
        if (midi.learn_host_param != -1)
            learnMidi (slice);
        if (midi.learn_host_param == -1)
            applyMidiMap (slice);
        // The slice at offset 0 looks through the whole buffer, not only its own part, so later
        // slices need not look again.
        if (slice.context.offset == 0 && std::any_of (slice.midi.begin(), slice.midi.end(), isControllerOrNote))
            midi.seen = true;
    }

    processNodes (slice);
    processSlots (slice, stopped);
}

//======================================================================================================================

void Engine_FX_Chain::learnMidi (const ChainSlice& slice)
{
    // Returning true goes on to the next event. The first usable controller ends the search, so a
    // second knob turned in the same slice is not bound.
    forEachControl (slice,
                    [&] (const Control& control)
                    {
                        // 0 stands for none; the last eight are no knobs: hosts send them when the song stops.
                        if (control.controller == 0 || (control.controller >= 120 && control.controller < 128))
                            return true;

                        // Allowed here: the user is turning a knob for the first time.
                        setMidiBinding (std::exchange (midi.learn_host_param, -1), control.channel, control.controller);
                        midi.has_learned = true;
                        return false;
                    });
}

void Engine_FX_Chain::applyMidiMap (const ChainSlice& slice)
{
    if (midi.map.empty())
        return;

    forEachControl (slice,
                    [&] (const Control& control)
                    {
                        // The search does not stop at the first match: one controller may move
                        // several parameters. Rows whose index lies outside host_params, as a map
                        // may hold after the list has changed, are skipped.
                        for (const auto& row : midi.map)
                        {
                            if (row.channel != control.channel || row.controller != control.controller
                                || row.host_param_index < 0
                                || static_cast<size_t> (row.host_param_index) >= host_params.size())
                                continue;

                            auto& record = *host_params[static_cast<size_t> (row.host_param_index)];
                            // The operator |= calls moveTo each time and keeps an earlier true; a
                            // short-circuiting || would leave out the later moves.
                            midi.has_moved |= record.moveTo (control.value);
                        }
                        return true;
                    });
}

//======================================================================================================================

void Engine_FX_Chain::rearmBurst()
{
    planning.burstsLeft = burstPlans;
    // A wait that is already running is never lengthened: with 0.005 seconds left it stays 0.005,
    // so changes in quick succession cannot put off the next plan for ever.
    planning.burstSeconds = std::min (burstPeriod, planning.burstSeconds);
    // Makes the next slice look at the active slots at once.
    planning.scanSeconds = 0.0;
}

void Engine_FX_Chain::processNodes (ChainSlice& slice)
{
    auto& context = slice.context;
    auto& plan = planning;
    const auto seconds = context.count / (sample_rate > 0.0 ? sample_rate : 44100.0);

    const auto tempoChanged =
        context.bpm != plan.bpm || context.numerator != plan.numerator || context.denominator != plan.denominator;
    if (tempoChanged)
    {
        plan.bpm = context.bpm;
        plan.numerator = context.numerator;
        plan.denominator = context.denominator;
        // At 120 bpm with 4 beats, 60 * 4 / 120 gives a bar of 2 seconds. A tempo of zero or one
        // that is not finite would break the division.
        if (context.bpm > 0.0 && std::isfinite (context.bpm)) // else the last bar stays
            plan.barSeconds = 60.0 * std::clamp (context.numerator, 1, 64) / context.bpm;
    }
    context.barSeconds = plan.barSeconds;

    bool isBurst = false;
    if (plan.burstsLeft >= 0)
    {
        plan.burstSeconds -= seconds;
        if (plan.burstSeconds < 0.0)
        {
            plan.burstSeconds = burstPeriod;
            --plan.burstsLeft;
            isBurst = true;
        }
    }

    // The counter stands first, so that it advances on every slice, whatever the other conditions
    // say. Its first value is 0, which makes the very first slice plan.
    auto plansAnew =
        plan.sliceCount++ % slicesPerPlan == 0 || tempoChanged || isBurst || ! slice.midi.isEmpty() || order_dirty;
    const auto showsScopes = context.editorOpen && compute_waveforms;
    plansAnew |= std::exchange (plan.showsScopes, showsScopes) != showsScopes;
    plan.scanSeconds -= seconds;
    if (plansAnew || plan.scanSeconds <= 0.0)
    {
        plan.scanSeconds = scanPeriod;
        // The swap keeps the last result for the comparison and reuses the memory of the older
        // one. A slot that became active or fell silent thus leads to a new plan even if nothing
        // else changed.
        plan.activeSlots.swap (plan.activeSlotsBefore);
        plan.activeSlots.clear();
        for (auto& slot : slot_fx)
            plan.activeSlots.push_back (slot->get_is_active() && ! rests (*slot, plan.showsScopes));
        plansAnew |= plan.activeSlots != plan.activeSlotsBefore;
    }

    if (plansAnew)
    {
        plan.order.clear();
        plan.roots.clear();
        SG_Plan next{ plan.order, sample_rate, plan.barSeconds, order_dirty, tempoChanged, isBurst, plan.activeSlots };
        // Processors that answer true become roots. The list holds plain pointers into
        // node_processors, so after a processor is removed a new plan has to come before the lists
        // are used again.
        for (auto& processor : node_processors)
            if (processor->SG_Process_node_Pre_Process_Init (next))
                plan.roots.push_back (processor.get());
    }
    else
    {
        for (auto* processor : plan.order)
            processor->startSlice();
    }

    // sound_is_new is handed over and cleared in one step, so only the first slice after beginSong
    // or goOn sees it.
    SG_Slice nodes{
        context,          plan.sliceCount, slice.audio.left, slice.audio.right, openNode.update,
        openNode.address, order_dirty,     tempoChanged,     get_READAHEAD(),   std::exchange (sound_is_new, false)
    };
    for (auto* root : plan.roots)
        root->SG_Process_node_Process (nodes);

    // Cleared only now, because both the plan and the nodes of this slice had to see it.
    order_dirty = false;
}

//======================================================================================================================

void Engine_FX_Chain::processSlots (ChainSlice& slice, bool stopped)
{
    EffectSlice forSlots{ slice.context,
                          slice.audio,
                          slice.third,
                          slice.mainDry,
                          {},
                          {},
                          &slice.midi,
                          &slice.beatOffset,
                          planning.showsScopes ? &scopes : nullptr };
    if (! stopped)
    {
        for (auto& slot : slot_fx)
            if (! rests (*slot, planning.showsScopes))
                slot->process_Stereo (forSlots);
        return;
    }

    // What these make of the sound is not heard: the fade that came before has ended on the plain input.
    std::array<float, sliceSamples> left{}, right{};
    // The count must not exceed sliceSamples, the size of the two buffers on the stack.
    const auto count = static_cast<size_t> (slice.context.count);
    std::copy_n (slice.audio.left, count, left.begin());
    std::copy_n (slice.audio.right, count, right.begin());
    // The effects work on the copies, which are then thrown away, so the plain input in
    // slice.audio stays as it is.
    forSlots.audio = { left.data(), right.data() };
    forSlots.mainDry = {};

    for (auto& slot : slot_fx)
        if (runsWhileStopped (slot->type()))
            slot->process_Stereo (forSlots);
}

void Engine_FX_Chain::Scopes::postScope (const VISUALIZER_for_WTS_Structure& record)
{
    constexpr size_t usualPoints = 64; // of a slice

    auto sent = chain.sparePayload<VISUALIZER_for_WTS_Structure>();
    // Room is made before the record is copied in, so up to 64 points fit without growing the
    // storage again.
    sent->value.points.reserve (usualPoints);
    sent->value = record;
    chain.post (named (std::move (sent)));
}
