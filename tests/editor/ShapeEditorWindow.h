#pragma once

#include "modulation/FactoryShapes.h"
#include "tests/editor/Boxes.h"
#include "tests/editor/MouseEvents.h"
#include "tests/editor/PluginWindow.h"

/** The whole plug-in with the shape editor open on VOLUME, and a hand that clicks on what it finds by name. */
struct ShapeEditorWindow : PluginWindow
{
    void SetUp() override
    {
        open();
        editor->setSize (1000, 470);
        play (4);
        auto& view = editor->getMainWindow().getView();
        const auto& elements = view.getElements();
        const auto volume = std::ranges::find_if (elements, [] (const auto& e)
                                                  { return e != nullptr && e->finalLabel.starts_with ("VOLUME:"); });
        ASSERT_NE (volume, elements.end());
        view.onEditShape ((int) (volume - elements.begin()), 0.0f, 1.0f);
        play (4);
        frame = find<PAXE_SG_EDITOR_COMMON>();
        ASSERT_NE (frame, nullptr);
        ASSERT_TRUE (frame->getNode().isOpen());
    }

    /** Gives the node these of the factory's shapes, the first one selected. */
    void setShapes (const std::vector<int>& numbers)
    {
        auto& shapes = engineNode().SG_LFO_SHAPE;
        shapes.assign (numbers.size(), {});
        for (size_t i = 0; i < numbers.size(); ++i)
            _fill_factory_shape (shapes[i], numbers[i]);
        processor.chain.shapesChanged (engineNode());
        processor.chain.GUI_Update_editor_set_shape_from_int (engineNode(), 0);
        processor.chain.GUI_Update_ALL_Editor();
        play (2);
    }

    SG& engineNode() const { return *processor.chain.openedNode(); }

    /** Where each shape begins, as a cheap way to tell them apart; empty when engine and window don't agree. */
    std::vector<float> starts() const
    {
        std::vector<float> engine, window;
        for (const auto& shape : engineNode().SG_LFO_SHAPE)
            engine.push_back (shape.segments.front().Y1);
        for (const auto& shape : frame->getNode().sg.SG_LFO_SHAPE)
            window.push_back (shape.segments.front().Y1);
        return engine == window ? engine : std::vector<float>();
    }

    /** All that is seen of a kind, within some other part. */
    template <typename Part>
    static std::vector<Part*> all (juce::Component& parent)
    {
        std::vector<Part*> found;
        findIn (parent,
                [&] (juce::Component& c)
                {
                    if (auto* part = dynamic_cast<Part*> (&c); part != nullptr && c.isVisible())
                        found.push_back (part);
                    return false;
                });
        return found;
    }

    /** The first part of that kind, or with that title. */
    template <typename Part>
    Part* find (const juce::String& title = {}) const
    {
        return dynamic_cast<Part*> (
            findIn (*editor, [&] (juce::Component& c)
                    { return dynamic_cast<Part*> (&c) != nullptr && (title.isEmpty() || c.getTitle() == title); }));
    }

    static juce::MouseEvent mouse (juce::Component& part, juce::Point<float> at, juce::Point<float> down, int modifiers)
    {
        juce::ModifierKeys::currentModifiers = juce::ModifierKeys (modifiers);
        return mouseEventOn (part, at, down, modifiers);
    }

    /** Presses on a part, moves and lets go; then the engine hears of it. */
    void drag (juce::Component& part, juce::Point<float> from, juce::Point<float> to,
               int modifiers = juce::ModifierKeys::leftButtonModifier)
    {
        part.mouseDown (mouse (part, from, from, modifiers));
        if (from != to)
            for (const auto share : { 0.3f, 0.7f, 1.0f })
                part.mouseDrag (mouse (part, from + (to - from) * share, from, modifiers));
        part.mouseUp (mouse (part, to, from, modifiers));
        juce::ModifierKeys::currentModifiers = {};
        play (3);
    }

    void click (const juce::String& title, int modifiers = juce::ModifierKeys::leftButtonModifier)
    {
        auto* button = find<IconButton> (title);
        ASSERT_NE (button, nullptr) << title;
        drag (*button, {}, {}, modifiers);
    }

    PAXE_SG_EDITOR_COMMON* frame = nullptr;

private:
    static juce::Component* findIn (juce::Component& parent, const std::function<bool (juce::Component&)>& isWanted)
    {
        if (isWanted (parent))
            return &parent;
        for (auto* child : parent.getChildren())
            if (auto* found = findIn (*child, isWanted))
                return found;
        return nullptr;
    }
};
