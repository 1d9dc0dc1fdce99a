/*
 * Runs one visit to the grid: open sets the node's own shapes aside and puts a working shape in
 * their place, whose eS holds the cells and the level. Picking, going back and stepping change
 * these cells, then leave an order in pending. The composed curve comes back through install,
 * matched by its number. At the end resultOf joins the shapes and has to run before close, which
 * clears the own ones; completeGridShapes composes the curves that are still awaited.
 */
#include "modulation/GridSession.h"

#include "modulation/ShapeList.h"

namespace field = grid::field;
namespace action = grid::action;
using Shape = PAXE_SHAPE_Store;

namespace
{
constexpr int lastCellLevel = 2; // style, variation, morph
constexpr int allChosen = 3;

bool isWorking (const Shape& shape) { return shape.eS[field::madeByGrid] == 1; }

// Looks only at the last shape, so the working shape has to stay there. An insertion into the list
// can invalidate the pointer.
Shape* workingShape (GridSession::Shapes& shapes)
{
    return ! shapes.empty() && isWorking (shapes.back()) ? &shapes.back() : nullptr;
}

int& cellOf (Shape& shape, int level) { return shape.eS[static_cast<size_t> (std::clamp (level, 0, lastCellLevel))]; }

void note (Shape& shape, int lastAction, int cell)
{
    shape.eS[field::lastAction] = lastAction;
    shape.eS[field::lastIndex] = grid::indexOf (cell);
}

GridRequest requestOf (const Shape& shape)
{
    const auto& eS = shape.eS;
    return { eS[field::style], eS[field::variation], eS[field::morph], eS[field::level], eS[field::repeats] };
}

/** The same request without what the composer doesn't read on its level. */
GridRequest reduced (GridRequest r)
{
    // A cell with index 0 means none, so its level falls away. The morph goes first, as the test
    // of the variation needs the lowered level: style 5, variation 1075 and morph 2150 on level 2
    // become style 5 alone on level 0.
    if (r.level >= 2 && grid::indexOf (r.morph) == 0)
        r.level = 1;

    if (r.level < 2)
        r.morph = 0;

    if (r.level < 2 && (r.level == 0 || grid::indexOf (r.variation) == 0))
        r.variation = r.level = 0;

    r.level = std::min (r.level, 2);
    return r;
}

/** Whether the working shape's cells are a shape of the node already. */
bool isKept (const GridSession::Shapes& shapes)
{
    const auto cells = reduced (requestOf (shapes.back()));
    return std::any_of (shapes.begin(), shapes.end() - 1,
                        [&cells] (const Shape& shape) { return reduced (requestOf (shape)) == cells; });
}

/** The same for the same cells: who comes back to a morph hears it again. Of a reduced request. */
int orderNumberOf (const GridRequest& r)
{
    juce::Random random (0);
    for (const int value : { r.style, r.variation, r.morph, r.level, r.repeats })
        random.combineSeed (value);
    return random.nextInt() | 1; // never 0
}
} // namespace

//==============================================================================
int GridSession::newNumber()
{
    // 0 stands for a closed session, see close.
    const int drawn = random.nextInt();
    return drawn != 0 ? drawn : 1;
}

void GridSession::open (Shapes& shapes, Start start)
{
    if (isOpen() || shapes.empty())
        return;

    number = newNumber();
    own = std::move (shapes);
    keepsOwn = start.keepsOwn;
    workingIsTaken = hasTaken = false;
    asked = {};
    shownOrder = 0;

    auto& working = shapes.emplace_back (std::move (start.heard));
    working.eS = {};

    // Each level starts in a random hive, on its first cell, so nothing is chosen yet.
    for (const int level : { 0, 1, 2 })
        cellOf (working, level) = random.nextInt (grid::hives) * grid::cellsPerHive;

    working.eS[field::madeByGrid] = 1;
    working.eS[field::tempo] = start.bpm;
    working.eS[field::rateClass] = start.rateClass;
    working.eS[field::repeats] = start.repeats;
    note (working, action::opened, 0);
    playCells (working, true);
}

GridSession::Own GridSession::ownWhenDone (const Shapes& shapes) const
{
    // Nothing was taken if only the working shape is there and the user never picked or added, or
    // went back to level 0 afterwards. One style picked, now on level 1, already replaces the own
    // shapes or joins them.
    const bool isAlone = shapes.size() == 1 && isWorking (shapes.back());
    const bool tookNothing =
        shapes.empty() || (isAlone && ! workingIsTaken && (! hasTaken || shapes.back().eS[field::level] <= 0));
    return tookNothing ? Own::comeBack : keepsOwn ? Own::getCompany : Own::areReplaced;
}

GridSession::Result GridSession::resultOf (Ending ending, const Shapes& shapes, GridPoints points) const
{
    if (ending == Ending::cancelled || ownWhenDone (shapes) == Own::comeBack)
        return { own, true };

    Result result;

    if (keepsOwn)
        result.shapes = own;

    // Next to other shapes, a working shape that isn't taken was only a means of browsing. The
    // list can't be empty here, as ownWhenDone would have brought the own shapes back.
    const bool dropsWorking = isWorking (shapes.back()) && shapes.size() > 1 && ! workingIsTaken;
    result.shapes.insert (result.shapes.end(), shapes.begin(), shapes.end() - (dropsWorking ? 1 : 0));

    // Has to come before madeByGrid is cleared below, since isWorking reads it. The number set
    // here makes completeGridShapes compose the taken cells.
    if (auto& last = result.shapes.back(); isWorking (last)) // it may play what was only heard
        if (const int taken = orderNumberOf (reduced (requestOf (last))); taken != shownOrder)
            last.awaited = taken;

    result.shapes.resize (std::min (result.shapes.size(), SG::maxShapes));

    for (auto& shape : result.shapes)
    {
        shape.eS[field::madeByGrid] = 0;
        shape.awaitedPoints = points;
    }

    return result;
}

void GridSession::close()
{
    number = 0;
    own.clear();
    pending.reset();
}

bool GridSession::hasWorkingShape (Shapes& shapes) const
{
    const auto found = std::find_if (shapes.begin(), shapes.end(), isWorking);

    if (found == shapes.end())
        return false;

    // Moves it to the end, where workingShape looks, and keeps the others in order.
    std::rotate (found, found + 1, shapes.end());
    return true;
}

//==============================================================================
size_t GridSession::mostShapes() const noexcept { return SG::maxShapes - (keepsOwn ? own.size() : 0); }

bool GridSession::keepWorkingShape (Shapes& shapes)
{
    // The working shape counts, too, so a full list has no place for a copy: then the working
    // shape itself stands for the choice. Otherwise the copy goes in front of it and takes its
    // awaited number along, which is why playCells has to run first.
    if (shapes.size() >= mostShapes())
    {
        workingIsTaken = true;
        return false;
    }

    auto kept = shapes.back();
    kept.eS[field::madeByGrid] = 0;
    shapes.insert (shapes.end() - 1, std::move (kept));
    return true;
}

void GridSession::play (const GridRequest& request, bool isPreview, bool isAnnounced)
{
    const auto wanted = reduced (request);
    // The same cells are ordered again only if they were taken after a mere preview of them whose
    // curve hasn't been installed yet.
    const bool isKnown = asked.number != 0 && asked.request == wanted;

    // A preview on its way may be skipped; what was taken may not.
    if (isKnown && (isPreview || ! asked.isPreview || shownOrder == asked.number))
        return;

    asked = { wanted, orderNumberOf (wanted), number, isPreview, isAnnounced };
    pending = asked;
}

void GridSession::playCells (Shape& working, bool isAnnounced)
{
    play (requestOf (working), false, isAnnounced);
    // Whether play made an order or not, asked now belongs to these cells. There is nothing to
    // wait for if their curve was the last one installed.
    working.awaited = shownOrder == asked.number ? 0 : asked.number;
}

void GridSession::pick (Shapes& shapes, int cell, bool keeps)
{
    auto* working = workingShape (shapes);

    if (working == nullptr)
        return;

    auto& level = working->eS[field::level];

    if (level == allChosen && cellOf (*working, level) == cell)
        return goBack (shapes);

    constexpr std::array actions{ action::pickedStyle, action::pickedVariation, action::pickedMorph };
    const bool isStep = level >= 0 && level <= lastCellLevel;

    cellOf (*working, level) = cell;
    note (*working, isStep ? actions[static_cast<size_t> (level)] : action::none, cell);
    working->eS[field::shownIndex] = 0;
    level = std::min (level + 1, allChosen);
    // A morph always counts as taken, a variation only if no kept shape has the same cells, a
    // style not yet. isKept reads the level, so it has to be raised before.
    workingIsTaken = level == allChosen || (level == lastCellLevel && ! isKept (shapes));
    hasTaken = true;
    playCells (*working, true);

    if (keeps)
        keepWorkingShape (shapes);
}

bool GridSession::add (Shapes& shapes, int level, int cell)
{
    auto* working = workingShape (shapes);

    if (working == nullptr)
        return true;

    working->eS[field::level] = std::clamp (level, 0, lastCellLevel);
    cellOf (*working, level) = cell;
    // Has to come before keepWorkingShape, which sets it again when there is no room for the copy.
    workingIsTaken = false;
    hasTaken = true;
    playCells (*working, true);
    return keepWorkingShape (shapes);
}

void GridSession::preview (Shapes& shapes, int level, int cell, bool isPointedAt)
{
    auto* working = workingShape (shapes);
    level = std::clamp (level, 0, lastCellLevel);

    if (working == nullptr || level != std::clamp (working->eS[field::level], 0, lastCellLevel))
        return; // the hand moved on before the window showed the level that its click led to

    const int index = grid::indexOf (cell);
    note (*working, action::none, 0);
    working->eS[field::shownIndex] = isPointedAt || index != 0 ? index : grid::indexOf (cellOf (*working, level));

    auto request = requestOf (*working);
    request.level = level;

    // Only the copied request gets the cell, the working shape keeps its own. The first cell of a
    // hive changes nothing, so what is already chosen plays.
    if (index != 0)
        std::array{ &request.style, &request.variation, &request.morph }[static_cast<size_t> (level)][0] = cell;

    play (request, true, false);
}

void GridSession::goBack (Shapes& shapes)
{
    auto* working = workingShape (shapes);

    if (working == nullptr || working->eS[field::level] <= 0)
        return;

    auto& level = working->eS[field::level];
    // Uses the level before it falls: going back from 1 to 0 leaves nothing taken.
    workingIsTaken &= level > 1;

    if (level >= allChosen)
    {
        note (*working, action::backFromMorph, cellOf (*working, level));
    }
    else
    {
        // Clears the choice of the level that is left and lights the one before it. From level 2
        // with cells 1080, 2200 and 3230 the morph becomes 3225, index 50 of the variation lights
        // up, and the level falls to 1.
        cellOf (*working, level) = grid::hiveBase (cellOf (*working, level));
        const int left = cellOf (*working, level - 1);
        note (*working, level == 1 ? action::backFromStyle : action::backFromVariation, left);
        working->eS[field::shownIndex] = grid::indexOf (left);
    }

    level = std::min (level, allChosen) - 1;
    playCells (*working, false);
}

void GridSession::stepHive (Shapes& shapes, int level, int hives)
{
    auto* working = workingShape (shapes);

    if (working == nullptr)
        return;

    // The result is the first cell of a hive, so a step also takes back the choice on that level.
    // One step down from hive 0 leads to hive 1997658.
    cellOf (*working, working->eS[field::level]) = grid::hiveBaseAfter (cellOf (*working, level), hives);
    workingIsTaken &= working->eS[field::level] > 1;
    note (*working, hives > 0 ? action::hiveUp : hives < 0 ? action::hiveDown : action::none, 0);
    playCells (*working, true);
}

void GridSession::setCells (Shapes& shapes, const GridRequest& cells)
{
    auto* working = workingShape (shapes);

    if (working == nullptr)
        return;

    cellOf (*working, 0) = grid::wrapped (cells.style);
    cellOf (*working, 1) = grid::wrapped (cells.variation);
    cellOf (*working, 2) = grid::wrapped (cells.morph);
    working->eS[field::level] = cells.level;
    workingIsTaken = cells.level >= allChosen;
    note (*working, action::none, 0);
    playCells (*working, true);
}

void GridSession::setRepeats (Shapes& shapes, int repeats)
{
    if (auto* working = workingShape (shapes))
        working->eS[field::repeats] = repeats;
}

//==============================================================================
bool GridSession::install (Shapes& shapes, const GridOrder& order, const Shape& curve)
{
    // An order of another session doesn't touch the working shape unless that awaits its number.
    // In its own session the working shape takes any curve, which is how previews are heard.
    auto* working = isOpen() && order.session == number ? workingShape (shapes) : nullptr;
    bool isWanted = false;

    for (auto& shape : shapes)
        if (shape.awaited == order.number || &shape == working)
        {
            shape.copy_from_store_keep_ELS (curve);
            isWanted = true;
        }

    for (auto& shape : own) // set aside before their curves came
        if (shape.awaited == order.number)
            shape.copy_from_store_keep_ELS (curve);

    if (working != nullptr)
        shownOrder = order.number;

    // Otherwise lastAction would still name the transition of the last step when the new curve
    // shows.
    if (isWanted)
        for (auto& shape : shapes)
            note (shape, action::none, 0);

    return isWanted;
}

void completeGridShapes (std::vector<Shape>& shapes)
{
    // Taking the number out leaves 0, so no shape is composed twice. Without a curve from the
    // composer the shape keeps the one it has.
    for (auto& shape : shapes)
    {
        shape.eS[field::madeByGrid] = 0;
        if (const int number = std::exchange (shape.awaited, 0); number != 0)
            if (const auto curve = composeGridShape (requestOf (shape), number))
                shape.copy_from_store_keep_ELS (*curve);
    }

    // Aligns only after all curves are in place, once for the whole list, with the highest
    // GridPoints value among the shapes. The order of that enum therefore matters.
    auto points = GridPoints::leave;
    for (auto& shape : shapes)
        points = std::max (points, std::exchange (shape.awaitedPoints, GridPoints::leave));
    if (points != GridPoints::leave)
        shapeList::MSH_CHOP_OPTIMIZE (shapes, points == GridPoints::alignAll, false);
}
