#pragma once

#include "editor/ShapeDrawing.h"
#include "editor/sgeditor/EditedNode.h"
#include "editor/sgeditor/ShapeEditorParts.h"
#include "editor/widgets/Animation.h"

/** Where in the grid the shape that plays comes from: a row each for its style, its variation and its morph, and the
    curve that they make. It takes the place of the panel's tools while the grid shapes the node, asks the engine for
    changes and shows the node that comes back. Owned by the frame; message thread. */
class PAXE_SG_EDITOR_MESHMOD final : public juce::Component, public ShapeEditorPart
{
public:
    explicit PAXE_SG_EDITOR_MESHMOD (EditedNode&);

    void nodeChanged() override;
    void valuesArrived (const shapeMessage::NodeValues&) override;

    /** Centres, in this component: of a level's row and of the curve. */
    float rowCentre (int level) const { return rowBox (level).getCentreY(); }
    float curveCentre() const { return (float) curve.getBounds().getCentreY(); }

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent&) override;
    void mouseExit (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void modifierKeysChanged (const juce::ModifierKeys&) override;

    /** The number of hives from the present one to what was typed. */
    int hivesTo (const juce::String& typed) const;

private:
    /** The shape that plays. Drawn once for each, while the line above it moves. */
    struct Curve final : juce::Component
    {
        explicit Curve (EditedNode&);
        void paint (juce::Graphics&) override;
        ShapeArea canvas() const;
        float curveLine() const; // its thickness

        EditedNode& node;
    };

    struct PlayLine final : juce::Component
    {
        void paint (juce::Graphics&) override;
    };

    enum class Spot
    {
        none,
        row,
        cell,
        back,
        step
    };

    struct Place
    {
        int row = -1;
        Spot spot = Spot::none;
        bool operator== (const Place&) const = default;
    };

    juce::Rectangle<float> rowBox (int row) const;
    juce::Rectangle<float> backBox (int row) const;
    juce::Rectangle<float> stepBox (int row) const;
    juce::Rectangle<float> hiveBox (int row) const;
    Place placeAt (juce::Point<float>) const;
    int level() const; // 0 to 3
    int cellOf (int row) const { return node.selectedShape().eS[(size_t) row]; }
    void paintRow (juce::Graphics&, int row) const;
    void askForHive();

    EditedNode& node;
    Curve curve;
    PlayLine playLine;

    Place pointed;
    bool shiftHeld = false;
    int shownLevel = 0;
    std::array<int, 3> shownCells{};
    juce::Colour shownAccent;
    float reached = 1.0f; // 0 to 1, while a level comes or goes
    Animation animation;
    Dialogs dialogs{ *this };
};
