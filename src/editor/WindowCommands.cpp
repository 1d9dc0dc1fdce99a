#include "editor/PAXE_GUI_MAIN.h"

#include "bus/CommandIds.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"

void PAXE_GUI_MAIN::COMMAND_execute_GUI_POST (CommandList& batch)
{
    for (auto& message : batch)
        if (message != nullptr && message->live)
        {
            execute (*message);
            message->live = false;
        }
}

void PAXE_GUI_MAIN::execute (COMMAND_POST& m)
{
    if (m.id == command::openNode)
        showShapeEditor (true);
    if (const auto* moved = contentOf<shapeMessage::MorphMoved> (m); moved != nullptr && moved->knob >= 0)
        view.Set_Parameter_from_GUI (moved->knob, PAXE_OPENGL_FINAL_FX::Change::follow, moved->value);
    if (shape_editor != nullptr && shape_editor->execute (m))
        return;

    switch (m.id)
    {
        case command::viewProportion:
            view_proportion = juce::jlimit (0.5f, 50.0f, m.f1);
            fadeFrom (1.05f);
            resized();
            break;

        case command::factoryInstalled:
        case command::packImported:
        case command::presetPathSaved:
        case command::presetSaveFailed:
        case command::outputLevel:
        case command::presetIsOn:
        case command::midiActivity: browser.execute (m); break;

        case command::presetSaved:
            browser.execute (m);
            refreshPacks();
            break;
        case command::inputLevel:
            browser.execute (m);
            view.setTransport (m.i5 == 1, m.i6 == 1);
            break;

        case command::elementList:
            if (auto* list = payloadValue<FFX_List> (m.object); list != nullptr && m.i7 == 1)
                view.set_FFX_List_And_Rebuilt_OPENGL (std::move (*list));
            break;
        case command::elementValue:
            view.set_FFX_UPDATE_OPENGL (m.i5, m.i6, m.i7, m.i8, m.f1, m.f2, m.f3,
                                        payloadValue<PAXE_SHAPE_Store> (m.object),
                                        payloadValue<FFX_TRAIL_Struct> (m.object2));
            break;
        case command::elementVisible: view.setElementVisible (m.i5, m.i6 == 1); break;
        case command::visualiserData:
            if (const auto* record = payloadValue<VISUALIZER_for_WTS_Structure> (m.object))
                view.set_FFX_UPDATE_VISUALIZER_OPENGL (*record);
            break;
        case command::closeNodeEditor:
            showShapeEditor (false);
            view.redrawEverything();
            break;
        case command::elementLabel: view.set_FFX_Label_Value (m.i5, &m.text, m.i6 == 1); break;
        case command::undoState:
            browser.execute (m);
            if (m.i5 >= 0)
                view.Set_Parameter_from_GUI (m.i5, PAXE_OPENGL_FINAL_FX::Change::follow, m.f1);
            break;
        case command::elementsHideOrShow:
            view.update_HIDE_SHOW_FFX();
            view.redrawEverything();
            break;

        case command::presetState:
            browser.execute (m);
            view.setLockMode ((PAXE_OPENGL_FINAL_FX::Lock) (juce::jlimit (0, 4, (int) m.f2) - 1));
            if (m.f3 < 0.5f)
                view.endMidiLearn();
            break;
        case command::scaleNotice: view.setScale (m.i5); break;
        case command::midiMap:
            browser.execute (m);
            if (auto* map = payloadValue<MidiMap> (m.object))
                view.setMidiMap (m.i5 == 1, std::move (*map));
            else
                view.setMidiMap (m.i5 == 1, {});
            break;
        case command::preferenceChanged:
            if (m.i5 >= 0 && m.i5 < 24)
                setPreference (m.i5, m.i6 == 1, true);
            break;

        default:
            if (m.id < command::presetLoadFailed || m.id > command::presetLoadFailedLast)
                break;
            dialogs.notice (juce::translate ("Failed to Load..."),
                            juce::translate ("Could not load Preset...(error ")
                                + juce::String (m.id - command::presetLoadFailed + 1) + ")");
            break;
    }
}
