/*
 * Fades a light from 1 towards 0 after start and paints it as a panel, in the colour and shape
 * that a button's settings give. Both advance and draw look the button up in the current list
 * while there is light, so no pointer into a replaced list is kept. Without such a button nothing
 * is drawn.
 */
#include "editor/mainview/ModuleFlash.h"

#include "editor/widgets/Animation.h"

namespace
{
const FFX_Element* findPanel (const Controls& controls)
{
    return controls.at (
        controls.find ([] (const FFX_Element& e) { return isButton (e.kind) && e.guiParams[24] > 0.5f; }));
}
} // namespace

bool ModuleFlash::advance (const Controls& controls, float s)
{
    const auto* panel = light > 0.0f ? findPanel (controls) : nullptr;
    // The 0.05 keeps the rate above zero for a setting of 0; at 0.25 the rate is 3.
    return panel != nullptr && follow (light, false, 10.0f * (panel->guiParams[25] + 0.05f), s);
}

void ModuleFlash::draw (juce::Graphics& g, const Controls& controls) const
{
    const auto* panel = light > 0.0f ? findPanel (controls) : nullptr;
    if (panel == nullptr)
        return;
    const auto& p = panel->guiParams;
    const auto colour = juce::Colour (panel->colours[10]);
    const auto area = [&] (size_t first) {
        return scaledTo ({ p[first], p[first + 1], p[first + 2], p[first + 3] }, controls.getViewSize());
    };

    if (p[32] > 0.5f)
    {
        const auto inner = area (34);
        g.setColour (colour.withAlpha (juce::jlimit (0.0f, 1.0f, light * p[39])));
        // Above this bound the inner shape is a circle as wide as the mean of the area's sides: 40
        // by 20 gives 30.
        if (p[38] > 0.09f)
        {
            const auto diameter = 0.5f * (inner.getWidth() + inner.getHeight());
            g.fillEllipse (juce::Rectangle<float> (diameter, diameter).withCentre (inner.getCentre()));
        }
        else
        {
            g.fillRoundedRectangle (inner, inner.getHeight() * 2.8f * p[38]);
        }
    }
    g.setColour (colour.withAlpha (juce::jlimit (0.0f, 1.0f, light * p[31])));
    g.fillRoundedRectangle (area (26).expanded (2.0f), controls.getViewSize().y * p[30]);
}
