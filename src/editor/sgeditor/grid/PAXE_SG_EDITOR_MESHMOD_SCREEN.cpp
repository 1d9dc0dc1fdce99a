/*
 * Lays out, paints and drives the chooser that stands in for the curve while the grid shapes the
 * node. Clicks on the tools become requests to the engine through node.ask(), and the answer
 * arrives in nodeChanged(), which compares the new notes with those in shown to decide what moves,
 * what is forgotten and what is redrawn. The title, the hints and the word on the done button are
 * worked out afresh from hovered, the level and isCancel() at each paint. Two fades and the delay
 * before a preview run in advance().
 */
#include "editor/sgeditor/grid/PAXE_SG_EDITOR_MESHMOD_SCREEN.h"

#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"
#include "tables/UserFolders.h"

namespace field = grid::field;
namespace action = grid::action;

namespace
{
// Every size here is in these units and is multiplied by getHeight() / drawnHeight, so the whole
// chooser scales with its height alone.
constexpr float drawnHeight = 462.0f; // of the chooser in a window that is 1000 pixels wide
// advance() hands the inverse to follow() as the rate at which splash goes back to 0.
constexpr float splashSeconds = 1.1f;

// The two files work in opposite senses: this one switches help off and the next switches the
// trace on. Without either file, help is on and the trace is off.
juce::File helpOffFile() { return userFolders::_get_path_QOLT_SHAPES_MESHMOD().getChildFile ("HELP.txt"); }
juce::File traceOnFile() { return userFolders::_get_path_QOLT_SHAPES_MESHMOD().getChildFile ("TRACE.txt"); }

/** A setting that is the presence of a file. */
void setFlag (const juce::File& file, bool isThere, const char* content)
{
    // A file that is there already keeps its content, since only its presence counts. The deletion
    // asks for existsAsFile(), so a folder of that name is left alone.
    if (isThere && ! file.exists())
        file.replaceWithText (content);
    else if (! isThere && file.existsAsFile())
        file.deleteFile();
}

// Picking a cell goes in, going back goes out, and a hive step moves up or down. Other actions,
// opening the grid among them, show the hive without a way.
HiveView::Way wayOf (int lastAction)
{
    using Way = HiveView::Way;
    switch (lastAction)
    {
        case action::pickedStyle:
        case action::pickedVariation: return Way::in;
        case action::backFromStyle:
        case action::backFromVariation: return Way::out;
        case action::hiveUp: return Way::up;
        case action::hiveDown: return Way::down;
        default: return Way::none;
    }
}
} // namespace

//======================================================================================================================

PAXE_SG_EDITOR_MESHMOD_SCREEN::Tool::Tool (PAXE_SG_EDITOR_MESHMOD_SCREEN& owner, Part p, Icon drawing)
    : IconButton (std::move (drawing))
    , screen (owner)
    , part (p)
{
    // The lambda holds this, so a tool has to stay where it was built; the screen keeps its tools
    // as plain members.
    onClick = [this] (const juce::ModifierKeys& keys) { screen.click (part, keys); };
    screen.addAndMakeVisible (this);
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::Tool::hoverChanged()
{
    // A button that turns up below a resting pointer counts as hovered for the base class, but not
    // for the title, as long as the pointer is still at openedAt. The name is cleared only if it
    // is this tool's own, because the next tool may have taken hovered before this one hears that
    // the pointer has left.
    IconButton::hoverChanged();
    if (isHovered() && juce::Desktop::getMousePosition() != screen.openedAt)
        screen.hovered = part;
    else if (screen.hovered == part)
        screen.hovered = Part::none;
    screen.repaint();
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::Tool::mouseMove (const juce::MouseEvent& e)
{
    // Moves over a tool reach the tool and not the screen, so the keys held are passed on; DONE or
    // CANCEL may depend on them.
    screen.modifierKeysChanged (e.mods);
    // Catches up once the pointer leaves openedAt within the button: the hover state has not
    // changed then, so nothing else would set the title.
    if (screen.hovered != part)
        hoverChanged();
}

/** The second press of a double click that opened or ended the grid means something else. */
void PAXE_SG_EDITOR_MESHMOD_SCREEN::Tool::mouseDown (const juce::MouseEvent& e)
{
    // The other tools take every press, so quick clicks on the hive tool each make a step.
    if (e.getNumberOfClicks() == 1 || (part != Part::done && part != Part::recall))
        IconButton::mouseDown (e);
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::Tool::paint (juce::Graphics& g)
{
    if (part != Part::done)
        return IconButton::paint (g);

    // The cross is centred half a height from the right edge, and the word ends 0.3 of a height to
    // its left. In a box 50 high, the cross is 21 wide and the gap is 15.
    const auto box = getLocalBounds().toFloat();
    const auto colour = gridArt::gold.interpolatedWith (juce::Colours::white, isHovered() ? 0.6f : 0.0f);
    const auto cross = juce::Rectangle<float> (0.42f * box.getHeight(), 0.42f * box.getHeight())
                           .withCentre ({ box.getRight() - 0.5f * box.getHeight(), box.getCentreY() });
    g.setColour (colour);
    g.setFont (uiFont (0.56f * box.getHeight()));
    g.drawText (juce::translate (screen.isCancel() ? "CANCEL" : "DONE"),
                box.withRight (cross.getX() - 0.3f * box.getHeight()), juce::Justification::centredRight, false);
    const auto width = juce::jmax (1.2f, 0.07f * box.getHeight());
    g.drawLine ({ cross.getTopLeft(), cross.getBottomRight() }, width);
    g.drawLine ({ cross.getTopRight(), cross.getBottomLeft() }, width);
}

//======================================================================================================================

PAXE_SG_EDITOR_MESHMOD_SCREEN::PAXE_SG_EDITOR_MESHMOD_SCREEN (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
    , back (*this, Part::back, gridArt::up())
    , recallTool (*this, Part::recall, gridArt::clock())
    , hiveTool (*this, Part::hive, icons::die())
    , trace (*this, Part::trace, gridArt::people())
    , help (*this, Part::help, icons::question())
    , done (*this, Part::done, {})
    , helpOn (! helpOffFile().existsAsFile())
    , traceOn (traceOnFile().existsAsFile())
{
    // Holds because paint() fills the whole area before anything else.
    setOpaque (true);
    addAndMakeVisible (hive);
    // The tools added themselves in their constructors, before the hive was added here, so without
    // this the hive would lie above them.
    hive.toBack();
    hive.showVisits (traceOn);
    hive.onSettled = [this]
    {
        // nodeChanged() took the pointed cell away when the hive was stepped. Once the new hive
        // rests, the cell below the hand is pointed at again; exchange() makes that happen once
        // for each step.
        if (std::exchange (hiveWasStepped, false))
            pointAt (hand);
    };
    hive.onArrival = [this] { node.ask (gridMessage::FlashAdded{}); };
    refreshTools();
}

// The note can be 3, when the core is locked, but there are three hives and three titles, so 3 is
// shown as level 2. Code that must tell the two apart reads notes()[field::level] itself.
int PAXE_SG_EDITOR_MESHMOD_SCREEN::level() const { return juce::jlimit (0, 2, notes()[field::level]); }
int PAXE_SG_EDITOR_MESHMOD_SCREEN::cellOf (int ofLevel) const { return notes()[(size_t) ofLevel]; }
bool PAXE_SG_EDITOR_MESHMOD_SCREEN::isCancel() const
{
    // Three cases cancel: a modifier held while no cell is pointed at, nothing picked yet, or a
    // session at whose end the user's own shapes come back anyway.
    return (modifierHeld && hive.pointedCell() == 0) || notes()[field::level] <= 0
           || node.ownWhenGridIsDone == Own::comeBack;
}

/** What becomes of the shapes that the grid set aside. */
juce::String PAXE_SG_EDITOR_MESHMOD_SCREEN::outcome() const
{
    return juce::translate (isCancel()                                   ? "Brings your shapes back"
                            : node.ownWhenGridIsDone == Own::areReplaced ? "Replaces your shapes"
                                                                         : "Adds to your shapes");
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::nodeOpened()
{
    // With shown at zero, the next nodeChanged() takes the grid as new. A preview still waiting is
    // dropped so that it does not reach the node just opened.
    shown = {};
    pendingPreview.reset();
    hive.point (0);
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::nodeChanged()
{
    // This comes before the early return so that a node without the grid sets shown to zero, and
    // the next opening counts as new again.
    const auto before = std::exchange (shown, node.isGridMade() ? notes() : std::array<int, 22>{});
    if (! node.isGridMade())
        return;

    // The engine sends the node more than once for one action; the way is gone once.
    const auto lastAction = notes()[field::lastAction];
    // A repeat of the node carries the same action as before and so is no news.
    const auto isNews = lastAction != action::none && lastAction != before[field::lastAction];
    const auto isNew = before[field::madeByGrid] != 1;
    // Only a real opening plays the emblem. Arriving at a node that the grid had already shaped is
    // new too, but goes straight to the hive.
    if (isNew && lastAction == action::opened)
    {
        splash = 1.0f;
        openedAt = juce::Desktop::getMousePosition();
        hovered = Part::none;
        animation.start();
    }
    // A new grid forgets from level 0 and a step from the present level; picks and ways back keep
    // what was visited.
    if (isNew || (isNews && (lastAction == action::hiveUp || lastAction == action::hiveDown)))
        hive.forgetVisits (isNew ? 0 : level());

    if (isNews && ! isNew)
    {
        hiveWasStepped = lastAction == action::hiveUp || lastAction == action::hiveDown;
        hive.point (0); // what lies below the pointer now was not listened to
    }
    // The way is given only for news within a grid already shown. A repeated or newly opened node
    // passes Way::none.
    hive.show ({ level(), node.accent(), grid::indexOf (cellOf (level())) },
               isNews && ! isNew ? wayOf (lastAction) : HiveView::Way::none,
               juce::jlimit (0, grid::cellsPerHive - 1, notes()[field::lastIndex]));

    // The notes up to and including the morph hold the chosen cells. When neither they nor the
    // level changed, the tools and the texts are still right and need no repaint.
    constexpr auto cellsEnd = field::morph + 1;
    if (isNew || before[field::level] != notes()[field::level]
        || ! std::equal (before.begin(), before.begin() + cellsEnd, notes().begin()))
    {
        refreshTools();
        repaint();
    }
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::refreshTools()
{
    // A recall point whose cells are all zero means that there is nothing to go back to.
    const auto hasRecall = recallPoint.style != 0 || recallPoint.variation != 0 || recallPoint.morph != 0;
    // Back and recall lie on the same spot. One needs a level above 0 and the other a level of 0
    // or less, so they are never visible together.
    back.setVisible (notes()[field::level] > 0);
    recallTool.setVisible (hasRecall && notes()[field::level] <= 0);
    // At level 3 the core is locked, and there is no hive to change.
    hiveTool.setVisible (notes()[field::level] < 3);
    trace.setOn (traceOn);
    help.setOn (helpOn);
    for (auto* tool : { &back, &recallTool, &hiveTool, &trace, &help })
        tool->setAccent (gridArt::levelColour (level(), node.accent()));
    // Its word comes from isCancel(), which depends on the level.
    done.repaint();
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::setLinks (std::array<float, 3> levels, float curve)
{
    // From this component's heights to the hive's: with the hive's top at 64, a row at 200 becomes
    // 136. The hive's place at the time of the call is used, so the links have to be set again
    // after a layout that moves it.
    for (auto& height : levels)
        height -= (float) hive.getY();
    hive.setLinks (levels, curve - (float) hive.getY());
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::setRecallPoint (const GridRequest& cells)
{
    recallPoint = cells;
    refreshTools();
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::showRate (const gridMessage::RateNotice& rate)
{
    constexpr std::array<std::pair<int, const char*>, 4> rates{
        { { 0, "RATE ONE BAR" }, { 1, "RATE 1/2 BAR" }, { 2, "RATE 4TH" }, { 16, "RATE BAR" } }
    };
    // A code that is not in the table leaves the present notice and its fade alone.
    for (const auto& [code, words] : rates)
        if (code == rate.state)
        {
            notice = juce::translate (words);
            noticeFade = 1.0f;
            animation.start();
        }
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::click (Part part, const juce::ModifierKeys& keys)
{
    // Once the grid no longer shapes the node, there is nothing that these requests could act on.
    if (! node.isGridMade())
        return;

    // The cases that ask the engine return at once, because its answer refreshes the screen
    // through nodeChanged(). The two switches change only this screen, so they go on to the
    // refresh at the end.
    switch (part)
    {
        case Part::back: return node.ask (gridMessage::GridBack{});
        case Part::recall: return MSH_Recall (true);

        case Part::hive:
            hive.forgetVisits (level());
            return node.ask (gridMessage::HiveStep{ .level = level(), .hives = keys.isRightButtonDown() ? -1 : 1 });

        case Part::trace:
            traceOn = ! traceOn;
            setFlag (traceOnFile(), traceOn, "trace on");
            hive.showVisits (traceOn);
            break;

        case Part::help:
            helpOn = ! helpOn;
            // Turned round, because this file stands for help being off.
            setFlag (helpOffFile(), ! helpOn, "help off");
            break;

        case Part::done:
            // isCancel() reads modifierHeld, so the keys of this very click are stored first, in
            // case they changed without a message before it.
            modifierHeld = ! isPlain (keys);
            leave (isCancel(), keys);
            // A left click leaves the grid and stays in the editor; another button closes the
            // editor too, after leave() has dealt with the shapes.
            if (! keys.isLeftButtonDown())
                frame.closeEditor();
            return;

        case Part::none: return;
    }
    refreshTools();
    repaint();
}

//======================================================================================================================

void PAXE_SG_EDITOR_MESHMOD_SCREEN::resized()
{
    // At a height of 924 the unit is 2, so the help button, drawn at 6, 428 with a side of 28,
    // lands at 12, 856 with a side of 56.
    const auto unit = (float) getHeight() / drawnHeight;
    const auto box = [unit] (float x, float y, float w, float h)
    { return juce::Rectangle<float> (x, y, w, h).transformedBy (juce::AffineTransform::scale (unit)).toNearestInt(); };

    // The width in drawn units, so that what hangs on the right edge can be placed with the same
    // box().
    const auto width = (float) getWidth() / unit;
    hive.setBounds (box (36.0f, 64.0f, width - 36.0f, drawnHeight - 64.0f - 44.0f));
    done.setBounds (box (width - 130.0f, 4.0f, 124.0f, 26.0f));
    help.setBounds (box (6.0f, drawnHeight - 34.0f, 28.0f, 28.0f));
    trace.setBounds (box (6.0f, drawnHeight - 70.0f, 28.0f, 28.0f));
    hiveTool.setBounds (box (6.0f, drawnHeight - 106.0f, 28.0f, 28.0f));
    back.setBounds (box (6.0f, 64.0f, 28.0f, 28.0f));
    recallTool.setBounds (back.getBounds());
}

juce::String PAXE_SG_EDITOR_MESHMOD_SCREEN::title() const
{
    // A hovered tool comes before the hive. Below that, the category of the pointed cell is named
    // on level 0 only, and cell 0 stands for no cell.
    switch (hovered)
    {
        case Part::back: return juce::translate ("UP");
        case Part::recall: return juce::translate ("RECALL");
        case Part::hive: return juce::translate ("RANDOMIZE");
        case Part::trace: return juce::translate (traceOn ? "TRACE ACTIVE" : "TRACE OFF");
        case Part::help: return juce::translate (helpOn ? "HELP ACTIVE" : "HELP OFF");
        case Part::done: return juce::translate (isCancel() ? "CANCEL" : "DONE");
        case Part::none: break;
    }

    const auto cell = hive.pointedCell();
    if (level() == 0 && cell > 0)
        return juce::translate (grid::categoryNames[(size_t) grid::categoryOf (cell)].data());
    constexpr std::array titles{ "CHOOSE LFO STYLE", "ADD MORE PATTERNS", "ADD ADV. PATTERNS" };
    return juce::translate (titles[(size_t) level()]);
}

std::vector<PAXE_SG_EDITOR_MESHMOD_SCREEN::Hint> PAXE_SG_EDITOR_MESHMOD_SCREEN::hints() const
{
    using gridArt::Gesture;
    const auto exit = juce::translate (isCancel() ? "CANCEL & EXIT EDITOR" : "DONE & EXIT EDITOR");
    const auto stay = juce::translate (isCancel() ? "CANCEL & STAY IN EDITOR" : "DONE & STAY IN EDITOR");
    switch (hovered)
    {
        case Part::back:
        case Part::recall:
        case Part::trace:
        case Part::help: return { { Gesture::left, title() } };
        case Part::hive:
            return { { Gesture::left, juce::translate ("Next hive") },
                     { Gesture::right, juce::translate ("Previous hive") },
                     { Gesture::wheel, juce::translate ("Far away") } };
        case Part::done:
        {
            std::vector<Hint> result{ { Gesture::left, stay }, { Gesture::right, exit } };
            // When the click cancels already, the hint about SHIFT would say nothing new.
            if (! isCancel())
                result.push_back ({ Gesture::none, juce::translate ("SHIFT = CANCEL") });
            return result;
        }
        case Part::none: break;
    }

    // Turning help off silences only the hints about cells; those of a hovered tool were returned
    // above.
    if (! helpOn)
        return {};
    const Hint hover{ Gesture::none, juce::translate ("Hover to preview") };
    // Uses the note and not level(), which would give a locked core the hints of level 2.
    switch (notes()[field::level])
    {
        case 1:
            return { hover,
                     { Gesture::left, juce::translate ("Click to add as new shape") },
                     { Gesture::right, juce::translate ("Right+Click to go on to morphs") } };
        case 2:
            return { hover,
                     { Gesture::left, juce::translate ("Click to add as new shape") },
                     { Gesture::right, juce::translate ("Right+Click to go back") },
                     { Gesture::left, juce::translate ("ALT+Click to keep it and leave") } };
        case 3:
            return { { Gesture::left, juce::translate ("Click to select another morphing") },
                     { Gesture::right, juce::translate ("Right+Click to go back") } };
        default:
            return { hover,
                     { Gesture::left, juce::translate ("Click to select a LFO Style") },
                     { Gesture::right, juce::translate ("Right+Click to adapt the rate") } };
    }
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::paint (juce::Graphics& g)
{
    const auto unit = (float) getHeight() / drawnHeight;
    const auto width = (float) getWidth();
    const auto lightest = gridArt::levelColour (level(), node.accent());
    const auto smallText = juce::jmax (look::smallestTextHeight, look::textHeight * unit);
    g.fillAll (juce::Colour (look::ground));
    g.setColour (juce::Colour (look::panel));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), look::panelCorner);
    if (! node.isGridMade())
        return;

    constexpr std::array captions{ "CHOOSE LFO STYLE", "SELECT VARIATION", "ADD MORPH(S)", "CORE LOCKED" };
    g.setFont (uiFont (smallText));
    g.setColour (notes()[field::level] > 0 ? lightest.interpolatedWith (juce::Colours::white, 0.4f)
                                           : juce::Colour (0xffdddddd));
    const auto caption = juce::translate (captions[(size_t) juce::jlimit (0, 3, notes()[field::level])]);
    // On level 0 with nothing hovered or pointed at, both would read the same, so the small one
    // gives way to the large title.
    if (caption != title())
        g.drawText (caption, juce::Rectangle<float> (16.0f * unit, 7.0f * unit, 0.3f * width, 20.0f * unit),
                    juce::Justification::centredLeft, false);

    const juce::Rectangle<float> titleBox (0.0f, 28.0f * unit, width, 34.0f * unit);
    g.setFont (uiFont (27.0f * unit));
    // Title and notice share a box but never show at once. The title is hidden while noticeFade is
    // 0.2 or more, and the notice is gone at 0.2. At 0.4 the notice has an alpha of 0.6 and the
    // title none; at 0.1 the title is back at 0.5.
    g.setColour (juce::Colours::white.withAlpha (juce::jmax (0.0f, 1.0f - 5.0f * noticeFade)));
    g.drawText (title(), titleBox, juce::Justification::centred, false);
    if (noticeFade > 0.0f)
    {
        g.setColour (gridArt::gold.withAlpha (juce::jlimit (0.0f, 1.0f, 3.0f * (noticeFade - 0.2f))));
        g.drawText (notice, titleBox, juce::Justification::centred, false);
    }

    if (helpOn || hovered == Part::done)
    {
        g.setFont (uiFont (juce::jmax (look::smallestTextHeight, 11.0f * unit)));
        g.setColour (juce::Colour (look::hint));
        g.drawText (outcome(),
                    juce::Rectangle<float> (0.5f * width, 7.0f * unit, 0.5f * width - 92.0f * unit, 20.0f * unit),
                    juce::Justification::centredRight, false);
    }
    paintHints (g);
}

void PAXE_SG_EDITOR_MESHMOD_SCREEN::paintHints (juce::Graphics& g) const
{
    const auto unit = (float) getHeight() / drawnHeight;
    const auto line = juce::Rectangle<float> (40.0f * unit, (float) getHeight() - 34.0f * unit,
                                              (float) getWidth() - 50.0f * unit, 28.0f * unit);
    const auto all = hints();
    auto size = juce::jmax (look::smallestTextHeight, look::textHeight * unit);

    // The 1.7 sizes beside the words make room for the picture of the mouse and a gap; the words
    // start at 1.6. The lambda reads size by reference, so it follows the shrinking below.
    const auto widthOf = [&] (const Hint& hint)
    { return uiFont (size).getStringWidthFloat (hint.words) + 1.7f * size; };
    const auto total = [&]
    {
        auto sum = 0.0f;
        for (const auto& hint : all)
            sum += widthOf (hint);
        return sum;
    };
    // Keeps 1.2 sizes of space for each hint and shrinks the text if the rest is too narrow: 600
    // of words in 480 gives 0.8 of the size, even if that is below the smallest text height. On a
    // very narrow line most is negative, and the size stays as it is.
    if (const auto most = line.getWidth() - 1.2f * size * (float) all.size(); total() > most && most > 0.0f)
        size *= most / total();

    // Measured again at the new size. An empty list counts as one here, so that nothing is divided
    // by zero.
    const auto space =
        juce::jmin (2.6f * size, (line.getWidth() - total()) / (float) juce::jmax ((size_t) 1, all.size()));
    // Centres the row, which has one gap fewer than it has hints.
    auto x = line.getCentreX() - 0.5f * (total() + space * ((float) all.size() - 1.0f));
    g.setFont (uiFont (size));
    for (const auto& hint : all)
    {
        const auto box = juce::Rectangle<float> (x, line.getY(), widthOf (hint), line.getHeight());
        gridArt::MSH_Draw_Mouse_in_rect (
            g, juce::Rectangle<float> (size, 1.35f * size).withCentre ({ x + 0.5f * size, box.getCentreY() }),
            hint.gesture, gridArt::levelColour (level(), node.accent()), 1.0f);
        g.setColour (juce::Colour (look::text));
        g.drawText (hint.words, box.withTrimmedLeft (1.6f * size), juce::Justification::centredLeft, false);
        x += box.getWidth() + space;
    }
}

bool PAXE_SG_EDITOR_MESHMOD_SCREEN::advance (float seconds)
{
    // Both calls are arguments, so both fades move on at each step; joined by ||, the second would
    // stand still while the first moves.
    const auto moved =
        anyMoved (follow (noticeFade, false, 0.7f, seconds), follow (splash, false, 1.0f / splashSeconds, seconds));
    if (moved)
        repaint();
    // Sends once, on the step that brings the pause to 0 or below: 0.05 seconds in steps of 0.02
    // ends on the third. Later steps find no pause and send nothing.
    if (previewPause > 0.0f && (previewPause -= seconds) <= 0.0f)
        sendPreview();
    // Read after sendPreview(), so a pause begun there also counts as something still running.
    return moved || previewPause > 0.0f;
}

/** The grid opens: its emblem, three cells in one. */
void PAXE_SG_EDITOR_MESHMOD_SCREEN::paintOverChildren (juce::Graphics& g)
{
    // Painted over the children, because the emblem has to cover the hive and the tools while it
    // shows.
    if (splash <= 0.0f || ! node.isGridMade())
        return;
    // As splash falls from 1 to 0, the light rises until 0.75, stays full until 0.4 and then
    // fades. At 0.9 it is 0.4.
    const auto light = juce::jmin (1.0f, 2.5f * splash) * juce::jmin (1.0f, 4.0f * (1.0f - splash));
    const auto size = 0.2f * (float) getHeight() * (1.15f - 0.15f * splash);
    const auto centre = getLocalBounds().toFloat().getCentre();
    // The cover stays at 0.94 until splash is about 0.43, then thins out and lets the hive
    // through.
    g.setColour (juce::Colour (look::panel).withAlpha (juce::jmin (0.94f, 2.2f * splash)));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), look::panelCorner);
    for (int ring = 0; ring < 3; ++ring)
    {
        const auto radius = size * (1.0f - 0.3f * (float) ring);
        // Each inner ring lags by 0.3, so the outer one lights first and goes out last. With a
        // light of 0.2 the alphas are 0.32, 0.02 and, after the limit, 0.
        g.setColour (gridArt::levelColour (ring, node.accent())
                         .withAlpha (juce::jlimit (0.0f, 1.0f, 1.6f * light - 0.3f * (float) ring)));
        g.strokePath (gridArt::hexagon (centre.translated (0.0f, -0.3f * size), radius),
                      juce::PathStrokeType (0.09f * size));
    }
    g.setColour (juce::Colours::white.withAlpha (light));
    g.setFont (uiFont (0.3f * size).withExtraKerningFactor (0.3f));
    g.drawText ("MESHMOD", getLocalBounds().toFloat().withTop (centre.y + 0.85f * size).withHeight (0.5f * size),
                juce::Justification::centred, false);
}
