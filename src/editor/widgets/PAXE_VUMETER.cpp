/*
 * Shows two levels as bars that jump up and sink by themselves. raise() lifts the levels and wakes
 * the animation, whose steps go through advance(): it moves both channels and the fade of the
 * scale, and repaints while something changes. paint() draws the bars and, as soon as the scale
 * has begun to fade in, calls drawScale() for the lines, numbers and peaks. BypassNote is a
 * component of its own that writes a message on a plate and lets clicks through.
 */
#include "editor/widgets/PAXE_VUMETER.h"

#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

#include <cmath>

namespace
{
constexpr float clipAbove = 0.99f;
constexpr float silentDb = -60.0f;
constexpr float readableHeight = 16.0f; // has room for two lines

juce::Colour white (float alpha) { return juce::Colours::white.withAlpha (alpha); }
} // namespace

PAXE_VUMETER::PAXE_VUMETER() { setOpaque (true); }

void PAXE_VUMETER::raise (float left, float right)
{
    // The maximum keeps a louder level that is still falling, and of several calls between two
    // steps the loudest counts.
    channels[0].level = juce::jmax (channels[0].level, juce::jlimit (0.0f, 1.0f, left));
    channels[1].level = juce::jmax (channels[1].level, juce::jlimit (0.0f, 1.0f, right));
    // Silence alone doesn't wake a meter at rest.
    if (channels[0].level > 0.0f || channels[1].level > 0.0f)
        animation.start();
}

void PAXE_VUMETER::setSelected (bool isSelected)
{
    selected = isSelected;
    animation.start();
}

bool PAXE_VUMETER::Channel::advance (float seconds)
{
    // The state before the step decides the result. clip and hold count by their old values, so
    // the step that brings them to 0 is still painted, and only a later one may rest.
    const auto before = *this;
    follow (clip, false, 0.5f, seconds);
    follow (level, false, 0.2f, seconds);
    // A bar of 0.8 over a level of 0.3 is at 0.734 after 0.1 seconds; it goes on down until it
    // meets the level.
    bar = juce::jmax (level, bar - 0.66f * seconds);
    if (bar > clipAbove)
        clip = 1.0f;

    // A bar of 0.5 gives about -6 dB. An empty bar has no finite logarithm, so lowestDb takes its
    // place.
    const auto db = bar > 0.0f ? 20.0f * std::log10 (bar) : lowestDb;
    // A louder bar takes over at once and refills hold. Otherwise the peak stands until hold has
    // run out, and then follows the bar down step by step, because hold is refilled only by the
    // next rise.
    if (db > peakDb)
    {
        peakDb = db;
        hold = 1.0f;
    }
    else if (follow (hold, false, 0.8f, seconds); hold <= 0.0f)
        peakDb = db;
    return ! juce::approximatelyEqual (before.bar, bar) || before.clip > 0.0f || before.hold > 0.0f;
}

bool PAXE_VUMETER::advance (float seconds)
{
    auto moved = follow (overlay_fade, isHovered() || selected, 1.8f, seconds);
    // The |= steps both channels each time; with || the second could be skipped once something had
    // moved.
    for (auto& channel : channels)
        moved |= channel.advance (seconds);
    if (moved)
        repaint();
    return moved;
}

void PAXE_VUMETER::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0xff0a0c0e));
    const auto area = getLocalBounds().toFloat();
    // One pixel stays free between the bars: a height of 21 gives two of 10.
    const auto thickness = std::floor (0.5f * (area.getHeight() - 1.0f));

    for (size_t i = 0; i < channels.size(); ++i)
    {
        // These names bind by position, so they must keep the order of the fields in Channel.
        const auto& [level, bar, clip, peakDb, hold] = channels[i];
        const auto track = area.withTop ((float) i * (thickness + 1.0f)).withHeight (thickness);
        g.setColour (white (0.05f));
        g.fillRect (track);
        // Faint where it always is, clear at its end.
        const auto colour = juce::Colour (0xff8fa3b5).interpolatedWith (juce::Colour (0xffb9cbd9), overlay_fade);
        const auto tip = colour.interpolatedWith (juce::Colour (0xffe0524a), clip);
        // The gradient ends at the tip of the bar, but at least one pixel along, so that its two
        // points don't coincide when the bar is empty.
        g.setGradientFill (juce::ColourGradient::horizontal (tip.withMultipliedAlpha (0.25f), track.getX(), tip,
                                                             track.getX() + juce::jmax (1.0f, bar * track.getWidth())));
        g.fillRect (track.withWidth (bar * track.getWidth()));
    }

    if (overlay_fade > 0.0f)
        drawScale (g);
}

void PAXE_VUMETER::drawScale (juce::Graphics& g) const
{
    const auto width = (float) getWidth(), height = (float) getHeight();
    const auto font = uiFont (juce::jlimit (8.0f, 13.0f, 0.4f * height));
    g.setFont (font);

    // 3 dB a line; the numbers thin out where the lines draw together.
    auto free = width;
    for (int db = 3; db <= 48; db += 3)
    {
        // A line lies where a bar of that level ends: -6 dB is at about half the width. Later
        // lines lie further left, so the first one under 8 pixels ends the loop.
        const auto x = width * std::pow (10.0f, -(float) db / 20.0f);
        if (x < 8.0f)
            break;
        g.setColour (white (0.22f * overlay_fade));
        g.fillRect (x, 0.0f, 1.0f, height);
        if (height < readableHeight)
            continue;
        const auto text = "-" + juce::String (db) + juce::translate ("dB");
        const auto textWidth = font.getStringWidthFloat (text);
        // The loop runs from right to left, and free is the edge that the last number left. A
        // number that would cross it is dropped while its line stays; 3 dB never gets one.
        if (x + 3.0f + textWidth > free || db == 3)
            continue;
        g.setColour (white (0.7f * overlay_fade));
        g.drawText (text, juce::Rectangle (x + 3.0f, 0.0f, textWidth + 1.0f, 0.5f * height),
                    juce::Justification::centredLeft, false);
        free = x - 3.0f;
    }

    const auto readout = [&] (float peakDb, juce::Justification place)
    {
        const auto text =
            peakDb > silentDb ? juce::String (peakDb, 1) + juce::translate (" dB") : juce::translate ("-inf.");
        g.setColour (white (overlay_fade));
        g.drawText (text, getLocalBounds().reduced (6, 0), place, false);
    };
    // A low meter has room for one readout, so it shows the louder of the two peaks.
    if (height < readableHeight)
        return readout (juce::jmax (channels[0].peakDb, channels[1].peakDb), juce::Justification::centredRight);
    readout (channels[0].peakDb, juce::Justification::topRight);
    readout (channels[1].peakDb, juce::Justification::bottomRight);
}

void PAXE_VUMETER::mouseDown (const juce::MouseEvent&)
{
    if (onClick != nullptr)
        onClick();
}

//======================================================================================================================

BypassNote::BypassNote() { setInterceptsMouseClicks (false, false); }

void BypassNote::paint (juce::Graphics& g)
{
    const auto text = juce::translate ("BYPASS (Host Stopped)");
    const auto height = juce::jmax (look::smallestTextHeight, 0.5f * (float) getHeight());
    const auto font = uiFont (height);
    // With letters 20 high, the plate is 26 high and reaches 10 beyond the words on either side.
    const auto plate = juce::Rectangle (font.getStringWidthFloat (text) + height, 1.3f * height)
                           .withCentre (getLocalBounds().toFloat().getCentre());
    g.setColour (juce::Colour (look::ground).withAlpha (0.8f)); // the bars may be as bright as the words
    g.fillRoundedRectangle (plate, 0.3f * height);
    g.setColour (juce::Colour (look::text));
    g.setFont (font);
    g.drawFittedText (text, getLocalBounds(), juce::Justification::centred, 1, 0.5f);
}
