/*
 * Draws a help text that cross-fades with the one before it. set_Current_Help() and greet() only
 * change state and wake the animation; advance() then steps three fades and repaints while one of
 * them moves, and both ways of painting turn the fades into alphas. text_fade scales all words,
 * old_text_fade shares that between the old and the new text, and intro_fade drives the ring of
 * the strip.
 */
#include "editor/widgets/PAXE_HELP.h"

#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

PAXE_HELP::PAXE_HELP (Place p)
    : place (p)
{
    // Opaque obliges both ways of painting to fill the whole bounds, which each does first.
    setOpaque (true);
    setInterceptsMouseClicks (false, false);
}

void PAXE_HELP::set_Current_Help (const juce::String& text, int id)
{
    // Coming back from nothing forgets the shown id, so even the same thing counts as new and its
    // text is taken again. While the pointer stays on one thing, a changed text under the same id
    // is ignored.
    if (id != -1 && last_id == -1)
        current_id = -1;
    last_id = id;
    has_text = id != -1;
    // With id -1 both texts stay as they are, since they are still drawn while text_fade goes
    // down.
    if (has_text && std::exchange (current_id, id) != id)
    {
        previous_text = std::exchange (current_text, text);
        // "Cutoff" becomes "Cutoff."; a text of one or two characters stays bare.
        if (place == Place::strip && text.length() > 2 && ! text.endsWithChar ('.'))
            current_text << '.';
        old_text_fade = 1.0f;
    }
    animation.start();
}

void PAXE_HELP::greet()
{
    intro_fade = 0.0f;
    animation.start();
}

bool PAXE_HELP::advance (float seconds)
{
    // As arguments, all three fades step in each call; a chain of || would stop at the first that
    // moved.
    const auto moved =
        anyMoved (follow (old_text_fade, false, 4.9f, seconds), follow (intro_fade, true, 0.65f, seconds),
                  follow (text_fade, has_text, 4.0f, seconds));
    if (moved)
        repaint();
    return moved;
}

void PAXE_HELP::paintPanel (juce::Graphics& g) const
{
    g.fillAll (juce::Colour (look::panel));
    const auto size = juce::jlimit (10.0f, 20.0f, 0.3f * (float) getHeight());
    const auto draw = [&] (const juce::String& words, float alpha)
    {
        const auto title = words.upToFirstOccurrenceOf ("\n", false, false);
        const auto more = words.fromFirstOccurrenceOf ("\n", false, false);
        auto area = getLocalBounds();
        g.setFont (uiFont (size));
        g.setColour (juce::Colour (0xffe5e8ea).withAlpha (alpha));
        if (more.isEmpty())
            return g.drawFittedText (title, area, juce::Justification::centred, 2, 0.8f);
        g.drawFittedText (title, area.removeFromTop (juce::roundToInt (1.1f * size)), juce::Justification::centred, 1,
                          0.7f);
        g.setColour (juce::Colour (0xff949ca7).withAlpha (alpha));
        g.setFont (uiFont (juce::jmax (10.0f, 0.85f * size)));
        g.drawFittedText (more, area, juce::Justification::centredTop, 2, 0.8f);
    };
    // The two alphas add up to text_fade: at 1.0 with old_text_fade at 0.25, the new text gets
    // 0.75 and the old one 0.25.
    draw (current_text, text_fade * (1.0f - old_text_fade));
    if (old_text_fade > 0.0f)
        draw (previous_text, text_fade * old_text_fade);
}

void PAXE_HELP::paint (juce::Graphics& g)
{
    if (place == Place::panel)
        return paintPanel (g);
    const auto height = (float) getHeight();
    g.fillAll (juce::Colour (0xff0a0c0e));
    g.setColour (juce::Colour (0xff30363b));
    g.fillRect (0, 0, 1, getHeight());

    if (intro_fade < 1.0f)
    {
        // The square root lets the ring grow fast at first: at an intro_fade of 0.25 its diameter
        // is already half the height.
        const auto ring =
            juce::Rectangle<float> (height, height).reduced (height * 0.5f * (1.0f - std::sqrt (intro_fade)));
        g.setColour (juce::Colours::white.withAlpha (0.7f * (1.0f - intro_fade)));
        g.drawEllipse (ring.reduced (1.0f), juce::jmax (1.0f, 0.06f * height));
    }

    const auto text = getLocalBounds().reduced (juce::roundToInt (0.3f * height), 1);
    g.setFont (uiFont (juce::jlimit (10.0f, 20.0f, 0.4f * height)));
    const auto draw = [&] (const juce::String& words, float alpha)
    {
        g.setColour (juce::Colour (0xffe5e8ea).withAlpha (alpha));
        g.drawFittedText (words, text, juce::Justification::centred, height < 30.0f ? 1 : 2, 0.7f);
    };
    draw (current_text, text_fade * (1.0f - old_text_fade));
    if (old_text_fade > 0.0f)
        draw (previous_text, text_fade * old_text_fade);
}
