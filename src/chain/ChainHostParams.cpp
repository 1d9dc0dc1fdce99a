/*
 * Makes the host's parameters from the controls and keeps the values of both in step.
 * HOST_PARAM_create_vector builds the records once, and HOST_PARAM_update_from_host carries what
 * has moved to the nodes. Around a preset, HOST_PARAM_init_all_values_before_preset_Load sets the
 * defaults, HOST_PARAM_update_all_values_after_preset_Load writes the result to the parameters,
 * and tellHost announces those it is given. In between, a record's last_value tells whether a
 * parameter moved, and own_value and last_host_change_ms tell whether the host did it.
 */
#include "chain/ENGINE_FX_CHAIN.h"
#include "tables/ControlSettings.h"
#include "tables/LockSets.h"
#include "tables/Scales.h"
#include "tables/StepIndex.h"
#include "tables/UnitIds.h"
#include "tables/UserLocks.h"
#include "units/HostValueText.h"
#include "units/UnitValue.h"

#include <algorithm>
#include <cmath>

namespace
{
constexpr int switchElement = 2, gridElement = 3; // of SG_GUI_SHOWS_AS
constexpr int scaleLevel = 26, rootLevel = 25;    // where the structure document keeps the two
constexpr std::uint32_t hostHoldMs = 10'000;      // for so long a host's move counts more than a preset

/** The units that a host shows as a list, with the number of entries. */
struct Choices
{
    int unit;
    int count;
};
constexpr Choices choiceUnits[]{
    { 1, 25 },   { 2, 25 },     { 3, 128 },  { 5, 10 },   { 6, 48 },   { 11, 2 },   { 15, 39 },  { 17, 17 },
    { 22, 2 },   { 23, 10 },    { 24, 3 },   { 25, 11 },  { 34, 128 }, { 48, 9 },   { 50, 38 },  { 52, 2 },
    { 53, 7 },   { 54, 34 },    { 55, 2 },   { 56, 30 },  { 61, 16 },  { 62, 16 },  { 63, 9 },   { 68, 16 },
    { 70, 100 }, { 71, 4 },     { 72, 6 },   { 73, 24 },  { 74, 120 }, { 75, 720 }, { 76, 15 },  { 77, 6 },
    { 81, 10 },  { 82, 5 },     { 83, 53 },  { 84, 6 },   { 85, 18 },  { 86, 128 }, { 87, 16 },  { 88, 601 },
    { 89, 7 },   { 90, 8 },     { 91, 128 }, { 92, 3 },   { 93, 17 },  { 95, 8 },   { 96, 4 },   { 97, 9 },
    { 98, 10 },  { 100, 1024 }, { 101, 4 },  { 103, 25 }, { 104, 4 },  { 106, 39 }, { 107, 39 }, { 108, 39 },
    { 109, 39 }, { 110, 39 },   { 111, 39 }, { 112, 39 }, { 115, 49 }, { 117, 54 }, { 121, 6 },  { 122, 4 },
    { 124, 3 },  { 125, 5 },
};
// choiceCount looks rows up by halving the table, which can miss a unit when the order is broken.
static_assert (std::ranges::adjacent_find (choiceUnits, std::ranges::greater_equal{}, &Choices::unit)
                   == std::end (choiceUnits),
               "one row per unit, in rising order");

/** Qtractor takes the value of a VST3's parameter with more than two steps for the number of a step. There, lists have
    no steps. */
struct ChoiceParam : juce::AudioParameterChoice
{
    using AudioParameterChoice::AudioParameterChoice;
    bool isDiscrete() const override { return hasSteps; }
    // A list of two has steps in any host. The base class comes first in construction, so its
    // choices are filled by the time they are counted here.
    const bool hasSteps = choices.size() == 2 || ! isHostQtractor();
};

constexpr int countedUnit = 51; // as many entries as the grid has cells

/** The cells of a grid of choices. */
int countCells (const SG_Stored& props)
{
    // Other elements have no cells, and a count of 0 makes the parameter a plain number.
    if (props.SG_GUI_SHOWS_AS != switchElement && props.SG_GUI_SHOWS_AS != gridElement)
        return 0;
    const auto scale = props.FFX_PARAM[controlSetting::countsTo90] > 0.5f ? 10.0f : 1.0f;
    // Fractions are cut off, and columns and rows are stored as one less than there are. With a
    // scale of 1, columns at 0.5 give 4 and rows at 0.25 give 2, which makes (4 + 1) * (2 + 1) =
    // 15 cells before the extra ones.
    const auto cells = [&] (size_t param)
    { return static_cast<int> (std::clamp (9.0f * scale * props.FFX_PARAM[param], 0.0f, 90.0f)); };
    return (cells (controlSetting::columns) + 1) * (cells (controlSetting::rows) + 1)
           + cells (controlSetting::extraCells);
}

/** The number of entries; below 2 for a parameter that is no list. */
int choiceCount (const SG_Stored& props)
{
    if (props.SG_UNIT == countedUnit)
        return countCells (props);
    const auto* row = std::ranges::lower_bound (choiceUnits, props.SG_UNIT, {}, &Choices::unit);
    // The search stops at the first row that isn't lower, so the unit has to be compared again:
    // unit 4 has no row and lands on that of 5.
    return row != std::end (choiceUnits) && row->unit == props.SG_UNIT ? row->count : 0;
}

/** Single precision throughout: the host's entries and the nodes' values must agree to the last bit. */
float choiceValue (int choice, int count)
{
    if (choice <= 0 || count < 2)
        return 0.0f;
    // The last entry is exactly 1, which the multiplication might miss by a bit. In between, entry
    // 12 of 25 gives 12 / 24 = 0.5.
    return choice >= count - 1 ? 1.0f : static_cast<float> (choice) * (1.0f / static_cast<float> (count - 1));
}

float hostValue (const PAXE_HOST_PARAM& record)
{
    // A list's value is worked out from its index with choiceValue, the same way as when a preset
    // is written. Comparing it with last_value for equality depends on that.
    return record.is_choice ? choiceValue (record.choice_param->getIndex(), record.choice_count)
                            : record.param->getValue();
}

juce::StringArray choiceTexts (int unit, int count)
{
    juce::StringArray texts;
    for (int i = 0; i < count; ++i)
    {
        juce::String text;
        if (unit == countedUnit)
            text << i + 1;
        else
            UNIT_get_LABEL (false, text, unit, choiceValue (i, count));
        texts.add (text);
    }
    return texts;
}

/** What the host calls a control, from its label: the caption or what follows ":NAME_", each word with a capital. */
juce::String hostName (const juce::String& label)
{
    // Removes all leading signs of the kind that the label starts with. With an empty set nothing
    // is removed.
    auto name = label.trimCharactersAtStart (label.startsWithChar ('+') ? "+" : label.startsWithChar ('*') ? "*" : "");
    if (const auto mark = name.indexOfIgnoreCase (":NAME_"); mark >= 0)
        name = name.substring (mark + 6).upToFirstOccurrenceOf (":", false, false);
    else
    {
        // "+osc;-pitch;fine:HASFOL:" has lost its plus by now. Here it becomes "osc;-pitch;fine",
        // below "osc pitch fine", and in the end "Osc Pitch Fine".
        name = name.upToFirstOccurrenceOf (":", false, false);
        if (const auto dash = name.indexOf (";-"); dash >= 0)
            name = name.replaceSection (dash, 2, " ");
        name = name.replaceCharacter (';', ' ');
    }
    // One pass turns four spaces into two, so it is repeated until no pair is left.
    while (name.contains ("  "))
        name = name.replace ("  ", " ");

    juce::StringArray words;
    for (auto rest = name + " "; rest.isNotEmpty(); rest = rest.fromFirstOccurrenceOf (" ", false, false))
    {
        const auto word = rest.upToFirstOccurrenceOf (" ", false, false);
        words.add (word.substring (0, 1).toUpperCase() + word.substring (1).toLowerCase());
    }
    return words.joinIntoString (" ");
}
} // namespace

/** Once: the host keeps them. */
void Engine_FX_Chain::HOST_PARAM_create_vector()
{
    if (! host_params.empty())
        return;

    // A record is added before the next one is made, because the search for a free name goes
    // through host_params. Numbers in names thus follow the order of master_sg_list, not that of
    // the slots.
    for (auto* control : master_sg_list)
        if (auto record = HOST_PARAM_get_HOST_PARAM_from_MASTER_SG (*control))
            host_params.push_back (std::move (record));

    // Stable, so records with the same slot stay in the order of their controls.
    std::ranges::stable_sort (host_params, {}, [] (const auto& record) { return record->host_slot; });
}

std::unique_ptr<PAXE_HOST_PARAM> Engine_FX_Chain::HOST_PARAM_get_HOST_PARAM_from_MASTER_SG (SG& control)
{
    auto& props = control.SG_PROPS;
    const auto slot = props.SG_VPG[PAXE_VPG_VST];
    // A control with -1 is none of the host's, and HOST_PARAM_create_vector passes over the null.
    if (slot == -1)
        return nullptr;

    auto record = std::make_unique<PAXE_HOST_PARAM>();
    record->host_slot = slot;

    // The name is the identifier that projects store, so it has to be the only one.
    const auto label = juce::String::fromUTF8 (props.SG_FINAL_LABEL.c_str());
    const auto name = hostName (label);
    const auto isTaken = [this] (const juce::String& wanted)
    { return std::ranges::any_of (host_params, [&] (const auto& other) { return other->name == wanted; }); };
    record->name = name;
    // A second "Cutoff" becomes "Cutoff 2"; a third finds that taken and becomes "Cutoff 3". A
    // label without a name starts at "Parameter 2". Since the names are identifiers, a change to
    // this numbering would change what projects refer to.
    for (int number = 2; record->name.isEmpty() || isTaken (record->name); ++number)
        record->name = (name.isEmpty() ? juce::String ("Parameter") : name) + " " + juce::String (number);
    const juce::ParameterID id{ record->name, 1 };

    const auto unitId = props.SG_UNIT;
    const auto count = choiceCount (props);
    if (count >= 2)
    {
        record->is_choice = true;
        record->choice_count = count;

        const auto start = props.SG_GUI_POS_DEFAULT;
        // A default between the ends is set to 0 in the node. The parameter's own default still
        // comes from start, which was read before.
        if ((props.SG_GUI_SHOWS_AS == switchElement || props.SG_GUI_SHOWS_AS == gridElement) && start > 0.0f
            && start < 1.0f)
            props.SG_GUI_POS_DEFAULT = 0.0f;

        // Here as below, a text without a meaning leaves the parameter where it is.
        const auto texts = choiceTexts (unitId, count);
        // The function lives as long as the parameter, so it has its own copy of the texts. The
        // record is held by reference: it lies on the heap and keeps its address when its pointer
        // moves into host_params and is sorted there.
        const auto indexOfText = [texts, unitId, &own = *record] (const juce::String& text)
        {
            for (const auto ignoreCase : { false, true }) // "Harm m" and "Harm M" are two scales
                if (const auto index = texts.indexOf (text.trim(), ignoreCase); index >= 0)
                    return index;
            // A text that is no entry may still be a value of the unit, and is then turned into a
            // step.
            const auto value = valueOfText (unitId, text);
            return value ? stepIndex (*value, texts.size() - 1) : own.choice_param->getIndex();
        };
        auto param = std::make_unique<ChoiceParam> (
            id, record->name, texts, stepIndex (start, count - 1),
            juce::AudioParameterChoiceAttributes().withValueFromStringFunction (indexOfText));
        // The plain pointer is taken before ownership moves to unregistered, after which param is
        // null.
        record->choice_param = param.get();
        record->unregistered = std::move (param);
    }
    else
    {
        record->has_follow = label.containsIgnoreCase (":HASFOL:");

        // The unit is an index into valueToPAXE_UNIT below. One outside that table is shown as
        // percent.
        const auto textUnit = juce::isPositiveAndBelow (unitId, numUnits) ? unitId : unit::percent;
        const auto valueFromText = [textUnit, &own = *record] (const juce::String& text)
        {
            const auto value = valueOfText (textUnit, text);
            // valueOfText gives 0 to 1 and the parameter's range goes to 100, so 0.25 becomes 25.
            // The present value from get() is in that range already.
            return value ? 100.0f * *value : own.float_param->get();
        };
        const juce::NormalisableRange<float> range (0.0f, 100.0f, 0.01f);
        // The default is limited first and then brought into the range: 0.75 becomes 75.
        auto param = std::make_unique<juce::AudioParameterFloat> (
            id, record->name, range, range.convertFrom0to1 (juce::jlimit (0.0f, 1.0f, props.SG_GUI_POS_DEFAULT)),
            juce::AudioParameterFloatAttributes()
                .withStringFromValueFunction (valueToPAXE_UNIT[static_cast<size_t> (textUnit)])
                .withValueFromStringFunction (valueFromText));
        record->float_param = param.get();
        record->unregistered = std::move (param);
    }
    // Common to both kinds, for code that needs no more than a normalised value. The record's
    // three plain pointers own nothing.
    record->param = record->unregistered.get();
    return record;
}

//======================================================================================================================

void Engine_FX_Chain::HOST_PARAM_update_from_host (bool force, bool stampTime)
{
    for (auto& record : host_params)
    {
        // Compared without a tolerance, which works because last_value was itself read through
        // hostValue. With force, unmoved values are passed on as well, but don't count as moved.
        const auto value = hostValue (*record);
        const auto moved = value != record->last_value;
        if (! moved && ! force)
            continue;

        const auto isHeld = record->gesture_active.load (std::memory_order_relaxed);
        if (moved && ! record->is_choice)
        {
            auto own = value; // used up once it has come back: the host may move there later by itself
            // Succeeds when the host brings back exactly the value noted in own_value, and
            // replaces it by -1, which no value from 0 to 1 can equal. On failure the call
            // overwrites its first argument, hence the copy: value is still needed below.
            const auto isOwn = record->own_value.compare_exchange_strong (own, -1.0f, std::memory_order_relaxed);
            const auto isHosts = stampTime && ! isHeld && ! isOwn;
            // 0 stands for no move of the host's. A held control or a returning own value
            // therefore also ends an earlier claim of the host, and the next preset may set the
            // parameter.
            record->last_host_change_ms = isHosts ? juce::Time::getApproximateMillisecondCounter() : 0;
        }
        // Kept up to date even without a control, so a record that gets one later doesn't report
        // an old move.
        record->last_value = value;
        if (record->control == nullptr)
            continue;

        FX_SG_KNOB_SetValue (*record->control, value, record->is_choice && isHeld);
        const auto& id = record->control->SG_PROPS;
        // Only the first node of these two levels matters. The knob is set before, as both getters
        // read the nodes and not the parameters.
        if (moved && id.ID_SG == 0 && (id.ID_LV == scaleLevel || id.ID_LV == rootLevel))
            post (named (viewMessage::Scale{ get_CALYTH_Scale(), getRootNote() }));
    }
}

//======================================================================================================================

/** What the view looks like is no matter of presets. */
bool Engine_FX_Chain::isDisplaySetting (const SG& control)
{
    const auto& label = control.SG_PROPS.SG_FINAL_LABEL;
    // The marks count wherever they stand in the label.
    return label.contains (":ISDISPLAY") || label.contains (":INVISU");
}

bool Engine_FX_Chain::isLocked (const SG& control) const
{
    constexpr int userLocks = numLockSets;

    // The mode one past the last lock set means the user's own choice of controls. Modes below it
    // pick a set by the control's lock group, and a negative mode locks nothing.
    if (preset.lock_mode == userLocks)
        return isLockedByUser (control.SG_PROPS.masterIndex);
    return juce::isPositiveAndBelow (preset.lock_mode, numLockSets)
           && isInLockSet (preset.lock_mode, control.SG_PROPS.SG_VPG[PAXE_VPG_LOCK]);
}

void Engine_FX_Chain::HOST_PARAM_init_all_values_before_preset_Load (bool initialLoad)
{
    for (auto& record : host_params)
    {
        auto* control = record->control;
        // What is skipped here keeps its value through the load. Display settings get their
        // defaults only the first time.
        if (control == nullptr || isLocked (*control) || (isDisplaySetting (*control) && ! initialLoad))
            continue;

        auto& props = control->SG_PROPS;
        // A control that the preset doesn't mention thus ends up at its default, not at what the
        // previous preset left. Lists have only this one value reset.
        props.SG_GUI_POS_CURRENT_IN = props.SG_GUI_POS_DEFAULT;
        if (! record->is_choice)
            props.SG_GUI_POS_CURRENT_OUT = props.SG_GUI_POS_FOLLOW_OUT = props.SG_GUI_POS_DEFAULT;
    }
}

std::vector<juce::RangedAudioParameter*> Engine_FX_Chain::HOST_PARAM_update_all_values_after_preset_Load (bool fromHost)
{
    // Learned assignments survive a preset that the user loads if they are to be kept, but not a
    // state that comes from the host.
    if (! midi.keep_learned || fromHost)
    {
        MIDIMAP_CURRENT_VECTOR_RESET();
        set_MIDIAUTO_ON (midi.automatic, false);
    }
    Clear_Buffer_After_Load_Preset();

    std::vector<juce::RangedAudioParameter*> changed;
    changed.reserve (host_params.size());
    // One time for all records, so that they are judged alike.
    const auto now = juce::Time::getApproximateMillisecondCounter();
    for (auto& record : host_params)
    {
        if (record->control == nullptr)
            continue;
        auto& props = record->control->SG_PROPS;

        // What the host has just moved stays the host's: an automation lane would pull it back at once.
        const auto isHosts = ! record->is_choice && ! fromHost && record->last_host_change_ms != 0
                             && now - record->last_host_change_ms < hostHoldMs;
        // A move 4000 ms ago is below 10000, and the parameter keeps the host's value. The
        // difference is unsigned, so it stays right when the millisecond counter wraps around to
        // 0. Lists have no such time and take the preset's value.
        if (! isHosts)
        {
            const auto loaded = props.SG_GUI_POS_CURRENT_IN;
            // A list's value is brought onto a step first, since the preset may hold one between
            // two entries.
            record->param->setValue (
                record->is_choice ? choiceValue (stepIndex (loaded, record->choice_count - 1), record->choice_count)
                                  : loaded);
            record->own_value = -1.0f; // nothing of it will come back
            // setValue alone notifies nobody. The caller gets the list and can pass it to
            // tellHost; parameters left to the host aren't in it.
            changed.push_back (record->param);
        }
        // Its own steps are coarser than a node's. Whatever differs from now on, the host has moved.
        props.SG_GUI_POS_CURRENT_IN = record->last_value = hostValue (*record);
        // Goes by the value just read back, so the text matches what the parameter really holds.
        if (! record->is_choice && tellsOtherValue (props))
            Send_Label_Value_for_this_sg (*record->control, false);
    }

    // Node values were written directly above, so all nodes are marked for the engine to take them
    // over, not only those with a parameter.
    for (auto& node : sg_list)
        node->SG_PROPS.SG_ENGINE_UPDATED = node->SG_PROPS.SG_MORPH_REBUILD = true;
    post ({ .id = command::elementsHideOrShow });
    if (openNode.isOpen)
        openNodeEditor (openNode.address); // with the shapes that are there now
    order_dirty = sound_is_new = true;
    rearmBurst();
    return changed;
}

std::vector<juce::RangedAudioParameter*> Engine_FX_Chain::moveHostParams (const juce::XmlElement& data)
{
    std::vector<juce::RangedAudioParameter*> changed;
    for (auto& record : host_params)
    {
        if (record->control == nullptr)
            continue;
        const auto slot = record->control->SG_PROPS.SG_VPG[PAXE_VPG_PRESET];
        // The elements are counted from 1: slot 0 is PR1. A control without an element stays where
        // it is.
        const auto* element = data.getChildByName ("PR" + juce::String (slot + 1));
        // SHO tells how the value is written. Only parameters that moveUntold reports go into the
        // list, for tellHost to announce later.
        if (element != nullptr && record->moveUntold (SG::presetValueIn (*element, data.getBoolAttribute ("SHO"))))
            changed.push_back (record->param);
    }
    return changed;
}

void Engine_FX_Chain::tellHost (const std::vector<juce::RangedAudioParameter*>& changed)
{
    for (auto* param : changed)
        param->sendValueChangedMessageToListeners (param->getValue()); // the host may have moved it since
}

//======================================================================================================================

int Engine_FX_Chain::get_CALYTH_Scale() const
{
    const auto* knob = get_SG (0, scaleLevel, 0, 0);
    // Without the knob the scale is off. Otherwise its position from 0 to 1 picks a row up to
    // chromatic, and the mask of that row is returned, not its number.
    const auto scale =
        knob != nullptr ? stepIndex (knob->SG_PROPS.SG_GUI_POS_CURRENT_IN, scales::chromatic) : scales::off;
    return static_cast<int> (scales::masks[static_cast<size_t> (scale)]);
}

int Engine_FX_Chain::getRootNote() const
{
    const auto* knob = get_SG (0, rootLevel, 0, 0);
    // The knob covers 0 to 127, so 1.0 gives 127. Without one the root is 0.
    return knob != nullptr ? stepIndex (knob->SG_PROPS.SG_GUI_POS_CURRENT_IN, 127) : 0;
}
