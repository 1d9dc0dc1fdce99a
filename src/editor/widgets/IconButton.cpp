/*
 * Draws an icon in a colour that fades with hovering, being on and being pressed. Changes of these
 * start the animation, whose step is advance: it moves the three fades and repaints while one of
 * them still moves. paint then mixes the colour from the fades and fits the icon to the button's
 * size.
 */
#include "editor/widgets/IconButton.h"

namespace
{
constexpr float iconUnits = 24.0f;
constexpr float lineWidth = 1.5f; // in the icon's units

const juce::Colour resting (0xff7f878f), lit (0xffdfe4e8), dimmed (0xff363c42);
} // namespace

void Icon::draw (juce::Graphics& g, const juce::AffineTransform& toPixels) const
{
    g.fillPath (solid, toPixels);
    // The path is transformed before it is stroked, so the width has to be scaled by hand. mat00
    // is the scale only as long as the transform does not rotate. At half size, 0.75 is raised to
    // 1 pixel.
    const auto width = juce::jmax (1.0f, lineWidth * toPixels.mat00);
    g.strokePath (lines, { width, juce::PathStrokeType::curved, juce::PathStrokeType::rounded }, toPixels);
}

IconButton::IconButton (Icon i)
    : icon (std::move (i))
    , accent (lit)
{
}

void IconButton::setIcon (Icon i)
{
    icon = std::move (i);
    repaint();
}

void IconButton::setOn (bool isOnNow)
{
    if (std::exchange (on, isOnNow) != isOnNow)
        animate();
}

void IconButton::setAccent (juce::Colour c)
{
    if (std::exchange (accent, c) != c)
        repaint();
}

void IconButton::setAvailable (bool isAvailable)
{
    if (std::exchange (available, isAvailable) != isAvailable)
        repaint();
}

juce::Colour IconButton::colour() const
{
    if (! available)
        return dimmed;
    // Later steps cover earlier ones: with on_fade at 1 hovering no longer shows, and a fresh
    // press is white whatever the rest.
    return resting.interpolatedWith (lit, hover_fade)
        .interpolatedWith (accent, on_fade)
        .interpolatedWith (juce::Colours::white, press_fade);
}

juce::AffineTransform IconButton::toPixels() const
{
    constexpr float share = 0.6f, readable = 15.0f;
    const auto room = (float) juce::jmin (getWidth(), getHeight());
    // At least 15 pixels, but never more than there is room for: 40 gives 24, 20 gives 15, 12
    // gives 12.
    const auto side = juce::jmin (room, juce::jmax (readable, share * room));
    return juce::AffineTransform::translation (-0.5f * iconUnits, -0.5f * iconUnits)
        .scaled (side / iconUnits)
        .translated (getLocalBounds().toFloat().getCentre());
}

void IconButton::paint (juce::Graphics& g)
{
    g.setColour (colour());
    icon.draw (g, toPixels());
}

void IconButton::mouseDown (const juce::MouseEvent& e)
{
    // The flash starts at full strength and only fades out. An unavailable button skips it but
    // still calls onClick.
    press_fade = available ? 1.0f : 0.0f;
    animate();
    if (onClick != nullptr)
        onClick (e.mods);
}

bool IconButton::advance (float seconds)
{
    // As arguments of one call all three fades take their step; joined by || the later ones would
    // wait for the first.
    const auto moved = anyMoved (follow (hover_fade, isHovered(), 9.0f, 4.9f, seconds),
                                 follow (on_fade, on, 4.9f, seconds), follow (press_fade, false, 4.9f, seconds));
    if (moved)
        repaint();
    return moved;
}
