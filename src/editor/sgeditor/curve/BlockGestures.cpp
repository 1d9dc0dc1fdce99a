/*
 * Turns pointer drags into changes of the block, of the points in it and of the playback start.
 * blockGesture() picks a gesture by what the pointer aims at. The gestures work from the values at
 * the press plus the whole travel since, not from step to step, and all but BlockPoints gather
 * their snap targets once when they are made. BlockPoints hands the travel to the shape's own
 * drag, which its constructor has to start first.
 */
#include "editor/sgeditor/curve/BlockEdit.h"
#include "editor/sgeditor/curve/CurveGesture.h"
#include "editor/sgeditor/curve/SnapTargets.h"

#include <cmath>

namespace
{
float travelled (const CurveState& state, const CurvePointer& p)
{
    // Pixels become a fraction of the shape's width, the unit of blocks and snap targets.
    return p.travel().x / static_cast<float> (state.viewWidth());
}

float snapped (const std::vector<float>& targets, float x, const CurvePointer& p)
{
    return p.keys.isShiftDown() ? x : snapTargets::nearest (targets, x);
}

/** A new block, or one end of the present one. */
class BlockEnds final : public CurveGesture
{
public:
    BlockEnds (CurveState& s, Aim a, float fixedEnd, float movingEnd, bool waits, std::optional<float> pressedAt = {})
        : CurveGesture (s)
        , what (a)
        , fixed (fixedEnd)
        , moving (movingEnd)
        , isWaiting (waits)
        , targets (snapTargets::forEnds (s.working.shape, s.gridX, s.block, pressedAt))
    {
    }

    Aim aim() const override { return what; }

    void drag (const CurvePointer& p) override
    {
        constexpr float least = 7.0f; // pixels; less is a click
        // Once the hand has gone further than this, isWaiting stays false, so coming back near the
        // press still drags.
        if (isWaiting && std::abs (p.travel().x) <= least)
            return;
        isWaiting = false;
        // The travel is added to the end as it was at the press, so an edge that is grabbed a
        // little beside its line does not jump to the pointer.
        const auto x = juce::jlimit (0.0f, 1.0f, snapped (targets, moving + travelled (state, p), p));
        // between() sorts the two ends, so the moving one may cross the fixed one.
        state.block = juce::Range<float>::between (juce::jlimit (0.0f, 1.0f, fixed), x);
        state.selectPoints (state.block);
    }

    void release (const CurvePointer&) override
    {
        // A click, or a block too narrow for BlockEdit::take(), leaves no block at all.
        if (isWaiting || state.block.getLength() < BlockEdit::narrowest)
            state.block = {};
        state.selectPoints (state.block);
    }

private:
    const Aim what;
    const float fixed, moving;
    bool isWaiting;
    const std::vector<float> targets;
};

/** The block goes elsewhere, or is repeated or stretched to one side. */
class BlockChange final : public CurveGesture
{
public:
    // The targets read the range from the member, since the parameter has been moved from by then.
    // This needs edit to be declared before targets.
    BlockChange (CurveState& s, Aim a, BlockEdit e)
        : CurveGesture (s)
        , what (a)
        , edit (std::move (e))
        , targets (snapTargets::forBlock (s.working.shape, s.gridX, edit.range()))
    {
        // Marks the old place while the block is on its way; the destructor takes the mark away
        // again.
        if (isMove())
            state.blockBefore = edit.range();
    }
    ~BlockChange() override { state.blockBefore.reset(); }

    Aim aim() const override { return what; }

    void drag (const CurvePointer& p) override
    {
        const auto& was = edit.range();
        const auto isRight = what == Aim::repeatRight || what == Aim::stretchRight;
        const auto edge = isRight ? was.getEnd() : was.getStart();
        // Without travel there is nothing to do, unless the block was changed before and the hand
        // has come back to the press. Then the code below puts it back.
        if (p.travel().x == 0.0f && state.block == was)
            return;
        auto x = snapped (targets, edge + travelled (state, p), p);
        // Within 3 pixels the edge stays where it was, so that a click does not pull it to a
        // target nearby.
        if (std::abs (p.travel().x) < 3.0f)
            x = edge;

        auto& shape = state.working.shape;
        if (isMove())
        {
            // Keeps the whole block inside the shape: one that is 0.3 long starts at 0.7 at most.
            x = juce::jlimit (0.0f, 1.0f - was.getLength(), x);
            shape = what == Aim::moveBlock ? edit.moved (x) : edit.copied (x);
            state.block = was.movedToStartAt (x);
        }
        else if (isAny (what, { Aim::repeatLeft, Aim::repeatRight }))
        {
            // Repeats only go outwards. At the old edge there is no way to fill, and the shape
            // stays as it was.
            x = isRight ? juce::jlimit (was.getEnd(), 1.0f, x) : juce::jlimit (0.0f, was.getStart(), x);
            shape = edit.repeatedTo (x);
            state.block = isRight ? was.withEnd (x) : was.withStart (x);
        }
        else
        {
            constexpr float least = 0.01f;
            // The dragged edge stops 0.01 before the other one, so the block cannot turn over or
            // vanish.
            x = isRight ? juce::jlimit (was.getStart() + least, 1.0f, x) : juce::jlimit (0.0f, was.getEnd() - least, x);
            state.block = isRight ? was.withEnd (x) : was.withStart (x);
            shape = edit.stretched (state.block);
        }
        state.selectPoints (state.block);
    }

    void release (const CurvePointer& p) override
    {
        // A click on the block without any drag gives the block up.
        if (! p.hasMoved && isMove())
            state.block = {};
        state.selectPoints (state.block);
    }

private:
    bool isMove() const { return what == Aim::moveBlock || what == Aim::copyBlock; }

    const Aim what;
    const BlockEdit edit;
    const std::vector<float> targets;
};

/** The block's points keep their places between its ends: either all heights change, or all places. */
class BlockPoints final : public CurveGesture
{
public:
    BlockPoints (CurveState& s, const PAXE_SHAPE::HitResult& hit)
        : CurveGesture (s)
        , origin (hit.position)
    {
        // The final point starts no segment, so it is counted as one past the last segment.
        const auto point = hit.hit == PAXE_SHAPE::Hit::finalPoint ? hit.segment + 1 : hit.segment;
        state.working.shape.Drag_Start_X1 (point, state.viewWidth(), state.viewHeight());
    }

    Aim aim() const override { return way; }

    void drag (const CurvePointer& p) override
    {
        const auto travel = p.travel();
        if (way == Aim::choosesWay)
        {
            constexpr float lead = 4.0f; // pixels
            const auto difference = std::abs (travel.x) - std::abs (travel.y);
            // Waits until one direction leads by more than 4 pixels: 10 across and 7 up is still
            // open, 12 and 7 goes sideways. The choice then holds for the rest of the drag.
            if (std::abs (difference) <= lead)
                return;
            way = difference > 0.0f ? Aim::dragsSideways : Aim::dragsUpright;
        }

        const auto width = static_cast<float> (state.viewWidth()), height = static_cast<float> (state.viewHeight());
        PAXE_SHAPE::DragMove move{ .pixels = {}, .block = state.block };
        // The place of the grabbed point is snapped, not the travel, so that this point lands on a
        // line and the others keep their distance to it.
        if (way == Aim::dragsSideways)
            move.pixels.x = (onGrid (origin.x + travel.x / width, origin.x, state.gridX) - origin.x) * width;
        else
        {
            constexpr float dead = 17.7f, tiltPerWidth = 13.0f; // pixels to either side; slope
            const auto aside = juce::jmax (0.0f, std::abs (travel.x) - dead);
            // Heights run upwards and pixels downwards, so the sign turns on the way in and again
            // on the way out.
            move.pixels.y = (origin.y - onGrid (origin.y - travel.y / height, origin.y, state.gridY)) * height;
            // Small sideways slips do not tilt. At a width of 1000 pixels, 117.7 pixels aside
            // count as 100 and give a slope of 1.3.
            move.tilt = std::copysign (tiltPerWidth * aside / width, travel.x);
        }
        state.working.shape.Drag (move);
    }

private:
    /** The nearest line, where it began counting as one. */
    float onGrid (float value, float began, int steps) const
    {
        if (! state.snaps)
            return value;
        const auto line = std::round (value * static_cast<float> (steps)) / static_cast<float> (steps);
        // With 4 steps and a start at 0.3, a value of 0.32 goes back to 0.3, as the line at 0.25
        // is further away.
        return std::abs (began - value) < std::abs (line - value) ? began : line;
    }

    const juce::Point<float> origin;
    Aim way = Aim::choosesWay;
};

/** Where playback starts. To the left of 0 it counts backwards. */
class StartDrag final : public CurveGesture
{
public:
    explicit StartDrag (CurveState& s)
        : CurveGesture (s)
        , start (s.working.shape.ST)
        , targets (snapTargets::forEnds (s.working.shape, s.gridX, {}))
    {
    }

    Aim aim() const override { return Aim::moveStart; }

    void drag (const CurvePointer& p) override
    {
        const auto x = start + travelled (state, p);
        const auto lap = x < 0.0f ? 1.0f : 0.0f;
        // Targets lie between 0 and 1, so a negative start is snapped one lap later: -0.1 is
        // looked up at 0.9 and comes back as -0.1.
        state.working.shape.ST = juce::jlimit (-1.0f, 1.0f, snapped (targets, x + lap, p) - lap);
    }

private:
    const float start;
    const std::vector<float> targets;
};
} // namespace

std::unique_ptr<CurveGesture> blockGesture (CurveState& state, const Aimed& aimed)
{
    const auto& block = state.block;
    const auto what = aimed.aim;
    // Both ends begin at the press, and the block waits for a real drag before it opens.
    if (what == Aim::selectBlock)
        return std::make_unique<BlockEnds> (state, what, state.pointer.x, state.pointer.x, true, state.pointer.x);
    if (what == Aim::moveBlockStart)
        return std::make_unique<BlockEnds> (state, what, block.getEnd(), block.getStart(), false);
    if (what == Aim::moveBlockEnd)
        return std::make_unique<BlockEnds> (state, what, block.getStart(), block.getEnd(), false);
    if (what == Aim::movePointsInBlock)
        return std::make_unique<BlockPoints> (state, aimed.hit);
    if (what == Aim::moveStart)
        return std::make_unique<StartDrag> (state);
    // take() gives nothing for a block that is too narrow, and then there is no gesture, as with
    // an aim that is not handled here.
    if (isAny (what, { Aim::moveBlock, Aim::copyBlock, Aim::repeatLeft, Aim::repeatRight, Aim::stretchLeft,
                       Aim::stretchRight }))
        if (auto edit = BlockEdit::take (state.working.shape, block))
            return std::make_unique<BlockChange> (state, what, std::move (*edit));
    return nullptr;
}
