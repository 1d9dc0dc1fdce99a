/*
 * Covers its area in black and asks the frame to close the library at a click.
 */
#include "editor/sgeditor/PAXE_SG_EDITOR_LOAD.h"

PAXE_SG_EDITOR_LOAD::PAXE_SG_EDITOR_LOAD (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
{
}

void PAXE_SG_EDITOR_LOAD::paint (juce::Graphics& g) { g.fillAll (juce::Colours::black); }
void PAXE_SG_EDITOR_LOAD::mouseDown (const juce::MouseEvent&) { frame.closeLibrary(); }
