/*
 * Ties each button of the table to its action and carries out the actions that need more than one
 * call. A press gets the panel and the click's modifier keys through a plain function pointer.
 * Tools, undo, clipboard and library go straight to the frame. Grid, snap, link and morph mode are
 * written to the node's own properties first, then sent as a message, and frame.nodeEdited() comes
 * last. Adding, aligning and optimising shapes only send a message and leave those properties
 * alone.
 */
#include "editor/sgeditor/panel/PAXE_SG_EDITOR_PROPS.h"
#include "editor/widgets/Icons.h"

int nextGridStep (int cells, bool up, bool isFine)
{
    constexpr std::array steps{ 2, 3, 4, 6, 8, 12, 16, 24, 32, 48, 64 };
    // Going round is settled first, for fine steps too. It also keeps the searches below inside
    // the array: there is then a larger step to find on the way up and a smaller one on the way
    // down.
    if (up ? cells >= steps.back() : cells <= steps.front())
        return up ? steps.front() : steps.back();
    if (isFine)
        return up ? cells + 1 : cells - 1;
    // Values between the steps, left by fine stepping, go to the nearest step in the direction
    // asked for: 5 goes up to 6 and down to 4, while 16 goes to 24 or 12.
    return up ? *std::ranges::upper_bound (steps, cells) : *(std::ranges::lower_bound (steps, cells) - 1);
}

template <ShapeTool tool>
void PAXE_SG_EDITOR_PROPS::choose (PAXE_SG_EDITOR_PROPS& p, const Keys&)
{
    p.frame.chooseTool (tool);
}

template <ShapeFunction function>
void PAXE_SG_EDITOR_PROPS::run (PAXE_SG_EDITOR_PROPS& p, const Keys&)
{
    p.frame.runFunction (function);
    // Flashes whichever shape is selected once the function has run.
    p.flashShape (p.node.selected());
}

namespace
{
constexpr auto gridLine = "Left=Down / Right=Up / Shift=fine";
constexpr auto onScreen = "(RIGHTCLICK on screen)";
constexpr float q1 = 0.25f, q2 = 0.5f, q3 = 0.75f; // quarters of the width
constexpr float wide = 0.375f, rest = 0.625f;      // two wide ones with a narrow one between them
} // namespace

// A row is one button: icon, row, left and right edge as parts of the width, title, help line and
// action, then optionally a second title and the state it shows. Rows that show a tool must name
// the same tool in choose<> and in the last field. The lambdas capture nothing, as they have to
// convert to plain function pointers.
const std::vector<PAXE_SG_EDITOR_PROPS::ButtonRow> PAXE_SG_EDITOR_PROPS::buttonRows = []
{
    using P = PAXE_SG_EDITOR_PROPS;
    using F = ShapeFunction;
    using T = ShapeTool;
    constexpr auto undo = [] (P& p, const Keys&) { p.frame.undo(); };
    constexpr auto redo = [] (P& p, const Keys&) { p.frame.redo(); };
    constexpr auto snap = [] (P& p, const Keys&) { p.toggleSnap(); };
    constexpr auto link = [] (P& p, const Keys&) { p.toggleLink(); };
    // A popup-menu click, usually the right button, steps up and a plain one down.
    constexpr auto gridX = [] (P& p, const Keys& k) { p.stepGrid (true, k.isPopupMenu(), k.isShiftDown()); };
    constexpr auto gridY = [] (P& p, const Keys& k) { p.stepGrid (false, k.isPopupMenu(), k.isShiftDown()); };
    constexpr auto copy = [] (P& p, const Keys&) { p.frame.copy(); };
    constexpr auto paste = [] (P& p, const Keys&) { p.frame.paste(); };
    constexpr auto load = [] (P& p, const Keys&) { p.frame.openLibrary(); };
    constexpr auto save = [] (P& p, const Keys&) { p.frame.saveMorph(); };
    constexpr auto simplify = [] (P& p, const Keys& k) { p.simplify (k); };
    constexpr auto align = [] (P& p, const Keys& k) { p.alignShapes (k); };

    using While = Otherwise::While;
    // These hold only a condition and another title. The row's action stays the same function,
    // which is why simplify() and alignShapes() look at Shift themselves.
    constexpr Otherwise full{ While::stampIsInHand, "STEP RANDOM FULL" };
    constexpr Otherwise more{ While::stampIsInHand, "STEP RANDOM MORE" };
    constexpr Otherwise few{ While::stampIsInHand, "STEP RANDOM FEW" };
    constexpr Otherwise keep{ While::stampIsInHand, "STEP RANDOM KEEP" };
    constexpr Otherwise gridLeft{ While::shiftIsHeld, "ROLL ON GRID LEFT" };
    constexpr Otherwise gridRight{ While::shiftIsHeld, "ROLL ON GRID RIGHT" };
    constexpr Otherwise chop{ While::shiftIsHeld, "CHOP ON GRID" };
    constexpr Otherwise chopAll{ While::shiftIsHeld, "CHOP ALL ON GRID" };

    return std::vector<ButtonRow>{
        { icons::undo, 0, 0, wide, "UNDO", "", undo },
        { icons::snap, 0, wide, rest, "SNAP TO GRID", "(SHIFT)", snap, {}, Shows::snap },
        { icons::redo, 0, rest, 1, "REDO", "", redo },
        { nullptr, 1, 0, wide, "SNAP GRID X", gridLine, gridX, {}, Shows::gridX },
        { icons::link, 1, wide, rest, "X & Y GRID LINK", "", link, {}, Shows::link },
        { nullptr, 1, rest, 1, "SNAP GRID Y", gridLine, gridY, {}, Shows::gridY },

        { icons::decay, 2, 0, q1, "DECAY PENCIL", "", choose<T::decay>, {}, Shows::tool, T::decay },
        { icons::points, 2, q1, q3, "POINT EDITOR", onScreen, choose<T::points>, {}, Shows::tool, T::points },
        { icons::line, 2, q3, 1, "LINE PENCIL", "(COMMAND)", choose<T::line>, {}, Shows::tool, T::line },
        { icons::attack, 3, 0, q1, "ATTACK PENCIL", "", choose<T::attack>, {}, Shows::tool, T::attack },
        { icons::block, 3, q1, q3, "SELECT - BLOCK EDITOR", onScreen, choose<T::block>, {}, Shows::tool, T::block },
        { icons::steps, 3, q3, 1, "STEP PENCIL", "(ALT)", choose<T::step>, {}, Shows::tool, T::step },

        { icons::smooth, 5, 0, q1, "SMOOTH", "", run<F::smooth> },
        { icons::normalise, 5, q1, q2, "NORMALIZE", "", run<F::normalise> },
        { icons::flipHeight, 5, q2, q3, "FLIP VERTICAL", "", run<F::flipHeight> },
        { icons::die, 5, q3, 1, "RANDOMIZE", "(STEP RANDOM FULL)", run<F::randomFull>, full },
        { icons::doubled, 6, 0, q1, "DOUBLE", "", run<F::doubled> },
        { icons::mirror, 6, q1, q2, "MIRROR", "", run<F::mirror> },
        { icons::flipTime, 6, q2, q3, "FLIP HORIZONTAL", "", run<F::flipTime> },
        { icons::randomSteps, 6, q3, 1, "RANDOM SEQUENCE", "(STEP RANDOM MORE)", run<F::randomMore>, more },
        { icons::rollLeft, 7, 0, q1, "ROLL POINTS LEFT", "SHIFT=ROLL ON GRID", run<F::rollLeft>, gridLeft },
        { icons::rollRight, 7, q1, q2, "ROLL POINTS RIGHT", "SHIFT=ROLL ON GRID", run<F::rollRight>, gridRight },
        { icons::simplify, 7, q2, q3, "SIMPLIFY / ALT=ALL", "SHIFT=CHOP ON GRID X", simplify, chop },
        { icons::randomCurve, 7, q3, 1, "RANDOM CURVE", "(STEP RANDOM FEW)", run<F::randomFew>, few },
        { icons::copy, 8, 0, q1, "COPY", "", copy },
        { icons::paste, 8, q1, q2, "PASTE", "(can paste from other QOLT)", paste },
        { icons::alignShapes, 8, q2, q3, "OPTIMIZE MORPHS", "SHIFT=GRID / ALT=ALL POINTS", align, chopAll },
        { icons::reorder, 8, q3, 1, "RANDOM RE-ORDER", "(STEP RANDOM KEEP)", run<F::randomOrder>, keep },

        { nullptr, 9, 0, q2, "LOAD MORPH", "", load },
        { nullptr, 9, q2, 1, "SAVE MORPH", "", save },
    };
}();

//======================================================================================================================

void PAXE_SG_EDITOR_PROPS::simplify (const Keys& keys)
{
    // Shift is asked first, so it wins when Alt is held as well. Both this and the plain click go
    // through run<> and flash the selected shape only; Alt concerns all shapes and flashes them
    // all.
    if (keys.isShiftDown())
        return run<ShapeFunction::chopOnGrid> (*this, keys);
    if (! keys.isAltDown())
        return run<ShapeFunction::simplify> (*this, keys);
    node.send (shapeMessage::OptimiseShapes{});
    flashAll (juce::Colours::lightgreen);
}

void PAXE_SG_EDITOR_PROPS::alignShapes (const Keys& keys)
{
    using How = shapeMessage::ChopShapes::How;
    // Shift wins over Alt here too; without either key the choice is neighboursPoints.
    node.send (shapeMessage::ChopShapes{ .how = keys.isShiftDown() ? How::onGrid
                                                : keys.isAltDown() ? How::allPoints
                                                                   : How::neighboursPoints });
    flashAll (juce::Colours::lightgreen);
}

void PAXE_SG_EDITOR_PROPS::stepGrid (bool isX, bool up, bool isFine)
{
    const auto& props = node.sg.SG_PROPS;
    setGrid (isX, nextGridStep (isX ? props.SG_GRID_X : props.SG_GRID_Y, up, isFine));
}

void PAXE_SG_EDITOR_PROPS::setGrid (bool isX, int value)
{
    auto& props = node.sg.SG_PROPS;
    (isX ? props.SG_GRID_X : props.SG_GRID_Y) = value;
    // With the link on, both axes take the value whichever was stepped: X at 16 and Y at 8 become
    // 24 and 24 when X goes up. One message goes out, for the axis that isX names.
    if (props.SG_GRID_XY_LINK == 1)
        props.SG_GRID_X = props.SG_GRID_Y = value;
    if (isX)
        node.send (shapeMessage::SetGridX{ .value = value });
    else
        node.send (shapeMessage::SetGridY{ .value = value });
    frame.nodeEdited();
}

void PAXE_SG_EDITOR_PROPS::toggleLink()
{
    auto& props = node.sg.SG_PROPS;
    // Any value other than 1 counts as off, so the first press turns the link on.
    props.SG_GRID_XY_LINK = props.SG_GRID_XY_LINK == 1 ? 0 : 1;
    node.send (shapeMessage::SetGridLink{ .value = props.SG_GRID_XY_LINK });
    // Y takes over X when the link goes on: 16 and 8 become 16 and 16. The flag must be set by
    // then, as setGrid() reads it. setGrid() also calls nodeEdited(), so only the other branch has
    // to.
    if (props.SG_GRID_XY_LINK == 1)
        setGrid (false, props.SG_GRID_X);
    else
        frame.nodeEdited();
}

void PAXE_SG_EDITOR_PROPS::toggleSnap()
{
    auto& props = node.sg.SG_PROPS;
    props.SG_GRID_SNAP = props.SG_GRID_SNAP == 1 ? 0 : 1;
    node.send (shapeMessage::SetGridSnap{ .value = props.SG_GRID_SNAP });
    frame.nodeEdited();
}

void PAXE_SG_EDITOR_PROPS::cycleMorphMode()
{
    auto& mode = node.sg.SG_PROPS.SG_SHAPE_MORPH_MODE;
    // Goes 0, 1, 2 and back to 0; a value above 2 also returns to 0.
    mode = mode >= 2 ? 0 : mode + 1;
    node.send (shapeMessage::SetMorphMode{ .value = mode });
    frame.nodeEdited();
}

void PAXE_SG_EDITOR_PROPS::addShape (const Keys& keys)
{
    // At the limit the frame is told of the refusal and no message is sent.
    if (node.count() >= (int) SG::maxShapes)
        return frame.refuseShape();
    std::optional<float> flatLevel;
    // A plain click leaves the level empty. A popup-menu click asks for a flat shape: at 1 with
    // Shift, at 0.5 with Alt, otherwise at 0. Shift wins if both are held.
    if (keys.isPopupMenu())
        flatLevel = keys.isShiftDown() ? 1.0f : keys.isAltDown() ? 0.5f : 0.0f;
    node.send (shapeMessage::AddShape{ .after = node.selected(), .flatLevel = flatLevel });
}
