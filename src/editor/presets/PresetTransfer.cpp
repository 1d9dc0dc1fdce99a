/*
 * Moves presets in and out in bulk: favourites into a pack, packs and dropped files into the
 * presets folder, and the factory set over or in place of what is there. Questions are asked in
 * dialogs whose callbacks do the work later. Pack import and factory installation are only posted
 * from here, and their results come back through packImported and factoryInstalled. After a change
 * on disk the list is refreshed before a preset is picked or the user is told, so that both go by
 * the new state.
 */
#include "bus/CommandIds.h"
#include "chain/PresetFile.h"
#include "editor/ProductInfo.h"
#include "editor/presets/PAXE_GUI_PRESET.h"
#include "tables/SafeFile.h"
#include "tables/Trash.h"

#include <algorithm>

// Presets that come and go in numbers: packs, the factory's, and what is dropped on the window.

//======================================================================================================================
// Packs

void PAXE_GUI_PRESET::Export_favorite_as_Pack()
{
    dialogs.ask (juce::translate ("Set PACK Name..."), juce::translate ("Please enter a name for PACK."),
                 juce::translate ("PACK NAME"), juce::translate ("Name Pack Here"),
                 [this] (const juce::String& name) { exportPack (name); });
}

void PAXE_GUI_PRESET::exportPack (const juce::String& name)
{
    using presetPacks::ExportError;
    // Taken before the export, which may move this very file. The moves pair each old file with
    // its new one, so the old path is the key to look up.
    const auto before = presets.file();
    const auto result = presetPacks::exportFavourites (
        cache, name, device_name, juce::File::getSpecialLocation (juce::File::userDesktopDirectory));
    refreshList();

    // The current preset may have moved into the pack, under another name if its own was taken there.
    if (const auto move = std::ranges::find (result.moves, before, [] (const auto& m) { return m.first; });
        move != result.moves.end())
    {
        // The list has been refreshed by now, so the moved file can be found in its pack. The
        // calls after this one rely on it being the current preset.
        presets.pickInPlace (move->second);
        postPlace();
        setFavourite (false);
    }

    const auto complain = [this] (const char* title, const char* text)
    { dialogs.notice (juce::translate (title), juce::translate (text)); };
    // Comes after the move was followed, whatever the error: with notAllMoved or archiveFailed,
    // presets can lie in the pack already, the current one among them.
    switch (result.error)
    {
        case ExportError::none: break;
        case ExportError::noName: complain ("Pack Name too Short", "A pack needs a name of letters or digits."); break;
        case ExportError::tooMany:
            complain ("Too many Presets", "A pack holds up to 1000 presets. Nothing was moved.");
            break;
        case ExportError::noFolder: complain ("Cant create folder for pack", "Cant create folder for pack"); break;
        case ExportError::notAllMoved:
            complain ("Pack is not complete",
                      "Some favorites could not be moved into the pack. They are where they were.");
            break;
        case ExportError::archiveFailed:
            complain ("Pack was not exported",
                      "Its file could not be written to the desktop. Your favorites are in the pack now, or where they "
                      "were if there was no room for them.");
            break;
    }
}

void PAXE_GUI_PRESET::importPack (const juce::File& file)
{
    // A path that is no file, such as a folder, is passed over without a notice.
    if (! file.existsAsFile())
        return;
    if (presetPacks::isPack (file))
        return post (named (presetMessage::ImportPack{ file }));
    dialogs.notice (juce::translate ("Not a Preset PACK"),
                    juce::translate ("This file is not a Preset PACK. \n\nPlease choose another file.\n\n\n"
                                     "Note : file name should start with \n")
                        + juce::String ("QOLT Calyth Pro_PACK_").quoted() + ".");
}

void PAXE_GUI_PRESET::packImported (const presetPacks::Import& result)
{
    // Done before the error is looked at, because an extraction that failed halfway can leave
    // presets on the disk too.
    cache.rebuildCacheFromDisk();
    refreshList();
    if (result.error == 0)
        return dialogs.notice (result.name + juce::translate (" PACK added !"),
                               juce::String (result.presets) + juce::translate (" presets added to ")
                                   + productInfo::name + ".");
    dialogs.notice (
        juce::translate ("Something went wrong when extracting."),
        juce::translate ("Extraction went wrong when trying to unzip to: \n\n") + result.folder.getFullPathName()
            + juce::translate ("\n\nPlease check your pack file, maybe try to download it again.\n\nError Code:")
            + juce::String (result.error));
}

//======================================================================================================================
// Dropped presets

void PAXE_GUI_PRESET::importPreset (const juce::File& dropped)
{
    // The preset goes into the folder of the current one, under its own file name. Dropping
    // "Bass.x" while a preset of pack "A" is current makes the target "Bass.x" in "A".
    const auto target = childNamed (presets.file().getParentDirectory(), dropped.getFileName());
    // Holds its own copy of the target, since it may run long after this function has returned,
    // once the user has answered.
    const auto load = [this, target]
    {
        presets.pickInPlace (target);
        load_selected();
    };
    // The file lies in that folder already. Copying would mean replacing it with itself, so it is
    // only loaded.
    if (target == dropped)
        return load();

    askToReplace (
        target,
        [this, dropped, target, load]
        {
            // Reads no more than the largest preset allowed. A file that can't be read counts as
            // empty text.
            const auto content = readFile (dropped, presetFile::largestFile);
            const auto text = content ? textOf (*content) : juce::String();
            // The rank in the file's tag is kept and only the name is written anew, to fit the
            // place the preset has now. A file without a tag gets the default rank.
            const auto tag = PresetTag::of (text).value_or (PresetTag());
            const auto tagged = withTag (text, { presetFile::nameOf (target, cache.presetsFolder), tag.rank });
            // Fails before the cache, the list or the current preset has been touched, so the user
            // goes on with what was there.
            if (tagged.isEmpty() || ! replaceFileSafely (target, tagged))
                return dialogs.notice (juce::translate ("Could not copy & load Preset"),
                                       juce::translate ("Could not copy & load Preset."));
            // The cache and the list learn of the file first, so that pickInPlace in load meets a
            // list that can contain it.
            cache.addNewPreset (target);
            refreshList();
            if (target == presets.file()) // the user gave up what was there, with its changes
                post (named (presetMessage::SetPresetEdited{ false }));
            load();
        });
}

//======================================================================================================================
// The factory's

void PAXE_GUI_PRESET::askForFactoryPresets (bool restore)
{
    // Notes what was asked for before posting the command, because factoryInstalled chooses its
    // words by it. Both questions keep a copy of this lambda for their answer.
    const auto install = [this] (Factory what)
    {
        factory = what;
        post ({ .id = command::installFactory });
    };
    // Installing leaves the folder in place. Only the restore below moves it away first.
    if (! restore)
        return dialogs.question (
            juce::translate ("Install New Factory Presets ?"),
            juce::translate ("This action will install or re-install all factory presets.\n\nIf there are new factory "
                             "presets available in this version, they will be installed. \n\nAll your user presets "
                             "will remain intact.\n\nProceed?"),
            [install] (bool yes)
            {
                if (yes)
                    install (Factory::installing);
            });

    dialogs.question (juce::translate ("Restore Factory Presets ?"),
                      juce::translate ("This operation will remove all current presets and perform a clean "
                                       "reinstallation of the factory presets.\n\nProceed?"),
                      [this, install] (bool yes)
                      {
                          if (! yes)
                              return;
                          // True only if the folder is really gone from its place. Otherwise
                          // nothing is installed, and the old presets don't get mixed with a fresh
                          // set.
                          if (moveToTrash (cache.presetsFolder))
                              return install (Factory::restoring);
                          dialogs.notice (juce::translate ("Nothing was changed"),
                                          juce::translate ("Your presets could not be moved to the trash:\n\n")
                                              + cache.presetsFolder.getFullPathName());
                      });
}

// Takes the number of presets that could not be written. With 3 failures after a restore the
// notice names the 3 and the folder, and adds that the old presets are in the trash.
void PAXE_GUI_PRESET::factoryInstalled (int failures)
{
    cache.rebuildCacheFromDisk();
    refreshList();
    // Reset along with the reading, so one request gives one notice. Idle means that the user
    // asked for nothing here: the list is brought up to date, but no dialog opens.
    const auto asked = std::exchange (factory, Factory::idle);
    if (asked == Factory::idle)
        return;
    if (failures > 0)
        return dialogs.notice (
            juce::translate ("Some Presets are missing"),
            juce::String (failures) + juce::translate (" factory presets could not be written to:\n\n")
                + cache.presetsFolder.getFullPathName()
                + (asked == Factory::restoring ? juce::translate ("\n\nThe presets that were there are in the trash.")
                                               : juce::String()));
    dialogs.notice (juce::translate ("Done !"),
                    juce::translate ("All ") + productInfo::name
                        + juce::translate (asked == Factory::restoring ? " factory preset have been re-installed."
                                                                       : " factory preset have been installed."));
}
