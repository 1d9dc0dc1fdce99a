/*
 * Lets a hand draw on the curve: a mouse position becomes an aim, a press turns the aim into a
 * gesture, and the gesture changes the shape in state.working until the release. mouseDown(),
 * mouseDrag() and mouseUp() begin, send and end one step there; endGesture() drops what wasn't
 * ended. shapeChanged(), shapeMoved() and windowChanged() mark what to redraw and start the
 * animation, whose steps run advance(). For the sound behind the shape, placeSound() tells the
 * engine which area to record for, and addSound() takes only records of that area.
 */
#include "editor/sgeditor/curve/PAXE_SG_EDITOR_CURVE_GL.h"

#include "editor/sgeditor/curve/SnapTargets.h"
#include "editor/widgets/CustomPopupMenu.h"
#include "editor/widgets/WheelSteps.h"
#include "modulation/ShapeFunctions.h"
#include "tables/Preferences.h"

PAXE_SG_EDITOR_CURVE_GL::PAXE_SG_EDITOR_CURVE_GL (EditedNode& n, ShapeEditorFrame& f)
    : node (n)
    , frame (f)
{
    addAndMakeVisible (drawing);
}

void PAXE_SG_EDITOR_CURVE_GL::resized()
{
    state.window.setSize (getWidth(), getHeight());
    drawing.setBounds (getLocalBounds());
    placeSound();
}

void PAXE_SG_EDITOR_CURVE_GL::visibilityChanged()
{
    endGesture();
    // If the first press of a double click made the curve appear, the second must not draw here;
    // mouseDown() ignores it while this is false.
    was_pressed = false;
    placeSound();
}

void PAXE_SG_EDITOR_CURVE_GL::shapeChanged()
{
    drawing.changed ({ CurveDrawing::marks });
    shapeMoved();
}

/** All that is marked besides its points stays as it is. */
void PAXE_SG_EDITOR_CURVE_GL::shapeMoved()
{
    drawing.shapeChanged();
    if (state.notes.isOn() || state.tool == ShapeTool::block)
        drawing.changed ({ CurveDrawing::top });
    animation.start();
}

void PAXE_SG_EDITOR_CURVE_GL::windowChanged()
{
    drawing.changedAll();
    animation.start();
}

//======================================================================================================================
// Edits by buttons

void PAXE_SG_EDITOR_CURVE_GL::edit (const std::function<void (PAXE_SHAPE&)>& change)
{
    // What the hand holds is dropped first, so that the edit doesn't land inside the hand's own
    // unfinished step.
    endGesture();
    state.preview.reset();
    state.working.edit (change);
    // The edit may have added or moved points, so which of them lie in the block is worked out
    // again.
    if (state.tool == ShapeTool::block)
        state.selectPoints (state.block);
    shapeChanged();
}

void PAXE_SG_EDITOR_CURVE_GL::showStep (bool isDone)
{
    // Highlights are only set to full here; fadePoints() lets them fall again as the animation
    // runs.
    if (isDone)
        for (auto& s : state.working.shape.segments)
            s.point_highlight = s.end_highlight = 1.0f;
    else
        drawing.refuse();
    if (isDone && state.hasBlock())
        drawing.flash (std::exchange (state.block, {}));
    state.preview.reset();
    shapeChanged();
}

void PAXE_SG_EDITOR_CURVE_GL::flash (juce::Range<float> range)
{
    drawing.flash (range);
    animation.start();
}

void PAXE_SG_EDITOR_CURVE_GL::showCaption (const juce::String& text)
{
    drawing.showCaption (text);
    animation.start();
}

void PAXE_SG_EDITOR_CURVE_GL::flashCaption (const juce::String& text)
{
    drawing.flashCaption (text);
    animation.start();
}

//======================================================================================================================
// Tools and settings

void PAXE_SG_EDITOR_CURVE_GL::setTool (ShapeTool tool)
{
    // Kept even when the call returns below: endGesture() hands it in again once the hand is free.
    next_tool = tool;
    if (isHeld() || tool == state.tool) // a key pressed while the hand draws counts from the next stroke on
        return;
    state.tool = tool;
    state.block = {};
    auto& shape = state.working.shape;
    if (tool == ShapeTool::block)
    {
        // What was selected point by point becomes the block.
        auto from = 1.0f, to = 0.0f;
        // from starts at 1 and to at 0, so with nothing selected no block is made. A lone point
        // gives from == to and no block either; points at 0.25 and 0.75 give 0.25..0.75.
        const auto take = [&] (bool isSelected, float x)
        {
            if (isSelected)
            {
                from = juce::jmin (from, x);
                to = juce::jmax (to, x);
            }
        };
        for (const auto& s : shape.segments)
        {
            take (s.point_selected, s.X1);
            take (s.end_selected, s.X2);
        }
        if (from < to)
            state.block = { from, to };
        state.selectPoints (state.block);
    }
    else if (Pencil::isPencil (tool))
        state.selectNone();
    drawing.changed ({ CurveDrawing::ground, CurveDrawing::top });
    shapeChanged();
    // The same place can mean something else to the new tool, so the aim is renewed without a move
    // of the mouse.
    if (hand)
        aim (*hand, juce::ModifierKeys::currentModifiers);
}

void PAXE_SG_EDITOR_CURVE_GL::holdSnap (bool isHeld)
{
    is_snap_held = isHeld;
    readSettings();
    // captionFor() reads the keys at the moment of the call, and showAim() would return early on
    // an unchanged aim, so the text is told again directly.
    if (shown_aim != Aim::nothing)
        tellAim();
}

void PAXE_SG_EDITOR_CURVE_GL::setPreference (int index, bool value)
{
    if (index == preference::invertWheelZoom)
        wheel_is_inverted = value;
    if (index == preference::wheelOpensEditor)
        wheel_closes_editor = value;
}

/** What the node says of grid, snap and notes. */
void PAXE_SG_EDITOR_CURVE_GL::readSettings()
{
    const auto& props = node.sg.SG_PROPS;
    const auto before = std::tuple (state.gridX, state.gridY, state.snaps, state.notes);
    const auto hadGridX = state.gridX;
    state.gridX = juce::jlimit (1, 64, props.SG_GRID_X);
    state.gridY = juce::jlimit (1, 64, props.SG_GRID_Y);
    state.snaps = props.SG_GRID_SNAP == 1 || is_snap_held;
    // NoteRows::heightOf() divides by the range, so it is kept at 0.01 or more.
    state.notes = { node.scale, node.rootNote, juce::jmax (0.01f, props.SGC_GUI_FOLLOW_OUT[sgc::range]),
                    props.SGC_GUI_FOLLOW_OUT[sgc::offset] };
    state.hasGrid = props.SG_MODE == sgMode::play;
    const auto& made = node.selectedShape().eS;
    namespace field = grid::field;
    // A level of 1 or more is taken up to 2, so 3 gives 2. Below that, a style whose index isn't 0
    // gives level 0, and with neither there is no level.
    const auto level = made[field::level] >= 1                   ? std::optional (juce::jmin (made[field::level], 2))
                       : grid::indexOf (made[field::style]) != 0 ? std::optional (0)
                                                                 : std::nullopt;
    // Has its own check, because the return below looks only at grid, snap and notes.
    if (std::exchange (state.gridLevel, level) != level)
        drawing.changed ({ CurveDrawing::top });
    if (before == std::tuple (state.gridX, state.gridY, state.snaps, state.notes))
        return;
    if (hadGridX != state.gridX && isShowing())
        flashCaption (juce::String (state.gridX));
    drawing.changed ({ CurveDrawing::ground, CurveDrawing::marks });
    animation.start();
}

//======================================================================================================================
// News

void PAXE_SG_EDITOR_CURVE_GL::follow()
{
    // With nothing new to take over, a gesture in progress goes on undisturbed.
    if (! state.working.follow())
        return;
    endGesture();
    if (state.tool == ShapeTool::block)
        state.selectPoints (state.block);
    shapeChanged();
}

void PAXE_SG_EDITOR_CURVE_GL::nodeOpened()
{
    endGesture();
    state.preview.reset();
    state.block = {};
    state.window.reset();
    opened_zoomed = was_pressed = false;
    state.working.follow();
    state.selectNone();
    // setTool() returns early when the tool stays the same, so block and selection are cleared
    // above and not left to it.
    setTool (static_cast<ShapeTool> (juce::jlimit (0, 5, node.sg.SG_PROPS.SG_PENCIL_MODE)));
    readSettings();
    // Values that arrive are held to 0..1, so -1 can't be mistaken for a place that plays.
    drawing.played (-1.0f, 0.0f);
    drawing.changedAll();
    placeSound();
}

void PAXE_SG_EDITOR_CURVE_GL::nodeChanged()
{
    follow();
    readSettings();
}

void PAXE_SG_EDITOR_CURVE_GL::morphMoved() { follow(); }

void PAXE_SG_EDITOR_CURVE_GL::showPreview (const std::optional<PAXE_SHAPE_Store>& mix)
{
    // Nothing is swapped under a running gesture, and ending a preview that isn't there causes no
    // redraw.
    if (isHeld() || (! mix && ! state.preview))
        return;
    constexpr std::uint32_t restMs = 400; // a hand over the canvas looks for the shape, also while MORPH is on its way
    // Only a new mix has to wait; ending the preview passes. After a move 250 ms ago the mix is
    // held back, after 400 ms it shows. The unsigned difference stays right when the counter wraps
    // round to 0.
    if (mix && juce::Time::getMillisecondCounter() - hand_moved_ms < restMs)
        return;
    state.preview = mix;
    shapeChanged();
}

void PAXE_SG_EDITOR_CURVE_GL::showRange (juce::Range<float> range)
{
    state.window.show (range);
    // closeWindow() reads and clears this: only a zoom that came in this way may close the editor.
    opened_zoomed = true;
    windowChanged();
    // show() jumps without a movement, so the engine can be told the final range at once.
    placeSound();
}

void PAXE_SG_EDITOR_CURVE_GL::valuesArrived (const shapeMessage::NodeValues& values)
{
    drawing.played (juce::jlimit (0.0f, 1.0f, values.in), values.out);
    if (values.node != node.sg.address())
        return;
    auto& follow = node.sg.SG_PROPS.SGC_GUI_FOLLOW_OUT;
    const auto hadRange = std::exchange (follow[sgc::range], values.range);
    const auto hadOffset = std::exchange (follow[sgc::offset], values.offset);
    if (hadRange != values.range || hadOffset != values.offset) // the notes beside the rows follow them
        readSettings();
}

void PAXE_SG_EDITOR_CURVE_GL::showSound (bool isShown)
{
    sound_shown = isShown;
    placeSound();
    windowChanged();
}

/** Has the engine record for what is on the canvas, column for column. */
void PAXE_SG_EDITOR_CURVE_GL::placeSound()
{
    const auto canvas = state.window.getCanvas().toNearestInt();
    // When there is nothing to record for, the trace shrinks to nothing and no message goes out.
    if (! isVisible() || ! sound_shown || ! node.isOpen() || ! node.hasMark (":OUTVISU") || canvas.isEmpty())
        return drawing.trace.setSize (0, 0);
    const auto shown = state.window.range();
    // Kept for two checks: addSound() compares each record with it, and advance() sees by its
    // window whether the range on screen has moved on.
    sound_area = { .element_index = -1,
                   .x = canvas.getX(),
                   .y = canvas.getY(),
                   .width = canvas.getWidth(),
                   .height = canvas.getHeight(),
                   .window_start = shown.getStart(),
                   .window_end = shown.getEnd() };
    node.post (named (ScopePlaced{ sound_area }));
    drawing.trace.setSize (sound_area.width, sound_area.height);
    drawing.changed ({ CurveDrawing::sound });
}

void PAXE_SG_EDITOR_CURVE_GL::addSound (const VISUALIZER_for_WTS_Structure& record)
{
    constexpr float thinnest = 0.001f, thickest = 1.5f, thicknessPerScale = 0.85f;
    // A record made for an earlier size or zoom no longer fits the columns and is left out; the
    // test of per_pixel guards the division. A stop_index of 300 at 4 per pixel lies at 75. A
    // scale of 1 is drawn 0.85 thick; 2 would give 1.7 and is held at 1.5.
    if (record.per_pixel > 0 && record.area == sound_area)
        drawing.addSound ({ (float) record.stop_index / (float) record.per_pixel, record.per_pixel,
                            juce::jlimit (thinnest, thickest, record.scale_factor * thicknessPerScale) },
                          record.points);
}

//======================================================================================================================
// The hand

CurvePointer PAXE_SG_EDITOR_CURVE_GL::pointerAt (const juce::MouseEvent& e)
{
    constexpr float click = 2.5f; // pixels that a hand may shake
    hand_moved_ms = juce::Time::getMillisecondCounter();
    // Keeps the largest distance, so a drag that comes back to its start still counts as moved.
    // mouseDown() sets it to 0 for the next press.
    furthest = juce::jmax (furthest, e.position.getDistanceFrom (e.mouseDownPosition));
    return { .pixel = e.position,
             .pressed = e.mouseDownPosition,
             .keys = e.mods,
             .hasMoved = furthest > click,
             .clicks = e.getNumberOfClicks(),
             .timeMs = static_cast<std::uint32_t> (e.eventTime.toMilliseconds()) };
}

/** Large across the canvas, beside the help line. */
juce::String PAXE_SG_EDITOR_CURVE_GL::captionFor (Aim what) const
{
    const auto adds = juce::ModifierKeys::currentModifiers.isShiftDown();
    if (what == Aim::magnifier)
        return juce::translate (state.window.isOpen() ? "UNZOOM - MOUSEWHEEL" : "ZOOM - MOUSEWHEEL");
    if (what == Aim::openGrid)
        return juce::translate (adds ? "ADD MESHMOD" : "START NEW MESHMOD");
    if (what == Aim::recallGrid)
        return juce::translate (adds ? "RECALL ADD MESHMOD" : "RECALL NEW MESHMOD");
    return {};
}

/** What a press would do now: in the help line, and large across the canvas when it is a button's. */
void PAXE_SG_EDITOR_CURVE_GL::tellAim()
{
    const auto caption = captionFor (shown_aim);
    const auto help = helpFor (shown_aim);
    drawing.showCaption (caption);
    frame.showHelp (caption.isNotEmpty() ? caption : juce::translate (help.title), juce::translate (help.line));
}

void PAXE_SG_EDITOR_CURVE_GL::showAim (Aim what)
{
    // Where the words change but the aim doesn't, as when a press on the magnifier opens the
    // window, this returns early and tellAim() has to be called directly.
    if (std::exchange (shown_aim, what) == what)
        return;
    tellAim();
    setMouseCursor (cursorFor (what));
}

void PAXE_SG_EDITOR_CURVE_GL::aim (juce::Point<float> pixel, juce::ModifierKeys keys)
{
    hand = pixel;
    const auto before = std::pair (state.aimed, state.pointer);
    state.aimed = aimAt (state, pixel);
    state.pointer = state.window.area().place (pixel);
    const auto what = state.aimed.aim;
    // Without shift, the place shown jumps to the nearest target for an end of a block; with shift
    // it stays under the pointer.
    if (what == Aim::selectBlock && ! keys.isShiftDown())
        state.pointer.x = snapTargets::nearest (snapTargets::forEnds (state.working.shape, state.gridX, state.block),
                                                state.pointer.x);
    showAim (what);

    const auto showsPlace = isAny (what, { Aim::addPoint, Aim::draw, Aim::selectBlock });
    // The pointer's place alone is a reason to redraw only while adding, drawing or selecting a
    // block is aimed at; for other aims a move within the same target changes nothing on screen.
    if (before.first == state.aimed && ! (showsPlace && before.second != state.pointer))
        return;
    drawing.changed ({ CurveDrawing::marks });
    if (before.first.aim != what || state.notes.isOn())
        drawing.changed ({ CurveDrawing::top });
    animation.start();
}

void PAXE_SG_EDITOR_CURVE_GL::mouseMove (const juce::MouseEvent& e)
{
    hand_moved_ms = juce::Time::getMillisecondCounter();
    // The preview stands in place of the shape that is edited, so it goes at the first move of the
    // hand.
    if (std::exchange (state.preview, std::nullopt))
        shapeChanged();
    aim (e.position, e.mods);
}

void PAXE_SG_EDITOR_CURVE_GL::mouseExit (const juce::MouseEvent&)
{
    if (isHeld())
        return;
    hand.reset();
    state.aimed = {};
    showAim (Aim::nothing);
    drawing.changed ({ CurveDrawing::marks, CurveDrawing::top });
    animation.start();
}

void PAXE_SG_EDITOR_CURVE_GL::mouseDown (const juce::MouseEvent& e)
{
    endGesture();
    furthest = 0.0f;
    if (! node.isOpen() || e.mods.isRightButtonDown())
        return;
    // A first press counts. A second one counts only if a first was taken here since
    // visibilityChanged(), nodeOpened() or a press for the grid cleared the flag.
    was_pressed |= e.getNumberOfClicks() < 2;
    if (! was_pressed)
        return;
    state.preview.reset();
    // Tool or shape may have changed since the mouse last moved, and press() acts on state.aimed,
    // so it is renewed first.
    aim (e.position, e.mods);
    press (pointerAt (e));
}

void PAXE_SG_EDITOR_CURVE_GL::press (const CurvePointer& pointer)
{
    const auto what = state.aimed.aim;
    if (what == Aim::openGrid || what == Aim::recallGrid)
    {
        was_pressed = false; // it was for the grid
        return what == Aim::openGrid ? frame.openGrid (pointer.keys.isShiftDown()) : frame.recallGrid();
    }
    if (what == Aim::magnifier)
    {
        if (state.window.isOpen())
            return closeWindow();
        return openWindow ({ 0.45f, 0.55f });
    }
    if (pointer.clicks < 2)
    {
        state.clicked = CurveState::Clicked::nothing;
        // Kept at the first press, since the gestures of a double click may change the block
        // before mouseDoubleClick() asks for it.
        block_before_click = state.block;
    }
    state.working.begin();
    gesture = gestureFor (state, Aimed (state.aimed), pointer);
    // This aim has no gesture, so the step begun above is dropped and not left open.
    if (gesture == nullptr)
        return state.working.drop();
    state.working.send();
    shapeChanged();
}

void PAXE_SG_EDITOR_CURVE_GL::mouseDrag (const juce::MouseEvent& e)
{
    if (! isHeld())
        return;
    const auto shown = state.window.range();
    // Aim, span and window are read after the drag, as it may change all three.
    gesture->drag (pointerAt (e));
    showAim (gesture->aim());
    frame.showSpan (spanInHand());
    state.working.send();
    // A gesture can move the window itself, and then everything is redrawn. For the three aims
    // below, shapeMoved() is enough, which leaves the marks alone.
    if (shown != state.window.range())
        windowChanged();
    else if (isAny (gesture->aim(), { Aim::dragsPoint, Aim::bendCurve, Aim::draw }))
        shapeMoved();
    else
        shapeChanged();
}

/** In steps of the grid: how far the block went, or how wide it is while an end of it is held. */
std::optional<float> PAXE_SG_EDITOR_CURVE_GL::spanInHand() const
{
    if (! isAny (gesture->aim(),
                 { Aim::selectBlock, Aim::moveBlockStart, Aim::moveBlockEnd, Aim::moveBlock, Aim::copyBlock,
                   Aim::repeatLeft, Aim::repeatRight, Aim::stretchLeft, Aim::stretchRight }))
        return std::nullopt;
    // With a grid of 16, a block moved from 0.25 to 0.5 reads 4, and moved back the other way -4.
    // Without blockBefore the width counts, so 0.125 reads 2. A result of 0 shows no span.
    const auto x = state.blockBefore ? state.block.getStart() - state.blockBefore->getStart() : state.block.getLength();
    return x != 0.0f ? std::optional (x * (float) state.gridX) : std::nullopt;
}

void PAXE_SG_EDITOR_CURVE_GL::mouseUp (const juce::MouseEvent& e)
{
    // Right clicks act on release; JUCE still reports the released button in the modifiers here.
    // mouseDown() has by then ended a gesture that was running.
    if (e.mods.isRightButtonDown())
    {
        if (! node.isOpen())
            return;
        if (state.aimed.aim == Aim::moveStart)
            return showStartMenu();
        return frame.chooseTool (state.tool == ShapeTool::points ? ShapeTool::block : ShapeTool::points);
    }
    if (! isHeld())
        return;
    gesture->release (pointerAt (e));
    // Has to come before endGesture(), which drops a step that is still open.
    state.working.end();
    endGesture();
    aim (e.position, e.mods);
}

void PAXE_SG_EDITOR_CURVE_GL::endGesture()
{
    if (! isHeld())
        return;
    // The gesture must be gone before setTool() below, which puts off a change of tool for as long
    // as isHeld() is true.
    gesture.reset();
    frame.showSpan ({});
    state.working.drop();
    shapeChanged();
    setTool (next_tool);
}

// JUCE calls this after the second release, so both presses have been through press() already.
// That is why the magnifier needs no further answer here.
void PAXE_SG_EDITOR_CURVE_GL::mouseDoubleClick (const juce::MouseEvent& e)
{
    if (! node.isOpen() || e.mods.isRightButtonDown() || ! was_pressed)
        return;
    aim (e.position, e.mods);
    const auto what = state.aimed.aim;
    if (what == Aim::thumb || what == Aim::zoomBar)
        return closeWindow();
    if (what == Aim::magnifier)
        return;

    state.working.begin();
    doubleClick (state, state.aimed);
    state.working.end();
    // With the block tool a double click toggles: a block that was there before the first press
    // flashes and goes, and without one the whole shape is selected. The start and points inside
    // the block are left out of this.
    if (state.tool == ShapeTool::block && what != Aim::moveStart && what != Aim::movePointsInBlock)
    {
        if (! block_before_click.isEmpty())
            drawing.flash (block_before_click);
        state.block = block_before_click.isEmpty() ? CurveWindow::whole : juce::Range<float>();
        state.selectPoints (state.block);
    }
    // The double click may have changed what lies under the pointer.
    aim (e.position, e.mods);
    shapeChanged();
}

//======================================================================================================================
// Zoom

void PAXE_SG_EDITOR_CURVE_GL::openWindow (juce::Range<float> range)
{
    state.window.open (range);
    // isOpen() is true from here on, before the movement begins, so the magnifier's caption can
    // change now.
    tellAim();
    windowChanged();
}

void PAXE_SG_EDITOR_CURVE_GL::closeWindow()
{
    endGesture();
    state.window.close();
    tellAim();
    // Nothing has moved yet, so nothing is marked for drawing; advance() does that at each step of
    // the closing.
    animation.start();
    if (std::exchange (opened_zoomed, false) && wheel_closes_editor)
        frame.closeEditor();
}

void PAXE_SG_EDITOR_CURVE_GL::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    // Turns are ignored until the window rests, so that the tail of one turn can't disturb the
    // zoom it has just set off.
    if (! node.isOpen() || isHeld() || ! state.window.rests())
        return;
    constexpr float perUnit = 0.68f;
    const auto direction = wheel.isReversed ? -1.0f : 1.0f;
    const auto isHeldDown = e.mods.isAnyModifierKeyDown();
    // With a modifier key down, the vertical wheel moves the window sideways; without one, the
    // horizontal wheel does.
    const auto aside = isHeldDown ? -wheel.deltaY : wheel.deltaX;
    if (state.window.isOpen() && aside != 0.0f)
    {
        // Scaled by the width, so a turn moves the same share of the canvas at each zoom: 0.5 at a
        // width of 0.1 moves the range by 0.034. At either end fitted() stops it without narrowing
        // it.
        state.window.open (state.window.range() - direction * aside * perUnit * state.window.width());
        windowChanged();
    }
    if (isHeldDown)
        return;

    // The sum rests at 0.5 and zooms only when it leaves 0..1, so small turns add up: two of 0.3
    // give 1.1 and zoom in. Then it starts again from 0.5.
    wheel_sum += (wheel_is_inverted ? -1.0f : 1.0f) * wheelSteps (wheel, perUnit);
    if (wheel_sum >= 0.0f && wheel_sum <= 1.0f)
        return;
    const auto isNearer = std::exchange (wheel_sum, restingWheel) > 1.0f;
    if (isNearer && ! state.window.isOpen())
    {
        constexpr float half = 0.05f;
        // The place under the pointer becomes the middle: 0.3 gives 0.25..0.35. Near an end
        // fitted() shifts the range, so 0.02 gives 0..0.1.
        const auto at = state.window.area().place (e.position).x;
        openWindow ({ at - half, at + half });
    }
    else if (! isNearer && state.window.isOpen())
    {
        SpentTurn::begin (e);
        closeWindow();
    }
}

//======================================================================================================================
// Where the shape starts

void PAXE_SG_EDITOR_CURVE_GL::showStartMenu()
{
    // Starts at 1, because a menu closed without a choice reports 0.
    enum
    {
        withoutCurve = 1,
        withCurve
    };
    const auto isSet = state.working.shape.ST != 0.0f;
    CustomPopupMenu menu;
    menu.menu.addItem (withCurve, juce::translate ("Reset Start With Curve"), isSet);
    menu.menu.addSeparator();
    menu.menu.addItem (withoutCurve, juce::translate ("Reset Start (Without Curve Shifting)"), isSet);
    menu.show (*this,
               [this, opened = node.at(), shape = node.selected()] (int choice)
               {
                   // The choice comes later, when another node or shape may be selected, and it
                   // must only touch the one the menu was opened for.
                   if (choice != 0 && node.isOpen() && opened == node.sg.address() && node.selected() == shape)
                       resetStart (choice == withCurve);
               });
}

void PAXE_SG_EDITOR_CURVE_GL::resetStart (bool withCurve)
{
    edit (
        [withCurve] (PAXE_SHAPE& shape)
        {
            // Needs the old ST, so it runs before ST is cleared: with 0.25 the shift is -0.25.
            if (withCurve)
                ShapeFunctions::Global_Functions_Shift (shape, -shape.ST);
            shape.ST = 0.0f;
        });
}

//======================================================================================================================

bool PAXE_SG_EDITOR_CURVE_GL::fadePoints (float seconds)
{
    constexpr float rise = 12.0f, fall = 5.0f, changeFall = 2.5f;
    auto moves = false;
    auto& segments = state.working.shape.segments;
    const auto& aimed = state.aimed;
    const auto isAimed = [&] (PAXE_SHAPE::Hit hit, size_t i)
    { return aimed.hit.hit == hit && aimed.hit.segment == static_cast<int> (i); };
    for (size_t i = 0; i < segments.size(); ++i)
    {
        auto& s = segments[i];
        using Hit = PAXE_SHAPE::Hit;
        // With || in place of |=, the first glow that moves would keep the others from being
        // stepped. The :: is needed because the member follow() hides the free function.
        moves |= ::follow (s.point_glow, s.point_selected || s.pointGrip.held || isAimed (Hit::point, i), rise, fall,
                           seconds);
        moves |= ::follow (s.handle_glow, s.handle_selected || s.handleGrip.held || isAimed (Hit::handle, i), rise,
                           fall, seconds);
        moves |= ::follow (s.end_glow, s.end_selected || s.endGrip.held || isAimed (Hit::finalPoint, i), rise, fall,
                           seconds);
        moves |= ::follow (s.point_highlight, false, changeFall, seconds);
        moves |= ::follow (s.end_highlight, false, changeFall, seconds);
    }
    if (moves)
        drawing.shapeChanged();
    return moves;
}

bool PAXE_SG_EDITOR_CURVE_GL::advance (float seconds)
{
    auto moves = fadePoints (seconds);
    // A sideways scroll changes the range of an open window without a movement, so this is false
    // at once and the sound is placed in the same step.
    if (state.window.advance (seconds))
    {
        drawing.changedAll();
        moves = true;
    }
    else if (sound_area.window_start != state.window.range().getStart()
             || sound_area.window_end != state.window.range().getEnd())
        placeSound(); // once it rests
    // drawing.advance() stands first so that it runs even when moves is already true. True asks
    // for another step.
    return drawing.advance (seconds) || moves;
}
