/*
 * Keeps which preset is current and in which section, and finds the next, the previous or a random
 * one. The current file is what lasts; position, its index in the list, is worked out again by
 * find() after a pick or a new list. step() and random() choose from members(), the indices the
 * section shows. menuCode() and pickOf() translate between a pick and its menu number, so they
 * must change together with PresetMenu.cpp.
 */
#include "editor/presets/PresetNavigator.h"

#include "chain/PresetFile.h"
#include "tables/SafeFile.h"

#include <algorithm>
#include <ranges>

PresetNavigator::PresetNavigator (juce::File folder)
    : presets_folder (std::move (folder))
    , current (presets_folder.getChildFile ("INIT.txt"))
{
}

void PresetNavigator::setList (PresetList list)
{
    presets = std::move (list);
    // The pack's place after this sort is part of its menu number, so a number is good only for
    // the list it was made from.
    std::ranges::sort (presets.packs, [] (const PRESET_PACK& a, const PRESET_PACK& b)
                       { return a.packName.compareIgnoreCase (b.packName) < 0; });
    find();
    if (section == Section::pack && currentPack() == nullptr)
        pickInPlace (current);
}

void PresetNavigator::find()
{
    position = presets.find (current);
    // Left as it was when the file is not found, so that step() can go on from where it last
    // stood.
    if (position >= 0)
        gap = position;
}

const PresetList::Entry* PresetNavigator::entry() const
{
    return position >= 0 ? &presets.entries[(size_t) position] : nullptr;
}

juce::String PresetNavigator::relativeName() const
{
    if (const auto* listed = entry())
        return listed->relativeName();
    return presetFile::nameOf (current, presets_folder);
}

juce::String PresetNavigator::sectionName() const
{
    switch (section)
    {
        case Section::users: return juce::translate ("User");
        case Section::favourites: return juce::translate ("Favorites");
        case Section::pack: return section_pack;
        case Section::all: break;
    }
    return juce::translate ("All Presets");
}

//======================================================================================================================

void PresetNavigator::pick (const Pick& choice)
{
    section = choice.section;
    section_pack = choice.pack;
    pick (choice.file);
}

void PresetNavigator::pick (const juce::File& file)
{
    current = file;
    find();
}

void PresetNavigator::pickInPlace (const juce::File& file)
{
    pick (file);
    section_pack = pack().upToFirstOccurrenceOf ("/", false, false);
    // currentPack() searches by section_pack, so that is set first. A pack() of Pads/Soft gives
    // Pads; without a pack of that name the section becomes all.
    section = section_pack.isEmpty() || currentPack() == nullptr ? Section::all : Section::pack;
}

void PresetNavigator::pickReported (const juce::String& reported)
{
    if (reported.isEmpty() || reported == relativeName())
        return;
    if (const auto found = presets.find (reported); found >= 0)
        return pickInPlace (presets.entries[(size_t) found].file);
    pickInPlace (presetFile::fileOf (reported, presets_folder));
}

bool PresetNavigator::step (int way)
{
    const auto choices = members();
    const auto from = position >= 0 ? position + juce::jmax (0, way) : gap;
    // lower_bound needs members() in rising order. With members 2, 5, 9 and position 5, a way of 1
    // searches for 6 and finds 9; -1 searches for 5, goes one back and finds 2. With no position
    // the search starts at gap.
    const auto at = (int) (std::ranges::lower_bound (choices, from) - choices.begin()) + juce::jmin (0, way);
    const auto isOnlyOne = choices.size() == 1 && section != Section::pack;
    if (! isOnlyOne && ! juce::isPositiveAndBelow (at, (int) choices.size()))
        return false;
    pick (presets.entries[(size_t) choices[isOnlyOne ? 0 : (size_t) at]].file);
    return true;
}

juce::int64 PresetNavigator::turnOf (int index) const
{
    // Seeded by the file, not the index, so a file keeps its turn when the list changes, as long
    // as shuffle stays.
    return juce::Random (presets.entries[(size_t) index].file.hashCode64() ^ shuffle).nextInt64();
}

bool PresetNavigator::random (int way)
{
    auto choices = members();
    std::erase (choices, position);
    if (choices.empty())
        return false;
    // The nearest turn behind the last one, or before it; round the end where there is none.
    const auto distance = [&] (int index)
    { return (juce::uint64) way * ((juce::uint64) turnOf (index) - (juce::uint64) turn) - 1; };
    // Unsigned wrap-around closes the round: forwards from turn 10, the turns 12, 30 and 4 are 1,
    // 19 and 2^64 - 7 away, so 12 comes next; from 30 only smaller ones are left and the smallest,
    // 4, wins. The 1 taken off puts an equal turn farthest away instead of nearest.
    const auto choice = *std::ranges::min_element (choices, {}, distance);
    // Kept apart from the current file, so a random walk goes on, or back with -1, from its last
    // choice even after other picks.
    turn = turnOf (choice);
    pick (presets.entries[(size_t) choice].file);
    return true;
}

const PresetList::Entry* PresetNavigator::draw()
{
    const auto count = (int) presets.entries.size();
    // Leaves the pick alone. The pointer leads into presets and holds only until the next
    // setList().
    return count > 0 ? &presets.entries[(size_t) chance.nextInt (count)] : nullptr;
}

//======================================================================================================================

bool PresetNavigator::isIn (const PresetList::Entry& e, Section s)
{
    switch (s)
    {
        case Section::users: return e.rank[1] == '1' && ! e.name.startsWith ("INIT");
        case Section::favourites: return e.rank[2] == '1';
        case Section::all:
        case Section::pack: break;
    }
    return true;
}

const PRESET_PACK* PresetNavigator::currentPack() const
{
    const auto found = std::ranges::find_if (presets.packs, [this] (const PRESET_PACK& p)
                                             { return p.packName.equalsIgnoreCase (section_pack); });
    return found != presets.packs.end() ? &*found : nullptr;
}

std::vector<int> PresetNavigator::members() const
{
    std::vector<int> result;
    if (section == Section::pack)
    {
        if (const auto* shown = currentPack())
            for (const auto& preset : shown->presetNames)
                result.push_back (preset.entry);
    }
    else
    {
        for (int i = 0; i < (int) presets.entries.size(); ++i)
            if (isIn (presets.entries[(size_t) i], section))
                result.push_back (i);
    }
    return result;
}

int PresetNavigator::menuCode() const
{
    if (section != Section::pack)
        return codesPerSection * (int) section + position;
    const auto* shown = currentPack();
    if (shown == nullptr)
        return -1;
    // The fourth preset of the third pack gives firstPackCode + 2 * codesPerSection + 3.
    const auto& names = shown->presetNames;
    const auto found = std::ranges::find (names, position, &PRESET_PACK::Preset::entry);
    return found == names.end()
               ? -1
               : firstPackCode + codesPerSection * (int) (shown - presets.packs.data()) + (int) (found - names.begin());
}

std::optional<PresetNavigator::Pick> PresetNavigator::pickOf (int code) const
{
    if (code < 0)
        return {};
    // The inverse of menuCode(), which needs firstPackCode to be a multiple of codesPerSection. A
    // remainder of 7 is entry 7 of the whole list in a section, but the eighth preset in a pack.
    const auto index = (size_t) (code % codesPerSection);
    if (code < firstPackCode)
    {
        const auto kind = code / codesPerSection;
        if (kind > (int) Section::favourites || index >= presets.entries.size())
            return {};
        return Pick{ (Section) kind, {}, presets.entries[index].file };
    }
    const auto number = (size_t) (code - firstPackCode) / codesPerSection;
    if (number >= presets.packs.size() || index >= presets.packs[number].presetNames.size())
        return {};
    const auto& chosen = presets.packs[number];
    return Pick{ Section::pack, chosen.packName, presets.entries[(size_t) chosen.presetNames[index].entry].file };
}
