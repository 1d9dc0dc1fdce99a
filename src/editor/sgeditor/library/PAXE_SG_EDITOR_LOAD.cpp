/*
 * Shows two groups of tiles, an upper row of single shapes and a page of sets below, and sends
 * what is picked to the node as messages. Becoming visible starts it: the stored order is read,
 * the factory shapes fill the upper row, then readSets lists the folder and showPage reads the
 * shapes of one page. A click on a set puts its shapes in the upper row, a double click or a drop
 * sends them off. The sizes come from grid, so both groups share their columns, and a new size can
 * change how many sets fit on a page.
 */
#include "editor/sgeditor/library/PAXE_SG_EDITOR_LOAD.h"

#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"
#include "modulation/FactoryShapes.h"

namespace
{
constexpr int factoryShapes = 12;
constexpr int narrowestTile = 72;           // pixels
constexpr float flat = 0.46f, tall = 0.62f; // height of a tile by its width, in two rows and in one
constexpr int gap = 5;
constexpr int keysMs = 30;
} // namespace

PAXE_SG_EDITOR_LOAD::PAXE_SG_EDITOR_LOAD (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
    , sort_selector (PAXE_SG_SELECTOR::Kind::list)
    , prev_page_arrow (icons::previous())
    , next_page_arrow (icons::next())
    , close_box (icons::close())
{
    setOpaque (true);
    // The position in this list is the number kept in sort_mode, stored by writeOrder and given to
    // shapeSets::sort, so a new order can't be put in between without changing what the stored
    // numbers mean.
    for (const auto* order : { "NEWEST", "OLDEST", "FAVORITE", "LESS SHAPES", "MORE SHAPES" })
        sort_selector.add_selection (juce::translate (order));
    sort_selector.onChoose = [this] { sortSets(); };
    prev_page_arrow.onClick = [this] (const auto&) { showPage (set_page - 1); };
    next_page_arrow.onClick = [this] (const auto&) { showPage (set_page + 1); };
    close_box.onClick = [this] (const auto&) { frame.closeLibrary(); };
    factory_button.setText (juce::translate ("BACK TO FACTORY SHAPES"));
    factory_button.onClick = [this] (const auto&) { showFactory(); };
    close_box.setTitle (juce::translate ("CLOSE LIBRARY"));

    // The strip learns from this whether a whole set hangs over it. For a single shape, or a
    // component that is no tile, the answer is null.
    shape_strip.setOf = [] (const juce::Component& c)
    {
        const auto* tile = dynamic_cast<const LibraryTile*> (&c);
        return tile != nullptr && tile->isSet() ? &tile->getShapes() : nullptr;
    };
    shape_strip.onDrop = [this] (juce::Component& c, int shape)
    {
        if (auto* tile = dynamic_cast<LibraryTile*> (&c))
            drop (*tile, shape);
    };
    for (auto* part : std::initializer_list<juce::Component*>{ &sort_selector, &prev_page_arrow, &next_page_arrow,
                                                               &close_box, &factory_button, &shape_strip })
        addAndMakeVisible (part);
}

PAXE_SG_EDITOR_LOAD::~PAXE_SG_EDITOR_LOAD() { stopTimer(); }

void PAXE_SG_EDITOR_LOAD::visibilityChanged()
{
    if (! isVisible())
        return stopTimer();
    // The timer runs only while the library is visible; it watches the modifier keys.
    startTimer (keysMs);
    message = {};
    set_page = 0;
    // The order must be known before readSets sorts by it. showFactory also comes before readSets,
    // since it empties selected_set and showPage marks the tile that matches it.
    sort_mode = shapeSets::readOrder();
    sort_selector.select (sort_mode);
    showFactory();
    readSets();
    nodeChanged();
}

void PAXE_SG_EDITOR_LOAD::nodeChanged()
{
    if (isVisible())
        shape_strip.refresh();
}

void PAXE_SG_EDITOR_LOAD::morphMoved() { nodeChanged(); }

// Makes tiles up to the index asked for and keeps them for later use; those not needed are hidden.
// Each tile is held by its own pointer, so its address stays the same when the vector grows, which
// the callbacks that capture a tile by reference rely on.
LibraryTile& PAXE_SG_EDITOR_LOAD::tileAt (Tiles& tiles, size_t index)
{
    while (tiles.size() <= index)
    {
        auto& tile = *tiles.emplace_back (std::make_unique<LibraryTile>());
        addChildComponent (tile);
    }
    return *tiles[index];
}

void PAXE_SG_EDITOR_LOAD::say (const juce::String& what)
{
    message = what;
    repaint();
}

//======================================================================================================================
// The upper row

void PAXE_SG_EDITOR_LOAD::showFactory()
{
    std::vector<PAXE_SHAPE_Store> shapes (factoryShapes);
    for (int i = 0; i < factoryShapes; ++i)
        _fill_factory_shape (shapes[(size_t) i], i);
    // Any set that was selected is let go, both its mark and its file, so the next showPage won't
    // mark it again.
    clearSelection();
    selected_set = juce::File();
    show_factory = true;
    fillUpperRow (shapes);
}

void PAXE_SG_EDITOR_LOAD::showShapesOf (const LibraryTile& set)
{
    show_factory = false;
    fillUpperRow (set.getShapes());
}

// The shapes may belong to a tile of a set. That works because only tiles of the upper row are
// written here. An empty list, as from a set that couldn't be read, hides the whole row.
void PAXE_SG_EDITOR_LOAD::fillUpperRow (const std::vector<PAXE_SHAPE_Store>& shapes)
{
    for (size_t i = 0; i < shapes.size(); ++i)
    {
        auto& tile = tileAt (upper_tiles, i);
        tile.showShape (shapes[i]);
        tile.setAccent (node.accent());
        tile.setSelected (false);
        tile.onClick = [this, &tile] (const auto&)
        {
            clearSelection();
            tile.setSelected (true);
        };
        tile.onDoubleClick = [this, &tile] { append (tile.getShapes().front()); };
    }
    // Tiles left over from a longer row are hidden, not removed.
    for (size_t i = 0; i < upper_tiles.size(); ++i)
        upper_tiles[i]->setVisible (i < shapes.size());
    factory_button.setVisible (! show_factory);
    place (upper_tiles, upperRow());
    repaint();
}

void PAXE_SG_EDITOR_LOAD::clearSelection()
{
    for (auto* tiles : { &upper_tiles, &set_tiles })
        for (auto& tile : *tiles)
            tile->setSelected (false);
}

//======================================================================================================================
// The sets

void PAXE_SG_EDITOR_LOAD::readSets()
{
    const auto folder = shapeSets::folderFor (node.sg.SG_PROPS.SG_MODE);
    // Empty when the folder can be read, otherwise its path, which paint shows in place of the
    // sets.
    unreadable = folder.isDirectory() && folder.hasReadAccess() ? juce::String() : folder.getFullPathName();
    sets = shapeSets::list (folder);
    shapeSets::sort (sets, sort_mode);
    // The page is kept and showPage limits it. With 12 to a page, trashing the last of 13 sets on
    // the second page leads back to the first.
    showPage (set_page);
}

int PAXE_SG_EDITOR_LOAD::lastPage() const
{
    // With 25 sets and 12 to a page this is 24 / 12 = 2, the third page. Without sets it is 0, so
    // there is a page to show even then. A page_size of 0, as before the first showPage, counts as
    // 1.
    return juce::jmax (0, ((int) sets.size() - 1) / juce::jmax (1, page_size));
}

// Any page number will do, as it is limited to those that exist; the arrows simply pass one less
// or one more. page_size is set first because lastPage divides by it.
void PAXE_SG_EDITOR_LOAD::showPage (int page)
{
    page_size = setsPerPage();
    set_page = juce::jlimit (0, lastPage(), page);
    const auto first = set_page * page_size;
    const auto shown = juce::jlimit (0, page_size, (int) sets.size() - first);
    for (int i = 0; i < shown; ++i)
    {
        const auto& set = sets[(size_t) (first + i)];
        auto& tile = tileAt (set_tiles, (size_t) i);
        // Here the shapes are read from disk, again with each call, so this should run only when
        // the page, the order or the sets change.
        tile.showSet (set, shapeSets::read (set));
        tile.setAccent (node.accent());
        // Comparing files, not positions, lets the selection follow its set through sorting and
        // paging.
        tile.setSelected (set.first == selected_set);
        // The callbacks hold the place on the page. The set is found from set_page and page_size
        // when the click comes, so these two must fit the tiles that show.
        tile.onClick = [this, i] (const juce::ModifierKeys& keys) { clickSet (i, keys); };
        tile.onDoubleClick = [this, &tile]
        {
            loadSet (tile);
            frame.closeLibrary();
        };
        tile.onStar = [this, i] (int star) { rateSet (i, star); };
    }
    for (int i = 0; i < (int) set_tiles.size(); ++i)
        set_tiles[(size_t) i]->setVisible (i < shown);
    prev_page_arrow.setAvailable (set_page > 0);
    next_page_arrow.setAvailable (set_page < lastPage());
    place (set_tiles, getLocalBounds().withTop (setsBar().getBottom()));
    repaint();
}

// Any modifier key makes the click a move to the trash, with no question asked. A plain click
// selects the set and opens its shapes in the upper row.
void PAXE_SG_EDITOR_LOAD::clickSet (int i, const juce::ModifierKeys& keys)
{
    if (keys.isAnyModifierKeyDown())
        return trashSet (i);
    auto& tile = *set_tiles[(size_t) i];
    clearSelection();
    tile.setSelected (true);
    selected_set = sets[(size_t) (set_page * page_size + i)].first;
    showShapesOf (tile);
}

void PAXE_SG_EDITOR_LOAD::rateSet (int i, int star)
{
    auto& set = sets[(size_t) (set_page * page_size + i)];
    // The star that is already the rating takes it away: with a rating of 3, star 3 gives 0 and
    // star 4 gives 4. The sets aren't sorted again, so the tile stays under the pointer.
    const auto isKept = shapeSets::rate (set, set.rating == star ? 0 : star);
    set_tiles[(size_t) i]->setRating (set.rating);
    say (isKept ? juce::String() : juce::translate ("The stars could not be saved."));
}

void PAXE_SG_EDITOR_LOAD::trashSet (int i)
{
    const auto set = sets[(size_t) (set_page * page_size + i)];
    if (! shapeSets::trash (set))
        return say (juce::translate ("The set could not be moved to the trash."));
    // An older warning goes away. readSets repaints at its end, so say isn't needed.
    message = {};
    // The upper row would otherwise go on showing the shapes of a set that is gone.
    if (set.first == selected_set)
        showFactory();
    readSets();
}

void PAXE_SG_EDITOR_LOAD::loadSet (const LibraryTile& set)
{
    // An unreadable set has no shapes; sending it would replace those of the node with nothing.
    if (! set.getShapes().empty())
        node.send (shapeMessage::ReplaceAllShapes{ .shapes = set.getShapes() });
}

void PAXE_SG_EDITOR_LOAD::sortSets()
{
    // Choosing the same order again neither writes it nor leaves the page.
    if (sort_selector.selected() == sort_mode)
        return;
    sort_mode = sort_selector.selected();
    shapeSets::writeOrder (sort_mode);
    shapeSets::sort (sets, sort_mode);
    showPage (0);
}

//======================================================================================================================
// Into the node

void PAXE_SG_EDITOR_LOAD::append (const PAXE_SHAPE_Store& shape)
{
    // A full node takes no more shapes: the strip flashes and nothing is sent.
    if (node.count() >= (int) SG::maxShapes)
        return shape_strip.flashAll (juce::Colours::mediumvioletred);
    node.send (shapeMessage::AppendShape{ .content = shape });
}

// A set replaces all shapes of the node, wherever on the strip it falls. A single shape replaces
// the one it is dropped on, or is added when shape is negative.
void PAXE_SG_EDITOR_LOAD::drop (LibraryTile& tile, int shape)
{
    if (tile.isSet())
        loadSet (tile);
    else if (shape < 0)
        append (tile.getShapes().front());
    else
        node.send (shapeMessage::ReplaceShape{ .shape = shape, .content = tile.getShapes().front() });
}

//======================================================================================================================
// Places

int PAXE_SG_EDITOR_LOAD::top() const { return juce::jlimit (22, 40, juce::roundToInt (0.06f * (float) getHeight())); }
int PAXE_SG_EDITOR_LOAD::stripLeft() const { return getWidth() - juce::jlimit (84, 190, getWidth() / 10) - gap; }

// Finds the columns for the factory shapes, then the sets use the same ones. At a width of 1000,
// stripLeft is 895 and room 870, where 11 tiles of at least 77 would fit. Twelve shapes then need
// 2 rows, which are evened out to 6 columns, each 870 / 6 = 145 wide and 0.46 of that, 67, high.
PAXE_SG_EDITOR_LOAD::Grid PAXE_SG_EDITOR_LOAD::grid() const
{
    const auto room = stripLeft() - 5 * gap;
    const auto most = juce::jlimit (1, factoryShapes, room / (narrowestTile + gap));
    const auto rows = (factoryShapes + most - 1) / most;
    const auto columns = (factoryShapes + rows - 1) / rows;
    const auto width = room / columns;
    return { columns, width, juce::roundToInt ((rows > 1 ? flat : tall) * (float) width) };
}

juce::Rectangle<int> PAXE_SG_EDITOR_LOAD::upperRow() const
{
    const auto rows = (factoryShapes + grid().columns - 1) / grid().columns;
    return { 0, top(), stripLeft(), rows * grid().height };
}

juce::Rectangle<int> PAXE_SG_EDITOR_LOAD::setsBar() const
{
    return { 2 * gap, upperRow().getBottom() + gap, stripLeft() - 4 * gap, top() };
}

int PAXE_SG_EDITOR_LOAD::setsPerPage() const
{
    // At 1000 by 600 the bar ends at 211, and 384 pixels are left for rows of 67: 5 rows of 6, so
    // 30 sets. At least one row counts, even where there's no room for it.
    return grid().columns * juce::jmax (1, (getHeight() - setsBar().getBottom() - gap) / juce::jmax (1, grid().height));
}

void PAXE_SG_EDITOR_LOAD::place (Tiles& tiles, juce::Rectangle<int> area) const
{
    const auto [columns, width, height] = grid();
    // With 6 columns of 145, tile 7 stands in the second row and second column, at x = 10 + 145.
    // The gap is taken off the size here, as the grid counts it in.
    for (int i = 0; i < (int) tiles.size(); ++i)
        tiles[(size_t) i]->setBounds (2 * gap + i % columns * width, area.getY() + i / columns * height, width - gap,
                                      height - gap);
}

void PAXE_SG_EDITOR_LOAD::resized()
{
    if (getWidth() <= 0 || getHeight() <= 0)
        return;
    close_box.setBounds (getWidth() - top() - gap, 0, top(), top());
    shape_strip.setBounds (getLocalBounds()
                               .withLeft (stripLeft() + gap)
                               .withTrimmedRight (2 * gap)
                               .withTop (top() + gap)
                               .withTrimmedBottom (2 * gap));

    place (upper_tiles, upperRow());
    factory_button.setBounds (juce::Rectangle<int> (2 * gap + juce::jmax (110, getWidth() / 8), 2,
                                                    juce::jmax (130, getWidth() / 7), top() - 4));

    // The bar is cut from left to right, and the pieces thrown away leave room for the words that
    // paint writes between the controls. Their widths and the texts there belong together.
    auto bar = setsBar().reduced (0, 2);
    bar.removeFromLeft (juce::jmax (62, getWidth() / 13));
    prev_page_arrow.setBounds (bar.removeFromLeft (bar.getHeight()));
    bar.removeFromLeft (juce::jmax (30, getWidth() / 24));
    next_page_arrow.setBounds (bar.removeFromLeft (bar.getHeight()));
    bar.removeFromLeft (juce::jmax (46, getWidth() / 17));
    sort_selector.setBounds (
        bar.removeFromLeft (juce::jlimit (112, 190, getWidth() / 8))
            .withSizeKeepingCentre (juce::jlimit (112, 190, getWidth() / 8), juce::jmin (28, bar.getHeight())));

    place (set_tiles, getLocalBounds().withTop (setsBar().getBottom()));
    // The page is filled anew only if another number of sets fits now, since showPage reads files.
    // While hidden, page_size is left alone; the next opening works it out.
    if (isVisible() && std::exchange (page_size, setsPerPage()) != setsPerPage())
        showPage (set_page);
}

void PAXE_SG_EDITOR_LOAD::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (look::panel));
    const auto size = juce::jlimit (look::smallestText + 1.0f, 20.0f, 0.55f * (float) top());
    const auto write = [&] (const juce::String& words, juce::Rectangle<int> area, juce::Colour colour,
                            juce::Justification side = juce::Justification::centredLeft)
    {
        g.setColour (colour);
        g.setFont (uiFont (size));
        g.drawFittedText (juce::translate (words), area, side, 1, 0.75f);
    };

    const auto head = juce::Rectangle<int> (2 * gap, 0, stripLeft() - 4 * gap, top());
    write (show_factory ? "Factory Shapes" : "Individual Shapes", head, juce::Colour (look::value));
    write ("Double click to load, or drag here  >", head.withLeft (head.getCentreX()), juce::Colour (look::text),
           juce::Justification::centredRight);

    const auto bar = setsBar();
    write ("Morphings", bar, juce::Colour (look::value));
    // Not through write, as the numbers need no translation. Colour and font are still those of
    // "Morphings". Pages count from 0 inside and from 1 here.
    g.drawFittedText (juce::String (set_page + 1) + "/" + juce::String (lastPage() + 1),
                      bar.withLeft (prev_page_arrow.getRight()).withRight (next_page_arrow.getX()),
                      juce::Justification::centred, 1, 0.7f);
    write ("Sort by", bar.withLeft (next_page_arrow.getRight()).withRight (sort_selector.getX() - gap),
           juce::Colour (look::text), juce::Justification::centredRight);
    const juce::Colour warning (0xffff8c8c);
    const auto rest = bar.withLeft (sort_selector.getRight() + gap);
    // One place for three texts: a warning comes before the note on the held key, and that before
    // the hint.
    if (message.isNotEmpty())
        write (message, rest, warning, juce::Justification::centredRight);
    else if (delete_mode)
        write ("Click to move to trash", rest, warning, juce::Justification::centredRight);
    else if (! sets.empty())
        write ("Shift + click moves a set to the trash", rest, juce::Colour (look::hint),
               juce::Justification::centredRight);

    const auto below = getLocalBounds().withTop (bar.getBottom()).withRight (stripLeft()).reduced (2 * gap, 0);
    if (unreadable.isNotEmpty())
        write (juce::translate ("This folder could not be read:") + " " + unreadable, below, warning,
               juce::Justification::centred);
    else if (sets.empty())
        write ("Nothing kept yet: SAVE, in the panel, keeps all shapes as one set.", below, juce::Colour (look::text),
               juce::Justification::centred);
}

//======================================================================================================================
// The hand

void PAXE_SG_EDITOR_LOAD::mouseDown (const juce::MouseEvent&) { showFactory(); }

void PAXE_SG_EDITOR_LOAD::timerCallback()
{
    // The keys are asked for here because the library may not have the keyboard focus. Only a
    // change goes on to the tiles, hidden ones too, and repaints the text in the bar.
    const auto isHeld = juce::ModifierKeys::currentModifiers.isAnyModifierKeyDown();
    if (std::exchange (delete_mode, isHeld) == isHeld)
        return;
    for (auto& tile : set_tiles)
        tile->setDeleteMarked (delete_mode);
    repaint();
}
