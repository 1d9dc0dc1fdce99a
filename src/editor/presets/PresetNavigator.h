#pragma once

#include "chain/PresetList.h"

#include <optional>

/** Which preset is the current one, and in which list the user picked it: stepping and chance stay inside that list.
    The current preset is a file, whether the list has it or not. Owned by the preset browser; message thread. */
class PresetNavigator
{
public:
    enum class Section
    {
        all,
        users,
        favourites,
        pack
    };

    /** A preset as the menu names it. */
    struct Pick
    {
        Section section = Section::all;
        juce::String pack;
        juce::File file;
    };

    explicit PresetNavigator (juce::File folder);

    /** The current preset and the section stay, wherever they stand now. */
    void setList (PresetList);
    const PresetList& list() const { return presets; }

    //==================================================================================================================
    // The current preset

    const juce::File& file() const { return current; }
    const PresetList::Entry* entry() const;
    juce::String name() const { return current.getFileNameWithoutExtension(); }

    /** [pack + "/"] + name, as the engine and the host know it. */
    juce::String relativeName() const;

    /** The file's folder below the Presets folder; empty at its top. */
    juce::String pack() const { return relativeName().upToLastOccurrenceOf ("/", false, false); }

    /** The name of the section. */
    juce::String sectionName() const;

    //==================================================================================================================
    // Other presets

    void pick (const Pick&);

    /** Stays in the section. */
    void pick (const juce::File&);

    /** Goes where the file lies: into its pack or to all presets. */
    void pickInPlace (const juce::File&);

    /** What the engine reports, in the form of relativeName. A name that isn't listed is taken for a new preset's. */
    void pickReported (const juce::String& reported);

    /** To the next (1) or the previous (-1) preset of the section. A section of one gives that one again,
        a pack of one doesn't. False: there is none. */
    bool step (int way);

    /** To another preset by chance, none twice before each had its turn; -1 goes back through the same ones. */
    bool random (int way);

    /** Any preset, which does not become the current one. */
    const PresetList::Entry* draw();

    //==================================================================================================================
    // The menu's numbers: 10000 times the section, or 11 + the pack, and the position in it.

    static constexpr int codesPerSection = 10000;
    static constexpr int firstPackCode = 11 * codesPerSection;

    static bool isIn (const PresetList::Entry&, Section);
    int menuCode() const;
    std::optional<Pick> pickOf (int menuCode) const;

private:
    juce::int64 turnOf (int index) const;
    const PRESET_PACK* currentPack() const;
    std::vector<int> members() const;
    void find();

    juce::File presets_folder, current;
    PresetList presets;
    Section section = Section::all;
    juce::String section_pack;
    int position = -1; // of the current preset in the list; -1: not there
    int gap = 0;       // where it stood when it was there last

    juce::Random chance;
    const juce::int64 shuffle = chance.nextInt64(); // gives each file its turn, whatever comes to the list or leaves it
    juce::int64 turn = chance.nextInt64();          // of the preset that came by chance last
};
