#pragma once

#include "editor/mainview/ControlValues.h"
#include "editor/widgets/Dialogs.h"

/** The menus of single controls: the shapes that a knob morphs through, and the values of a stepped knob. While one is
    open, the list may become another, so each remembers its node. Owned by the main view. Message thread. */
class ControlMenus
{
public:
    ControlMenus (juce::Component& v, Controls& c, ControlValues& a, POST_COMMAND& o)
        : view (v)
        , controls (c)
        , values (a)
        , outbox (o)
    {
    }

    /** `knob`: which morphs the shape; -1: none. */
    void openMorphs (int shape, int knob);
    void openValues (int knob);

private:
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
    Controls& controls;
    ControlValues& values;
    POST_COMMAND& outbox;
    Dialogs dialogs{ view };
};
