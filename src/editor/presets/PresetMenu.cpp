/*
 * Builds the popup of all presets by section and pack, with the options below, and carries out
 * some of its own items. fill() is the entry; sectionMenu() adds the presets of one section, under
 * numbers that PresetNavigator::pickOf() can read back once 1 is taken off. Two settings, letters
 * and the MIDI default, live as files in the preferences folder, so a menu reads them afresh from
 * disk when it is built.
 */
#include "editor/presets/PresetMenu.h"

#include "editor/ProductInfo.h"
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"

#include <algorithm>
#include <numeric>

namespace
{
using Section = PresetNavigator::Section;

constexpr size_t mostInOneList = 200; // above that, letters are offered
constexpr size_t alwaysLetters = 1400;

/** A setting that is on while its file is there. */
juce::File flag (const char* name)
{
    return userFolders::_get_path_QOLT_CURRENT_PLUGIN_Preferences().getChildFile (name);
}
juce::File lettersFlag() { return flag ("allpresetsubmenus.txt"); }
juce::File midiFlag() { return flag ("midiauto.txt"); }

void toggle (const juce::File& file)
{
    if (file.existsAsFile())
        file.deleteFile();
    else
        replaceFileSafely (file, "On");
}

bool wantsLetters (const PresetNavigator& presets)
{
    // Above 1400 presets the file no longer matters. fill() also asks for more than 200, so a list
    // of 150 stays whole even with the file there, and one of 201 to 1400 follows the file.
    return presets.list().entries.size() > alwaysLetters || lettersFlag().existsAsFile();
}

/** A to Z; what begins otherwise is under A. */
size_t letterOf (const juce::String& name)
{
    const auto first = name[0];
    return first >= 'A' && first <= 'Z' ? (size_t) (first - 'A') : 0;
}

/** A box. */
std::unique_ptr<juce::Drawable> packIcon()
{
    juce::Path box;
    box.addRectangle (1.0f, 4.0f, 12.0f, 9.0f);
    box.startNewSubPath (1.0f, 4.0f);
    box.lineTo (3.0f, 1.0f);
    box.lineTo (11.0f, 1.0f);
    box.lineTo (13.0f, 4.0f);
    box.startNewSubPath (5.0f, 7.0f);
    box.lineTo (9.0f, 7.0f);
    auto icon = std::make_unique<juce::DrawablePath>();
    icon->setPath (box);
    icon->setFill (juce::Colours::transparentBlack);
    icon->setStrokeFill (juce::Colour (0xffb4bcc4));
    icon->setStrokeThickness (1.0f);
    return icon;
}

juce::PopupMenu sectionMenu (const PresetNavigator& presets, Section section, bool byLetters)
{
    const auto& entries = presets.list().entries;
    const auto current = presets.file();
    const auto base = PresetNavigator::codesPerSection * (int) section;
    // Cut to codesPerSection, so that no number runs into those of the next section.
    std::vector<size_t> order (juce::jmin (entries.size(), (size_t) PresetNavigator::codesPerSection));
    std::iota (order.begin(), order.end(), 0);
    // Only the order of display changes: the numbers below still come from the place in entries.
    // Equal names stay in the order of the list.
    if (byLetters) // in one list, by folder
        std::ranges::stable_sort (order, [&] (size_t a, size_t b)
                                  { return entries[a].name.compareNatural (entries[b].name) < 0; });

    juce::PopupMenu menu;
    std::array<juce::PopupMenu, 26> letters;
    for (const auto i : order)
    {
        const auto& entry = entries[i];
        if (! PresetNavigator::isIn (entry, section))
            continue;
        // INIT stays outside the letters, directly in the section's own menu.
        auto& target = byLetters && entry.name != "INIT" ? letters[letterOf (entry.name)] : menu;
        // One is added because 0 means a dismissed menu. Entry 7 in the section numbered 2 becomes
        // 2 * codesPerSection + 8, and menuCode() gives one less for it.
        target.addItem (base + (int) i + 1, entry.name, true, entry.file == current);
    }
    // Letters without a preset are added too; JUCE greys out a submenu that has no items.
    if (byLetters)
        for (size_t i = 0; i < letters.size(); ++i)
            menu.addSubMenu (juce::String::charToString ((juce::juce_wchar) ('A' + i)), std::move (letters[i]));
    return menu;
}

juce::PopupMenu optionsMenu (const PresetNavigator& presets)
{
    juce::PopupMenu menu;
    menu.addItem (presetMenu::reveal, juce::translate ("Reveal Presets Location..."));
    if (presets.list().entries.size() > mostInOneList)
    {
        menu.addSeparator();
        // Ticked also when the number of presets alone decides; then toggleLetters() changes
        // nothing.
        menu.addItem (presetMenu::letters, juce::translate ("Organize All Presets in Submenus"), true,
                      wantsLetters (presets));
    }
    menu.addSeparator();
    menu.addItem (presetMenu::importPacks, juce::translate ("Import Pack(s) Manually..."));
    menu.addSeparator();
    menu.addItem (presetMenu::midiDefault, juce::translate ("Set Current MIDI Mapping as Default"), true,
                  midiFlag().existsAsFile());
    return menu;
}
} // namespace

void presetMenu::toggleLetters (const PresetNavigator& presets)
{
    if (presets.list().entries.size() <= alwaysLetters)
        toggle (lettersFlag());
}

void presetMenu::revealFolder()
{
    userFolders::_get_path_QOLT_CURRENT_PLUGIN_Presets().getChildFile ("INIT.txt").revealToUser();
}

void presetMenu::toggleMidiDefault() { toggle (midiFlag()); }

void presetMenu::fill (juce::PopupMenu& menu, const PresetNavigator& presets, bool withExtras)
{
    const auto& [entries, packs] = presets.list();
    const auto code = presets.menuCode();
    // A code of -1 means no current item. Divided by codesPerSection it would give 0 and mark All
    // Presets, hence the first test.
    const auto inSection = [code] (int number)
    { return code >= 0 && code / PresetNavigator::codesPerSection == number; };
    const auto byLetters = wantsLetters (presets) && entries.size() > mostInOneList;

    menu.addSubMenu (juce::translate ("All Presets (") + juce::String (entries.size()) + ")",
                     sectionMenu (presets, Section::all, byLetters), true, nullptr, inSection (0));
    menu.addSubMenu (juce::translate ("User"), sectionMenu (presets, Section::users, false), true, nullptr,
                     inSection (1));
    auto favourites = sectionMenu (presets, Section::favourites, false);
    // Counted before the move below, which may leave the menu empty; the export item depends on
    // it.
    const auto hasFavourites = favourites.getNumItems() > 0;
    menu.addSubMenu (juce::translate ("Favorites"), std::move (favourites), true, nullptr, inSection (2));

    if (! packs.empty())
        menu.addSeparator();
    for (size_t p = 0; p < packs.size(); ++p)
    {
        // Built as in menuCode(): the pack's place in the sorted list, then the preset's place
        // within the pack.
        const auto base = PresetNavigator::firstPackCode + PresetNavigator::codesPerSection * (int) p;
        juce::PopupMenu pack;
        for (size_t k = 0; k < packs[p].presetNames.size(); ++k)
            pack.addItem (base + (int) k + 1, packs[p].presetNames[k].name, true, code == base + (int) k);
        // The current pack goes without its box, as an icon would take the place of the tick.
        const auto isCurrent = inSection (base / PresetNavigator::codesPerSection);
        menu.addSubMenu (packs[p].packName, std::move (pack), true, isCurrent ? nullptr : packIcon(), isCurrent);
    }

    if constexpr (*productInfo::videoPage != 0)
    {
        menu.addSeparator();
        menu.addItem (videoPage, juce::translate ("QUILM AUDIO Facebook..."));
    }
    menu.addSeparator();
    menu.addSubMenu (juce::translate ("Options"), optionsMenu (presets));

    if (! withExtras)
        return;
    menu.addSeparator();
    menu.addItem (exportPack, juce::translate ("Export Favorite as Pack..."), hasFavourites);
    menu.addSeparator();
    menu.addItem (autoSave, juce::translate ("Start/Stop Auto Save Session..."));
}
