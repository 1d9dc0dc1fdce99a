#pragma once

#include "modulation/PAXE_SHAPE_Store.h"

#include <juce_core/juce_core.h>

#include <vector>

/** The user's own shapes on disk, in sets of up to ten that are loaded and morphed together. Each kind of node has a
    folder, which all programs of the maker share:

        Foo_0.xml Foo_1.xml ...   the shapes, up to Foo_9.xml; without the first one there is no set
        Foo_0.txt                 its rating, 1 to 5

    Works on files alone and keeps nothing. Any thread but the audio thread. */
namespace shapeSets
{
constexpr int mostShapes = 10;
constexpr int mostStars = 5;

/** What the folder says of a set without opening its shapes. */
struct Set
{
    juce::File first;         // Foo_0.xml
    std::vector<int> numbers; // of the shapes that are there
    juce::int64 time = 0;     // of its last change, in milliseconds
    int rating = 0;           // stars, 0: none

    int count() const { return static_cast<int> (numbers.size()); }
};

/** Values are saved. Any other leaves the order of the folder. */
enum Order : int
{
    newest,
    oldest,
    favourite,
    lessShapes,
    moreShapes
};

/** Where the sets of a node's kind (SG_MODE) lie; an empty path for a kind that has none. */
juce::File folderFor (int mode);

/** All sets of a folder, none when it can't be read. */
std::vector<Set> list (const juce::File& folder);

void sort (std::vector<Set>&, int order);

/** The order that the user chose last, as it stands in the preferences. */
int readOrder();
void writeOrder (int);

/** The shapes of a set. Files that hold none are left out. */
std::vector<PAXE_SHAPE_Store> read (const Set&);

/** Keeps shapes as a new set, named after the date. False: they could not be written, and nothing is left of them. */
bool save (const juce::File& folder, const std::vector<PAXE_SHAPE_Store>&);

/** Gives a set its stars. False: the file could not be written, and the set keeps those it had. */
bool rate (Set&, int stars);

/** Moves the first shape and the rating to the trash. Brought back, they bring back the set. */
bool trash (const Set&);
} // namespace shapeSets
