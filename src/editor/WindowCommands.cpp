/*
 * Carries out the messages that reach the window, one batch at a time. Each message goes first to
 * the shape editor, which can claim it and end its way there, then to the browser, and then past a
 * row of tests that hand its content to the view or the dialogs. Commands known by their id alone
 * come last.
 */
#include "editor/PAXE_GUI_MAIN.h"

#include "chain/SettingMessages.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"

using namespace viewMessage;

void PAXE_GUI_MAIN::COMMAND_execute_GUI_POST (CommandList& batch)
{
    for (auto& message : batch)
        if (message != nullptr && message->live)
        {
            execute (*message);
            // Marks the message as done, so that a batch seen again does not repeat it. Some
            // contents are moved out while it runs and could not be used twice.
            message->live = false;
        }
}

void PAXE_GUI_MAIN::execute (COMMAND_POST& m)
{
    // Comes before the null test below, so that an editor created here can get this same message.
    if (m.id == command::openNode)
        showShapeEditor (true);
    if (const auto* moved = contentOf<shapeMessage::MorphMoved> (m); moved != nullptr && moved->knob >= 0)
        view.Set_Parameter_from_GUI (moved->knob, PAXE_OPENGL_FINAL_FX::Change::follow, moved->value);
    if (shape_editor != nullptr && shape_editor->execute (m))
        return;
    browser.execute (m);

    if (const auto* proportion = contentOf<Proportion> (m))
    {
        // A proportion of 0.1 is taken as 0.5. It changes no bounds by itself, so JUCE would not
        // call resized, and that is done by hand.
        view_proportion = juce::jlimit (0.5f, 50.0f, proportion->value);
        fadeFrom (1.05f);
        resized();
    }
    if (auto* list = contentOf<ElementList> (m))
        view.set_FFX_List_And_Rebuilt_OPENGL (std::move (list->elements));
    if (const auto* moved = contentOf<ElementMoved> (m))
        view.set_FFX_UPDATE_OPENGL (*moved);
    if (const auto* drawn = contentOf<ElementShape> (m))
        view.setElementShape (drawn->element, drawn->shape);
    if (const auto* e = contentOf<ElementVisible> (m))
        view.setElementVisible (e->element, e->isVisible);
    if (const auto* label = contentOf<ElementLabel> (m))
        view.set_FFX_Label_Value (label->element, &label->text, label->showsNow);
    if (const auto* level = contentOf<InputLevel> (m))
        view.setTransport (level->isStopped, level->followsHost);
    if (const auto* scale = contentOf<Scale> (m))
        view.setScale (scale->notes);
    if (const auto* state = contentOf<UndoState> (m); state != nullptr && state->element >= 0)
        view.Set_Parameter_from_GUI (state->element, PAXE_OPENGL_FINAL_FX::Change::follow, state->value);

    if (const auto* record = contentOf<VISUALIZER_for_WTS_Structure> (m))
        view.set_FFX_UPDATE_VISUALIZER_OPENGL (*record);
    if (const auto* changed = contentOf<settingMessage::PreferenceChanged> (m))
        setPreference (changed->preference, changed->isOn, true);
    if (auto* midi = contentOf<midiMessage::MidiMapChanged> (m))
        view.setMidiMap (midi->isLearning, std::move (midi->map));
    if (const auto* state = contentOf<presetMessage::BrowserState> (m))
    {
        view.setLockMode ((PAXE_OPENGL_FINAL_FX::Lock) state->lockMode);
        // Only the end of learning is passed on here; a state that still learns changes nothing.
        if (! state->learnsMidi)
            view.endMidiLearn();
    }
    if (const auto* failed = contentOf<presetMessage::PresetLoadFailed> (m))
        dialogs.notice (
            juce::translate ("Failed to Load..."),
            failed->error == 0
                ? juce::translate ("The sound that this project holds could not be read, so the old one stays.")
                : juce::translate ("Could not load Preset...(error ") + juce::String (failed->error) + ")");

    switch (m.id)
    {
        case command::presetSaved: refreshPacks(); break;
        case command::closeNodeEditor:
            showShapeEditor (false);
            view.redrawEverything();
            break;
        case command::elementsHideOrShow:
            // Updated first, so that the redraw already finds the new state.
            view.update_HIDE_SHOW_FFX();
            view.redrawEverything();
            break;

        default: break;
    }
}
