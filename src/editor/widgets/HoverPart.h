#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

/** A part of the window that knows whether the pointer is over it, and tells its owner. Message thread. */
class HoverPart : public juce::Component
{
public:
    std::function<void (bool isOver)> onHover;

    void mouseEnter (const juce::MouseEvent&) final { hover (true); }
    void mouseExit (const juce::MouseEvent&) final { hover (false); }

protected:
    bool isHovered() const { return hovered; }
    virtual void hoverChanged() { repaint(); }

private:
    void hover (bool isOver)
    {
        hovered = isOver;
        juce::NullCheckedInvocation::invoke (onHover, isOver);
        hoverChanged();
    }

    bool hovered = false;
};
