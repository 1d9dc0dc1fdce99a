/*
 * Follows the pointer from control to control and tells the parent when the help text changes. The
 * last control is kept after the pointer leaves, so isInside has to be asked as well.
 */
#include "editor/mainview/Hover.h"

#include "editor/ComponentMessages.h"

void Hover::move (int position)
{
    if (position == control && isInside == (position >= 0))
        return;
    if (position != control)
        seconds = 0.0f;
    isInside = position >= 0;
    if (isInside)
        control = position;

    const auto* e = controls.at (position);
    const auto text = e != nullptr ? juce::String (juce::CharPointer_UTF8 (e->finalLabel.c_str())) : juce::String();
    setHelp (text.contains ("::") ? text.fromLastOccurrenceOf ("::", false, false) : juce::String());
}

void Hover::setHelp (const juce::String& text)
{
    if (std::exchange (help, text) != text)
        sendToParent (view, componentMessage::hoverHelp);
}

float Hover::valueLight (int position) const
{
    // Nothing shows for 0.3 seconds, then the light rises for one second: 0.35 after 0.8 seconds,
    // 0.7 from 1.3 on.
    return isInside && position == control ? 0.7f * juce::jlimit (0.0f, 1.0f, seconds - 0.3f) : 0.0f;
}
