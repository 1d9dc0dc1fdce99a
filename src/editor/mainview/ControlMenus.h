#pragma once

#include "editor/mainview/ControlValues.h"
#include "editor/widgets/Dialogs.h"

/** The menus of single controls: the shapes that a knob morphs through, and the values of a stepped knob. While one is
    open, the list may become another, so each remembers its node. Owned by the main view. Message thread. */
class ControlMenus
{
public:
    ControlMenus (juce::Component& v, const Controls& c, ControlValues& a, POST_COMMAND& o, const Preferences& p)
        : view (v)
        , controls (c)
        , values (a)
        , outbox (o)
        , preferences (p)
    {
    }

    void openOfShape (int shape) { openMorphs (shape, controls.morphPartnerOf (*controls.at (shape))); }
    void openOfKnob (int knob); // that of its shape, if it morphs one

private:
    void openMorphs (int shape, int knob); // -1: no knob morphs it
    void openValues (int knob);

    struct Morph
    {
        SG_Address node, knob;
        PAXE_SHAPE_Store shown;
        float position = 0.0f;
        int count = 0;
    };
    void choose (const Morph&, int item);
    void startWith (const Morph&, bool ranged);
    void edit (COMMAND_POST);

    juce::Component& view;
    const Controls& controls;
    ControlValues& values;
    POST_COMMAND& outbox;
    const Preferences& preferences;
    Dialogs dialogs{ view };
};
