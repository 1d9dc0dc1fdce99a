/*
 * Keeps a ready picture of the controls at rest, so that a paint redraws only what changed and
 * copies the rest. FFX_OR_repaint and its relatives mark controls or the background as old;
 * advance lets turned knobs settle and value texts fade. FFX_OR_render then gathers all that is
 * old into one damage region, redraws the layers within it and copies the picture to the screen.
 */
#include "editor/mainview/RestingPicture.h"

#include "editor/mainview/BackgroundPicture.h"

namespace
{
constexpr float restSeconds = 0.25f;
constexpr float textFall = 3.1f; // a second
} // namespace

//======================================================================================================================
// What is old

void RestingPicture::FFX_OR_repaint (int position, Redraw what)
{
    const auto& e = *controls.at (position);
    view.repaint (painter.reachOf (e).getSmallestIntegerContainer());
    // What lies above isn't part of the picture, so repainting the view is enough.
    if (what == Redraw::above)
        return;

    auto& state = states[(size_t) position];
    // Asked before the rest time is set: the first turn must mark the knob old, to take it out of
    // the picture. Later turns can skip that unless a value text shows, since the text stays in
    // the picture.
    const auto wasTurning = isTurning (position);
    if (what == Redraw::value)
        state.turnSeconds = restSeconds;
    const auto hasValueText = e.labelHold > 0.0f || e.finalLabel.starts_with ('*');
    state.isOld |= what == Redraw::all || ! wasTurning || hasValueText;

    if (const auto shape = isKnob (e.kind) ? controls.shapeRangedBy (e) : -1; shape >= 0)
        FFX_OR_repaint (shape, Redraw::all);
}

void RestingPicture::redrawBackground()
{
    isBackgroundOld = true;
    view.repaint();
}

void RestingPicture::redrawEverything()
{
    for (auto& state : states)
        state.isOld = true;
    redrawBackground();
}

void RestingPicture::addDamage (juce::Rectangle<float> area)
{
    damage.add (area.getSmallestIntegerContainer().getIntersection (view.getLocalBounds()));
}

void RestingPicture::advance (float s, const std::function<float (int)>& light)
{
    for (int i = 0; i < (int) controls.getList().size(); ++i)
    {
        auto& e = *controls.at (i);
        const auto least = light (i);
        // A text with '+' in front fades no further than the control's light; others go to 0, from
        // 1 in about a third of a second.
        const auto hold = juce::jmax (0.0f, e.labelHold - textFall * s, e.finalLabel.starts_with ('+') ? least : 0.0f);
        if (hold != e.labelHold)
        {
            const auto before = painter.reachOf (e);
            e.labelHold = hold;
            // The reach may change with the hold, so the area before and after is joined;
            // otherwise remains of a larger text could stay behind.
            const auto area = before.getUnion (painter.reachOf (e));
            addDamage (area);
            view.repaint (area.getSmallestIntegerContainer());
        }

        // In the hand, at light 1, the time stands still. Once it runs out, the repaint puts the
        // knob back into the picture.
        if (auto& turn = states[(size_t) i].turnSeconds; turn > 0.0f && least < 1.0f)
        {
            turn = juce::jmax (0.0f, turn - s);
            if (turn <= 0.0f)
                FFX_OR_repaint (i, Redraw::all);
        }
    }
}

//======================================================================================================================
// Drawing

void RestingPicture::resize (float pixelScale)
{
    if (controls.getViewSize() == viewSize && pixelScale == scale)
        return;
    viewSize = controls.getViewSize();
    scale = pixelScale;
    picture = juce::Image (juce::Image::RGB, juce::roundToInt (viewSize.x * scale),
                           juce::roundToInt (viewSize.y * scale), true);
    // The new picture is empty, so everything must be drawn again. Rendering therefore resizes
    // before it looks at this flag.
    isBackgroundOld = true;
}

void RestingPicture::drawBackground()
{
    background = backgroundPicture (picture.getWidth());
    const auto isMissing = ! background.isValid();
    if (isMissing)
        background = juce::Image (juce::Image::RGB, picture.getWidth(), picture.getHeight(), true);

    juce::Graphics g (background);
    // Without a picture there is plain grey, and no captions.
    if (isMissing)
        return g.fillAll (juce::Colours::darkgrey);
    g.addTransform (juce::AffineTransform::scale (scale));
    for (const auto& e : controls.getList())
        if (e->visible && e->kind >= FFX_Element::followShape && e->kind <= FFX_Element::button)
            painter.drawCaptions (g, *e);
}

void RestingPicture::FFX_OR_render (juce::Graphics& g)
{
    resize (juce::jlimit (0.5f, 4.0f, g.getInternalContext().getPhysicalPixelScaleFactor()));
    if (std::exchange (isBackgroundOld, false))
    {
        drawBackground();
        // The whole view as damage makes every visible control in it redraw, whether marked old or
        // not.
        damage = view.getLocalBounds();
    }
    for (size_t i = 0; i < controls.getList().size(); ++i)
        if (std::exchange (states[i].isOld, false))
            addDamage (painter.reachOf (*controls.getList()[i]));

    if (! damage.isEmpty())
    {
        damage.consolidate();
        juce::Graphics layers (picture);
        layers.addTransform (juce::AffineTransform::scale (scale));
        layers.reduceClipRegion (damage);
        damage.clear();

        layers.fillAll (juce::Colours::black.brighter (0.037f));
        layers.setOpacity (1.0f);
        // The background is already in screen pixels, so 1 / scale cancels the transform of the
        // layers: at scale 2, each of its pixels lands on one of the picture.
        layers.drawImageTransformed (background, juce::AffineTransform::scale (1.0f / scale));
        layers.reduceClipRegion (controls.getArea());

        const auto draw = [&] (auto isMeant, auto part)
        {
            for (int i = 0; i < (int) controls.getList().size(); ++i)
                if (const auto& e = *controls.at (i);
                    e.visible && isMeant (e.kind)
                    && layers.clipRegionIntersects (painter.reachOf (e).getSmallestIntegerContainer()))
                    part (i, e);
        };
        const auto any = [] (int kind) { return isShape (kind) || isKnob (kind) || isButton (kind); };
        // Each layer runs through all controls before the next begins, so no frame covers a
        // neighbour's curve, and names, values and lock marks end up on top.
        draw (isShape, [&] (int, auto& e) { painter.drawShapeFrame (layers, e); });
        draw (isShape, [&] (int, auto& e) { painter.drawShapeCurve (layers, e); });
        draw (isButton, [&] (int, auto& e) { painter.drawButton (layers, e); });
        draw (isKnob,
              [&] (int i, auto& e)
              {
                  if (! isTurning (i))
                      painter.drawKnob (layers, e);
              });
        draw (any, [&] (int, auto& e) { painter.drawNameOnTop (layers, e); });
        draw (any, [&] (int, auto& e) { painter.drawValue (layers, e); });
        draw (any, [&] (int i, auto&) { locks.drawMark (layers, i); });
    }

    // JUCE draws images with the current opacity, so one left by earlier drawing would let the
    // picture fade.
    g.setOpacity (1.0f);
    if (scale == 1.0f)
        g.drawImageAt (picture, 0, 0);
    else
        g.drawImageTransformed (picture, juce::AffineTransform::scale (1.0f / scale));
}
