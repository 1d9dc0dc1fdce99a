/*
 * Puts a delete cross and a speed box on a shape's picture and sizes both by the tile's width. A
 * shape passed to show() reaches the picture and the box together, and clicks on the children
 * leave through onDelete and onSpeed, which are called unchecked and so must be set first. While
 * the box is hidden, a speed above 1 is painted as text in the corner instead.
 */
#include "editor/sgeditor/tiles/NodeTile.h"

#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

NodeTile::NodeTile()
    : delete_box (icons::close())
{
    setInterceptsMouseClicks (false, true);
    addChildComponent (rate_box);
    addChildComponent (delete_box);
    delete_box.onClick = [this] (const auto&) { onDelete(); };
    rate_box.onChange = [this] (float speed) { onSpeed (speed); };
}

void NodeTile::show (const PAXE_SHAPE_Store& shape)
{
    setShape (shape);
    rate_box.set_CURRENT_SHAPE_SPEED (shape.SP);
}

/** In a low tile the speed needs all of the room. */
void NodeTile::setCrossShown (bool isShown)
{
    // Compares the bounds set in resized(). At 100 wide the cross is 22 and the speed box 24 high:
    // in a tile 50 high both edges meet at 24 and the cross shows, at 49 they overlap and it stays
    // hidden.
    delete_box.setVisible (isShown && (! rate_box.isVisible() || delete_box.getBottom() <= rate_box.getY()));
}

void NodeTile::setSpeedEditable (bool isEditable)
{
    rate_box.setVisible (isEditable);
    // The written speed depends on the box's visibility, so it has to be painted anew.
    repaint();
}

void NodeTile::resized()
{
    constexpr int inset = 2;
    const auto area = getLocalBounds().reduced (inset);
    const auto cross = juce::jlimit ((int) look::smallestClick, 22, juce::roundToInt (0.22f * (float) getWidth()));
    delete_box.setBounds (area.getRight() - cross, area.getY(), cross, cross);

    const auto height = juce::jlimit ((int) look::smallestClick, 24, juce::roundToInt (0.26f * (float) getWidth()));
    rate_box.setBounds (area.withTop (area.getBottom() - height));
}

void NodeTile::paintOverChildren (juce::Graphics& g)
{
    if (rate_box.isVisible() || rate_box.getSpeed() <= 1.0f)
        return;
    const auto size = juce::jlimit (look::smallestText, 16.0f, 0.16f * (float) getWidth());
    const auto font = uiFont (size);
    const auto text = "x " + speedText (rate_box.getSpeed());
    const auto box = juce::Rectangle<float> (font.getStringWidthFloat (text) + 0.6f * size, 1.15f * size)
                         .withRightX (body().getRight() - 2.0f)
                         .withBottomY (body().getBottom() - 2.0f);
    g.setColour (juce::Colours::black.withAlpha (0.65f));
    g.fillRoundedRectangle (box, 3.0f);
    g.setColour (juce::Colour (look::value));
    g.setFont (font);
    g.drawText (text, box, juce::Justification::centred, false);
}
