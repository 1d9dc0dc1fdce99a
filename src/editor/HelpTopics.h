#pragma once

#include "tables/Preferences.h"

/** What the pointer can be over in the strip. The preferences come first; mainview/HelpBar.cpp has a text for each of
    the others. */
namespace helpTopic
{
enum Id : int
{
    about = preference::count,
    makersPage,
    favourite,
    random,
    previous,
    next,
    presetList,
    save,
    inputMeter,
    outputMeter,
    lock,
    help,
    settings,
    midiLearn,
    undo,
    redo,
    end
};
}
