#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"

#include "editor/widgets/Typeface.h"
#include "tables/SoundWay.h"

juce::Rectangle<int> PAXE_OPENGL_FINAL_FX::controlsArea() const
{
    constexpr float start = 0.172f; // of the width
    return getLocalBounds().withTrimmedLeft (juce::roundToInt (start * (float) getWidth()));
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

    prepareImages (juce::jlimit (0.5f, 4.0f, g.getInternalContext().getPhysicalPixelScaleFactor()));
    {
        juce::Graphics::ScopedSaveState state (g);
        if (open_gl != nullptr)
            g.reduceClipRegion (controlsArea());
        FFX_OR_render (g);
        if (open_gl == nullptr && show_animation && ! elements.empty()
            && g.clipRegionIntersects (ArcPlace (viewSize()).area()))
            arc_painter.paint (g, ArcPlace (viewSize()), arc);
        if (! elements.empty() && g.reduceClipRegion (controlsArea()))
            drawOverlays (g);
    }
    drawSoundWay (g);

    g.setColour (juce::Colours::darkgrey);
    g.fillRect (0, 0, getWidth(), 1);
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
    const auto pixel = 0.001f * (float) getWidth();
    const juce::Rectangle<float> text (soundWay::textWidth * pixel, soundWay::textHeight * pixel);
    g.setFont (uiFont (text.getHeight()));
    for (int i = 0; i < (int) elements.size(); ++i)
        if (const auto* e = element (i); e != nullptr && e->props.wayPlace > 0 && controls[(size_t) i].isHeard)
        {
            g.setColour (juce::Colour (e->colours[1]));
            g.drawText (captionOf (*e),
                        text.withCentre ({ soundWay::centre * pixel, (float) e->props.wayPlace * pixel }),
                        juce::Justification::centred, false);
        }
}
