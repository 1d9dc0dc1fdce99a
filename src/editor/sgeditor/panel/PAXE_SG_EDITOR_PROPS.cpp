/*
 * Builds the panel from the table buttonRows and keeps it in step with the node, the tool in hand
 * and the held keys. Presses go out through the rows' own functions, messages to the node or calls
 * of the frame; changes come back through nodeChanged, morphMoved and showTool, which refresh the
 * controls. A timer polls the modifier keys, since Shift holds the snap and Alt and Command lend a
 * tool. The member aimed points to the row under the pointer and steers the help line and the
 * caption. Deleting shapes goes through a menu and a question, each checked against the node's
 * stand.
 */
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_PROPS.h"

#include "editor/widgets/CustomPopupMenu.h"
#include "editor/widgets/Icons.h"
#include "editor/widgets/Look.h"
#include "editor/widgets/Typeface.h"
#include "editor/widgets/WheelSteps.h"
#include "tables/Preferences.h"

#include <numeric>

namespace
{
constexpr int keysMs = 30; // how soon a held key chooses its tool
constexpr int lastRow = 9; // of the tools
constexpr int helpRow = 4;
constexpr float helpHeight = 1.4f; // of the other rows'

const juce::StringArray morphModes{ "OFF", "SMOOTH", "LINEAR" };
} // namespace

PAXE_SG_EDITOR_PROPS::PAXE_SG_EDITOR_PROPS (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
    , add_shape_button (icons::plus())
    , close_box (icons::close())
    , echo_button (icons::sound())
{
    // Button i belongs to row i of the table; refreshButtons and resized count on that. The
    // callbacks and aimed keep references to rows, so the table must outlive the panel.
    for (const auto& row : buttonRows)
    {
        auto& button =
            *buttons.emplace_back (std::make_unique<PAXE_SG_EDITOR_BUTTON> (row.icon != nullptr ? row.icon() : Icon()));
        button.setTitle (juce::translate (row.title));
        // A row without a drawing shows the first word of its title. For the grid's numbers
        // refreshButtons puts the value there instead.
        if (row.icon == nullptr)
            button.setText (juce::translate (row.title).upToFirstOccurrenceOf (" ", false, false));
        button.onClick = [this, &row] (const Keys& keys) { row.press (*this, keys); };
        button.onHover = [this, &row] (bool isOver)
        {
            aimed = isOver ? &row : nullptr;
            showAimed();
        };
        addAndMakeVisible (button);
    }
    mode_button.onClick = [this] (const auto&) { cycleMorphMode(); };
    mode_button.onHover = [this] (bool isOver) { help (isOver, "MORPH MODE", "(Off / Smooth / Linear)"); };
    add_shape_button.onClick = [this] (const Keys& keys) { addShape (keys); };
    add_shape_button.onHover = [this] (bool isOver)
    { help (isOver, "ADD NEW SHAPE", "duplicate, or right-click(+alt,+shift) to init"); };
    close_box.onClick = [this] (const auto&) { frame.closeEditor(); };
    close_box.onHover = [this] (bool isOver) { help (isOver, "CLOSE", "(Keyboard ESC if in pref)"); };

    morph_knob.onHover = [this] (bool isOver) { help (isOver, "SHAPE SELECT", "Morph (SHIFT to see points)"); };
    // Turning and letting go send different messages with the same value: MoveComponent for each
    // step of the way, SetComponent once at the end.
    morph_knob.onMove = [this] (float value)
    { node.send (shapeMessage::MoveComponent{ .component = sgc::morph, .value = value }); };
    morph_knob.onRelease = [this] (float value)
    { node.send (shapeMessage::SetComponent{ .component = sgc::morph, .value = value }); };

    mode_button.setTitle (juce::translate ("MORPH MODE"));
    add_shape_button.setTitle (juce::translate ("ADD NEW SHAPE"));
    close_box.setTitle (juce::translate ("CLOSE"));
    echo_button.setTitle (juce::translate ("ECHO DISPLAY"));
    // The frame isn't told of this first state; showSound is called only on a click.
    echo_button.setOn (true);
    echo_button.onClick = [this] (const auto&)
    {
        echo_button.setOn (! echo_button.isOn());
        frame.showSound (echo_button.isOn());
    };

    echo_button.onHover = [this] (bool isOver)
    {
        help (isOver, "ECHO DISPLAY", "(Echoes Wave Displays)");
        frame.showCaption (isOver ? juce::translate ("ECHO DISPLAY") : juce::String());
    };

    shape_manager.onMenu = [this] (int shape) { openDeleteMenu (shape); };
    shape_manager.onHover = [this] (bool isOver) { help (isOver, "SHAPE MANAGER", "(Drag to exchange)"); };
    // Needs the buttons made above: it lights that of the first tool and fills the help bar.
    showTool (shown_tool);
    for (auto* part : std::initializer_list<juce::Component*>{ &mode_button, &add_shape_button, &close_box, &morph_knob,
                                                               &help_bar, &value_label, &shape_manager, &echo_button })
        addAndMakeVisible (part);
    startTimer (keysMs);
}

PAXE_SG_EDITOR_PROPS::~PAXE_SG_EDITOR_PROPS() { stopTimer(); }

//======================================================================================================================
// The shapes

namespace
{
/** What the right click on a shape offers to delete. */
struct DeleteRow
{
    const char *item, *title, *message;
    bool before, after;
};
constexpr std::array deleteRows{
    DeleteRow{ "Delete Before...", "Delete Before this shape ?", " shapes before this one will be deleted.", true,
               false },
    DeleteRow{ "Delete Other shapes...", "Delete Other shapes ?", " other shapes will be deleted.", true, true },
    DeleteRow{ "Delete After...", "Delete After this shape ?", " shapes after this one will be deleted.", false, true },
};

// Lists the shapes a row would delete, in rising order and without the clicked one. For shape 2 of
// 5, "before" gives 0 and 1, "after" gives 3 and 4, and "other" gives all four.
std::vector<int> shapesOf (const DeleteRow& row, int shape, int count)
{
    std::vector<int> shapes;
    for (int i = 0; i < count; ++i)
        if ((row.before && i < shape) || (row.after && i > shape))
            shapes.push_back (i);
    return shapes;
}
} // namespace

void PAXE_SG_EDITOR_PROPS::openDeleteMenu (int shape)
{
    // A single shape has no others to delete.
    if (node.count() < 2)
        return;
    CustomPopupMenu popup;
    for (int i = 0; i < (int) deleteRows.size(); ++i)
    {
        const auto& row = deleteRows[(size_t) i];
        // Items count from 1, because 0 stands for a menu closed without a choice. Rows that would
        // delete nothing are greyed out, as "before" is for the first shape.
        popup.menu.addItem (i + 1, juce::translate (row.item), ! shapesOf (row, shape, node.count()).empty());
    }
    popup.show (*this,
                [this, shape, stand = node.stand()] (int item)
                {
                    if (item > 0 && stand == node.stand())
                        askToDelete (shape, item - 1);
                });
}

void PAXE_SG_EDITOR_PROPS::askToDelete (int shape, int item)
{
    const auto& row = deleteRows[(size_t) item];
    // The list is made once, so the number in the question and the shapes deleted after it are the
    // same. The stand is checked again when the answer comes.
    const auto shapes = shapesOf (row, shape, node.count());
    frame.boxes().question (juce::translate (row.title),
                            juce::translate ("The ") + juce::String (shapes.size()) + juce::translate (row.message)
                                + "\n\n" + juce::translate ("Press OK to proceed."),
                            [this, shapes, stand = node.stand()] (bool isSure)
                            {
                                if (isSure && stand == node.stand())
                                    node.send (shapeMessage::DeleteShapes{ .shapes = shapes });
                            });
}

//======================================================================================================================
// What it shows

void PAXE_SG_EDITOR_PROPS::nodeChanged()
{
    const auto stored = node.sg.SG_PROPS.SG_PENCIL_MODE;
    // Takes over the tool stored in the node, if the number is one of a tool. While Alt or Command
    // is held, the tool in hand differs from the stored one on purpose, and following the node
    // would take it away.
    if (! alt_held && ! command_held && stored != (int) shown_tool
        && juce::isPositiveAndNotGreaterThan (stored, (int) ShapeTool::block))
        frame.chooseTool ((ShapeTool) stored, true);
    refreshButtons();
    morphMoved();
    // Gathers what paint depends on and repaints only if some of it changed. It must come after
    // morphMoved, which sets the visibility read here through showParts.
    const Drawn now{ node.name(), node.accent(), isGridShown(), echo_button.isVisible(), morph_knob.isVisible() };
    if (std::exchange (drawn, now) != now)
        repaint();
}

void PAXE_SG_EDITOR_PROPS::morphMoved()
{
    morph_knob.setValue (node.sg.SG_PROPS.SGC_GUI_CURRENT_IN[sgc::morph]);
    shape_manager.refresh();
    showParts();
}

void PAXE_SG_EDITOR_PROPS::refreshButtons()
{
    const auto& props = node.sg.SG_PROPS;
    const auto accent = node.accent();
    for (size_t i = 0; i < buttons.size(); ++i)
    {
        const auto& row = buttonRows[i];
        auto& button = *buttons[i];
        // Only a tool fills its whole plate with the accent. The other rows colour just their
        // drawing or text.
        button.setColour (accent, row.shows == Shows::tool);
        switch (row.shows)
        {
            case Shows::tool: button.setOn (row.tool == shown_tool); break;
            // A held Shift lights the snap too, though the node's own setting stays as it is.
            case Shows::snap: button.setOn (shift_held || props.SG_GRID_SNAP == 1); break;
            case Shows::link: button.setOn (props.SG_GRID_XY_LINK == 1); break;
            case Shows::gridX: button.setText (juce::String (props.SG_GRID_X), "X"); break;
            case Shows::gridY: button.setText (juce::String (props.SG_GRID_Y), "Y"); break;
            case Shows::nothing: break;
        }
    }
    // The number picks a name from morphModes, so a stored value outside 0 to 2 is brought into
    // that range first.
    const auto mode = juce::jlimit (0, 2, props.SG_SHAPE_MORPH_MODE);
    mode_button.setColour (accent, false);
    mode_button.setText (juce::translate (morphModes[mode]));
    mode_button.setOn (mode > 0);
    morph_knob.setAccent (accent);
    add_shape_button.setAccent (accent);
    add_shape_button.setOn (true);
}

void PAXE_SG_EDITOR_PROPS::showParts()
{
    // The grid panel takes the place of the tools, so one of the two is hidden. The shape manager
    // stays in view beside it, but locked.
    const auto isGrid = isGridShown();
    for (auto& button : buttons)
        button->setVisible (! isGrid);
    for (auto* part :
         std::initializer_list<juce::Component*>{ &mode_button, &add_shape_button, &help_bar, &value_label })
        part->setVisible (! isGrid);
    // The knob shows only in modes 0 to 2. Its bounds are kept while hidden, and the captions in
    // paint still measure from them.
    morph_knob.setVisible (! isGrid && juce::isPositiveAndNotGreaterThan (node.sg.SG_PROPS.SG_MODE, 2));
    if (grid_panel != nullptr)
        grid_panel->setVisible (isGrid);
    echo_button.setVisible (node.hasMark (":OUTVISU"));
    shape_manager.setLocked (isGrid);
}

// The panel is only referred to, not owned, so it must live as long as this one. It is added
// hidden, given its place, and then shown if the grid is open.
void PAXE_SG_EDITOR_PROPS::setGridPanel (juce::Component& panel)
{
    grid_panel = &panel;
    addChildComponent (panel);
    resized();
    showParts();
}

void PAXE_SG_EDITOR_PROPS::showTool (ShapeTool tool)
{
    shown_tool = tool;
    shape_manager.setSpeedsEditable (tool == ShapeTool::block);
    refreshButtons();
    // What a press would do can depend on the tool in hand, so the text of the button under the
    // pointer is written anew.
    if (aimed != nullptr)
        return showAimed();
    showHelp ({}, {});
}

void PAXE_SG_EDITOR_PROPS::flashShape (int shape) { shape_manager.flashShape (shape); }
void PAXE_SG_EDITOR_PROPS::flashAll (juce::Colour colour) { shape_manager.flashAll (colour); }
void PAXE_SG_EDITOR_PROPS::showValue (const juce::String& text) { value_label.show (text); }

// While a span is set, the header shows it in place of the node's name; an empty one brings the
// name back.
void PAXE_SG_EDITOR_PROPS::showSpan (std::optional<float> gridSteps)
{
    if (std::exchange (shown_span, gridSteps) != gridSteps)
        repaint (header());
}

void PAXE_SG_EDITOR_PROPS::showHelp (const juce::String& title, const juce::String& line)
{
    if (title.isEmpty()) // nothing is under the pointer: the tool in hand
    {
        // The row found is used without a check, so each tool that showTool can get needs a row of
        // its own in the table. Its title must not be empty, or this call would repeat itself.
        const auto row = std::ranges::find_if (buttonRows, [this] (const auto& r)
                                               { return r.shows == Shows::tool && r.tool == shown_tool; });
        return showHelp (juce::translate (row->title), juce::translate (row->line));
    }
    const auto text = line.isEmpty() ? title : title + "\n" + line;
    // The mask keeps 24 bits of the hash, so the number is never negative, and equal texts get
    // equal numbers.
    help_bar.set_Current_Help (text, text.hashCode() & 0xffffff);
}

void PAXE_SG_EDITOR_PROPS::help (bool isOver, const char* title, const char* line)
{
    // Goes by way of the frame, not to the bar directly. Empty texts stand for the tool in hand.
    if (isOver)
        frame.showHelp (juce::translate (title), juce::translate (line));
    else
        frame.showHelp ({}, {});
}

/** What a press would do now: in the help line and, if it changes the shape, large across the curve. */
void PAXE_SG_EDITOR_PROPS::showAimed()
{
    if (aimed == nullptr)
    {
        // The pointer has left the button, so both the caption and its help must go.
        frame.showCaption ({});
        return frame.showHelp ({}, {});
    }
    using While = Otherwise::While;
    const auto isStamp = shown_tool == ShapeTool::attack || shown_tool == ShapeTool::decay;
    const auto& [when, otherTitle] = aimed->otherwise;
    // A row can name a second meaning, valid while Shift is down or while the attack or decay tool
    // is in hand. It has a title but no line of its own, so the line is left empty then.
    const auto isOther = (when == While::shiftIsHeld && juce::ModifierKeys::currentModifiers.isShiftDown())
                         || (when == While::stampIsInHand && isStamp);
    const auto title = juce::translate (isOther ? otherTitle : aimed->title);
    frame.showHelp (title, isOther ? juce::String() : juce::translate (aimed->line));
    // Only rows below the help bar get the large caption. A title with a second part after " /" is
    // cut there.
    frame.showCaption (aimed->row > helpRow ? title.upToFirstOccurrenceOf (" /", false, false) : juce::String());
}

void PAXE_SG_EDITOR_PROPS::setPreference (int index, bool value)
{
    if (index == preference::wheelTurnsKnobs)
        morph_knob.setWheelEnabled (value);
    else if (index == preference::hideMouseOnDrag)
        morph_knob.setPointerHidden (value);
    else if (index == preference::invertWheelZoom)
        wheel_reversed = value;
}

//======================================================================================================================
// Places

juce::Rectangle<int> PAXE_SG_EDITOR_PROPS::header() const
{
    // 7% of the height, at least 20 pixels: 42 of 600.
    return getLocalBounds().withHeight (juce::jmax (20, juce::roundToInt (0.07f * (float) getHeight())));
}

juce::Rectangle<int> PAXE_SG_EDITOR_PROPS::toolArea() const
{
    // In a panel of 280 by 600 the margin is 10. The tools reach from x = 10 to 167, as a third of
    // the width and two margins are left free on the right for the column of shapes. They start at
    // y = 123 and end at 590.
    const auto margin = juce::jmax (4, getWidth() / 28);
    return getLocalBounds()
        .withTop (juce::roundToInt (0.205f * (float) getHeight()))
        .withTrimmedBottom (margin)
        .withTrimmedLeft (margin)
        .withTrimmedRight (getWidth() / 3 + 2 * margin);
}

void PAXE_SG_EDITOR_PROPS::resized()
{
    const auto tools = toolArea();
    // Too small to lay out, as before the first real size: the parts keep the bounds they had.
    if (tools.isEmpty())
        return;
    const auto margin = tools.getX();

    auto top = header();
    close_box.setBounds (top.removeFromRight (top.getHeight()));
    echo_button.setBounds (top.withTrimmedLeft (margin / 2).withWidth (top.getHeight()));

    auto column = getLocalBounds().withTrimmedRight (margin).withLeft (tools.getRight() + margin);
    column.setTop (header().getBottom());
    // The button fills the strip between header and tools, so the shape manager below it starts
    // level with the tools.
    add_shape_button.setBounds (column.removeFromTop (tools.getY() - column.getY()).reduced (0, margin / 2));
    shape_manager.setBounds (column.withBottom (tools.getBottom()));

    // The strip over the tools. With 81 pixels between header and tools, the caption takes 23 and
    // half a margin 5, which leaves 53 for the knob and the mode button.
    auto morph = tools.withTop (header().getBottom()).withBottom (tools.getY());
    constexpr int leastHeight = 30; // below, the knob takes the room of its caption
    const auto captionHeight =
        morph.getHeight() < leastHeight ? 0 : juce::jmax (12, juce::roundToInt (0.28f * (float) morph.getHeight()));
    morph.removeFromBottom (captionHeight + margin / 2);
    morph_knob.setBounds (morph.removeFromLeft (juce::jmax (morph.getHeight(), tools.getWidth() / 3 - margin)));
    mode_button.setBounds (morph.withTrimmedLeft (margin).withSizeKeepingCentre (
        morph.getWidth() - margin, juce::jmax (14, juce::roundToInt (0.7f * (float) morph.getHeight()))));

    const auto gap = (float) juce::jmax (2, tools.getWidth() / 40);
    // Rows run from 0 to 9, and the help row counts as 1.4, so the height is shared by 10.4. One
    // gap is added first, because each cell gives up a gap at its lower end and the last one falls
    // outside. With 467 pixels and a gap of 3, a row gets 470 / 10.4, about 45.
    const auto rowHeight = ((float) tools.getHeight() + gap) / ((float) lastRow + helpHeight);
    const auto cell = [&] (int row, float from, float to)
    {
        const auto width = (float) tools.getWidth() + gap;
        // Rows after the help row move down by the 0.4 it has more than the others.
        const auto y = (float) tools.getY() + rowHeight * ((float) row + (row > helpRow ? helpHeight - 1.0f : 0.0f));
        // from and to are parts of the width, again with one gap added. At a width of 157 and a
        // gap of 3, a cell from 0.5 to 1 runs from x = 90 to 167, flush with the right edge of the
        // tools.
        return juce::Rectangle<float>::leftTopRightBottom ((float) tools.getX() + from * width, y,
                                                           (float) tools.getX() + to * width - gap,
                                                           y + rowHeight * (row == helpRow ? helpHeight : 1.0f) - gap)
            .toNearestInt();
    };
    for (size_t i = 0; i < buttons.size(); ++i)
        buttons[i]->setBounds (cell (buttonRows[i].row, buttonRows[i].from, buttonRows[i].to));
    help_bar.setBounds (cell (helpRow, 0.0f, 1.0f));
    // Value and help share one place; the label lies over the bar.
    value_label.setBounds (help_bar.getBounds());
    // Reaches up to the header, over the room of the knob and the mode button, which are hidden
    // while it shows.
    if (grid_panel != nullptr)
        grid_panel->setBounds (tools.withTop (header().getBottom()));
}

void PAXE_SG_EDITOR_PROPS::paint (juce::Graphics& g)
{
    g.setColour (juce::Colour (look::panel));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), 6.0f);

    const auto tools = toolArea();
    auto top = header()
                   .withLeft (echo_button.isVisible() ? echo_button.getRight() + 2 : tools.getX())
                   .withTrimmedRight (header().getHeight());
    const auto size = juce::jlimit (12.0f, 30.0f, 0.62f * (float) top.getHeight());
    if (! isGridShown())
    {
        const auto font = uiFont (juce::jmax (look::smallestText, 0.65f * size));
        const auto words = juce::translate ("<SWITCH>");
        g.setFont (font);
        g.setColour (node.accent().withAlpha (header_hover ? 1.0f : 0.75f));
        // The word is cut from the right of the header first, so the name gets what is left and
        // shrinks to fit.
        g.drawText (words, top.removeFromRight (font.getStringWidth (words) + 2), juce::Justification::centredRight,
                    false);
    }
    g.setFont (uiFont (size));
    g.setColour (juce::Colour (look::value));
    // A span is written with two decimals, 1.5 as 1.50.
    g.drawFittedText (shown_span ? juce::String (*shown_span, 2) : node.name().toUpperCase(), top,
                      juce::Justification::centredLeft, 1, 0.7f);

    // Captions below what they name
    g.setFont (uiFont (juce::jlimit (look::smallestText, 20.0f, 0.026f * (float) getHeight() + 2.0f)));
    g.setColour (juce::Colour (look::text));
    const auto caption = [&] (const juce::Component& part, const char* words)
    {
        // The room is what resized left between knob and tools. Where it gave the caption no
        // height, too little remains and nothing is written.
        const auto room = part.getBounds().withTop (morph_knob.getBottom()).withBottom (tools.getY()).expanded (2, 0);
        if (part.isVisible() && (float) room.getHeight() >= look::smallestText)
            g.drawFittedText (juce::translate (words), room, juce::Justification::centred, 1, 0.7f);
    };
    caption (morph_knob, "MORPH");
    caption (mode_button, "MORPH MODE");
}

//======================================================================================================================
// The hand

void PAXE_SG_EDITOR_PROPS::mouseMove (const juce::MouseEvent& e)
{
    const auto isOver = header().contains (e.getPosition());
    // The word in the header brightens under the pointer, so only crossing its edge needs a
    // repaint.
    if (std::exchange (header_hover, isOver) != isOver)
        repaint (header());
}

void PAXE_SG_EDITOR_PROPS::mouseExit (const juce::MouseEvent&)
{
    header_hover = false;
    repaint (header());
}

void PAXE_SG_EDITOR_PROPS::mouseDown (const juce::MouseEvent& e)
{
    // The close and echo buttons lie on the header but take their own clicks, so this is the free
    // part between them.
    if (! isGridShown() && header().contains (e.getPosition()))
        frame.switchNode();
}

void PAXE_SG_EDITOR_PROPS::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    constexpr float stepsPerTurn = 5.0f;
    if (isGridShown() || SpentTurn::goesOn (e))
        return;
    // Small turns add up until a whole step is reached: three of 0.4 make 1.2, which gives one
    // step and leaves 0.2 for the next. An event gives one step at most, and what is over stays in
    // the sum.
    wheel_accumulator += (wheel_reversed ? -1.0f : 1.0f) * wheelSteps (wheel, stepsPerTurn);
    if (std::abs (wheel_accumulator) < 1.0f)
        return;
    const auto up = wheel_accumulator > 0.0f;
    wheel_accumulator -= up ? 1.0f : -1.0f;
    stepGrid (true, up, e.mods.isShiftDown());
}

/** A key that is held chooses a tool for as long. When that tool was chosen already, letting go leads back to the
 * points. */
void PAXE_SG_EDITOR_PROPS::holdKey (bool isDown, bool& wasDown, ShapeTool tool)
{
    // The timer calls this all the time, and only a change of the key goes on. The caller's flag
    // is changed before the frame is called, so a nodeChanged that follows from it finds the new
    // state.
    if (std::exchange (wasDown, isDown) == isDown)
        return;
    // The node's stored tool decides what comes after the key. With line stored, Alt brings step
    // and letting go brings line back; with step stored, letting go of Alt leads to points.
    const auto chosen = (ShapeTool) node.sg.SG_PROPS.SG_PENCIL_MODE;
    if (isDown)
        frame.chooseTool (tool, true);
    else if (chosen == tool)
        frame.chooseTool (ShapeTool::points);
    else
        frame.chooseTool (chosen, true);
}

void PAXE_SG_EDITOR_PROPS::timerCallback()
{
    // Out of sight, the key flags stay as they were. A key let go meanwhile is noticed at the
    // first call after the panel shows again.
    if (! isShowing() || ! node.isOpen())
        return;
    const auto keys = juce::ModifierKeys::currentModifiers;
    if (std::exchange (shift_held, keys.isShiftDown()) != keys.isShiftDown())
    {
        frame.holdSnap (shift_held);
        // Shift changes the light of the snap button and perhaps the meaning of the button under
        // the pointer, so both are brought up to date at once.
        refreshButtons();
        if (aimed != nullptr)
            showAimed();
    }
    holdKey (keys.isAltDown(), alt_held, ShapeTool::step);
    holdKey (keys.isCommandDown(), command_held, ShapeTool::line);
}
