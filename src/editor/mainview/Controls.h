#pragma once

#include "chain/ViewMessages.h"
#include "editor/mainview/ControlGeometry.h"
#include "tables/Preferences.h"

#include <functional>

/** What the user has chosen, by preference::Index. */
using Preferences = std::array<bool, preference::count>;

/** What the host does, as far as the main view shows it. */
struct Transport
{
    bool isProcessing = false; // it runs the plug-in
    bool isPlaying = true;
    bool isFollowed = false; // the engine plays with the host, not by itself

    bool isMoving() const { return isPlaying || ! isFollowed; }
    bool operator== (const Transport&) const = default;
};

/** What has to be drawn again of a control. */
enum class Redraw
{
    above, // what moves above it
    value, // a knob that turns stands above, too
    all
};

/** The two knobs behind a shape's range, and where they let the shape stand in its box. */
struct RangeLink
{
    int range = -1, offset = -1; // positions, -1: none
    float rangeValue = 1.0f, offsetValue = 0.5f;

    bool isWhole() const { return range >= 0 && offset >= 0; }
    float top() const { return offsetValue * (1.0f - rangeValue) + rangeValue; }
    float bottom() const { return juce::jlimit (0.0f, 1.0f, top() - rangeValue); }
};

/** The controls of the main view as plain data: where they lie, which of them are awake and heard, and which belong
    together. All other parts of the view ask it; it knows none of them. Owned by the view. Message thread.

    A control is named by its position in the list; -1 is none. */
class Controls
{
public:
    static constexpr int most = 255; // in a list

    std::function<void (int position, Redraw)> onRedraw = [] (int, Redraw) {}; // a control looks different
    std::function<void (int position)> onSwitch = [] (int) {};                 // a switch or a grid stands elsewhere

    void setList (FFX_List);
    void setViewSize (juce::Point<float> pixels) { viewSize = pixels; }

    //==================================================================================================================
    // What changes

    /** The hand decides where a held control stands; the engine, what comes of it. */
    void update (const viewMessage::ElementMoved&, bool isHeld);

    /** Taken over from the host when the window opens. */
    void setHostValue (int position, float value, bool alsoOutputs);

    void setShape (int position, const PAXE_SHAPE_Store&);

    /** After a control was moved: whatever depends on it follows. */
    void moved (int position);

    /** What the engine says of its value, null: nothing new. `startHold`: it shows for a moment in place of the name.
     */
    void setValueText (int position, const juce::String* text, bool startHold);

    void redrawAll() const;

    /** Which controls sleep, and their switches. */
    void updateAwake();

    /** True: the names on the way of the sound are others now. */
    bool updateHeard();

    //==================================================================================================================
    // What there is

    const FFX_List& getList() const { return list; }
    const FFX_Element* at (int position) const; // null: none is there
    FFX_Element* at (int position) { return const_cast<FFX_Element*> (std::as_const (*this).at (position)); }

    /** The first control that is so. */
    template <typename Test>
    int find (Test&& test) const
    {
        const auto found = std::ranges::find_if (list, [&] (const auto& e) { return test (*e); });
        return found != list.end() ? (int) (found - list.begin()) : -1;
    }
    int findNode (const SG_Address&) const;

    int masterOf (const FFX_Element&) const;       // the switch of the module that it needs
    int switchOf (const FFX_Element&) const;       // the first of those that show it
    int morphPartnerOf (const FFX_Element&) const; // the knob that morphs a shape, the shape that a knob morphs
    int shapeRangedBy (const FFX_Element& knob) const;
    RangeLink rangeOf (const FFX_Element& shape) const;

    //==================================================================================================================
    // Where they lie, in pixels

    juce::Point<float> getViewSize() const { return viewSize; }
    juce::Rectangle<int> getArea() const; // left of it lie only the background and the arc
    juce::Rectangle<float> boxOf (const FFX_Element& e) const { return scaledTo (::boxOf (e), viewSize); }
    ShapeBand bandOf (const FFX_Element& shape) const;
    juce::Rectangle<float> menuButtonOf (const FFX_Element& shape) const; // a square at its left
    juce::Path outlineOf (const FFX_Element&) const;
    std::vector<juce::Rectangle<float>> cellsOf (const FFX_Element&) const; // in the order of its values

    int under (juce::Point<float>) const;     // the first that can be pressed
    int nearestTo (juce::Point<float>) const; // or the knob beside it: its corners step the value

private:
    int withPreset (int number) const;

    FFX_List list;
    juce::Point<float> viewSize;
};
