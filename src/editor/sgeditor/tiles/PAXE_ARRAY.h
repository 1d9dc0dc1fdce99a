#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "editor/sgeditor/tiles/NodeTile.h"

#include <array>
#include <functional>
#include <vector>

/** The shapes of the open node, one below the other. Here they are chosen, dragged into another order, sped up and
    deleted, and shapes from the library are dropped. Panel and library have one each; message thread. */
class PAXE_ARRAY final : public juce::Component, public juce::DragAndDropTarget
{
public:
    PAXE_ARRAY (EditedNode&, ShapeEditorFrame&);

    std::function<void (int shape)> onMenu;    // right click on a shape, which is selected by then
    std::function<void (bool isOver)> onHover; // over any of the shapes

    /** A tile of the library was dropped on a shape, or beside them: -1. */
    std::function<void (juce::Component& tile, int shape)> onDrop;

    /** The shapes of a tile that would take the place of all others; null: it has a single one. */
    std::function<const std::vector<PAXE_SHAPE_Store>*(const juce::Component& tile)> setOf;

    /** Shows the node as it is now. What is typed or dragged goes on, unless its shape is gone. */
    void refresh();

    /** The present shapes can't be chosen, moved or deleted: the grid is at work on them. */
    void setLocked (bool);
    void setSpeedsEditable (bool);

    void flashShape (int);
    void flashAll (juce::Colour);

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

    bool isInterestedInDragSource (const SourceDetails&) override { return onDrop != nullptr; }
    void itemDragEnter (const SourceDetails& d) override { itemDragMove (d); }
    void itemDragMove (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    int count() const { return incoming.empty() ? node.count() : (int) incoming.size(); }
    int shapeAt (juce::Point<int>) const;
    float tileHeight() const;
    float placeOf (int slot) const { return (float) slot * (tileHeight() + gap()); }
    float gap() const;
    void hover (int shape);
    void select (int shape) { node.send (shapeMessage::SelectShape{ .shape = shape }); }
    void reorder();
    void setSpeed (int shape, float speed);
    void lift (int shape);
    void dragTo (int y);
    bool advance (float seconds);
    void placeTiles();

    EditedNode& node;
    ShapeEditorFrame& frame;
    std::array<NodeTile, SG::maxShapes> tiles;
    std::array<float, SG::maxShapes> tops{}; // where each tile is now, on its way to its slot

    bool locked = false;
    int hovered = -1;
    int pressed = -1, lifted = -1;
    float held_time = 0.0f, lift_fade = 0.0f;
    std::vector<int> order; // the shapes from top to bottom while one is dragged

    // What hovers here from the library: a shape, on `drop_place` or beside the others (-1), or a set
    bool has_guest = false;
    int drop_place = -1;
    std::vector<PAXE_SHAPE_Store> incoming; // the set's, which are shown as if they were dropped already

    Animation animation{ [this] (float s) { return advance (s); } };
};
