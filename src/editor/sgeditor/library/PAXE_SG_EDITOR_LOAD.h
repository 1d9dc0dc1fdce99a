#pragma once

#include "editor/sgeditor/ShapeEditorParts.h"
#include "editor/sgeditor/library/LibraryTile.h"
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_BUTTON.h"
#include "editor/sgeditor/tiles/PAXE_ARRAY.h"
#include "editor/widgets/PAXE_SG_SELECTOR.h"

#include <memory>
#include <vector>

/** The library: shapes of the factory and the user's own sets, to be seen, rated and taken, beside the shapes of the
   open node. Owned by the frame; message thread.

    Each opening reads the folder, but only names, dates and ratings. Shapes are read for the page that shows. */
class PAXE_SG_EDITOR_LOAD final : public juce::Component,
                                  public ShapeEditorPart,
                                  public juce::DragAndDropContainer,
                                  private juce::Timer
{
public:
    PAXE_SG_EDITOR_LOAD (EditedNode&, ShapeEditorFrame&);
    ~PAXE_SG_EDITOR_LOAD() override;

    void nodeChanged() override;
    void morphMoved() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    void visibilityChanged() override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    using Tiles = std::vector<std::unique_ptr<LibraryTile>>;

    /** Where all tiles stand. Each row has as many as fit well. */
    struct Grid
    {
        int columns = 1;
        int width = 0, height = 0; // of a tile and the gap after it
    };

    // The upper row: the factory's shapes, or those of the selected set
    void showFactory();
    void showShapesOf (const LibraryTile&);
    void fillUpperRow (const std::vector<PAXE_SHAPE_Store>&);

    // The sets
    void readSets();
    void sortSets();
    void showPage (int page);
    int setsPerPage() const;
    int lastPage() const;
    void clickSet (int tile, const juce::ModifierKeys&);
    void rateSet (int tile, int star);
    void trashSet (int tile);
    void loadSet (const LibraryTile&);

    void append (const PAXE_SHAPE_Store&);
    void drop (LibraryTile&, int shape);
    void clearSelection();
    void say (const juce::String&);

    Grid grid() const;
    int top() const;
    int stripLeft() const;
    juce::Rectangle<int> upperRow() const;
    juce::Rectangle<int> setsBar() const;
    void place (Tiles&, juce::Rectangle<int>) const;
    LibraryTile& tileAt (Tiles&, size_t index);
    void timerCallback() override;

    EditedNode& node;
    ShapeEditorFrame& frame;

    std::vector<shapeSets::Set> sets;
    juce::String unreadable; // the folder they should be in
    int sort_mode = 0;
    int set_page = 0, page_size = 0;
    juce::File selected_set;
    bool show_factory = true;
    bool delete_mode = false; // a modifier key is held
    juce::String message;     // what went wrong last

    Tiles upper_tiles, set_tiles; // of both some may be hidden
    PAXE_SG_SELECTOR sort_selector;
    IconButton prev_page_arrow, next_page_arrow, close_box;
    PAXE_SG_EDITOR_BUTTON factory_button{ {} };
    PAXE_ARRAY shape_strip{ node, frame };
};
