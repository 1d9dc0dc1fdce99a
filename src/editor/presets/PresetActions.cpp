/*
 * Turns what the user does with a preset into files moved, marked or trashed here, and into
 * commands for the engine, which loads and saves. What depends on an answer stands in the callback
 * of its question. After a change on disk the cache is updated first and refreshList() comes next,
 * because the list is built from the cache. is_loading and file_being_saved mark what the engine
 * still has in hand, and isBusy() keeps deleting, moving and starring away from it meanwhile.
 */
#include "bus/CommandIds.h"
#include "chain/PresetFile.h"
#include "editor/ComponentMessages.h"
#include "editor/presets/PAXE_GUI_PRESET.h"
#include "editor/widgets/CustomPopupMenu.h"
#include "editor/widgets/Icons.h"
#include "tables/SafeFile.h"
#include "tables/Trash.h"

// What the user does with single presets. The engine writes and reads the sound, on a thread of its own; whatever only
// concerns the file's place and its tag happens here.

using namespace presetMessage;

namespace
{
using Section = PresetNavigator::Section;

bool isInit (const juce::File& file) { return file.getFileNameWithoutExtension().equalsIgnoreCase ("INIT"); }

juce::File desktop() { return juce::File::getSpecialLocation (juce::File::userDesktopDirectory); }
} // namespace

void PAXE_GUI_PRESET::refreshList()
{
    // The navigator looks its current file up again in the new list, so the pick outlives a change
    // of indices.
    presets.setList (PresetList (cache.presets, cache.presetsFolder));
    repaint();
}

void PAXE_GUI_PRESET::sayWhyNoPresets()
{
    const auto& folder = cache.presetsFolder;
    dialogs.notice (juce::translate ("No Presets"), juce::translate (folder.isDirectory() && folder.hasWriteAccess()
                                                                         ? "This folder is empty:"
                                                                         : "This folder could not be written to:")
                                                        + "\n" + folder.getFullPathName());
}

/** The engine follows the file of its preset. */
void PAXE_GUI_PRESET::postPlace() { post (named (PresetFileMoved{ presets.file() })); }

void PAXE_GUI_PRESET::showFavourite (bool isFavourite)
{
    is_favorite = isFavourite;
    star_button.setIcon (icons::star (isFavourite));
    star_button.setOn (isFavourite);
}

void PAXE_GUI_PRESET::setFavourite (bool isFavourite)
{
    showFavourite (isFavourite);
    post (named (SetFavourite{ isFavourite }));
}

//======================================================================================================================
// Load

void PAXE_GUI_PRESET::load_selected()
{
    repaint();
    // The question comes up only while there are learned controls and no decision to keep them.
    if (keep_midi_learn || ! has_midi_learn)
        return loadNow();
    dialogs.question (juce::translate ("Keep MIDI Learn?"), juce::translate ("Keep current MIDI learned controls?"),
                      [this] (bool keep)
                      {
                          // Either answer settles it for the next load: yes makes both flags true,
                          // no makes both false, and load_selected() then passes its test without
                          // asking.
                          has_midi_learn = keep_midi_learn = keep;
                          midi_button.setKept (keep);
                          if (keep)
                              post (named (midiMessage::KeepMidiBindings{ true }));
                          else
                              post ({ .id = command::forgetLearnedMidi });
                          loadNow();
                      });
}

void PAXE_GUI_PRESET::loadNow()
{
    lock_active_at_load = lock_state > 0;
    // The number is raised before it is sent, so that this request differs from the last.
    post (named (QueuePreset{ presets.file(), ++load_number }));
    is_loading = true;
    showFavourite (presets.entry() != nullptr && PresetNavigator::isIn (*presets.entry(), Section::favourites));
    preset_selector.setEdited (false);
}

void PAXE_GUI_PRESET::loadPart()
{
    const auto& [file, wantsShapes] = preset_selector.drawn();
    // Learned controls are kept here without asking, and the flag set now also spares the next
    // full load the question.
    if (! keep_midi_learn && has_midi_learn)
    {
        keep_midi_learn = true;
        midi_button.setKept (true);
        post (named (midiMessage::KeepMidiBindings{ true }));
    }
    // Has to be read before lockNone goes to the parent, so that it tells how the locks stood when
    // the part was asked for.
    lock_active_at_load = lock_state > 0;
    sendToParent (*this, componentMessage::lockNone);
    post (named (LoadPresetPart{ file, wantsShapes ? 1 : 0 }));
}

//======================================================================================================================
// Save

void PAXE_GUI_PRESET::askToReplace (const juce::File& file, std::function<void()> replace)
{
    // With nothing to overwrite, replace runs at once, otherwise only after a yes. The caller is
    // not told which, so whatever depends on the replacement belongs inside replace.
    if (! file.existsAsFile())
        return replace();
    dialogs.question (juce::translate ("Replace Preset ?"),
                      file.getFileNameWithoutExtension()
                          + juce::translate (" already exists.\n\nPress 'OK' to overwrite this preset ?"),
                      [replace = std::move (replace)] (bool yes)
                      {
                          if (yes)
                              replace();
                      });
}

void PAXE_GUI_PRESET::saveAs (const juce::File& file)
{
    if (isNameTooLong (file))
        return dialogs.notice (juce::translate ("Failed to Save..."),
                               juce::translate ("This name is too long, please choose a shorter one."));
    askToReplace (file,
                  [this, file]
                  {
                      saveTo (file);
                      // A new name is not in the list yet: pick() then finds no entry but keeps
                      // the section, until a refreshed list holds the file.
                      presets.pick (file);
                      preset_selector.setEdited (false);
                      repaint();
                  });
}

/** The engine answers when the file is there, so that the list takes it up; not for a file that lies elsewhere. */
void PAXE_GUI_PRESET::saveTo (const juce::File& file)
{
    // A file under the presets folder is remembered as being saved and goes out with false; one
    // outside it, such as an export to the desktop, leaves file_being_saved alone and goes out
    // with true.
    const auto isListed = file.isAChildOf (cache.presetsFolder);
    if (isListed)
        file_being_saved = file;
    post (named (SavePreset{ file, is_favorite, ! isListed }));
}

/** Whether the engine still reads or writes the current preset. Then its file, place and marks stay as they are. */
bool PAXE_GUI_PRESET::isBusy (const juce::File& file) const { return is_loading || file == file_being_saved; }

void PAXE_GUI_PRESET::saveFailed (const juce::File& file)
{
    if (file.getParentDirectory().isDirectory())
        dialogs.notice (juce::translate ("Failed to Save..."),
                        juce::translate ("The disk may be full, or you may not write there:\n\n")
                            + file.getFullPathName());
    else
        dialogs.notice (juce::translate ("Failed to Load..."),
                        juce::translate ("There was an error saving this file, output folder doesn't exist.(error 7)"));
    // Without this, isBusy() would go on refusing to delete, move or star the file.
    file_being_saved = juce::File();
}

void PAXE_GUI_PRESET::exportPreset()
{
    const auto name = presets.name();
    const auto target = childNamed (desktop(), name + ".txt");
    const auto save = [this, target] (bool yes)
    {
        if (yes)
            saveTo (target);
    };
    dialogs.question (juce::translate ("Export Preset to Desktop?"),
                      juce::translate ("Export preset called ") + name
                          + juce::translate (" to desktop ?\n\nClick OK to export."),
                      [this, name, target, save] (bool yes)
                      {
                          // A no is passed on as save (false), which does nothing, and a yes with
                          // a free target saves directly. Only a yes with the target already there
                          // leads to the second question, which ends in the same save.
                          if (! yes || ! target.existsAsFile())
                              return save (yes);
                          dialogs.question (juce::translate ("Replace file ?"),
                                            juce::translate ("A preset called ") + name
                                                + juce::translate (" is already on desktop ?\n\nReplace file ?"),
                                            save);
                      });
}

void PAXE_GUI_PRESET::toggleAutoSave()
{
    // Ending a session needs no question; starting one does, and a no there posts false, which is
    // what already holds.
    if (auto_save_session)
    {
        auto_save_session = false;
        post (named (SetAutoSaveSession{ false }));
        return repaint();
    }
    dialogs.question (juce::translate ("Start Auto-Save Session?"),
                      juce::translate ("Until you close the GUI, any modification made to a preset will be auto-saved "
                                       "when loading a new one, allowing you to make global changes more efficiently. "
                                       "\n\nThe preset browser border will turn reddish to indicate that you are in an "
                                       "Auto-Save session."),
                      [this] (bool yes)
                      {
                          auto_save_session = yes;
                          post (named (SetAutoSaveSession{ yes }));
                          repaint();
                      });
}

//======================================================================================================================
// Delete, move and star

void PAXE_GUI_PRESET::deletePreset()
{
    const auto file = presets.file();
    // INIT is spared, as the navigator starts on it; a preset without a file, or one the engine
    // has in hand, is passed over too.
    if (isInit (file) || ! file.existsAsFile() || isBusy (file))
        return;
    dialogs.question (juce::translate ("Delete Preset ?"),
                      juce::translate ("Delete preset called ") + presets.relativeName()
                          + juce::translate (" ?\n\nClick OK to move file to trash."),
                      [this, file] (bool yes)
                      {
                          if (! yes)
                              return;
                          if (! moveToTrash (file))
                              return dialogs.notice (juce::translate ("Could not delete Preset"),
                                                     juce::translate ("The file could not be moved to the trash:\n\n")
                                                         + file.getFullPathName());
                          // Once the list is rebuilt the file has no entry, but the navigator
                          // keeps its gap: after deleting entry 5, a step forward in All Presets
                          // lands on the entry that has moved up to 5.
                          cache.removePreset (file);
                          refreshList();
                          // Sent empty, as there is no new place to name; postPlace() would send
                          // the file that is picked.
                          post (named (PresetFileMoved{}));
                      });
}

void PAXE_GUI_PRESET::askToSave (const char* why)
{
    dialogs.notice (juce::translate ("Please save first"), juce::translate (why),
                    [this] { preset_selector.Set_Edit_Name_For_Save(); });
}

void PAXE_GUI_PRESET::openMoveMenu()
{
    if (preset_selector.isEdited())
        return askToSave ("This preset has been edited, please save this edited preset before moving it.");
    if (move_folders.isEmpty() || ! presets.file().existsAsFile())
        return preset_selector.Set_Edit_Name_For_Save();

    CustomPopupMenu popup;
    for (int i = 0; i < move_folders.size(); ++i)
    {
        // Numbers start at 1 because a menu gives 0 when it is dismissed. The first item is the
        // presets folder itself, whatever its label, so choice 1 goes there and choice 3 to
        // folders[2].
        popup.menu.addItem (i + 1, juce::translate ("Move To ") + move_folders[i]);
        if (i == 0)
            popup.menu.addSeparator();
    }
    popup.show (*this,
                [this, folders = move_folders] (int choice)
                {
                    if (choice > 0)
                        movePresetTo (choice == 1 ? cache.presetsFolder
                                                  : cache.presetsFolder.getChildFile (folders[choice - 1]));
                });
}

void PAXE_GUI_PRESET::movePresetTo (const juce::File& folder)
{
    const auto source = presets.file();
    const auto target = childNamed (folder, source.getFileName());
    if (source == target || isBusy (source))
        return;
    askToReplace (
        target,
        [this, source, target]
        {
            // The tag is written anew with the name that belongs to the new place, while the rank,
            // and with it the star, comes along from the source. A file without a tag gets the
            // default rank.
            const auto tag = PresetTag::of (source).value_or (PresetTag());
            if (! movePresetFile (source, target, { presetFile::nameOf (target, cache.presetsFolder), tag.rank }))
                return dialogs.notice (juce::translate ("Could not move Preset"),
                                       juce::translate ("The file could not be written:\n\n")
                                           + target.getFullPathName());
            // The order matters: pickInPlace() needs the new list to find the target and its pack,
            // and postPlace() sends whatever is picked by then.
            cache.movePresets (std::array{ std::pair (source, target) });
            refreshList();
            presets.pickInPlace (target);
            postPlace();
        });
}

void PAXE_GUI_PRESET::toggleFavourite()
{
    const auto file = presets.file();
    if (isBusy (file))
        return;
    // Flipped before anything is written, since the rank below is made from the new is_favorite.
    setFavourite (! is_favorite);
    if (! file.existsAsFile())
        return; // it will be saved as one

    auto tag = PresetTag::of (file).value_or (PresetTag{ presets.relativeName() });
    tag.rank = PresetTag::rankWith (tag.rank, tag.isUsers(), is_favorite);
    if (! movePresetFile (file, file, tag))
    {
        // is_favorite already holds the new state, so a second flip brings back the old one, here
        // and in the engine.
        setFavourite (! is_favorite);
        return dialogs.notice (juce::translate ("Could not mark Preset"),
                               juce::translate ("The file could not be written:\n\n") + file.getFullPathName());
    }
    // isIn() reads the star from the entry's rank, so Favorites is right only after the file has
    // been taken up again.
    cache.addNewPreset (file);
    refreshList();

    if (is_favorite && preset_selector.isEdited())
        dialogs.question (juce::translate ("Save Favorite Preset ?"),
                          juce::translate ("This favorite preset has been edited.\n\nPress 'OK' to save this preset."),
                          [this, file] (bool yes)
                          {
                              if (! yes)
                                  return;
                              saveTo (file);
                              preset_selector.setEdited (false);
                          });
}
