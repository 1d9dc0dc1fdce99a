/*
 * Decides whether the sound trace shows behind the shape, and keeps the engine and the trace
 * agreed on its place. findControls has to run for a new list first, because the other methods
 * work by the positions it stores. VISUALIZER_Update_States then posts the box in whole pixels and
 * sizes the trace; records that come back enter through add, and draw paints them with the shape.
 */
#include "editor/mainview/Scope.h"

#include "classic/VISUALIZER_for_WTS_Structure.h"
#include "tables/StepIndex.h"

void Scope::findControls()
{
    onSwitch = controls.find ([] (const FFX_Element& e)
                              { return isButton (e.kind) && e.finalLabel.find (":INVISU1:") != std::string::npos; });
    modeSwitch = controls.find ([] (const FFX_Element& e) { return isButton (e.kind) && e.props.displayOnly; });
    shape = controls.find ([] (const FFX_Element& e) { return isShape (e.kind) && e.props.outputVisual; });
    VISUALIZER_Update_States();
}

void Scope::follow (int movedSwitch)
{
    if (movedSwitch == onSwitch || movedSwitch == modeSwitch)
        VISUALIZER_Update_States();
}

void Scope::VISUALIZER_Update_States()
{
    // A hidden view posts nothing and keeps its old state, so a call after it shows again is what
    // catches up.
    if (! view.isVisible())
        return;

    // Sixths: the first step of the selector is half as wide as the others.
    if (const auto* selector = controls.at (modeSwitch))
        isStereo = stepIndex (selector->currentIn, 3) >= 1;

    if (const auto* input = controls.at (onSwitch); input == nullptr || input->currentIn <= 0.5f)
    {
        // Asked before the size is dropped, so that a trace still on the screen gets painted over.
        if (trace.isOn())
            view.repaint();
        trace.setSize (0, 0);
    }
    else if (const auto* behind = controls.at (shape))
    {
        const auto box = controls.boxOf (*behind).toNearestInt();
        if (box.isEmpty())
            return;
        outbox.post (named (ScopePlaced{ { shape, box.getX(), box.getY(), box.getWidth(), box.getHeight() } }));
        trace.setSize (box.getWidth(), box.getHeight());
    }
}

void Scope::add (const VISUALIZER_for_WTS_Structure& record)
{
    // A record made before the view was resized fits no more.
    const auto* behind = controls.at (shape);
    const auto& area = record.area;
    // The box is rounded as it was when posted, so whole pixels can be compared exactly.
    if (! trace.isOn() || behind == nullptr || record.per_pixel <= 0 || record.points.size() > record.mostPoints
        || area.element_index != shape
        || juce::Rectangle (area.x, area.y, area.width, area.height) != controls.boxOf (*behind).toNearestInt())
        return;

    // A stop_index of 300 at 4 per_pixel ends at column 75; a scale_factor of 1 gives a height
    // factor of 0.85.
    const SoundTrace::Stretch stretch{ (float) record.stop_index / (float) record.per_pixel, record.per_pixel,
                                       juce::jlimit (0.001f, 1.5f, record.scale_factor * 1.7f * 0.5f) };
    if (trace.add (stretch, record.points, isStereo,
                   juce::Colour (controls.at (onSwitch)->colours[controlColour::cell]).withAlpha (1.0f)))
        view.repaint (controls.boxOf (*behind).getSmallestIntegerContainer());
}

void Scope::draw (juce::Graphics& g, const FFX_Element& e) const
{
    // In step with the shape: what sounds stands where the shape plays.
    if (&e == controls.at (shape) && trace.isOn())
        trace.draw (g, controls.boxOf (e).toNearestInt().getPosition());
}
