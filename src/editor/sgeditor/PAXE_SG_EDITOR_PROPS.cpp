/*
 * Shows the node's name, gives the grid's controls their place and closes the editor at a click.
 */
#include "editor/sgeditor/PAXE_SG_EDITOR_PROPS.h"

#include "editor/widgets/Typeface.h"

PAXE_SG_EDITOR_PROPS::PAXE_SG_EDITOR_PROPS (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
{
}

void PAXE_SG_EDITOR_PROPS::showTool (ShapeTool) {}
void PAXE_SG_EDITOR_PROPS::showHelp (const juce::String&, const juce::String&) {}
void PAXE_SG_EDITOR_PROPS::showValue (const juce::String&) {}
void PAXE_SG_EDITOR_PROPS::setPreference (int, bool) {}
void PAXE_SG_EDITOR_PROPS::flashShape (int) {}
void PAXE_SG_EDITOR_PROPS::nodeChanged()
{
    // Follows the selected shape, so it must also run when only the selection changed. Before
    // setGridPanel() there is nothing to show.
    if (grid_panel != nullptr)
        grid_panel->setVisible (node.isGridMade());
    repaint();
}

void PAXE_SG_EDITOR_PROPS::setGridPanel (juce::Component& p)
{
    grid_panel = &p;
    // Added hidden; the next nodeChanged() decides whether it is seen.
    addChildComponent (p);
}

void PAXE_SG_EDITOR_PROPS::resized()
{
    // At 270 by 260 the margin is 10, another 20 come off the top, and the width becomes 168.
    if (grid_panel != nullptr)
        grid_panel->setBounds (getLocalBounds().reduced (getWidth() / 27).withTrimmedTop (getHeight() / 13).withWidth (getWidth() * 5 / 8));
}
void PAXE_SG_EDITOR_PROPS::morphMoved() { repaint(); }

void PAXE_SG_EDITOR_PROPS::paint (juce::Graphics& g)
{
    g.setColour (juce::Colours::white);
    g.setFont (uiFont (18.0f));
    g.drawText (node.name(), getLocalBounds().reduced (10).removeFromTop (24), juce::Justification::centredLeft);
}

void PAXE_SG_EDITOR_PROPS::mouseDown (const juce::MouseEvent&) { frame.closeEditor(); }
