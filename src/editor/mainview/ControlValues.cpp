/*
 * Carries a change of a control to the undo record, the host and the control's own values, in that
 * order. click and jump go through set, which calls wake when a gesture begins; wake in turn uses
 * set and jump on the switches that the control needs. A drag must send begin first and end last.
 */
#include "editor/mainview/ControlValues.h"

#include "editor/ComponentMessages.h"
#include "tables/StepIndex.h"

#include <cmath>

namespace
{
float stepped (float value, int last)
{
    const auto step = stepIndex (value, last);
    return step == last ? 1.0f : (float) step / (float) last;
}
} // namespace

void ControlValues::edited() { sendToParent (view, componentMessage::valueEdited); }

bool ControlValues::wake (int position)
{
    const auto& e = *controls.at (position);
    auto woke = false;
    if (const auto master = controls.masterOf (e); master >= 0 && controls.at (master)->currentOut <= 0.5f)
    {
        set (master, Change::click, 1.0f);
        onWake (master);
        outbox.post ({ .id = command::resetChainStates });
        outbox.post ({ .id = command::refreshActiveSlots });
        woke = true;
    }
    // isActive is read after the master was set, which has already refreshed it, so the switch is
    // pressed only if the control still sleeps.
    if (const auto first = controls.switchOf (e); ! e.isActive && first >= 0)
    {
        jump (first, 1.0f);
        woke = true;
    }
    return woke;
}

bool ControlValues::set (int position, Change change, float value, std::optional<float> before)
{
    auto* e = controls.at (position);
    if (e == nullptr || host == nullptr)
        return false;

    const auto from = before.value_or (e->currentIn);
    const auto begins = change == Change::begin || change == Change::click;
    if (e->props.updateAllProc)
        outbox.post ({ .id = command::refreshActiveSlots });
    value = juce::jlimit (0.0f, 1.0f, value);
    // A sleeping switch at 1 would be sent 0 by a press; it stays at 1 and is awake instead.
    if (begins && wake (position) && isSwitch (*e) && value <= 0.0f)
        value = 1.0f; // the press was meant to switch on what slept

    const auto showsValue = e->finalLabel.starts_with ('+') || e->finalLabel.starts_with ('*');
    if (! hasParameter (*e))
    {
        outbox.post (named (viewMessage::RequestLabel{ position }));
        return showsValue;
    }
    if (const auto steps = numSteps (*e); steps > 0)
        value = stepped (value, steps - 1);
    // A begin goes on even without a change, because its end will follow.
    if (constexpr auto same = 0.00001f; change == Change::click && std::abs (value - from) < same)
        return showsValue; // nothing to tell the host, nothing to undo

    const auto isWhole = change == Change::click || change == Change::follow;
    if (begins)
        outbox.post (named (viewMessage::RecordValue{ position, from }));
    if (begins || isWhole)
        host->beginGesture (e->paramSlot);
    // The value passed with an end is ignored; the last set counts.
    if (change != Change::end)
    {
        host->setValue (e->paramSlot, value);
        e->currentIn = value;
        if (! host->keepsOutput (e->paramSlot))
            e->currentOut = value;
    }
    if (change == Change::end || isWhole)
        host->endGesture (e->paramSlot);
    controls.moved (position);
    return showsValue;
}

void ControlValues::click (int position, float value)
{
    const auto* e = controls.at (position);
    const auto before = e != nullptr ? e->currentIn : 0.0f;
    set (position, Change::click, value);
    // Compared after set, since snapping to a step can leave the value as it was.
    if (e != nullptr && e->currentIn != before)
        edited();
}

void ControlValues::jump (int position, float value)
{
    click (position, value);
    outbox.post ({ .id = command::resetChainStates });
}

int ControlValues::numSteps (const FFX_Element& e) const
{
    // The setting holds hundredths: 0.05 means 5 steps, so values snap to quarters. Below 3 steps,
    // or from 1.0 on, the host's number of choices decides.
    if (const auto steps = (int) std::lround (100.0f * e.guiParams[controlSetting::steps]);
        steps >= 3 && e.guiParams[controlSetting::steps] < 1.0f)
        return steps;
    const auto choices = host != nullptr && hasParameter (e) ? host->numChoices (e.paramSlot) : 0;
    return choices > 1 ? choices : 0;
}

juce::StringArray ControlValues::choices (const FFX_Element& e) const
{
    return host != nullptr && hasParameter (e) && host->isChoice (e.paramSlot) ? host->choices (e.paramSlot)
                                                                               : juce::StringArray();
}
