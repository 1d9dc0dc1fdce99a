#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "modulation/ChangesManager.h"
#include "modulation/PAXE_SHAPE.h"

#include <functional>
#include <optional>

/** The shape under the hand: a copy of the node's selected shape that can be edited, with its undo. The only way from
    the curve into the node and on to the engine. Owned by the curve; message thread.

    What happens between begin and end is one step of undo. It is recorded with the first real change, so a press that
    changes nothing leaves none. */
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

    /** False: there is nothing to go back or forward to. */
    bool undo();
    bool redo();

    /** What the node's news mean for the selected shape. */
    enum class News
    {
        opened, // another node or sound
        list,   // shapes changed, came or went
        morph   // another one may be selected
    };

    /** Takes over what the node has by now. False: that is what is here already. */
    bool follow (News);

private:
    struct Place
    {
        int shape = 0, count = 0;
        bool operator== (const Place&) const = default;
    };

    PAXE_SHAPE fromNode() const;
    void toNode();
    void repair();
    void restored();

    EditedNode& node;
    ShapeEditorFrame& frame;

    std::optional<PAXE_SHAPE> before; // while nothing of the running edit is recorded yet
    bool isSent = false;              // something of it was

    // The steps belong to one shape. While another one is selected they wait for it.
    ChangesManager<PAXE_SHAPE> history;
    Place owner;
    std::optional<PAXE_SHAPE> left; // that shape, as it was when another one was selected
};

/** The same course, whatever is selected or lit. */
bool sameCurve (const PAXE_SHAPE&, const PAXE_SHAPE&);
