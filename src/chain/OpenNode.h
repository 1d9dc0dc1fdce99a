#pragma once

#include "modulation/GridSession.h"
#include "modulation/SG_EDITOR_SGC_FOR_GUI_UPDATE.h"
#include "modulation/ShapeList.h"

#include <optional>

/** The node in the shape editor, with all that ends when another one takes its place. Owned by the chain; the thread
   that drives the engine. */
struct OpenNode
{
    /** Another node, or the same one with other shapes than the window knows. */
    void open (SG_Address node)
    {
        const auto heard = sound;
        *this = {};
        isOpen = true;
        address = node;
        sound = heard + 1;
    }

    void close()
    {
        open ({});
        isOpen = false;
    }

    bool isOpen = false;
    SG_Address address;

    /** Counts what was opened or loaded. The window's edits tell which sound they are for: what was drawn before a
       preset came must not reach the one that plays now. */
    int sound = 0;
    int lastEdit = 0; // number of the window's last edit that is in the shapes

    GridSession grid; // holds the user's own shapes while the grid composes others

    SG_EDITOR_SGC_FOR_GUI_UPDATE update;
    float sentMorph = -1.0f; // the position of the last mix that the window was sent
    int settling = 8;        // updates during which MORPH may still come to rest where a preset put it
};
