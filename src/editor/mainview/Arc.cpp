#include "editor/mainview/Arc.h"

namespace
{
constexpr float frameSeconds = 0.033f;
}

void Arc::findControls()
{
    movers.clear();
    for (size_t i = 0; i < settings.values.size(); ++i)
        movers.push_back (controls.find ([mark = "QUVEXARC" + std::to_string (i)] (const FFX_Element& e)
                                         { return e.finalLabel.find (mark) != std::string::npos; }));
}

void Arc::setOpenGl (bool attached)
{
    if (attached == hasOpenGl())
        return;
    openGl.reset();
    view.setOpaque (! attached);
    if (attached)
    {
        openGl = std::make_unique<OpenGlLayer> (view);
        openGl->publish (settings);
    }
    view.repaint();
}

void Arc::advance (float seconds, bool isCovered, float about)
{
    auto next = settings;
    next.hasElements = ! controls.getList().empty();
    next.animated = preferences[preference::fullGraphics];
    next.covered = isCovered;
    next.about = about;
    next.moving = false;
    for (size_t i = 0; i < movers.size(); ++i)
    {
        const auto* e = controls.at (movers[i]);
        if (e == nullptr || ! e->visible || ! e->isActive || ! transport.isProcessing)
            continue;
        const auto isPlayed = e->kind == FFX_Element::playedShape;
        next.values[i] = juce::jlimit (0.0f, 1.0f,
                                       ! isPlayed            ? e->followOut
                                       : e->trail.index == 0 ? e->trail.outY
                                                             : e->trail.inY);
        next.moving |= isPlayed && e->props.trail && e->trail.on;
    }

    const auto flickers = next.moving && next.values[7] > 0.5f;
    age += seconds;
    if ((next == settings && ! flickers) || age < frameSeconds)
        return;
    age = 0.0f;
    settings = next;
    if (hasOpenGl())
        openGl->publish (settings);
    else
        view.repaint (place().area());
}

void Arc::paint (juce::Graphics& g)
{
    if (! hasOpenGl() && preferences[preference::fullGraphics] && ! controls.getList().empty()
        && g.clipRegionIntersects (place().area()))
        painter.paint (g, place(), settings);
}
