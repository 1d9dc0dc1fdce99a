/*
 * Holds a speed between 1 and 1000 and lets it be typed or stepped. Arrows and typed text both go
 * through change(), which limits and shows the value before reporting it;
 * set_CURRENT_SHAPE_SPEED() does the same without the report, so an owner can pass the speed back
 * without a loop. The label shows a decorated text and is switched to the bare number while it is
 * edited.
 */
#include "editor/sgeditor/tiles/PAXE_SHAPE_PREVIEW_CONTAINER_RATE.h"

#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"

namespace
{
constexpr float fastest = 1000.0f;
const juce::Colour highlight (0xffffe27a);

/** Not-a-number is 1 as well. */
float toSpeed (float value) { return value > 1.0f ? juce::jmin (value, fastest) : 1.0f; }
} // namespace

// Rounded to thousandths: 2.3456 becomes 2.346.
juce::String speedText (float speed) { return juce::String (std::round (speed * 1000.0f) / 1000.0f); }

PAXE_SHAPE_PREVIEW_CONTAINER_RATE::PAXE_SHAPE_PREVIEW_CONTAINER_RATE()
    : rate_down_arrow (icons::previous())
    , rate_up_arrow (icons::next())
{
    // Not on a single click, only on a double one.
    rate_label.setEditable (false, true);
    rate_label.setWantsKeyboardFocus (false); // only while one types: the keyboard is the host's
    rate_label.setJustificationType (juce::Justification::centred);
    rate_label.setBorderSize ({});
    rate_label.setMinimumHorizontalScale (0.7f);
    rate_label.setColour (juce::Label::textWhenEditingColourId, juce::Colours::white);
    rate_label.setColour (juce::Label::backgroundWhenEditingColourId, juce::Colours::black);
    rate_label.onEditorShow = [this]
    {
        auto* editor = rate_label.getCurrentTextEditor();
        editor->setJustification (juce::Justification::centred);
        // The label may hold a word or a leading "x", neither of which reads as a number, so the
        // editor starts from the speed itself.
        editor->setText (speedText (shape_speed), false);
        editor->selectAll();
    };
    rate_label.onTextChange = [this]
    {
        type (rate_label.getText());
        juce::Component::unfocusAllComponents(); // the host's space bar works again
    };
    // A step down from 1 gives 0 and is limited to 1 again; 2.5 goes to 1.5.
    rate_down_arrow.onClick = [this] (const auto&) { change (shape_speed - 1.0f); };
    rate_up_arrow.onClick = [this] (const auto&) { change (shape_speed + 1.0f); };
    for (auto* part : std::initializer_list<juce::Component*>{ &rate_label, &rate_down_arrow, &rate_up_arrow })
        addAndMakeVisible (part);
    showSpeed();
}

void PAXE_SHAPE_PREVIEW_CONTAINER_RATE::set_CURRENT_SHAPE_SPEED (float speed)
{
    shape_speed = toSpeed (speed);
    // The new speed is kept either way, but the label waits, so that nobody's typing is
    // overwritten.
    if (! rate_label.isBeingEdited())
        showSpeed();
}

void PAXE_SHAPE_PREVIEW_CONTAINER_RATE::type (const juce::String& text)
{
    // A decimal comma works too: "2,5" is 2.5. Text without a number reads as 0 and so ends as 1.
    change ((float) text.replaceCharacter (',', '.').getDoubleValue());
}

void PAXE_SHAPE_PREVIEW_CONTAINER_RATE::change (float speed)
{
    set_CURRENT_SHAPE_SPEED (speed);
    if (onChange != nullptr)
        onChange (shape_speed);
}

void PAXE_SHAPE_PREVIEW_CONTAINER_RATE::showSpeed()
{
    const auto isFaster = shape_speed > 1.0f;
    // Whole speeds below 100 have room for the "x": "x 2", but "2.5" and "100" go without.
    const auto isShort = shape_speed < 100.0f && shape_speed == std::round (shape_speed);
    // Without a notification, as it would come back through onTextChange as if typed.
    rate_label.setText (isFaster ? (isShort ? "x " : "") + speedText (shape_speed) : juce::translate ("RATE"),
                        juce::dontSendNotification);
    rate_label.setColour (juce::Label::textColourId, isFaster ? highlight : juce::Colour (look::text));
    repaint();
}

void PAXE_SHAPE_PREVIEW_CONTAINER_RATE::resized()
{
    auto area = getLocalBounds();
    // The arrows take 19 percent of the width each, or more where that is too small to click; the
    // label gets what remains.
    const auto arrow = juce::jmax ((int) look::smallestClick, juce::roundToInt (0.19f * (float) getWidth()));
    rate_down_arrow.setBounds (area.removeFromLeft (arrow));
    rate_up_arrow.setBounds (area.removeFromRight (arrow));
    rate_label.setBounds (area);
    // The font follows the height, so it is set with the bounds: 15 pixels give a size of 12, if
    // that is not below the smallest text.
    rate_label.setFont (uiFont (juce::jlimit (look::smallestText, 16.0f, 0.8f * (float) getHeight())));
}

void PAXE_SHAPE_PREVIEW_CONTAINER_RATE::paint (juce::Graphics& g)
{
    g.setColour (juce::Colours::black.withAlpha (0.72f));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), 3.0f);
}
