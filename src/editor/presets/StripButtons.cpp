#include "editor/presets/StripButtons.h"

#include "editor/ProductInfo.h"
#include "editor/presets/HelpTopics.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Typeface.h"

LogoButton::LogoButton()
    : IconButton ({}, helpTopic::about)
{
}

void LogoButton::paint (juce::Graphics& g)
{
    const auto height = (float) getHeight();
    g.setColour (colour());
    g.setFont (uiFont (juce::jmin (0.5f * height, 0.16f * (float) getWidth())).withExtraKerningFactor (0.12f));
    g.drawText (juce::String (productInfo::nameWithoutMaker).toUpperCase(), getLocalBounds(),
                juce::Justification::centredLeft, false);
}

//======================================================================================================================

LockButton::LockButton()
    : IconButton (icons::padlock(), helpTopic::lock)
{
}

void LockButton::setLock (int number)
{
    if (std::exchange (lock_state, number) == number)
        return;
    constexpr int users = 4;
    setAccent (juce::Colour (number == users ? 0xffffb347 : 0xffff6b61));
    setOn (number > 0);
    repaint();
}

void LockButton::paint (juce::Graphics& g)
{
    IconButton::paint (g);
    if (lock_state == 0)
        return;
    const auto body = juce::Rectangle (5.0f, 10.5f, 14.0f, 10.0f).transformedBy (toPixels());
    const auto isSmall = getHeight() < 30;
    const auto text = lock_state < 4 ? juce::String (lock_state) : juce::translate (isSmall ? "U" : "USER");
    g.setColour (juce::Colours::white);
    g.setFont (uiFont (body.getHeight() * (text.length() > 1 ? 0.66f : 0.95f)));
    g.drawText (text, body, juce::Justification::centred, false);
}

//======================================================================================================================

MidiButton::MidiButton()
    : IconButton (icons::midiSocket(), helpTopic::midiLearn)
{
    setAccent (juce::Colour (0xff5cc2ff));
}

void MidiButton::setMapped (bool hasMappings)
{
    if (std::exchange (mapped, hasMappings) != hasMappings)
        repaint();
}

void MidiButton::setKept (bool isKept)
{
    if (std::exchange (kept, isKept) != isKept)
        repaint();
}

void MidiButton::showActivity()
{
    activity_dot = (activity_dot + 1) % 5;
    activity_fade = 1.0f;
    animate();
}

bool MidiButton::advance (float seconds)
{
    const auto faded = follow (activity_fade, false, 1.7f, seconds);
    if (faded)
        repaint();
    return IconButton::advance (seconds) || faded;
}

void MidiButton::paint (juce::Graphics& g)
{
    IconButton::paint (g);
    const auto place = toPixels();
    const auto dot = [&] (juce::Point<float> at, float radius)
    {
        juce::Path circle;
        circle.addEllipse (juce::Rectangle (2.0f * radius, 2.0f * radius).withCentre (at));
        g.fillPath (circle, place);
    };
    if (mapped)
    {
        g.setColour (juce::Colour (0xff9fd6f7));
        for (int pin = 0; pin < 5; ++pin)
            dot (icons::midiPin (pin), 1.3f);
    }
    if (activity_fade > 0.0f)
    {
        g.setColour (juce::Colours::white.withAlpha (activity_fade));
        dot (icons::midiPin (activity_dot), 1.8f);
    }
    if (kept)
    {
        g.setColour (juce::Colour (0xff9fd6f7));
        const auto small = juce::AffineTransform::scale (0.42f, 0.42f, 21.0f, 21.0f).followedBy (place);
        const auto lock = icons::padlock();
        g.fillPath (lock.lines, small);
        g.strokePath (lock.lines, juce::PathStrokeType (1.0f), small);
    }
}

//======================================================================================================================

GearButton::GearButton()
    : IconButton (icons::gear(), helpTopic::settings)
{
}

bool GearButton::advance (float seconds)
{
    constexpr float turnsPerSecond = 0.125f;
    if (isHovered())
    {
        phase += juce::MathConstants<float>::twoPi * turnsPerSecond * seconds;
        setIcon (icons::gear (phase));
    }
    return IconButton::advance (seconds) || isHovered();
}
