/*
 * Gives tests of the main view a host and a list of elements without an engine or a window.
 * RecordedParameters takes the place of the host and checks the order of each gesture: begin, then
 * values, then end. ViewFixture connects it to the view, builds elements, and turns positions in
 * pixels into mouse events. What the view does in return is read from the recorded values, from
 * the elements or from its posts.
 */
#pragma once

#include "editor/mainview/PAXE_OPENGL_FINAL_FX.h"
#include "tests/editor/MessagePump.h"
#include "tests/editor/MouseEvents.h"

#include <gtest/gtest.h>
#include <map>

/** Host parameters that write down what the host hears. All are floats, except those given choices. */
struct RecordedParameters final : HostParameters
{
    int size() const override { return 64; }
    bool isChoice (int slot) const override { return texts.contains (slot); }
    /* Throws for a slot without texts, so ask isChoice() first, as numChoices() does. */
    juce::StringArray choices (int slot) const override { return texts.at (slot); }
    int numChoices (int slot) const override { return isChoice (slot) ? texts.at (slot).size() : 0; }
    bool keepsOutput (int) const override { return false; }

    void beginGesture (int slot) override
    {
        /* Marks the slot as held and checks what it was before. A slot that was never touched
           starts as not held. */
        EXPECT_FALSE (std::exchange (held[slot], true)) << "begun twice: " << slot;
        ++gestures;
    }
    void setValue (int slot, float value) override
    {
        EXPECT_TRUE (held[slot]) << "moved outside a gesture: " << slot;
        values[slot] = value;
    }
    void endGesture (int slot) override { EXPECT_TRUE (std::exchange (held[slot], false)) << "ended twice: " << slot; }

    /* Looks at the flags, because a slot stays in the map after its gesture has ended. */
    bool anyHeld() const
    {
        return std::ranges::any_of (held, [] (const auto& h) { return h.second; });
    }

    std::map<int, juce::StringArray> texts;
    std::map<int, bool> held;
    std::map<int, float> values;
    int gestures = 0;
};

/** A view of 1000 x 500 pixels with a list made by hand. Every element has a host parameter of its own position. */
struct ViewFixture : testing::Test
{
    ViewFixture()
    {
        view.setHostParameters (&parameters);
        view.setSize (1000, 500);
        view.setVisible (true);
    }

    /** A list of `count` plain elements that show nothing. */
    static FFX_List emptyList (int count)
    {
        FFX_List list;
        for (int i = 0; i < count; ++i)
        {
            list.push_back (std::make_unique<FFX_Element>());
            list.back()->paramSlot = i;
            list.back()->level = i;
            list.back()->index = 0;
            list.back()->colours.fill (0xffff8040);
        }
        return list;
    }

    /* Changes the element in the list and leaves its slot and level as they were. The box is in
       fractions of the view: with x 0.1 and width 0.1 its centre lies at 0.15 * 1000 = 150 pixels.
       Kinds that show a shape also get a ramp to draw. */
    static FFX_Element& place (FFX_List& list, int position, int kind, juce::Rectangle<float> box,
                               const char* label = "+X:")
    {
        auto& e = *list[(size_t) position];
        e.kind = kind;
        e.x = box.getX();
        e.y = box.getY();
        e.w = box.getWidth();
        e.h = box.getHeight();
        e.finalLabel = label;
        if (isShape (kind))
            e.shape = std::make_unique<PAXE_SHAPE_Store> (PAXE_SHAPE_Store::ramp());
        return e;
    }

    juce::MouseEvent mouse (juce::Point<float> p, juce::Point<float> down, int modifiers = 0)
    {
        return mouseEventOn (view, p, down, modifiers);
    }

    /* Moves in three steps: a way of 100 pixels is reported at 25, 70 and 100, and released at
       100. A way of zero sends no mouseDrag at all, which makes it a click. */
    void drag (juce::Point<float> from, juce::Point<float> way, int modifiers = juce::ModifierKeys::leftButtonModifier)
    {
        view.mouseDown (mouse (from, from, modifiers));
        if (way != juce::Point<float>())
            for (const auto part : { 0.25f, 0.7f, 1.0f })
                view.mouseDrag (mouse (from + way * part, from, modifiers));
        view.mouseUp (mouse (from + way, from, modifiers));
    }
    void click (juce::Point<float> at, int modifiers = juce::ModifierKeys::leftButtonModifier)
    {
        drag (at, {}, modifiers);
    }

    float value (int position) const { return view.getElements()[(size_t) position]->currentIn; }

    /** What the view has sent since the last call, by id. */
    std::vector<COMMAND_POST*> sent (int id)
    {
        view.fill_all_posts (posts);
        std::vector<COMMAND_POST*> found;
        for (auto& post : posts)
            if (post->id == id)
                found.push_back (post.get());
        return found;
    }

    template <NamedMessage T>
    std::vector<T*> sent()
    {
        std::vector<T*> found;
        for (auto* post : sent (T::id))
            found.push_back (contentOf<T> (*post));
        return found;
    }

    /* Declared before the view, and so destroyed after it: the view is given a pointer to it. */
    RecordedParameters parameters;
    PAXE_OPENGL_FINAL_FX view;
    CommandList posts;
};
