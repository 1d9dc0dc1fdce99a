#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "modulation/PAXE_SHAPE.h"

#include <functional>
#include <optional>

/** The shape under the hand: a copy of the node's selected shape that can be edited. The only way from the curve into
    the node and on to the engine. Owned by the curve; message thread.

    What happens between begin and end is one step of undo. A press that changes nothing leaves none. */
class WorkingShape
{
public:
    WorkingShape (EditedNode&, ShapeEditorFrame&);

    PAXE_SHAPE shape;

    void begin();

    /** Sends the shape as it is now. False: nothing changed since the last time. */
    bool send();

    /** Repairs the shape and sends it for the last time, if it changed at all. */
    void end();

    /** Ends it too, without another word to the engine. */
    void drop();

    /** A whole edit at once. */
    void edit (const std::function<void (PAXE_SHAPE&)>&);

    /** Takes over the node's selected shape. False: that is what is here already. */
    bool follow();

private:
    void toNode();
    void repair();

    EditedNode& node;
    ShapeEditorFrame& frame;

    std::optional<PAXE_SHAPE> before; // while an edit runs
    bool isSent = false;              // something of it was
};

/** The same course, whatever is selected or lit. */
bool sameCurve (const PAXE_SHAPE&, const PAXE_SHAPE&);
