/*
 * Computes the value curve of one node in a tree of nodes that drive each other. The tree is
 * linked first, with parents and component sources built on demand; then a plan decides which
 * nodes have to work, and the slice is computed with sources before their readers. Within a node
 * the rate comes first, then the curve of its mode, the Proc step, and range and offset. Marks on
 * the processor keep shared nodes from being handled twice and cut loops. Results go to the curve
 * for other nodes and to the node's record.
 */
#include "modulation/SG_Processor.h"

#include "modulation/SG_Sync.h"
#include "tables/BarMultiples.h"
#include "tables/StepIndex.h"

#include <cmath>

namespace
{
constexpr double lowestSampleRate = 2000.0; // below it a host has not made up its mind yet

double wrapped (double phase) noexcept
{
    if (phase >= 0.0 && phase < 1.0)
        return phase;
    // -0.25 becomes 0.75. A tiny negative number can round up to exactly 1, which lies outside the
    // range and is turned into 0.
    const auto rest = phase - std::floor (phase);
    return rest >= 0.0 && rest < 1.0 ? rest : 0.0; // also when it is not finite
}

float wrapped (float phase) noexcept { return static_cast<float> (wrapped (static_cast<double> (phase))); }

std::size_t rateStep (float rate) noexcept
{
    return static_cast<std::size_t> (stepIndex (rate, static_cast<int> (mult_values.size()) - 1));
}

bool isInBars (int sync) noexcept { return sync == syncStep::bar || sync == syncStep::midiShot; }

bool isRamp (const PAXE_SHAPE_Store& shape) noexcept
{
    return shape.segments.size() == 1 && shape.segments.front() == PAXE_SHAPE_SEGMENT_Store();
}

SG* nodeAt (std::span<const std::unique_ptr<SG>> nodes, int rack, int level, int slot, int index)
{
    const auto node =
        std::find_if (nodes.begin(), nodes.end(),
                      [&] (const auto& n)
                      {
                          const auto& r = n->SG_PROPS;
                          return r.ID_RK == rack && r.ID_LV == level && r.ID_FX == slot && r.ID_SG == index;
                      });
    return node != nodes.end() ? node->get() : nullptr;
}
} // namespace

SG_Processor::SG_Processor (SG& node, const fast_Bezier& curves)
    : sg (node)
    , bezier (curves)
{
    const auto& r = sg.SG_PROPS;
    if (r.SG_MODE != sgMode::play)
    {
        // A node that doesn't play starts from its saved positions, so its first slice doesn't
        // glide from some default value.
        cur_in = clampUnit (r.SG_GUI_POS_CURRENT_IN);
        cur_out = clampUnit (r.SG_GUI_POS_CURRENT_OUT);
        follow_out = clampUnit (r.SG_GUI_POS_FOLLOW_OUT);
        out[0] = cur_in;
    }
    expected = follow_out;
    // Without a level and a parent there is nothing to compute: the plan copies the knob's
    // position and leaves the node out of the order.
    isAlone = r.ID_LV < 0 && r.CONNECTED_TO_PARENT_SG == -1;
}

SG_Processor::~SG_Processor() = default;

//======================================================================================================================
// Tree

SG_Processor* SG_Processor::link (SG_Build& tree, int level, int slot, int index)
{
    auto* node = nodeAt (tree.nodes, sg.SG_PROPS.ID_RK, level, slot, index);
    if (node == nullptr)
        return nullptr;

    // A node can feed several others, so a processor that exists is reused. They are held by
    // unique_ptr, so pointers handed out earlier stay valid when more are added.
    auto& all = tree.processors;
    const auto known = std::find_if (all.begin(), all.end(), [&] (const auto& p) { return &p->sg == node; });
    auto* processor =
        known != all.end() ? known->get() : all.emplace_back (std::make_unique<SG_Processor> (*node, bezier)).get();

    if (processor->build == Build::running)
        return nullptr; // it depends on this one
    processor->SG_Process_node_construct (tree);
    return processor;
}

void SG_Processor::SG_Process_node_construct (SG_Build& tree)
{
    if (build != Build::no)
        return;
    // Set before any link is made: a source that leads back here finds this mark and is refused,
    // which cuts the loop.
    build = Build::running;

    auto& r = sg.SG_PROPS;
    const auto colourOf = [&] (int level)
    {
        const auto i = static_cast<std::size_t> (level);
        return level >= 0 && i < tree.levelColours.size() ? tree.levelColours[i] : 0;
    };

    if (r.SG_MODE == sgMode::envelope)
        adsr = std::make_unique<afx::dsp::ctrl::env::AdsrRc>();
    if (r.CONNECTED_TO_CHILD_GUI_FOLLOW_SG != -1)
        shownInstead =
            nodeAt (tree.nodes, 0, r.CONNECTED_TO_CHILD_GUI_FOLLOW_LV, 0, r.CONNECTED_TO_CHILD_GUI_FOLLOW_SG);
    runsAhead = r.SG_FINAL_LABEL.contains (":READAHEAD:");
    r.SG_RESYNC = true;

    const auto hasParentLink = r.CONNECTED_TO_PARENT_SG != -1;
    if (hasParentLink)
        parent = link (tree, r.CONNECTED_TO_PARENT_LV, 0, r.CONNECTED_TO_PARENT_SG);
    if (parent != nullptr)
        r.SG_COLOR_DEFAULT = colourOf (r.CONNECTED_TO_PARENT_LV);

    if (r.ID_LV >= 0)
        for (std::size_t c = 0; c < sgc::count; ++c)
            if (r.SGC_P[c] != -1)
                if (modulator[c] = link (tree, r.ID_LV, r.ID_FX, r.SGC_P[c]); modulator[c] != nullptr)
                    r.SG_COLOR_DEFAULT = colourOf (hasParentLink ? r.CONNECTED_TO_PARENT_LV : r.ID_LV);

    build = Build::done;
}

//======================================================================================================================
// Plan

bool SG_Processor::SG_Process_node_Pre_Process_Init (SG_Plan& plan)
{
    if (isAlone)
    {
        cur_in = cur_out = follow_out = out[0] = clampUnit (sg.SG_PROPS.SG_GUI_POS_CURRENT_IN);
        varies = false;
        return must_process = false;
    }
    // orderPlace may be left over from an earlier plan, so the entry itself has to be this node
    // before it counts as reached.
    if (orderPlace < plan.order.size() && plan.order[orderPlace] == this)
        return must_process; // reached before, through another node
    orderPlace = plan.order.size();
    plan.order.push_back (this);
    processed = false;

    auto& r = sg.SG_PROPS;
    if (plan.sampleRate > lowestSampleRate && plan.sampleRate != sample_rate)
    {
        sample_rate = plan.sampleRate;
        if (adsr != nullptr)
            adsr->set_sample_freq (static_cast<float> (sample_rate));
    }
    r.SG_SYNC_BAR_IN_SECOND = plan.barSeconds;
    // Requests to resync are kept until updateRate serves them, so one made while the node sleeps
    // isn't lost.
    r.SG_RESYNC = r.SG_RESYNC || plan.forced || plan.tempoChanged;

    const auto wasActive = r.SG_FX_ACTIVE;
    const auto slot = static_cast<std::size_t> (std::max (0, r.ID_FX));
    if (r.ID_LV == -1 && ! r.SG_ON_SWITCH && slot < plan.activeEffects.size())
        r.SG_FX_ACTIVE = plan.activeEffects[slot];

    const auto everything = plan.treeRebuilt || plan.forced;
    if (! r.SG_FX_ACTIVE && ! everything)
        return must_process = false;

    // varies still tells of the last slice: a node that was gliding needs at least one more slice
    // to come to rest.
    auto moves = varies || ! wasActive; // what it follows may have moved while it slept
    // Here and in the loop below |= is used rather than ||, because a source has to be visited and
    // put in the order even when moves is already true.
    if (parent != nullptr)
        moves |= parent->SG_Process_node_Pre_Process_Init (plan);
    // A source on Proc can change the step within the coming slice, so Other is then planned even
    // if the step is thru at the moment.
    const auto usesOther = currentProcStep() != procStep::thru || modulator[sgc::proc] != nullptr;
    for (std::size_t c = 0; c < sgc::count; ++c)
        if (modulator[c] != nullptr && (c != sgc::other || usesOther))
            moves |= modulator[c]->SG_Process_node_Pre_Process_Init (plan);

    // Playing modes move by themselves. A follower on a level also works if its step does, or if
    // follow_out differs from what the knob's position gives now, which is how a turned knob is
    // noticed.
    if (r.SG_MODE >= sgMode::play && r.SG_MODE < sgMode::meta)
        moves = true;
    else if (r.SG_MODE == sgMode::follow && r.ID_LV >= 0)
        moves = moves || procStep::runsByItself (currentProcStep())
                || follow_out != shaped (clampUnit (r.SG_GUI_POS_CURRENT_IN));

    return must_process = everything || (r.SG_FX_ACTIVE && moves);
}

//======================================================================================================================
// Slice

void SG_Processor::SG_Process_node_Process (SG_Slice& slice)
{
    if (! must_process || processed)
        return;
    processed = true;
    auto& r = sg.SG_PROPS;

    cur_in = clampUnit (cur_in);
    cur_out = clampUnit (cur_out);
    follow_out = clampUnit (follow_out);

    if (parent != nullptr)
        parent->SG_Process_node_Process (slice);
    if (slice.treeRebuilt)
        r.SG_ENGINE_UPDATED = true;

    const auto isShown = slice.open == sg.address();
    processModulators (slice, isShown);
    proc_step = currentProcStep();
    if (r.ID_LV >= 0)
    {
        // If slice 43 comes after 41 here, 41 + 1 differs from 43 and a resync is asked for.
        // updateSpeed runs before updateRate, which multiplies the song's place by last_speed.
        if (r.SG_MODE == sgMode::play)
        {
            // A shape that slept, because nothing it moves was switched on, has lost its place in the song.
            r.SG_RESYNC |= std::exchange (lastSlice, slice.number) + 1 != slice.number;
            updateSpeed();
        }
        updateRate (slice);
    }

    switch (r.SG_MODE)
    {
        case sgMode::follow: follow (slice); break;
        case sgMode::play: play (slice); break;
        case sgMode::envelope: runEnvelope (slice.context); break;
        case sgMode::copyParent: copyParent(); break;
        default: stand (cur_out); break;
    }

    const auto count = slice.context.count;
    if (r.ID_LV >= 0)
    {
        if (proc_step != procStep::thru)
        {
            applyProcStep (slice);
            // Just the record gets the value after the step. The member follow_out keeps the one
            // from before it, as the slider goes on from there and the plan compares it with the
            // knob.
            r.SG_GUI_POS_FOLLOW_OUT = (*this)[static_cast<std::size_t> (count) - 1];
            r.SG_ENGINE_UPDATED = true;
        }
        applyRangeAndOffset (count);
    }
    // A slice without any change is marked as standing, which lets the node rest in the next plan.
    // The sample after the slice is compared too, so a change that begins there isn't lost.
    varies = varies && std::any_of (out.begin() + 1, out.begin() + count + 1, [this] (float v) { return v != out[0]; });

    if (isShown)
        tellEditor (slice.update);
}

void SG_Processor::processModulators (SG_Slice& slice, bool isShown)
{
    auto& r = sg.SG_PROPS;

    // From the last to the first: Mixer and Proc decide whether Other is worth computing.
    for (auto c = static_cast<std::size_t> (sgc::count); c-- > 0;)
    {
        auto* m = modulator[c];
        if (m == nullptr)
            continue;
        // Mixer and Proc are finished by the time Other is reached. A shown node has Other
        // computed anyway; if it is skipped, its last values are handed on below.
        if (c != sgc::other || isShown || ! procStep::ignoresOther (currentProcStep(), input (sgc::mixer)))
            m->SG_Process_node_Process (slice);
        r.SGC_GUI_CURRENT_IN[c] = m->cur_in;
        r.SGC_GUI_FOLLOW_OUT[c] = m->follow_out;
    }
}

SG_Values SG_Processor::input (std::size_t component) const noexcept
{
    if (modulator[component] != nullptr)
        return *modulator[component];
    // Without a source or a value set by hand the result is empty: the Proc steps then use a
    // fallback and applyRangeAndOffset does nothing.
    const auto& r = sg.SG_PROPS;
    return r.isSetByHand[component] ? SG_Values (r.SGC_GUI_FOLLOW_OUT[component]) : SG_Values();
}

float SG_Processor::settingOf (std::size_t component) const noexcept
{
    return clampUnit (modulator[component] != nullptr ? modulator[component]->follow_out
                                                      : sg.SG_PROPS.SGC_GUI_CURRENT_IN[component]);
}

int SG_Processor::currentProcStep() const noexcept
{
    if (sg.SG_PROPS.ID_LV < 0)
        return procStep::thru;
    const auto* m = modulator[sgc::proc];
    return stepIndex (m != nullptr ? m->follow_out : sg.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::proc], procStep::last);
}

void SG_Processor::stand (float value) noexcept
{
    out[0] = value;
    varies = false;
}

void SG_Processor::publish() noexcept
{
    auto& r = sg.SG_PROPS;
    r.SG_GUI_POS_CURRENT_IN = cur_in;
    r.SG_GUI_POS_CURRENT_OUT = cur_out;
    r.SG_GUI_POS_FOLLOW_OUT = follow_out;
    r.SG_ENGINE_UPDATED = true;
}

void SG_Processor::tellEditor (SG_EDITOR_SGC_FOR_GUI_UPDATE& update) const noexcept
{
    const auto& r = sg.SG_PROPS;
    update.in = r.SG_GUI_POS_CURRENT_IN;
    update.out = r.SG_GUI_POS_CURRENT_OUT;
    update.updated = true;
}

//======================================================================================================================
// Rate

void SG_Processor::updateRate (const SG_Slice& slice) noexcept
{
    auto& r = sg.SG_PROPS;
    const auto& context = slice.context;
    const auto* rateNode = modulator[sgc::rate];
    const auto* source = rateNode != nullptr                                                  ? rateNode
                         : parent != nullptr && parent->sg.SG_PROPS.SG_MODE == sgMode::follow ? parent
                                                                                              : nullptr;
    const auto takesParentsRate = rateNode == nullptr && source != nullptr && r.SG_MODE == sgMode::follow
                                  && r.SG_SYNC > 0 && source->sg.SG_PROPS.SG_SYNC > 0;

    const RateInputs inputs{ takesParentsRate ? source->follow_out : settingOf (sgc::rate), settingOf (sgc::sync),
                             source != nullptr
                                 ? stepIndex (source->sg.SG_PROPS.SGC_GUI_FOLLOW_OUT[sgc::sync], syncStep::last)
                                 : 0,
                             sample_rate };
    // The inputs are compared with the earlier inputs and not with rate, because the conversion
    // below may have altered rate since.
    const auto changed = inputs != rateInputs;
    if (! changed && ! r.SG_RESYNC && ! slice.tempoChanged)
        return;

    const auto oldSync = r.SG_SYNC;
    const auto oldStep = rateStep (rate);
    if (changed)
    {
        rateInputs = inputs;
        rate = inputs.rate;
        r.SG_SYNC = stepIndex (inputs.sync, syncStep::last);
        r.SG_SYNC_PARENT = inputs.sourceSync;
        if (r.SG_SYNC != 0 && r.SG_SYNC_PARENT != 0 && r.SG_SYNC != r.SG_SYNC_PARENT)
        {
            // The value goes through seconds, so that a rate meant in the source's unit keeps its
            // duration in this node's unit.
            const auto seconds = SYNC_Translate_01_to_Real_Second (rate, r.SG_SYNC_PARENT, context.barSeconds);
            rate = SYNC_Translate_Real_Second_to_01 (seconds, r.SG_SYNC, context.barSeconds);
            if (r.SG_SYNC <= syncStep::note)
                r.SG_UNIT = syncStep::unitOf (r.SG_SYNC);
        }
    }

    r.SG_SYNC_BAR_IN_SECOND = context.barSeconds;
    if (isInBars (r.SG_SYNC))
    {
        const auto cyclesInBar = mult_values_INV[rateStep (rate)];
        // With 4 cycles in a bar of 2 seconds at 48000 Hz the increment is 4 / 96000, so a cycle
        // takes 24000 samples.
        r.SG_PHASE_INC = cyclesInBar / (sample_rate * context.barSeconds);
        const auto isLost = r.SG_RESYNC || slice.tempoChanged || r.SG_SYNC != oldSync || rateStep (rate) != oldStep;
        // The phase is the song's place in bars times the cycles in a bar: position 6 with
        // numerator 4 is 1.5 bars, which at one cycle a bar and speed 1 gives 0.5. The clamp keeps
        // a numerator of 0 from dividing.
        if (isLost && context.playing) // a song that stands has no place to give
            r.SG_PHASE = wrapped (context.ppqPosition / std::clamp (context.numerator, 1, 64) * cyclesInBar
                                  * static_cast<double> (last_speed));
    }
    else
        r.SG_PHASE_INC = 1.0 / (sample_rate * SYNC_Translate_01_to_Real_Second (rate, r.SG_SYNC, context.barSeconds));
    r.SG_RESYNC = false;
}

//======================================================================================================================
// Follower

void SG_Processor::shape (float* values, int size) noexcept
{
    const auto& r = sg.SG_PROPS;
    const auto apply = [=] (auto function)
    {
        for (int i = 0; i < size; ++i)
            values[i] = function (values[i]);
    };

    // The number tells whether the shape boils down to a simple formula: 1 changes nothing, 8 is
    // two lines that change over at the knee, 9 is two levels, and the default is one line. A
    // value right at the knee belongs to the upper side. 0 needs the full shape below.
    switch (sg.is_in_out_fast_process())
    {
        case 0: break;
        case 1: return;
        case 8:
            return apply ([a = r.SG_FAST_A, b = r.SG_FAST_B, c = r.SG_FAST_C, d = r.SG_FAST_D,
                           knee = r.SG_FAST_KNEE] (float x) { return knee > x ? x * a + b : x * c + d; });
        case 9:
            return apply ([a = r.SG_FAST_A, b = r.SG_FAST_B, knee = r.SG_FAST_KNEE] (float x)
                          { return knee > x ? a : b; });
        default: return apply ([a = r.SG_FAST_A, b = r.SG_FAST_B] (float x) { return x * a + b; });
    }

    const auto& mix = sg.Update_SG_LFO_SHAPE_MORPHED (&sg.SG_PROPS.SG_MORPH_REBUILD);
    // The neutral case has to be skipped: 0 + 1 * 1 would wrap to 0, and a value of 1 would read
    // the shape's start instead of its end. With start 0.25 and speed 2, 0.5 becomes 1.25 and
    // wraps to 0.25.
    if (mix.ST != 0.0f || mix.SP != 1.0f)
        apply ([&] (float x) { return wrapped (mix.ST + mix.SP * x); });
    mix.get_values ({ values, static_cast<std::size_t> (size) }, bezier, cursor);
}

float SG_Processor::shaped (float x) noexcept
{
    shape (&x, 1);
    return x;
}

void SG_Processor::follow (const SG_Slice& slice) noexcept
{
    auto& r = sg.SG_PROPS;
    const auto count = slice.context.count;
    const auto last = static_cast<std::size_t> (count) - 1;
    const auto size = last + 2;

    auto* source = parent != nullptr ? parent : modulator[sgc::in];
    const auto otherUnit = r.ID_LV >= 0 && r.SG_SYNC_PARENT >= 1 && r.SG_SYNC >= 1 && r.SG_SYNC_PARENT != r.SG_SYNC;
    const auto inOwnUnit = [&] (float x)
    {
        const auto bar = slice.context.barSeconds;
        return clampUnit (otherUnit ? SYNC_Translate_Real_Second_to_01 (
                              SYNC_Translate_01_to_Real_Second (x, r.SG_SYNC_PARENT, bar), r.SG_SYNC, bar)
                                    : x);
    };

    const auto sourceVaries = source != nullptr && source->varies;
    if (sourceVaries)
    {
        std::copy_n (source->out.begin(), size, out.begin());
        if (otherUnit)
            std::transform (out.begin(), out.begin() + count + 1, out.begin(), inOwnUnit);
        // Taken before the call of shape, which works in place: cur_in is the value before the
        // shape and cur_out the one after it.
        cur_in = out[last];
        shape (out.data(), count + 1);
        cur_out = out[last];
    }
    else
    {
        cur_in = clampUnit (source != nullptr ? source->out[0] : r.SG_GUI_POS_CURRENT_IN);
        if (otherUnit)
            cur_in = inOwnUnit (cur_in);
        cur_out = shaped (cur_in);
        std::fill_n (out.begin(), size, cur_out);
    }

    if (slice.isNewSound)
    {
        follow_out = out[0]; // nothing slides here from another sound
        publish();
    }
    varies = sourceVaries || cur_out != follow_out;
    if (varies)
    {
        slider.set (settingOf (sgc::up), settingOf (sgc::down), settingOf (sgc::inertia), sample_rate);
        follow_out = slider.run (out.data(), count, follow_out, ! sourceVaries);
        // out[size - 1] is the sample after this slice, where the next one should begin. The
        // forecast made by the slice before goes to softenFall, which smooths a start that lies
        // below it.
        const auto ahead = std::exchange (expected, out[size - 1]);
        publish();
        if (! slice.isNewSound && ! isPlainKnob())
            softenFall (ahead, count);
    }
    else
        expected = cur_out;

    if (slice.readAhead && source != nullptr)
        askForReadAhead (*source);
}

void SG_Processor::askForReadAhead (SG_Processor& source) const noexcept
{
    auto& r = source.sg.SG_PROPS;
    if (r.SG_MODE != sgMode::play || r.SG_GUI_SHOWS_AS != 5 || std::abs (r.ID_LV - sg.SG_PROPS.ID_LV) > 1
        || ! source.runsAhead)
        return;

    // A slide that takes longer than the sound waits can't be made up for: less and less is tried.
    constexpr double longest = 0.05;
    const auto seconds = slider.upSeconds();
    // Up to 0.05 s the slide is made up for in full; 0.07 s gives 0.03, and 0.1 s or more gives 0.
    // The source is already computed for this slice, so the value takes effect in a later one.
    source.read_ahead = seconds <= longest ? seconds : std::clamp (2.0 * longest - seconds, 0.0, longest);
}

// Tells follow whether a sudden fall may stay as it is. A node on a level passes just if no glide
// is set and its shape is a single default segment.
bool SG_Processor::isPlainKnob() const noexcept
{
    const auto& r = sg.SG_PROPS;
    if (r.SG_GUI_SHOWS_AS != 2 && r.SG_GUI_SHOWS_AS != 3)
        return false;
    if (r.ID_LV < 0)
        return true;

    const auto& in = r.SGC_GUI_CURRENT_IN;
    return r.CONNECTED_TO_CHILD_GUI_FOLLOW_SG == -1 && in[sgc::up] <= 0.0f && in[sgc::down] <= 0.0f
           && in[sgc::inertia] <= 0.0f && sg.SG_LFO_SHAPE.size() == 1 && isRamp (sg.SG_LFO_SHAPE.front());
}

void SG_Processor::softenFall (float before, int count) noexcept
{
    // The gap fades out over the slice: a fall of 0.4 over 4 samples adds 0.4, 0.3, 0.2 and 0.1.
    // Rises are left alone, and so is the sample after the slice, which already has its final
    // value.
    const auto jump = before - out[0];
    if (jump <= 0.0001f)
        return;

    const auto step = jump / static_cast<float> (count);
    for (int i = 0; i < count; ++i)
    {
        auto& value = out[static_cast<std::size_t> (i)];
        value = clampUnit (value + jump - step * static_cast<float> (i));
    }
}

void SG_Processor::copyParent() noexcept
{
    if (parent == nullptr)
        return stand (cur_out);

    static_cast<SG_Curve&> (*this) = *parent;
    cur_in = parent->cur_in;
    cur_out = parent->cur_out;
    follow_out = parent->follow_out;
}

//======================================================================================================================
// Playback

/** Lets another playing node set the pace of this one: its shape says where in this shape each moment lands. */
struct SG_Processor::Retime
{
    // Until curve is set the object tests false and play leaves its places alone, so a return
    // before that point means no retiming.
    Retime (SG_Processor& self) noexcept
    {
        const auto* other = self.modulator[sgc::other];
        const auto ownPace = self.sg.SG_PROPS.SG_PHASE_INC;
        if (self.proc_step != procStep::retime || other == nullptr || ! (ownPace > 0.0))
            return;

        pace = static_cast<float> (other->sg.SG_PROPS.SG_PHASE_INC / ownPace);
        if (pace >= 1.0f)
            pace *= other->last_speed;
        if (! (pace > 0.0f))
            return;

        curve = other;
        mix = &other->sg.Update_SG_LFO_SHAPE_MORPHED (&other->sg.SG_PROPS.SG_MORPH_REBUILD);
        speed = std::max (1.0f, other->last_speed);

        const auto* morph = other->modulator[sgc::morph];
        const auto* shift = self.modulator[sgc::mixer];
        if (morph != nullptr && morph->cur_out > 0.0f && shift != nullptr)
        {
            const auto& grid = shift->sg.SG_PROPS;
            const auto cells = static_cast<float> (std::max (1, grid.SG_GRID_X));
            offset = clampUnit (shift->cur_out);
            // With 4 cells 0.6 snaps to floor (2.4) / 4 = 0.5, and 1 gives 4 / 4, which wraps to
            // 0.
            if (grid.SG_GRID_SNAP == 1)
                offset = wrapped (std::floor (offset * cells) / cells);
        }
    }

    explicit operator bool() const noexcept { return curve != nullptr; }

    float operator() (float x, std::size_t sample, const fast_Bezier& curves) noexcept
    {
        // A faster node runs through several cycles in one of ours: pace 4 and x 0.3 give 1.2, so
        // its shape is read at 0.2, and a value of 0.5 there lands at (0.5 + 1) / 4 = 0.375. For a
        // slower one its finished curve is read, so it has to be computed earlier in the slice.
        if (pace >= 1.0f)
        {
            const auto cycle = std::floor (x * pace);
            x = clampUnit ((mix->get_value_at_X_Position (x * pace - cycle, curves, cursor) + cycle) / pace);
        }
        else
            x = wrapped ((*curve)[sample] / pace * speed);

        return offset > 0.0f ? wrapped (x + offset) : x;
    }

private:
    const SG_Curve* curve = nullptr;
    const PAXE_SHAPE_Store* mix = nullptr;
    PAXE_SHAPE_Store::Cursor cursor;
    float pace = 1.0f; // of the other node, in its cycles for each of ours
    float speed = 1.0f;
    float offset = 0.0f;
};

void SG_Processor::updateSpeed() noexcept
{
    auto& r = sg.SG_PROPS;
    const auto speed = sg.Update_SG_LFO_SHAPE_MORPHED (&r.SG_MORPH_REBUILD).SP;
    if (speed == last_speed)
        return;

    // While the speed glides, the phase must run on. Where it arrives the shape falls into step again.
    r.SG_RESYNC = r.SG_RESYNC || r.SG_SHAPE_MORPH_MODE == 0 || speed == 1.0f;
    last_speed = speed;
}

void SG_Processor::play (const SG_Slice& slice) noexcept
{
    auto& r = sg.SG_PROPS;
    const auto& context = slice.context;

    if (context.followTransport)
    {
        // The song's position may be shifted while it plays.
        second_counter += context.count;
        // updateRate has already run in this slice, so the request is served in the next one. This
        // happens about once a second.
        if (second_counter > static_cast<int> (sample_rate))
        {
            second_counter = 0;
            r.SG_RESYNC = true;
        }
    }
    if (proc_step == procStep::chaos)
        return;

    const auto& mix = sg.Update_SG_LFO_SHAPE_MORPHED (&r.SG_MORPH_REBUILD);
    const auto moves = context.playing || r.SG_SYNC == syncStep::midiShot;
    Retime retime (*this);
    varies = moves || retime;
    const auto size = varies ? static_cast<std::size_t> (context.count) + 1 : 1;
    const auto last = varies ? size - 2 : 0; // of this slice: the one after it belongs to the next

    // Where in the shape each sample lies. A whole cycle more or less a sample makes no difference.
    const auto step = moves ? wrapped (r.SG_PHASE_INC * static_cast<double> (last_speed)) : 0.0;
    // Seconds are turned into cycles: 0.05 s at 48000 Hz with an increment of 1 / 24000 is 0.1 of
    // a cycle.
    const auto ahead = slice.readAhead ? read_ahead * r.SG_PHASE_INC * sample_rate : 0.0;
    const auto start = moves ? wrapped (r.SG_PHASE) : 0.0;
    const auto offset = start + wrapped (static_cast<double> (mix.ST) + ahead);
    for (std::size_t i = 0; i < size; ++i)
    {
        // A backward pace has become a forward one by wrapping: speed -1 with increment 0.01 gives
        // step 0.99. As place can't be negative, cutting off its whole part leaves the position in
        // the cycle.
        const auto place = offset + step * static_cast<int> (i);
        const auto x = static_cast<float> (place - static_cast<int> (place));
        out[i] = x < 1.0f ? x : 0.0f; // the cycle's end, rounded up, is the next one's start
    }
    if (! moves)
        triggers = {}; // wherever the song starts again, its first place counts as new
    // The stored phase leaves out the shape's start and the read-ahead; carried along, they would
    // be added again with each slice.
    r.SG_PHASE = wrapped (start + step * context.count);

    if (retime)
        for (std::size_t i = 0; i < size; ++i)
            out[i] = retime (out[i], i, bezier);

    // out holds places until the shape is read into it, so cur_in has to be taken here. The old
    // value is kept for the trail.
    const auto startIn = std::exchange (cur_in, out[last]);
    // A slice that covers a cycle or more could begin and end in one segment after crossing
    // others, and retimed places may jump. Both rule out the short way in readWithTriggers.
    if (r.SG_GENERATES_PAXE_TRIGS && moves)
        readWithTriggers (mix, size, context, ! retime && step * context.count < 1.0);
    else
        mix.get_values ({ out.data(), size }, bezier, cursor);
    cur_out = follow_out = out[last];
    publish();
    if (r.SG_IS_CONNECTED_TO_MASTER)
        writeTrail (slice, startIn);
}

void SG_Processor::readWithTriggers (const PAXE_SHAPE_Store& mix, std::size_t size, const SliceContext& context,
                                     bool runsOn) noexcept
{
    const auto& r = sg.SG_PROPS;
    SG_Triggers::Place place;
    place.bars = isInBars (r.SG_SYNC) ? static_cast<float> (mult_values[rateStep (rate)]) : 1.0f;
    place.tiedEnds = mix.LI;
    place.isSingle = mix.segments.size() == 1;
    place.cells = r.SG_GRID_X;

    triggers.begin (context);

    // Most slices reach nothing new.
    place.x = out[size - 1];
    if (runsOn && mix.holds (cursor, out[0], place.x) && triggers.passes (place))
        return mix.get_values ({ out.data(), size }, bezier, cursor);

    for (std::size_t i = 0; i < size; ++i)
    {
        place.x = out[i];
        out[i] = mix.get_value_at_X_Position (place.x, bezier, cursor);
        // The cursor's segment belongs to this place just after the lookup, so the triggers are
        // told afterwards. The sample after the slice goes through as well.
        place.segment = cursor.segment;
        triggers.at (context, static_cast<int> (i), place);
    }
}

void SG_Processor::writeTrail (const SG_Slice& slice, float startIn) noexcept
{
    auto& r = sg.SG_PROPS;
    r.SG_TRAIL_UPDATED = true;
    constexpr int SG_TRAIL_PERIOD = 64; // samples
    SG_TRAIL_COUNT += slice.context.count;
    if (SG_TRAIL_COUNT < SG_TRAIL_PERIOD)
        return;
    // The rest is carried over and a slice writes one point at most: slices of 48 samples write in
    // three out of four.
    SG_TRAIL_COUNT -= SG_TRAIL_PERIOD;

    const auto point = static_cast<std::size_t> (r.SG_TRAIL_INDEX & 1), other = 1 - point;
    // The node shown instead may still hold its result from the slice before, so it is paired with
    // the position from before this one.
    r.SG_TRAIL_IN[point] = shownInstead != nullptr ? startIn : cur_in;
    r.SG_TRAIL_OUT[point] = shownInstead != nullptr ? shownInstead->SG_PROPS.SG_GUI_POS_FOLLOW_OUT : follow_out;
    const auto way = std::abs (r.SG_TRAIL_OUT[point] - r.SG_TRAIL_OUT[other]);
    r.SG_TRAIL_GLOW[point] = slice.context.playing ? std::min (2.0f, 1.0f + 1.8f * way) : 0.0f;
    r.SG_TRAIL_INDEX = static_cast<int> (other);
    r.trailOn = true;

    for (auto& glow : r.SG_TRAIL_GLOW)
    {
        const auto faded = 0.97f * glow;
        glow = faded * faded < 0.01f ? 0.0f : faded * faded;
    }
}

//======================================================================================================================
// Envelope

void SG_Processor::runEnvelope (const SliceContext& context) noexcept
{
    if (adsr == nullptr)
        return stand (0.0f);

    const auto held = context.heldNote >= 0;
    // Just a change of the gate counts: note_on is called once when a note begins to be held, and
    // note_off once when none is held any more.
    if (held && ! adsr_gate)
        adsr->note_on();
    else if (! held && adsr_gate)
        adsr->note_off();
    adsr_gate = held;

    const auto set = [this] (std::size_t component, auto apply)
    {
        const auto* m = modulator[component];
        // The index counts from attack, so attack has to come first among the four components. A
        // setter is called when the source's first sample differs from the last known one, and not
        // at all without a source.
        auto& known = adsr_settings[component - sgc::attack];
        if (m == nullptr || m->out[0] == known)
            return;
        known = m->out[0];
        apply (clampUnit (known));
    };
    // The fourth power leaves fine control over short times: 0 gives 0.001 s, 0.5 gives 2.001 s
    // and 1 gives 32.001 s.
    const auto seconds = [] (float v) { return v * v * v * v * 32.0f + 0.001f; };
    set (sgc::attack, [&] (float v) { adsr->set_atk_time (seconds (v)); });
    set (sgc::decay, [&] (float v) { adsr->set_dcy_time (seconds (v)); });
    set (sgc::sustain, [&] (float v) { adsr->set_sus_lvl (v); });
    set (sgc::release, [&] (float v) { adsr->set_rls_time (seconds (v)); });

    const auto size = static_cast<std::size_t> (context.count);
    adsr->process_block (out.data(), context.count);
    // Asking the envelope for one more sample would move it on too far, so the last one is
    // repeated.
    out[size] = out[size - 1];
    std::transform (out.begin(), out.begin() + context.count + 1, out.begin(), [] (float v) { return clampUnit (v); });
    varies = true;
}

//======================================================================================================================
// What all modes share

void SG_Processor::applyProcStep (const SG_Slice& slice)
{
    SG_ProcStage::Sources sources;
    sources.other = input (sgc::other);
    sources.mixer = input (sgc::mixer);
    sources.parent = parent;
    sources.otherNode = modulator[sgc::other];
    sources.mixerNode = modulator[sgc::mixer];
    // Read from the record, which for a node with a Proc step of its own holds the value after
    // that step, unlike its member follow_out.
    if (const auto* m = modulator[sgc::mixer])
        sources.mixerFollow = m->sg.SG_PROPS.SG_GUI_POS_FOLLOW_OUT;
    sources.inputL = slice.inputL;
    sources.inputR = slice.inputR;
    procStage.run (proc_step, sg, *this, sources, slice.context);
}

void SG_Processor::applyRangeAndOffset (int count) noexcept
{
    const auto range = input (sgc::range), offset = input (sgc::offset);
    // A standing range of 1 gives 1 * v + 0 * o and changes nothing. Smaller ranges shrink the
    // curve towards the offset: range 0.5 and offset 1 turn 0.4 into 0.2 + 0.5 = 0.7.
    if (! range || ! offset || (! range.varies && range[0] == 1.0f))
        return;
    combine (
        *this, count, [] (float v, float r, float o) { return clampUnit (r * v + (1.0f - r) * o); }, range, offset);
}
