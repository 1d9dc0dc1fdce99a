/*
 * Keeps the trace on a shape in step with the controls and with the records that arrive for it.
 * findScope must run first, since the other functions use the indices it stores.
 * VISUALIZER_Update_States then switches and sizes the trace and posts its place; a record carries
 * such a place back and is added only if it still matches. Both sides round the box through
 * roundedBox, without which good records would be refused over a pixel.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "bus/NamedMessage.h"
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

void PAXE_OPENGL_FINAL_FX::findScope()
{
    // The three searches are independent, and a missing control is allowed: the code below tests
    // each one for null before using it.
    input_scope = controls.find ([] (const FFX_Element& e)
                                 { return isButton (e.kind) && e.finalLabel.find (":INVISU1:") != std::string::npos; });
    display_selector = controls.find ([] (const FFX_Element& e) { return isButton (e.kind) && e.props.displayOnly; });
    visualiser_element = controls.find ([] (const FFX_Element& e) { return isShape (e.kind) && e.props.outputVisual; });
    if (const auto* input = controls.at (input_scope))
        scope_colour = juce::Colour (input->colours[1]).withAlpha (1.0f);
    VISUALIZER_Update_States();
}

void PAXE_OPENGL_FINAL_FX::VISUALIZER_Update_States()
{
    // A hidden view posts nothing; visibilityChanged calls this again when the view is shown.
    if (! isVisible())
        return;

    // Sixths: the first step of the selector is half as wide as the others.
    if (const auto* selector = controls.at (display_selector))
        scope_mode = stepIndex (selector->currentIn, 3) >= 1 ? 2 : 0;

    if (const auto* input = controls.at (input_scope); input == nullptr || input->currentIn <= 0.5f)
    {
        // isOn has to be asked before the size goes to zero, since only a trace that was on has
        // left something to wipe away.
        if (trace.isOn())
            repaint();
        trace.setSize (0, 0);
    }
    else if (controls.at (visualiser_element) == nullptr)
    {
        return;
    }
    else if (const auto box = roundedBox (controls.boxOf (*controls.at (visualiser_element))); ! box.isEmpty())
    {
        post (named (ScopePlaced{ { visualiser_element, box.getX(), box.getY(), box.getWidth(), box.getHeight() } }));
        trace.setSize (box.getWidth(), box.getHeight());
    }
}

void PAXE_OPENGL_FINAL_FX::set_FFX_UPDATE_VISUALIZER_OPENGL (const VISUALIZER_for_WTS_Structure& record)
{
    // A record made before the view was resized fits no more.
    if (! trace.isOn() || controls.at (visualiser_element) == nullptr || record.per_pixel <= 0
        || record.points.size() > maxPoints || record.area.element_index != visualiser_element
        || juce::Rectangle (record.area.x, record.area.y, record.area.width, record.area.height)
               != roundedBox (controls.boxOf (*controls.at (visualiser_element))))
        return;

    // The stop is turned into pixels with its fraction kept: index 1000 at 300 per pixel is 3.33.
    // A scale factor of 1 becomes 0.85, and 2 would become 1.7 but is held at 1.5.
    const SoundTrace::Stretch stretch{ (float) record.stop_index / (float) record.per_pixel, record.per_pixel,
                                       juce::jlimit (0.001f, 1.5f, record.scale_factor * 1.7f * 0.5f) };
    if (trace.add (stretch, record.points, scope_mode != 0, scope_colour))
        repaint (controls.boxOf (*controls.at (visualiser_element)).getSmallestIntegerContainer());
}
