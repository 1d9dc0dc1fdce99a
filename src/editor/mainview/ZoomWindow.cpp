/*
 * Gathers wheel turns over a shape into one amount that fades a highlight in, and hands out the
 * part around the pointer once that amount passes 1. Between turns, advance lets the highlight
 * fade and drops the gathered turning at its end, so a long pause starts the count afresh.
 */
#include "editor/mainview/ZoomWindow.h"

#include "editor/widgets/Animation.h"

#include <cmath>

std::optional<juce::Range<float>> ZoomWindow::turn (juce::Rectangle<float> shape, float way, float pointerX)
{
    const auto whole = juce::Range (0.0f, 1.0f);
    const auto at = whole.clipValue ((pointerX - shape.getX()) / shape.getWidth());
    // A tenth of the shape, cut at its ends: 0.5 gives 0.45 to 0.55, but 0.02 gives 0 to 0.07.
    const auto part = whole.getIntersectionWith ({ at - 0.05f, at + 0.05f });
    area =
        shape.withX (shape.getX() + part.getStart() * shape.getWidth()).withWidth (part.getLength() * shape.getWidth());
    turned = juce::jmax (0.0f, turned + way);
    fade = juce::jmin (1.0f, turned);
    view.repaint (shape.getSmallestIntegerContainer());
    if (turned <= 1.0f)
        return std::nullopt;
    // fade stays at 1, so the highlight still fades out after the part is handed over.
    turned = 0.0f;
    return part;
}

void ZoomWindow::advance (float s)
{
    if (! follow (fade, false, 2.8f, s))
        return;
    view.repaint (area.getSmallestIntegerContainer());
    if (fade <= 0.0f)
        turned = 0.0f;
}

void ZoomWindow::draw (juce::Graphics& g) const
{
    const auto alpha = juce::jlimit (0.0f, 1.0f, std::sqrt (fade) - 0.05f);
    if (alpha <= 0.0f)
        return;
    g.setColour (juce::Colours::orange.interpolatedWith (juce::Colours::yellow, 0.55f).withAlpha (0.32f * alpha));
    g.fillRect (area);

    // A magnifying glass.
    const auto size = 0.36f * area.getWidth();
    const auto lens = juce::Rectangle<float> (size, size).withCentre (area.getCentre());
    g.setColour (juce::Colours::white.withAlpha (alpha));
    g.drawEllipse (lens, 0.17f * size);
    const auto edge = lens.getCentre().translated (0.36f * size, 0.36f * size);
    g.drawLine ({ edge, edge.translated (0.4f * size, 0.4f * size) }, 0.2f * size);
}
