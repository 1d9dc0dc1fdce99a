#include "editor/mainview/Hover.h"

#include "editor/ComponentMessages.h"
#include "editor/widgets/Animation.h"

void Hover::move (int position, juce::Point<float> p)
{
    const auto* e = controls.at (position);
    const auto isOverShape = e != nullptr && isShape (e->kind);
    isOnButton = isOverShape && controls.menuButtonOf (*e).contains (p);
    if (isOverShape)
        if (const auto before = std::exchange (shape, position); before >= 0 && before != position)
            controls.onRedraw (before, Redraw::above); // without its marks
    setCell (e != nullptr ? controls.cellAt (*e, p) : juce::Rectangle<float>());

    if (position == control && isInside == (position >= 0))
        return;
    if (position != control)
        seconds = 0.0f;
    isInside = position >= 0;
    if (isInside)
        control = position;

    const auto text = e != nullptr ? juce::String (juce::CharPointer_UTF8 (e->finalLabel.c_str())) : juce::String();
    setHelp (text.contains ("::") ? text.fromLastOccurrenceOf ("::", false, false) : juce::String());
}

void Hover::leave()
{
    isInside = isOnButton = false;
    setCell ({});
}

void Hover::setHelp (const juce::String& text)
{
    if (std::exchange (help, text) != text)
        sendToParent (view, componentMessage::hoverHelp);
}

void Hover::setCell (juce::Rectangle<float> next)
{
    if (next != cell)
        view.repaint (std::exchange (cell, next).getUnion (next).getSmallestIntegerContainer().expanded (1));
}

float Hover::valueLight (int position) const
{
    return isInside && position == control ? 0.7f * juce::jlimit (0.0f, 1.0f, seconds - 0.3f) : 0.0f;
}

void Hover::advance (float s)
{
    if (isInside)
        seconds += s;
    const auto isOverShape = isInside && control == shape;
    if (anyMoved (follow (shapeFade, isOverShape, 7.0f, s), follow (buttonFade, isOverShape && isOnButton, 17.0f, s))
        && shape >= 0)
        controls.onRedraw (shape, Redraw::above);
}

void Hover::drawCell (juce::Graphics& g) const
{
    if (cell.isEmpty())
        return;
    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.fillRoundedRectangle (cell, 0.004f * controls.getViewSize().x);
}

/** The part that opens the editor, and the button of the menu. */
void Hover::drawOnShape (juce::Graphics& g, const FFX_Element& e) const
{
    if (&e != controls.at (shape) || shapeFade <= 0.0f || ! e.props.allowEdit)
        return;

    auto lit = controls.boxOf (e).toNearestInt();
    if (e.props.dynamics)
        lit = lit.withTrimmedLeft (lit.getWidth() / 2).withHeight (lit.getHeight() / 2);
    g.setColour (juce::Colours::white.withAlpha (0.028f * shapeFade));
    g.fillRect (lit);

    const auto button = controls.menuButtonOf (e);
    const auto side = button.getWidth();
    g.setColour (juce::Colours::white.withAlpha (shapeFade * (0.327f + 0.25f * buttonFade)));
    g.fillRoundedRectangle (button, 0.07f * side);
    g.setColour (juce::Colours::white.withAlpha (shapeFade * juce::jmin (1.0f, 0.5f + 0.5f * buttonFade)));
    for (const auto line : { -0.23f, 0.0f, 0.23f })
    {
        const auto y = button.getCentreY() + line * side;
        g.drawLine (button.getX() + 0.127f * side, y, button.getX() + 0.873f * side, y, 0.1f * side);
    }
}
