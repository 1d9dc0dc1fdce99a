/*
 * Draws the selected shape with its grid and play line, or a preview of the morph in its place.
 * The calls from the frame only store what is to be seen and ask for a repaint; paint() reads the
 * shape, colour and grid from the node each time, so no copy here can go stale.
 */
#include "editor/sgeditor/PAXE_SG_EDITOR_CURVE_GL.h"

PAXE_SG_EDITOR_CURVE_GL::PAXE_SG_EDITOR_CURVE_GL (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
{
}

void PAXE_SG_EDITOR_CURVE_GL::setTool (ShapeTool) {}
void PAXE_SG_EDITOR_CURVE_GL::holdSnap (bool) {}
void PAXE_SG_EDITOR_CURVE_GL::setPreference (int, bool) {}

void PAXE_SG_EDITOR_CURVE_GL::showPreview (const std::optional<PAXE_SHAPE_Store>& mix)
{
    preview = mix;
    repaint();
}

void PAXE_SG_EDITOR_CURVE_GL::showRange (juce::Range<float> range)
{
    visible = range;
    repaint();
}

void PAXE_SG_EDITOR_CURVE_GL::nodeOpened()
{
    // No repaint is asked for here: the frame calls nodeChanged() right after an opening, and that
    // does it.
    preview.reset();
    visible = { 0.0f, 1.0f };
}

void PAXE_SG_EDITOR_CURVE_GL::nodeChanged() { repaint(); }
void PAXE_SG_EDITOR_CURVE_GL::morphMoved() { repaint(); }

void PAXE_SG_EDITOR_CURVE_GL::valuesArrived (const shapeMessage::NodeValues& values)
{
    // Values arrive often, so only a play position that moved costs a repaint.
    if (std::exchange (play_position, values.in) != values.in)
        repaint();
}

void PAXE_SG_EDITOR_CURVE_GL::paint (juce::Graphics& g)
{
    const ShapeArea area{ getLocalBounds().toFloat().reduced (20.0f), visible };
    const auto accent = node.accent();
    // A preview hides the selected shape until showPreview() gets none or another node opens.
    const auto& shape = preview ? *preview : node.selectedShape();
    g.setColour (juce::Colours::black);
    g.fillRect (area.area);
    drawShapeGrid (g, area, node.sg.SG_PROPS.SG_GRID_X, node.sg.SG_PROPS.SG_GRID_Y,
                   juce::Colours::white.withAlpha (0.12f), 1.0f);
    drawShape (g, { shape, area }, area, { accent, accent.withAlpha (0.29f), accent.withAlpha (0.08f) }, 2.5f);
    g.setColour (juce::Colours::white);
    drawPlayLine (g, area, play_position, 1.5f);
}
