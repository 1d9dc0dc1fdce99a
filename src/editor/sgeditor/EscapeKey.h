#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

/** Hears the Escape key while its owner shows. It never asks for the keyboard, which stays with the host: it only hears
    what the host leaves to the window. A member of its owner; message thread. */
class EscapeKey final : private juce::KeyListener, private juce::ComponentListener
{
public:
    EscapeKey (juce::Component& componentToWatch, std::function<void()> whatToDo)
        : owner (componentToWatch)
        , press (std::move (whatToDo))
    {
        owner.addComponentListener (this);
    }

    ~EscapeKey() override
    {
        owner.removeComponentListener (this);
        listenTo (nullptr);
    }

    void setOn (bool isOnNow) { isOn = isOnNow; }

private:
    void componentParentHierarchyChanged (juce::Component&) override { listenTo (owner.getTopLevelComponent()); }

    /** Keys that no part takes end at the window itself. */
    void listenTo (juce::Component* newTop)
    {
        if (top != nullptr)
            top->removeKeyListener (this);
        top = newTop;
        if (top != nullptr)
            top->addKeyListener (this);
    }

    bool keyPressed (const juce::KeyPress& key, juce::Component*) override
    {
        if (! isOn || key != juce::KeyPress::escapeKey || ! owner.isShowing())
            return false;
        press();
        return true;
    }

    juce::Component& owner;
    std::function<void()> press;
    juce::Component::SafePointer<juce::Component> top;
    bool isOn = false;
};
