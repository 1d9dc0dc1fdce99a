/*
 * The shape library is worked here as a user would: sets are written as files into the user's
 * folder, the library is opened by its button, and its tiles are clicked, double-clicked or
 * dropped on the strip of the node's shapes. The outcome is read from starts(), which gives an
 * empty list when engine and window differ, so one comparison checks both. What concerns ratings,
 * trash and saving is checked in the folder itself.
 */
#include "tables/SafeFile.h"
#include "tables/UserFolders.h"
#include "tests/CpuTime.h"
#include "tests/FullDisk.h"
#include "tests/editor/ShapeEditorWindow.h"

namespace
{
using Keys = juce::ModifierKeys;

constexpr int left = Keys::leftButtonModifier;

// Factory shapes that begin at different heights.
constexpr int fromBottom = 4, fromMiddle = 5, fromTop = 11;

struct ShapeLibrary : ShapeEditorWindow
{
    // The folder goes with each test, so no set is left over for the next one to count.
    ~ShapeLibrary() override { folder.deleteRecursively(); }

    // Writes one file per shape, numbered from 0: two numbers under "Foo" give Foo_0.xml and
    // Foo_1.xml, which the library shows as one set.
    void keep (const juce::String& name, const std::vector<int>& numbers) const
    {
        for (size_t i = 0; i < numbers.size(); ++i)
        {
            PAXE_SHAPE_Store shape;
            _fill_factory_shape (shape, numbers[i]);
            SG::Save_Shape_to_Path (folder.getChildFile (name + "_" + juce::String (i) + ".xml"), shape);
        }
    }

    void openLibrary()
    {
        // The part is found whether it is visible or not, hence the check that the click has
        // really brought it up.
        click ("LOAD MORPH");
        library = find<PAXE_SG_EDITOR_LOAD>();
        ASSERT_TRUE (library->isVisible());
    }

    // Gathered anew on each call, because the tiles on show change with a click on a set or with
    // the page.
    std::vector<LibraryTile*> tiles (bool areSets) const
    {
        auto found = all<LibraryTile> (*library);
        std::erase_if (found, [=] (const auto* tile) { return tile->isSet() != areSets; });
        return found;
    }

    // A shape from 0 on is hit in the centre of its tile. With -1 the drop goes to the strip's
    // lower left corner, beside the tiles, which adds the shape at the end.
    void drop (LibraryTile& tile, int shape)
    {
        auto& strip = *all<PAXE_ARRAY> (*library).front();
        const auto shapes = all<NodeTile> (strip);
        const auto at =
            shape >= 0 ? shapes[(size_t) shape]->getBounds().getCentre() : strip.getLocalBounds().getBottomLeft();
        const juce::DragAndDropTarget::SourceDetails details ("QOLT CURVE", &tile, at);
        strip.itemDragEnter (details);
        strip.itemDropped (details);
        play (3);
    }

    juce::File folder = userFolders::_get_path_QOLT_SHAPES_LFO();
    PAXE_SG_EDITOR_LOAD* library = nullptr;
};
} // namespace

TEST_F (ShapeLibrary, GivesSingleShapesAndWholeSets)
{
    setShapes ({ fromBottom, fromBottom });
    keep ("Foo", { fromTop, fromMiddle, fromTop });
    openLibrary();
    EXPECT_EQ (tiles (false).size(), 12u);
    ASSERT_EQ (tiles (true).size(), 1u);

    // A double click on a single shape appends it and leaves the library open.
    tiles (false)[fromMiddle]->onDoubleClick();
    play (3);
    EXPECT_EQ (starts(), (std::vector{ 0.0f, 0.0f, 0.5f }));

    // On the shape under the pointer, whichever was selected before.
    drop (*tiles (false)[fromTop], 1);
    EXPECT_EQ (starts(), (std::vector{ 0.0f, 1.0f, 0.5f }));
    EXPECT_EQ (frame->getNode().selected(), 1);
    drop (*tiles (false)[fromTop], -1);
    EXPECT_EQ (starts(), (std::vector{ 0.0f, 1.0f, 0.5f, 1.0f }));

    // A set shows its shapes, and the factory's come back.
    drag (*tiles (true)[0], { 5.0f, 30.0f }, { 5.0f, 30.0f });
    EXPECT_EQ (tiles (false).size(), 3u);
    // A press on the library itself, beside the tiles, leaves the set again.
    library->mouseDown (mouse (*library, {}, {}, left));
    EXPECT_EQ (tiles (false).size(), 12u);

    // One sees beforehand that it replaces all.
    auto& strip = *all<PAXE_ARRAY> (*library).front();
    const juce::DragAndDropTarget::SourceDetails details ("QOLT CURVE", tiles (true)[0], {});
    EXPECT_EQ (all<NodeTile> (strip).size(), 4u);
    // The strip shows the set's three shapes while it hovers, and its own four again when the drag
    // leaves. The node isn't touched until the drop.
    strip.itemDragEnter (details);
    EXPECT_EQ (all<NodeTile> (strip).size(), 3u);
    strip.itemDragExit (details);
    EXPECT_EQ (all<NodeTile> (strip).size(), 4u);

    drop (*tiles (true)[0], 0);
    EXPECT_EQ (starts(), (std::vector{ 1.0f, 0.5f, 1.0f }));
    // Back to one shape, for the drop has already left the set's three and the double click would
    // otherwise change nothing one could see.
    setShapes ({ fromBottom });
    tiles (true)[0]->onDoubleClick();
    play (3);
    EXPECT_EQ (starts(), (std::vector{ 1.0f, 0.5f, 1.0f }));
    EXPECT_FALSE (library->isVisible());
}

TEST_F (ShapeLibrary, RatesAndTrashesSetsInTheirFiles)
{
    keep ("Foo", { fromTop, fromMiddle });
    keep ("Bar", { fromBottom });
    // A file that can't be read as a shape still counts as a set and gets its tile: Foo, Bar and
    // Bad make three.
    replaceFileSafely (folder.getChildFile ("Bad_0.xml"), "damaged");
    openLibrary();
    ASSERT_EQ (tiles (true).size(), 3u);
    // Foo is the only set with two shapes. It is looked up for each use and never held across a
    // change.
    const auto foo = [this]
    {
        for (auto* tile : tiles (true))
            if (tile->getShapes().size() == 2)
                return tile;
        return (LibraryTile*) nullptr;
    };
    // The rating lies beside the set's first shape, as plain text.
    const auto stars = folder.getChildFile ("Foo_0.txt");
    foo()->onStar (3);
    EXPECT_EQ (stars.loadFileAsString(), "3");
    {
        // The disk is full only within this scope. The failed write has to leave the old rating
        // whole, neither empty nor 5.
        const FullDisk disk;
        foo()->onStar (5);
    }
    EXPECT_EQ (stars.loadFileAsString(), "3");
    // Giving the rating a set already has takes it away, and the file with it.
    foo()->onStar (3);
    EXPECT_FALSE (stars.exists());

    // The click's own keys count, also when nobody has seen them pressed. A double click takes one set, not two.
    auto& tile = *foo();
    drag (tile, { 5.0f, 30.0f }, { 5.0f, 30.0f }, left | Keys::shiftModifier);
    EXPECT_FALSE (folder.getChildFile ("Foo_0.xml").exists());
    EXPECT_EQ (tiles (true).size(), 2u);

    // What another instance has saved is there at the next opening.
    click ("CLOSE LIBRARY");
    keep ("New", { fromTop });
    openLibrary();
    // Foo is in the trash, so Bar, Bad and New are left.
    EXPECT_EQ (tiles (true).size(), 3u);
}

TEST_F (ShapeLibrary, TrashesWhatWasClickedOnAnyPage)
{
    constexpr int count = 100;
    // Tens and units give each of the hundred sets a pair of shapes of its own, so a set can be
    // recognised by its content on any page.
    for (int i = 0; i < count; ++i)
        keep ("Set" + juce::String (i), { i % 10, i / 10 });
    openLibrary();
    auto arrows = all<IconButton> (*library);
    // Only buttons that lie directly on the library are kept, without those inside its tiles. The
    // second of them turns to the next page.
    std::erase_if (arrows, [this] (auto* button) { return button->getParentComponent() != library; });
    const auto first = tiles (true)[0]->getShapes();
    arrows[1]->onClick ({});
    const auto clicked = tiles (true)[0]->getShapes();
    // If the page hadn't turned, the rest would prove nothing about later pages.
    ASSERT_FALSE (clicked == first);

    drag (*tiles (true)[0], { 5.0f, 30.0f }, { 5.0f, 30.0f }, left | Keys::shiftModifier);
    const auto rest = shapeSets::list (folder);
    EXPECT_EQ (rest.size(), count - 1u);
    // The number alone would also be right if the set at the same place on the first page had
    // gone, so each remaining file is read.
    EXPECT_TRUE (std::ranges::none_of (rest, [&] (const auto& set) { return shapeSets::read (set) == clicked; }));
}

TEST_F (ShapeLibrary, TellsAnUnreadableFolderFromAnEmptyOne)
{
    const auto picture = [this]
    {
        openLibrary();
        const auto image = library->createComponentSnapshot ({ 0, library->getHeight() / 2, 800, 100 }); // of the sets
        click ("CLOSE LIBRARY");
        juce::MemoryOutputStream png;
        juce::PNGImageFormat().writeImageToStream (image, png);
        return png.getMemoryBlock();
    };
    const auto empty = picture();
    // Two pictures of the same state must be equal to the byte, or the difference below could come
    // from the drawing.
    EXPECT_EQ (picture(), empty);
    folder.deleteRecursively();
    // With a file in its place the folder can't be listed, which has to look different from a
    // folder without sets.
    folder.create(); // as a file
    EXPECT_NE (picture(), empty);
}

TEST_F (ShapeLibrary, OpensAtOnceWithThousandsOfSets)
{
    keep ("Set", { fromTop, fromMiddle, fromBottom });
    for (int i = 0; i < 2000; ++i)
        for (int k = 0; k < 3; ++k)
            folder.getChildFile ("Set_" + juce::String (k) + ".xml")
                .copyFileTo (folder.getChildFile ("S" + juce::String (i) + "_" + juce::String (k) + ".xml"));
    // The best of three rounds counts, so a single slow one doesn't fail the test. The button's
    // action is called directly to keep the frames that play() runs out of the measurement.
    auto best = 1.0e9;
    for (int i = 0; i < 3; ++i)
    {
        const CpuTime time;
        find<IconButton> ("LOAD MORPH")->onClick ({});
        best = std::min (best, time.milliseconds());
        play (1);
        click ("CLOSE LIBRARY");
    }
    EXPECT_LT (best, 200.0);
}

TEST_F (ShapeLibrary, HandsOnWhatWasMadeToTheNextInstance)
{
    setShapes ({ fromBottom });
    openLibrary();
    tiles (false)[fromMiddle]->onDoubleClick();
    tiles (false)[fromTop]->onDoubleClick();
    play (3);
    click ("CLOSE LIBRARY");
    auto& column = *find<PAXE_ARRAY>();
    const auto onTile = [&] (int shape)
    { return all<NodeTile> (column)[(size_t) shape]->getBounds().getCentre().toFloat(); };
    drag (column, onTile (2), onTile (0));
    EXPECT_EQ (starts(), (std::vector{ 1.0f, 0.0f, 0.5f }));
    // Gives one shape a speed of its own, so that there is something besides the order to lose.
    all<NodeTile> (column)[0]->rate_box.type ("2");
    click ("SAVE MORPH");

    const auto sets = shapeSets::list (folder);
    ASSERT_EQ (sets.size(), 1u);
    juce::MemoryBlock project;
    processor.getStateInformation (project);
    PAXEAudioProcessor other;
    other.setStateInformation (project.getData(), (int) project.getSize());
    const auto& address = processor.chain.openNode.address;
    const auto& opened = other.chain.get_SG (address.rack, address.level, 0, address.index)->SG_LFO_SHAPE;
    const auto kept = shapeSets::read (sets.front());
    const auto& playing = engineNode().SG_LFO_SHAPE;
    ASSERT_EQ (kept.size(), playing.size());
    ASSERT_EQ (opened.size(), playing.size());
    // The saved set and the second instance are held against what plays here. Heights may differ
    // by a rounding, speeds may not.
    for (size_t i = 0; i < playing.size(); ++i)
        for (const auto* shape : { &kept[i], &opened[i] })
        {
            EXPECT_NEAR (shape->segments.front().Y1, playing[i].segments.front().Y1, 1.0e-4f);
            EXPECT_EQ (shape->SP, playing[i].SP);
        }
    // Speeds that were all the same would pass the comparison above as well. Exactly one 2 shows
    // that the typed speed has been saved.
    EXPECT_EQ (std::ranges::count (kept, 2.0f, &PAXE_SHAPE_Store::SP), 1);
}
