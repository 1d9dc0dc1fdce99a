/*
 * Builds a switch for each row of preference::rows and shows those with a cell, in a grid that
 * unrolls downwards. A choice goes through store(), which posts the new value as a command;
 * setPreference() is the way back and sets the switch. setOpen() gives the goal and starts the
 * animation, whose advance() moves open_fade towards it; layOut() turns that into a height, and
 * resized() places the switches for it.
 */
#include "editor/presets/PAXE_SETTINGS.h"

#include "chain/SettingMessages.h"

namespace
{
/** Where each switch stands, from 1. The others have no place: they are for those who edit the files. */
struct Cell
{
    preference::Index index;
    int column, row;
};
constexpr Cell cells[]{
    { preference::fastAnimation, 1, 1 },      { preference::glowingPoint, 1, 2 },
    { preference::halfGlow, 1, 3 },           { preference::wheelTurnsKnobs, 2, 1 },
    { preference::invertWheelZoom, 2, 2 },    { preference::wheelOpensEditor, 2, 3 },
    { preference::midiToNote, 3, 1 },         { preference::midiLoadsPresets, 3, 3 },
    { preference::optimizeOnGridExit, 4, 1 }, { preference::hideMouseOnDrag, 4, 2 },
    { preference::rightClickKnobMenu, 4, 3 }, { preference::contrastLabels, 5, 1 },
};
constexpr int columns = 5, rows = 3;
} // namespace

PAXE_SETTINGS::PAXE_SETTINGS()
{
    setOpaque (true);
    for (const auto& row : preference::rows)
    {
        // The row's index is also its slot in toggles, so cells, store() and setPreference() find
        // a switch without a search.
        auto& toggle = toggles[(size_t) row.index];
        toggle = std::make_unique<PAXE_SG_SELECTOR> (PAXE_SG_SELECTOR::Kind::toggle);
        toggle->onChoose = [this, id = row.index] { store (id); };
        toggle->onHover = [this, id = row.index] (bool isOver) { onHover (isOver ? id : -1); };
        toggle->add_selection (juce::translate (juce::String (row.label.data(), row.label.size())));
        addChildComponent (*toggle);
    }
    for (const auto& cell : cells)
        toggles[(size_t) cell.index]->setVisible (true);
}

void PAXE_SETTINGS::setPreference (int index, bool value)
{
    if (juce::isPositiveAndBelow (index, preference::count))
        toggles[(size_t) index]->setOn (value);
}

void PAXE_SETTINGS::store (int id)
{
    const auto value = toggles[(size_t) id]->isOn();
    // Switching the export folder on needs a folder first, so its message waits for the dialog;
    // switching it off is posted at once.
    if (id == preference::exportFolder && value)
        chooseExportFolder();
    else
        post (named (settingMessage::SetPreference{ id, value }));
}

void PAXE_SETTINGS::chooseExportFolder()
{
    dialogs.chooseFiles (juce::translate ("Set export directory"),
                         juce::File::getSpecialLocation (juce::File::userDesktopDirectory), {},
                         juce::FileBrowserComponent::openMode | juce::FileBrowserComponent::canSelectDirectories,
                         [this] (const juce::Array<juce::File>& folders)
                         {
                             post (named (settingMessage::SetPreference{ preference::exportFolder, true,
                                                                         folders.getFirst().getFullPathName() }));
                         });
}

//======================================================================================================================

void PAXE_SETTINGS::setOpen (bool isOpenNow)
{
    open = isOpenNow;
    animation.start();
}

void PAXE_SETTINGS::setPlace (juce::Rectangle<int> below)
{
    place = below;
    layOut();
}

bool PAXE_SETTINGS::advance (float seconds)
{
    const auto moved = follow (open_fade, open, 4.9f, seconds);
    if (moved)
        layOut();
    return moved;
}

void PAXE_SETTINGS::layOut()
{
    // Fast at first, slow at the end.
    const auto shown = juce::roundToInt (std::sqrt (open_fade) * (float) place.getHeight());
    // At a fade of 0.25 the root is 0.5, so half of the height shows already.
    setBounds (place.withHeight (shown));
    setVisible (shown > 0);
}

void PAXE_SETTINGS::resized()
{
    const auto margin = juce::roundToInt (0.12f * (float) place.getHeight());
    const auto inside = place.withZeroOrigin().reduced (margin, margin / 2);
    const auto width = inside.getWidth() / columns, height = inside.getHeight() / rows;
    // Cells are measured from the full height of place and hang from the lower edge, so they slide
    // down unsquashed while the page opens. With a place 200 high, margin is 24 and inside starts
    // at 12: row 1 lies at 100 - 200 + 12 = -88 when half open, and at 12 when open.
    for (const auto& [index, column, row] : cells)
        toggles[(size_t) index]->setBounds (inside.getX() + (column - 1) * width,
                                            getHeight() - place.getHeight() + inside.getY() + (row - 1) * height, width,
                                            height);
}

void PAXE_SETTINGS::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0xff101418));
    g.setColour (juce::Colour (0xff30363b));
    // The top edge lies one pixel outside and is clipped, so no line divides the page from what is
    // above.
    g.drawRect (getLocalBounds().withTop (-1));
}
