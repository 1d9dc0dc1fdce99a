#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

/** What the window's parts tell the component above them. They carry no data: the parent reads the sender's state. */
namespace componentMessage
{
enum Id : int
{
    valueEdited = 5082, // a control was moved by hand
    shapeChosen = 5083, // the shape editor will open
    hoverHelp = 5084,   // the pointer is over another control
    makersPage = 5085,
    choosePacks = 5086,
    videoPage = 5087,
    toggleAbout = 5092,
    midiLearnOff = 5094,
    midiLearnOn = 5095,
    helpOff = 5097,
    helpOn = 5098,
    settingsOff = 5099,
    settingsOn = 5100,
    lockNone = 5119, // then lock groups 0 to 2
    lockUser = 5123,
    exportPack = 5125,      // the favourites as a pack
    autoSaveSession = 5126, // begin or end it
    presetChosen = 5131,
    partDrawn = 5132,      // a preset by chance, of which only a part is wanted
    presetsMissing = 5133, // the menu is wanted, but there is nothing in it
    midiDefaultChanged = 5134,
    hoverEnd = 5140,
    hoverTopic = 5141, // + topic, up to 5204
    hoverTopicLast = 5204,
    savePreset = 5263,
    movePreset = 5264,
    presetNamed = 5265, // the user typed a name to save under
    exportPreset = 5266,
    deletePreset = 5267,
    repaintView = 5268
};
}

/** Delivered after the present event. */
inline void sendToParent (juce::Component& child, componentMessage::Id id)
{
    if (auto* parent = child.getParentComponent())
        parent->postCommandMessage (id);
}

/** What the pointer is over, for the help text; -1: nothing any more. */
inline void sendHoverTopic (juce::Component& child, int topic)
{
    static_assert (componentMessage::hoverTopic - 1 == componentMessage::hoverEnd);
    sendToParent (child, static_cast<componentMessage::Id> (componentMessage::hoverTopic + topic));
}
