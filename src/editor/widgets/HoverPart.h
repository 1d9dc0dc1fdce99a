#pragma once

#include "editor/ComponentMessages.h"

/** A part of the window that knows whether the pointer is over it, and tells its parent which help topic that is.
    Message thread. */
class HoverPart : public juce::Component
{
public:
    /** `topic`: see componentMessage::hoverTopic; -1: none. */
    explicit HoverPart (int topic)
        : help_topic (topic)
    {
    }

    void mouseEnter (const juce::MouseEvent&) final { hover (true); }
    void mouseExit (const juce::MouseEvent&) final { hover (false); }

protected:
    bool isHovered() const { return hovered; }
    virtual void hoverChanged() { repaint(); }

private:
    void hover (bool isOver)
    {
        hovered = isOver;
        if (help_topic >= 0)
            sendHoverTopic (*this, isOver ? help_topic : -1);
        hoverChanged();
    }

    const int help_topic;
    bool hovered = false;
};
