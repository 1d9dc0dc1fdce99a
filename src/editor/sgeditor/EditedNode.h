#pragma once

#include "bus/POST_COMMAND.h"
#include "modulation/GridHive.h"
#include "modulation/ShapeList.h"
#include "modulation/ShapeMessages.h"

/** The window's copy of the node in the shape editor, and the one way from there to the engine. The frame owns it, its
   parts read it and change it. Message thread.

    A change goes into the copy at once and to the engine as a message. What the engine answers may be older than what
   the hand did since: such answers are left out, and the frame asks again once the hand rests. */
class EditedNode final : public POST_COMMAND
{
public:
    /** The node itself, for reading and for changes that a message reports. */
    SG sg;

    bool isOpen() const noexcept { return address.level >= 0; }
    const SG_Address& at() const noexcept { return address; }

    int count() const noexcept { return static_cast<int> (sg.SG_LFO_SHAPE.size()); }

    /** The shape that MORPH comes nearest to: the one that is edited. */
    int selected() const noexcept { return shapeList::selected (sg); }
    const PAXE_SHAPE_Store& shape (int index) const;
    const PAXE_SHAPE_Store& selectedShape() const { return shape (selected()); }

    /** The selected shape comes from the grid, which goes on with it. */
    bool isGridMade() const { return isOpen() && selectedShape().eS[grid::field::madeByGrid] == 1; }

    juce::String name() const;        // as the main view calls it
    juce::Colour accent() const;      // the colour of the control that the shape moves
    bool hasMark (const char*) const; // ":OUTVISU" and the like, in the label

    /** Tells whether a late answer, of a menu or a box, is still about the same shapes. */
    struct Stand
    {
        int level, index, sound, count;
        bool operator== (const Stand&) const = default;
    };
    Stand stand() const;

    // What the engine said besides: see NodeOpened.
    int scale = 0, rootNote = 0;
    float split = 0.75f;
    GridSession::Own ownWhenGridIsDone{};

    /** The hand is done with a change of the shapes here: one step of undo, if there is a difference. */
    void endStep();

    /** Back to the shapes before the last step, whoever made it, and forth again. False: there is none. */
    bool undo() { return noteSelected(), restore (sg.history->undo()); }
    bool redo() { return noteSelected(), restore (sg.history->redo()); }

    /** Sends a change of the open node. */
    template <NamedMessage T>
    void send (T message)
    {
        message.target = { address, sound, ++edits };
        post (named (std::move (message)));
    }

    /** Sends the selected shape, as often as a hand moves that draws it. */
    void sendSelected();

    /** Sends a wish that the copy here has no part in: the engine's answer tells what came of it. */
    template <NamedMessage T>
    void ask (T message)
    {
        message.target = { address, sound, edits };
        post (named (std::move (message)));
    }

    enum class News
    {
        nothing, // older than what is here
        changed, // the same node after a change
        opened   // another node, or another sound: nothing of before is worth keeping
    };

    /** `isHeld`: a hand is drawing. It stays with the shape that it took, wherever MORPH goes meanwhile. */
    News take (shapeMessage::NodeOpened&, bool isHeld = false);

    /** False: another node's, or left out for the hand. */
    bool take (const shapeMessage::MorphMoved&, bool isHeld);

    /** False: there is no such shape, or the one here is newer. */
    bool take (shapeMessage::ShapeChanged&);

    /** An answer was left out and nobody has asked again yet. */
    bool isBehind() const noexcept { return behind; }
    void askAgain();

    void close() { address = {}; }

private:
    bool restore (std::optional<ShapeHistory::Shapes>);
    void noteAnswer();
    void noteSelected();

    SG_Address address;
    int sound = 0, edits = 0;
    bool behind = false;
};
