/*
 * Turns pointer movement and presses on switches and grids into values, and draws the lit cell and
 * the flashing panel. The view's pointer events lead to hover, press and release; advance fades
 * the panel's light between frames, and the two draw methods only read the state that these leave.
 * A press on a switch that springs back is remembered until release sets it to 0.
 */
#include "editor/mainview/ButtonGestures.h"

#include "editor/widgets/Animation.h"

juce::Rectangle<float> ButtonGestures::cellAt (const FFX_Element& control, juce::Point<float> p) const
{
    if (! isButton (control.kind))
        return {};
    // A switch answers with its whole box, wherever the point lies.
    if (isSwitch (control))
        return insetCell (controls.boxOf (control));
    // The full cell is tested but the inset one returned, so the gaps between lit areas still
    // belong to a cell.
    for (const auto& c : controls.cellsOf (control))
        if (c.contains (p))
            return insetCell (c);
    return {};
}

void ButtonGestures::hover (int position, juce::Point<float> p)
{
    const auto* control = controls.at (position);
    const auto next = control != nullptr ? cellAt (*control, p) : juce::Rectangle<float>();
    // Repaints the old and the new cell together; an empty one adds nothing to the union. The
    // extra pixel covers smoothed edges.
    if (next != cell)
        view.repaint (std::exchange (cell, next).getUnion (next).getSmallestIntegerContainer().expanded (1));
}

void ButtonGestures::press (int position, juce::Point<float> p)
{
    // The position must be valid: unlike hover, this doesn't check.
    const auto& button = *controls.at (position);
    auto value = 1.0f;
    if (isSwitch (button))
    {
        const auto toggles = button.guiParams[controlSetting::toggles] > 0.5f;
        if (toggles && button.currentIn > 0.5f)
            value = 0.0f;
        // A toggle keeps its value, so only the other kind is noted for release.
        held = toggles ? -1 : position;
        flash (position);
    }
    else
    {
        const auto cells = controls.cellsOf (button);
        const auto hit = std::ranges::find_if (cells, [p] (auto c) { return c.contains (p); });
        if (hit == cells.end())
            return;
        // Cells spread evenly over 0 to 1: the third of five gives 2 / 4 = 0.5. Grids of fewer
        // than two cells went the switch's way above.
        value = (float) (hit - cells.begin()) / (float) (cells.size() - 1);
    }
    values.jump (position, value);
}

void ButtonGestures::release()
{
    // held is cleared as it is read, so a second release does nothing.
    if (held >= 0)
        values.jump (std::exchange (held, -1), 0.0f);
}

//======================================================================================================================

void ButtonGestures::flash (int position)
{
    if (controls.at (position)->guiParams[controlSetting::flashes] <= 0.5f)
        return;
    // There is one light for all switches: a new flash takes over from one that is still fading.
    flashing = position;
    light = 1.0f;
}

void ButtonGestures::advance (float s)
{
    // The speed is 0.5 for a flashFall of 0 and 10.5 for 1, so even the slowest panel fades.
    if (const auto* button = controls.at (flashing);
        button != nullptr && follow (light, false, 10.0f * (button->guiParams[controlSetting::flashFall] + 0.05f), s))
        view.repaint();
}

void ButtonGestures::drawCell (juce::Graphics& g) const
{
    if (cell.isEmpty())
        return;
    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.fillRoundedRectangle (cell, 0.004f * controls.getViewSize().x);
}

void ButtonGestures::drawFlash (juce::Graphics& g) const
{
    using namespace controlSetting;
    const auto* button = controls.at (flashing);
    if (button == nullptr || light <= 0.0f)
        return;
    const auto& p = button->guiParams;
    const auto colour = juce::Colour (button->colours[controlColour::flash]);
    const auto area = [&] (size_t first) {
        return scaledTo ({ p[first], p[first + 1], p[first + 2], p[first + 3] }, controls.getViewSize());
    };

    // The inside is painted first, so the flash panel lies over it.
    if (p[flashesInside] > 0.5f)
    {
        const auto inner = area (insideBox);
        g.setColour (colour.withAlpha (juce::jlimit (0.0f, 1.0f, light * p[insideAlpha])));
        if (p[insideCorner] > 0.09f)
        {
            // Larger corner values mean a circle, as wide as the mean of the sides: a box of 60 by
            // 40 gives 50.
            const auto diameter = 0.5f * (inner.getWidth() + inner.getHeight());
            g.fillEllipse (juce::Rectangle<float> (diameter, diameter).withCentre (inner.getCentre()));
        }
        else
        {
            g.fillRoundedRectangle (inner, inner.getHeight() * 2.8f * p[insideCorner]);
        }
    }
    g.setColour (colour.withAlpha (juce::jlimit (0.0f, 1.0f, light * p[flashAlpha])));
    g.fillRoundedRectangle (area (flashBox).expanded (2.0f), controls.getViewSize().y * p[flashCorner]);
}
