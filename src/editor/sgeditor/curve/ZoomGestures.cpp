/*
 * Moves and scales the visible window of the curve, and puts the choice of gestures for all aims
 * in order. Both drags reckon from the state at the press, so small errors don't add up over many
 * moves.
 */
#include "editor/sgeditor/curve/CurveGesture.h"

#include <cmath>

namespace
{
class ThumbDrag final : public CurveGesture
{
public:
    explicit ThumbDrag (CurveState& s)
        : CurveGesture (s)
        , range (s.window.range())
    {
    }

    Aim aim() const override { return Aim::thumb; }

    void drag (const CurvePointer& p) override
    {
        // A travel of 30 pixels on a bar 300 wide moves the window by 0.1.
        state.window.open (range + p.travel().x / state.window.bar().getWidth());
    }

private:
    const juce::Range<float> range;
};

/** Upwards shows less, sideways pulls the curve along. */
class ZoomDrag final : public CurveGesture
{
public:
    ZoomDrag (CurveState& s, const CurvePointer& p)
        : CurveGesture (s)
        , width (s.window.width())
        , held (s.window.area().place (p.pixel).x)
    {
    }

    Aim aim() const override { return Aim::zoomBar; }

    void drag (const CurvePointer& p) override
    {
        constexpr float doublings = 8.0f; // over the canvas' height
        constexpr float least = 0.01f, most = 0.75f;
        const auto& canvas = state.window.getCanvas();
        // On a canvas 400 high, 50 pixels upwards are one halving. The limits keep the shown part
        // between 0.01 and 0.75.
        const auto shown =
            juce::jlimit (least, most, width * std::exp2 (doublings * p.travel().y / canvas.getHeight()));
        const auto share = (p.pixel.x - canvas.getX()) / canvas.getWidth();
        // Keeps the held place under the pointer: held 0.4, share 0.25 and shown 0.2 start the
        // window at 0.35.
        state.window.open (juce::Range<float>::withStartAndLength (held - share * shown, shown));
    }

private:
    const float width, held;
};
} // namespace

std::unique_ptr<CurveGesture> zoomGesture (CurveState& state, const Aimed& aimed, const CurvePointer& pointer)
{
    if (aimed.aim == Aim::thumb)
        return std::make_unique<ThumbDrag> (state);
    if (aimed.aim == Aim::zoomBar)
        return std::make_unique<ZoomDrag> (state, pointer);
    return nullptr;
}

// The order matters: pointGesture may insert a point while it chooses, so it is asked last. The
// result may be null.
std::unique_ptr<CurveGesture> gestureFor (CurveState& state, const Aimed& aimed, const CurvePointer& pointer)
{
    if (auto gesture = zoomGesture (state, aimed, pointer))
        return gesture;
    if (auto gesture = blockGesture (state, aimed))
        return gesture;
    return pointGesture (state, aimed, pointer);
}
