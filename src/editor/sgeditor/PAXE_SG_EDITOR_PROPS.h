#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"

/** The panel beside the curve: its tools, the shapes of the node and the morph between them. Owned by the frame;
   message thread. */
class PAXE_SG_EDITOR_PROPS final : public juce::Component, public ShapeEditorPart
{
public:
    PAXE_SG_EDITOR_PROPS (EditedNode&, ShapeEditorFrame&);

    void showTool (ShapeTool);
    void showHelp (const juce::String& title, const juce::String& line);
    void showValue (const juce::String& text); // of a knob that moves
    void setPreference (int index, bool value);

    /** Lights up one shape of the list. */
    void flashShape (int shape);

    /** The grid's own controls. They take the place of the tools while the selected shape is the grid's. */
    void setGridPanel (juce::Component&);

    void nodeChanged() override;
    void resized() override;
    void morphMoved() override;

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    EditedNode& node;
    ShapeEditorFrame& frame;
    juce::Component* grid_panel = nullptr;
};
