#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"

/** The library: shapes from the factory and the user's own sets, to be seen, rated and taken. Owned by the frame;
   message thread. */
class PAXE_SG_EDITOR_LOAD final : public juce::Component, public ShapeEditorPart
{
public:
    PAXE_SG_EDITOR_LOAD (EditedNode&, ShapeEditorFrame&);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    EditedNode& node;
    ShapeEditorFrame& frame;
};
