#pragma once

#include "tables/Preferences.h"

/** What the strip's parts are called for, in the order of the window's help texts. The preferences come first. */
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
    redo
};
}
