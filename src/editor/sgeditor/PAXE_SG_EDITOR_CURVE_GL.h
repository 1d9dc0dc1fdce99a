#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "editor/widgets/ShapeDrawing.h"

/** The selected shape of the open node, to be drawn by hand. Owned by the frame; message thread. */
class PAXE_SG_EDITOR_CURVE_GL final : public juce::Component, public ShapeEditorPart
{
public:
    PAXE_SG_EDITOR_CURVE_GL (EditedNode&, ShapeEditorFrame&);

    void setTool (ShapeTool);
    void holdSnap (bool);
    void setPreference (int index, bool value);

    /** Shows what plays in place of the shape, while MORPH stands between two; none: ends it. */
    void showPreview (const std::optional<PAXE_SHAPE_Store>&);

    /** Shows a part of x. */
    void showRange (juce::Range<float>);

    /** A gesture runs. */
    bool isHeld() const { return false; }

    void nodeOpened() override;
    void nodeChanged() override;
    void morphMoved() override;
    void valuesArrived (const shapeMessage::NodeValues&) override;

    void paint (juce::Graphics&) override;

private:
    EditedNode& node;
    ShapeEditorFrame& frame;
    std::optional<PAXE_SHAPE_Store> preview;
    juce::Range<float> visible{ 0.0f, 1.0f };
    float play_position = 0.0f;
};
