#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "bus/CommandIds.h"
#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "tables/StepIndex.h"

namespace
{
constexpr size_t maxPoints = 1500;

juce::Rectangle<int> roundedBox (juce::Rectangle<float> r)
{
    return { juce::roundToInt (r.getX()), juce::roundToInt (r.getY()), juce::roundToInt (r.getWidth()),
             juce::roundToInt (r.getHeight()) };
}
} // namespace

void PAXE_OPENGL_FINAL_FX::VISUALIZER_Update_States()
{
    if (! isVisible())
        return;

    // Sixths: the first step of the selector is half as wide as the others.
    if (const auto* selector = element (display_selector))
        scope_mode = stepIndex (selector->currentIn, 3) >= 1 ? 2 : 0;

    if (const auto* input = element (input_scope); input == nullptr || input->currentIn <= 0.5f)
    {
        if (trace_image.isValid())
            repaint();
        trace_image = {};
    }
    else if (element (visualiser_element) == nullptr)
    {
        return;
    }
    else if (const auto box = roundedBox (pixelBox (visualiser_element)); ! box.isEmpty())
    {
        post ({ .id = command::configureVisualiser,
                .f2 = (float) visualiser_element,
                .f4 = 1.0f,
                .i5 = box.getX(),
                .i6 = box.getY(),
                .i7 = box.getWidth(),
                .i8 = box.getHeight() });
        trace_image = juce::Image (juce::Image::ARGB, box.getWidth(), box.getHeight(), true);
    }
    trace_pen = {};
    trace_last_start = -1.0f;
}

void PAXE_OPENGL_FINAL_FX::set_FFX_UPDATE_VISUALIZER_OPENGL (const VISUALIZER_for_WTS_Structure& record)
{
    // A record made before the view was resized fits no more.
    if (! trace_image.isValid() || element (visualiser_element) == nullptr || record.id != 0 || record.per_pixel <= 0
        || record.points.size() > maxPoints || record.area.element_index != visualiser_element
        || juce::Rectangle (record.area.x, record.area.y, record.area.width, record.area.height)
               != roundedBox (pixelBox (visualiser_element)))
        return;

    const auto width = trace_image.getWidth();
    const auto height = (float) trace_image.getHeight();
    const auto perPixel = (float) record.per_pixel;
    const auto start = (float) record.stop_index / perPixel;
    const auto length = (float) record.points.size() / perPixel;

    const auto firstColumn = (int) start + 1;
    const auto lastColumn = (int) start + (int) length + 2 + (length < 1.0f ? 1 : 0);
    trace_image.clear ({ firstColumn, 0, juce::jmin (lastColumn, width) - firstColumn, trace_image.getHeight() });
    if (lastColumn > width)
        trace_image.clear ({ 0, 0, lastColumn - width, trace_image.getHeight() });

    if (std::abs (start - trace_last_start) <= 0.001f)
        return;
    trace_last_start = start;
    const auto fresh = ! trace_pen[0].has_value() && ! trace_pen[1].has_value();
    if (fresh && (float) record.points.size() > 0.1f * (float) width * perPixel)
        return;

    juce::Path curves;
    const auto draw = [&] (size_t pen, float x, float middle, float amplitude, float value)
    {
        const juce::Point<float> to (x, middle + amplitude * juce::jlimit (-1.0f, 1.0f, value));
        if (auto& from = trace_pen[pen]; from.has_value() && x > from->x && x - from->x < 0.05f * (float) width)
            curves.addLineSegment ({ *from, to }, 0.0f);
        trace_pen[pen] = to;
    };
    auto x = start;
    for (const auto& point : record.points)
    {
        if (scope_mode == 0)
            draw (0, x, 0.5f * height, 0.5f * height, 0.5f * (point.main + point.second));
        else
        {
            draw (0, x, 0.75f * height, 0.25f * height, point.second);
            draw (1, x, 0.25f * height, 0.25f * height, point.main);
        }
        x += 1.0f / perPixel;
    }

    juce::Graphics g (trace_image);
    const auto thickness = juce::jlimit (0.001f, 1.5f, record.scale_factor * 1.7f * 0.5f);
    g.setColour (scope_colour.withMultipliedAlpha (0.2f));
    g.strokePath (curves, juce::PathStrokeType (thickness + 2.0f));
    g.setColour (scope_colour.withMultipliedAlpha (0.6f));
    g.strokePath (curves, juce::PathStrokeType (juce::jmax (0.7f, thickness)));
    repaint (pixelBox (visualiser_element).getSmallestIntegerContainer());
}
