/*
 * Draws the strip's buttons whose look depends on time or state. Setters compare the new state
 * with the old and repaint only on a change. Whatever moves is counted down or forward in advance,
 * by the seconds passed since the last call, and its result stays true while there is more to
 * show. The paint methods only read that state, on top of the plain icon where there is one.
 */
#include "editor/presets/StripButtons.h"

#include "editor/ProductInfo.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Typeface.h"

LogoButton::LogoButton()
    : IconButton ({})
{
    const auto now = juce::Time::getCurrentTime();
    // Lets about one start in seven flicker: at 12 minutes and 17 seconds the sum is 29, which
    // leaves 1, and a second later it leaves 2.
    if ((now.getMinutes() + now.getSeconds()) % 7 != 1)
        return;
    flicker_delay = 3.0f;
    animate();
}

bool LogoButton::advance (float seconds)
{
    const auto wasWaiting = flicker_delay > 0.0f;
    flicker_delay -= seconds;
    // Holds in just one call, the one in which the delay runs out. The delay keeps falling below
    // zero afterwards, so the flicker can't start again.
    if (wasWaiting && flicker_delay <= 0.0f)
        flicker_time = 1.0f;
    if (flicker_time > 0.0f)
    {
        flicker_time -= seconds;
        // Changes with each call while time is left. The last call sets it to false, so the name
        // never stays dimmed.
        flicker_toggle = flicker_time > 0.0f && ! flicker_toggle;
        repaint();
    }
    return IconButton::advance (seconds) || flicker_delay > 0.0f || flicker_time > 0.0f;
}

void LogoButton::paint (juce::Graphics& g)
{
    const auto height = (float) getHeight();
    g.setColour (colour().withMultipliedAlpha (flicker_toggle ? 0.4f : 1.0f));
    // The width limits the size too, so a narrow button doesn't cut the name: 80 wide and 30 high
    // gives 12.8 instead of 15.
    g.setFont (uiFont (juce::jmin (0.5f * height, 0.16f * (float) getWidth())).withExtraKerningFactor (0.12f));
    g.drawText (juce::String (productInfo::nameWithoutMaker).toUpperCase(), getLocalBounds(),
                juce::Justification::centredLeft, false);
}

//======================================================================================================================

namespace
{
constexpr int users = 4; // the lock state of the user's own locks
}

LockButton::LockButton()
    : IconButton (icons::padlock())
{
}

void LockButton::setLock (int number)
{
    // The button starts at 0, so setting 0 first changes nothing.
    if (std::exchange (lock_state, number) == number)
        return;
    setAccent (juce::Colour (number == users ? 0xffffb347 : 0xffff6b61));
    setOn (number > 0);
    repaint();
}

void LockButton::paint (juce::Graphics& g)
{
    IconButton::paint (g);
    if (lock_state == 0)
        return;
    const auto area = getLocalBounds().toFloat();
    const auto text = lock_state < users ? juce::String (lock_state) : juce::translate ("USER");
    g.setFont (uiFont (juce::jmax (8.0f, 0.3f * area.getHeight())));
    // The number sits at the upper right of the padlock: on a button of 50 by 50 its box is 12
    // wide and 30 high. The longer "USER" wouldn't fit there and goes along the bottom edge.
    if (lock_state < users)
        g.drawText (text, area.withTrimmedLeft (0.76f * area.getWidth()).withTrimmedBottom (0.4f * area.getHeight()),
                    juce::Justification::centredLeft, false);
    else
        g.drawText (text, area, juce::Justification::centredBottom, false);
}

//======================================================================================================================

MidiButton::MidiButton()
    : IconButton (icons::midiSocket())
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
    // Goes on to the next pin, from 4 back to 0, so that messages in quick succession show as
    // movement and not as one steady light.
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

// Later layers cover earlier ones: the mapped pins, the larger activity dot over one of them, and
// the small padlock on top.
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
        // Halves the padlock towards the point (26, 26), which puts it at the lower right: its
        // body, 5 to 19 across and 10.5 to 20.5 down, lands on 15.5 to 22.5 and 18.25 to 23.25.
        const auto small = juce::AffineTransform::scale (0.5f, 0.5f, 26.0f, 26.0f).followedBy (place);
        juce::Path body;
        body.addRoundedRectangle (5.0f, 10.5f, 14.0f, 10.0f, 2.0f);
        const auto lines = icons::padlock().lines;
        g.setColour (juce::Colour (0xff0a0c0e));
        // The broad dark stroke comes first and leaves a rim around the light one, which sets the
        // lock off from the socket behind it.
        g.strokePath (lines, juce::PathStrokeType (4.0f), small);
        g.setColour (juce::Colour (0xff9fd6f7));
        g.strokePath (lines, juce::PathStrokeType (1.0f), small);
        g.fillPath (body, small);
    }
}

//======================================================================================================================

PAXE_PREFERENCE_SHOW::PAXE_PREFERENCE_SHOW()
    : IconButton (icons::gear())
{
}

bool PAXE_PREFERENCE_SHOW::advance (float seconds)
{
    constexpr float turnsPerSecond = 0.125f;
    if (isHovered())
    {
        // One turn takes 8 seconds. The phase stays when the pointer leaves, so the gear goes on
        // from the same angle next time.
        phase += juce::MathConstants<float>::twoPi * turnsPerSecond * seconds;
        setIcon (icons::gear (phase));
    }
    return IconButton::advance (seconds) || isHovered();
}
