/*
 * Paints the view from back to front and decides when the arc is due for a new frame. A paint
 * shows either the about page or the view: images made ready for the screen's scale, the rendered
 * controls, the arc, the overlays, the captions at the left, and last the darkening with the hint
 * and help. publishArc collects the arc's values from the controls that findArcControls found by
 * their labels. It hands them to the OpenGL layer if there is one; otherwise it repaints the arc's
 * area, and the next paint draws it from the same stored state.
 */
#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/widgets/Typeface.h"
#include "tables/SoundWay.h"

namespace
{
constexpr float arcFrame = 0.033f; // seconds
}

void PAXE_OPENGL_FINAL_FX::paint (juce::Graphics& g)
{
    if (getWidth() <= 0 || getHeight() < 1)
        return;
    if (about.getFade() > 0.0f)
        about.draw (g);
    else
        FFX_OR_paint (g);
}

void PAXE_OPENGL_FINAL_FX::FFX_OR_paint (juce::Graphics& g)
{
    const auto darken = [this, &g]
    {
        if (blackout > 0.0f)
            g.fillAll (juce::Colours::black.withAlpha (juce::jmin (1.0f, blackout)));
    };

    // The images follow the physical pixels, so they stay sharp on dense screens; the limits bound
    // their size, a factor of 6 being treated as 4.
    prepareImages (juce::jlimit (0.5f, 4.0f, g.getInternalContext().getPhysicalPixelScaleFactor()));
    {
        // The clip is narrowed only inside this block. The captions, the top line and the
        // darkening below need the full area again.
        juce::Graphics::ScopedSaveState state (g);
        // With the OpenGL layer attached the view is not opaque, so painting keeps to the
        // controls' area, and the arc is left to the layer.
        if (open_gl != nullptr)
            g.reduceClipRegion (controls.getArea());
        FFX_OR_render (g);
        if (open_gl == nullptr && preferences[preference::fullGraphics] && ! getElements().empty()
            && g.clipRegionIntersects (ArcPlace (controls.getViewSize()).area()))
            arc_painter.paint (g, ArcPlace (controls.getViewSize()), arc);
        // reduceClipRegion returns false when nothing of the area is left, which spares the
        // overlays a pass.
        if (! getElements().empty() && g.reduceClipRegion (controls.getArea()))
            drawOverlays (g);
    }
    drawSoundWay (g);

    g.setColour (juce::Colours::darkgrey);
    g.fillRect (0, 0, getWidth(), 1);
    // Darkening runs once under the hint and help and once over them. A blackout of 0.5 therefore
    // leaves the view at a quarter of its brightness but the hint and help at half; at 1
    // everything is black.
    darken();
    dropHint.draw (g, getLocalBounds());
    help.draw (g, getLocalBounds());
    darken();
}

juce::Rectangle<int> PAXE_OPENGL_FINAL_FX::soundWayArea() const
{
    return getLocalBounds().withWidth (juce::roundToInt (soundWay::width * 0.001f * (float) getWidth()));
}

void PAXE_OPENGL_FINAL_FX::drawSoundWay (juce::Graphics& g)
{
    if (! g.clipRegionIntersects (soundWayArea()))
        return;
    // One thousandth of the width is the unit for heights as well, so the captions scale with the
    // width alone: in a view 1500 wide, a wayPlace of 300 is centred at y 450.
    const auto pixel = 0.001f * (float) getWidth();
    const juce::Rectangle<float> text (soundWay::textWidth * pixel, soundWay::textHeight * pixel);
    g.setFont (uiFont (text.getHeight()));
    for (const auto& e : getElements())
        if (e->props.wayPlace > 0 && e->isHeard)
        {
            g.setColour (juce::Colour (e->colours[1]));
            g.drawText (captionOf (*e),
                        text.withCentre ({ soundWay::centre * pixel, (float) e->props.wayPlace * pixel }),
                        juce::Justification::centred, false);
        }
}

//======================================================================================================================
// The arc

void PAXE_OPENGL_FINAL_FX::findArcControls()
{
    for (size_t i = 0; i < arc_elements.size(); ++i)
        arc_elements[i] = controls.find (
            [mark = "QUVEXARC" + std::to_string (i), isPlayed = i < 2] (const FFX_Element& e)
            {
                const auto isMeant =
                    isPlayed ? e.kind == FFX_Element::playedShape : isKnob (e.kind) || isButton (e.kind);
                return isMeant && e.finalLabel.find (mark) != std::string::npos;
            });
}

void PAXE_OPENGL_FINAL_FX::publishArc (float seconds)
{
    // Starting from the last published state means that a control skipped below keeps its previous
    // value instead of dropping to zero.
    auto next = arc;
    next.hasElements = ! getElements().empty();
    next.animated = preferences[preference::fullGraphics];
    next.covered = blackout >= 1.0f;
    next.about = about.getFade();
    next.moving = false;
    for (size_t i = 0; i < arc_elements.size(); ++i)
    {
        const auto* e = controls.at (arc_elements[i]);
        if (e == nullptr || ! e->visible || ! e->isActive || ! trace_enabled)
            continue;
        if (e->kind == FFX_Element::playedShape)
        {
            next.values[i] = juce::jlimit (0.0f, 1.0f, e->trail.index == 0 ? e->trail.outY : e->trail.inY);
            next.moving |= e->props.trail && e->trail.on;
        }
        else
        {
            next.values[i] = juce::jlimit (0.0f, 1.0f, e->followOut);
        }
    }

    const auto flickers = next.moving && next.values[7] > 0.5f;
    arc_age += seconds;
    // Age goes on counting while nothing changes, so the first change after a rest goes out at
    // once, and only a run of changes is held to one frame per arcFrame.
    if ((next == arc && ! flickers) || arc_age < arcFrame)
        return;
    arc_age = 0.0f;
    arc = next;
    if (open_gl != nullptr)
        open_gl->publish (arc);
    else
        repaint (ArcPlace (controls.getViewSize()).area());
}

void PAXE_OPENGL_FINAL_FX::setOpenGl (bool attached)
{
    // Asking for the present state does nothing, so a repeated call does not rebuild the layer.
    if (attached == (open_gl != nullptr))
        return;
    open_gl.reset();
    // A view above an OpenGL layer must not claim to be opaque, as it leaves part of its area
    // unpainted.
    setOpaque (! attached);
    if (attached)
    {
        open_gl = std::make_unique<OpenGlLayer> (*this);
        open_gl->publish (arc);
    }
    repaint();
}
