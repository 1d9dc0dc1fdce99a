/*
 * Builds the button drawings as paths in a square of 24 units around (12, 12), with y growing
 * downwards. What goes into `lines` is stroked and what goes into `solid` is filled when the icon
 * is drawn. Several drawings are made from another by mirroring or turning it, so a change to one
 * shows in its counterpart. Angles are in radians, clockwise from the top.
 */
#include "editor/widgets/Icons.h"

#include <initializer_list>

namespace
{
constexpr float pi = juce::MathConstants<float>::pi;
constexpr juce::Point<float> centre{ 12.0f, 12.0f };

// Starts a sub-path of its own, so it never joins what is already in the path, and leaves it open.
// A lineTo or curve added afterwards goes on from the last point. An empty list adds nothing.
void addLine (juce::Path& path, std::initializer_list<juce::Point<float>> points)
{
    auto isFirst = true;
    for (const auto& p : points)
        std::exchange (isFirst, false) ? path.startNewSubPath (p) : path.lineTo (p);
}

void addCircle (juce::Path& path, juce::Point<float> middle, float radius)
{
    path.addEllipse (juce::Rectangle<float> (2.0f * radius, 2.0f * radius).withCentre (middle));
}

Icon mirrored (Icon icon)
{
    // Flips about the vertical middle, so x becomes 24 - x: a tip at 8.5 moves to 15.5, and
    // heights stay.
    const auto flip = juce::AffineTransform::scale (-1.0f, 1.0f, centre.x, centre.y);
    icon.lines.applyTransform (flip);
    icon.solid.applyTransform (flip);
    return icon;
}
} // namespace

Icon icons::previous()
{
    Icon icon;
    addLine (icon.lines, { { 15.0f, 5.5f }, { 8.5f, 12.0f }, { 15.0f, 18.5f } });
    return icon;
}

Icon icons::next() { return mirrored (previous()); }

Icon icons::die()
{
    Icon icon;
    icon.lines.addRoundedRectangle (4.5f, 4.5f, 15.0f, 15.0f, 3.5f);
    addCircle (icon.solid, centre, 1.5f);
    // Four pips, each 3.6 from the centre in both directions, make five with the middle one.
    for (const auto x : { 8.4f, 15.6f })
        for (const auto y : { 8.4f, 15.6f })
            addCircle (icon.solid, { x, y }, 1.5f);
    return icon;
}

Icon icons::star (bool filled)
{
    juce::Path star;
    // A five-pointed star reaches 9 above its middle but only about 7.3 below it. Moved down by
    // 0.6 it spans 3.6 to 19.9 and looks centred.
    star.addStar (centre.translated (0.0f, 0.6f), 5, 4.1f, 9.0f);
    return { star, filled ? star : juce::Path() };
}

Icon icons::plus()
{
    Icon icon;
    addCircle (icon.lines, centre, 9.0f);
    addLine (icon.lines, { { 7.8f, 12.0f }, { 16.2f, 12.0f } });
    addLine (icon.lines, { { 12.0f, 7.8f }, { 12.0f, 16.2f } });
    return icon;
}

Icon icons::undo()
{
    Icon icon;
    addLine (icon.lines, { { 8.5f, 4.5f }, { 4.0f, 9.0f }, { 8.5f, 13.5f } });
    addLine (icon.lines, { { 4.0f, 9.0f }, { 14.5f, 9.0f } });
    // The arc runs from its top, (14.5, 9), where the line above ended, clockwise to (14.5, 19).
    // As it does not start a new sub-path, shaft, bend and tail are one stroke.
    icon.lines.addCentredArc (14.5f, 14.0f, 5.0f, 5.0f, 0.0f, 0.0f, pi);
    icon.lines.lineTo (10.0f, 19.0f);
    return icon;
}

Icon icons::redo() { return mirrored (undo()); }

Icon icons::padlock()
{
    Icon icon;
    icon.lines.addRoundedRectangle (5.0f, 10.5f, 14.0f, 10.0f, 2.0f);
    icon.lines.startNewSubPath (8.0f, 10.5f);
    icon.lines.lineTo (8.0f, 7.5f);
    // From the left, (8, 7.5), over the top to the right, (16, 7.5), so both ends meet the
    // straight sides.
    icon.lines.addCentredArc (12.0f, 7.5f, 4.0f, 4.0f, 0.0f, -0.5f * pi, 0.5f * pi);
    icon.lines.lineTo (16.0f, 10.5f);
    return icon;
}

juce::Point<float> icons::midiPin (int index)
{
    // Starts at the right and goes clockwise in steps of 45 degrees along the lower half: pin 0 is
    // at (17.4, 12), pin 2 at (12, 17.4), pin 4 at (6.6, 12).
    return centre.getPointOnCircumference (5.4f, 0.5f * pi + 0.25f * pi * (float) index);
}

Icon icons::midiSocket()
{
    Icon icon;
    addCircle (icon.lines, centre, 9.3f);
    for (int pin = 0; pin < 5; ++pin)
        addCircle (icon.solid, midiPin (pin), 1.25f);
    // The notch at the top, on the side that the pins leave free.
    icon.solid.addRectangle (10.2f, 3.0f, 3.6f, 2.4f);
    return icon;
}

Icon icons::question()
{
    Icon icon;
    addCircle (icon.lines, centre, 9.3f);
    // The last argument starts a new sub-path; without it a line would join the hook to the
    // circle. The hook goes from the left over the top to the lower right, and the next line leads
    // it back to the middle.
    icon.lines.addCentredArc (12.0f, 9.6f, 2.8f, 2.8f, 0.0f, -0.5f * pi, 0.75f * pi, true);
    icon.lines.lineTo (12.0f, 13.6f);
    addCircle (icon.solid, { 12.0f, 16.7f }, 1.1f);
    return icon;
}

Icon icons::gear (float turn)
{
    constexpr int teeth = 8;
    constexpr float inner = 6.6f, outer = 9.6f;
    // One tooth and its gap take 45 degrees. The shares below are parts of that: the foot spans
    // 13.5 degrees to either side of the tooth's middle, the tip 8.1. Turning by a whole period
    // gives the same picture again.
    constexpr auto period = 2.0f * pi / teeth;
    Icon icon;
    // Declared outside both loops, so that all 32 points form one outline, which closeSubPath can
    // then close.
    auto isFirst = true;
    for (int i = 0; i < teeth; ++i)
        for (const auto& [radius, share] :
             { std::pair (inner, -0.3f), { outer, -0.18f }, { outer, 0.18f }, { inner, 0.3f } })
        {
            const auto p = centre.getPointOnCircumference (radius, turn + period * ((float) i + share));
            std::exchange (isFirst, false) ? icon.lines.startNewSubPath (p) : icon.lines.lineTo (p);
        }
    icon.lines.closeSubPath();
    addCircle (icon.lines, centre, 3.0f);
    return icon;
}

Icon icons::globe()
{
    Icon icon;
    addCircle (icon.lines, centre, 9.0f);
    // As high as the circle, from 3 to 21, so that this meridian touches it at both poles.
    icon.lines.addEllipse (8.0f, 3.0f, 8.0f, 18.0f);
    addLine (icon.lines, { { 3.0f, 12.0f }, { 21.0f, 12.0f } });
    return icon;
}

Icon icons::close()
{
    Icon icon;
    addLine (icon.lines, { { 6.5f, 6.5f }, { 17.5f, 17.5f } });
    addLine (icon.lines, { { 17.5f, 6.5f }, { 6.5f, 17.5f } });
    return icon;
}

//======================================================================================================================
// The shape editor's

Icon icons::snap()
{
    Icon icon;
    icon.lines.startNewSubPath (6.5f, 4.5f);
    icon.lines.lineTo (6.5f, 12.0f);
    // The angle decreases, which leads the arc through the bottom, from (6.5, 12) to (17.5, 12).
    // An end angle of 0.5 pi would reach the same point over the top.
    icon.lines.addCentredArc (12.0f, 12.0f, 5.5f, 5.5f, 0.0f, -0.5f * pi, -1.5f * pi);
    icon.lines.lineTo (17.5f, 4.5f);
    // Each bar is 3.6 long and centred on its leg: 4.7 to 8.3 around 6.5, and 15.7 to 19.3 around
    // 17.5.
    for (const auto x : { 4.7f, 15.7f })
        addLine (icon.lines, { { x, 8.2f }, { x + 3.6f, 8.2f } });
    return icon;
}

Icon icons::link()
{
    Icon icon;
    // The two links overlap from 10.5 to 13.5. A corner radius of half the height makes their ends
    // round.
    for (const auto x : { 3.5f, 10.5f })
        icon.lines.addRoundedRectangle (x, 9.0f, 10.0f, 6.0f, 3.0f);
    return icon;
}

namespace
{
/** Lines with a dot at each end. */
Icon dotted (std::initializer_list<juce::Point<float>> points)
{
    Icon icon;
    addLine (icon.lines, points);
    // Bends get a dot as well as the ends, so the four points of icons::points give four dots.
    for (const auto& p : points)
        addCircle (icon.solid, p, 2.0f);
    return icon;
}

Icon lineThrough (std::initializer_list<juce::Point<float>> points)
{
    Icon icon;
    addLine (icon.lines, points);
    return icon;
}
} // namespace

Icon icons::points() { return dotted ({ { 4.0f, 18.0f }, { 9.5f, 7.5f }, { 14.5f, 14.0f }, { 20.0f, 6.0f } }); }
Icon icons::simplify() { return dotted ({ { 4.5f, 17.5f }, { 12.0f, 7.0f }, { 19.5f, 17.5f } }); }
Icon icons::line() { return lineThrough ({ { 4.5f, 18.5f }, { 19.5f, 5.5f } }); }
Icon icons::doubled()
{
    return lineThrough ({ { 3.5f, 18.5f }, { 7.75f, 6.0f }, { 12.0f, 18.5f }, { 16.25f, 6.0f }, { 20.5f, 18.5f } });
}
Icon icons::steps()
{
    return lineThrough (
        { { 3.5f, 18.5f }, { 9.0f, 18.5f }, { 9.0f, 12.0f }, { 14.5f, 12.0f }, { 14.5f, 5.5f }, { 20.5f, 5.5f } });
}

Icon icons::decay()
{
    Icon icon;
    // The upright is drawn from the bottom to the top because the curve goes on from its last
    // point, (4.5, 5). With the points swapped the curve would start at the foot.
    addLine (icon.lines, { { 4.5f, 19.0f }, { 4.5f, 5.0f } });
    icon.lines.quadraticTo (6.5f, 18.0f, 19.5f, 19.0f);
    return icon;
}

Icon icons::attack() { return mirrored (decay()); }

Icon icons::block()
{
    Icon icon;
    // Dashes of 4 with gaps of 1.5 along the top and bottom, then dashes of 3.4 with gaps of 1.3
    // down the sides.
    for (const auto y : { 5.5f, 18.5f })
        for (const auto x : { 4.5f, 10.0f, 15.5f })
            addLine (icon.lines, { { x, y }, { x + 4.0f, y } });
    for (const auto x : { 4.5f, 19.5f })
        for (const auto y : { 5.5f, 10.2f, 14.9f })
            addLine (icon.lines, { { x, y }, { x, y + 3.4f } });
    return icon;
}

Icon icons::smooth()
{
    Icon icon;
    icon.lines.startNewSubPath (3.5f, 12.0f);
    // The control points next to the middle, (9, 5) and (15, 19), lie opposite each other about
    // (12, 12), so the two halves join without a kink.
    icon.lines.cubicTo (7.0f, 0.5f, 9.0f, 5.0f, 12.0f, 12.0f);
    icon.lines.cubicTo (15.0f, 19.0f, 17.0f, 23.5f, 20.5f, 12.0f);
    return icon;
}

Icon icons::normalise()
{
    Icon icon;
    for (const auto y : { 4.5f, 19.5f })
        addLine (icon.lines, { { 4.5f, y }, { 19.5f, y } });
    addLine (icon.lines, { { 12.0f, 8.0f }, { 12.0f, 16.0f } });
    // The arrow tips reach 0.3 beyond the shaft and stop 3.2 short of the lines at 4.5 and 19.5.
    addLine (icon.lines, { { 9.2f, 10.5f }, { 12.0f, 7.7f }, { 14.8f, 10.5f } });
    addLine (icon.lines, { { 9.2f, 13.5f }, { 12.0f, 16.3f }, { 14.8f, 13.5f } });
    return icon;
}

Icon icons::mirror()
{
    Icon icon;
    addLine (icon.lines, { { 3.5f, 18.5f }, { 9.5f, 7.0f } });
    addLine (icon.lines, { { 14.5f, 7.0f }, { 20.5f, 18.5f } });
    for (const auto y : { 4.5f, 10.0f, 15.5f })
        addLine (icon.lines, { { 12.0f, y }, { 12.0f, y + 3.5f } });
    return icon;
}

Icon icons::flipHeight()
{
    Icon icon;
    // Each triangle returns to its first point. The two are reflections about the height of 12:
    // bases at 9.5 and 14.5, tips at 3.5 and 20.5.
    for (const auto& [base, tip] : { std::pair (9.5f, 3.5f), { 14.5f, 20.5f } })
        addLine (icon.lines, { { 5.5f, base }, { 18.5f, base }, { 18.5f, tip }, { 5.5f, base } });
    return icon;
}

Icon icons::flipTime()
{
    auto icon = flipHeight();
    // A quarter turn clockwise brings the upper triangle to the right. Only `lines` is turned,
    // since flipHeight leaves `solid` empty.
    icon.lines.applyTransform (juce::AffineTransform::rotation (0.5f * pi, centre.x, centre.y));
    return icon;
}

Icon icons::rollLeft()
{
    Icon icon;
    addLine (icon.lines, { { 20.0f, 12.0f }, { 4.5f, 12.0f } });
    addLine (icon.lines, { { 9.5f, 7.0f }, { 4.5f, 12.0f }, { 9.5f, 17.0f } });
    return icon;
}

Icon icons::rollRight() { return mirrored (rollLeft()); }

Icon icons::alignShapes()
{
    Icon icon;
    addLine (icon.lines, { { 4.0f, 9.5f }, { 12.0f, 4.5f }, { 20.0f, 9.5f } });
    addLine (icon.lines, { { 4.0f, 14.5f }, { 12.0f, 19.5f }, { 20.0f, 14.5f } });
    addLine (icon.lines, { { 12.0f, 8.5f }, { 12.0f, 15.5f } });
    return icon;
}

Icon icons::randomCurve()
{
    Icon icon;
    // The numbers are fixed, so the curve looks the same each time it is drawn.
    icon.lines.startNewSubPath (3.5f, 15.0f);
    icon.lines.cubicTo (5.5f, 4.0f, 8.0f, 4.0f, 9.5f, 11.0f);
    icon.lines.cubicTo (11.0f, 19.0f, 12.5f, 20.0f, 14.0f, 13.0f);
    icon.lines.cubicTo (15.5f, 5.0f, 17.5f, 6.0f, 20.5f, 17.0f);
    return icon;
}

Icon icons::randomSteps()
{
    Icon icon;
    auto x = 4.5f;
    for (const auto top : { 9.0f, 14.0f, 5.0f, 11.0f, 7.0f })
    {
        addLine (icon.lines, { { x, 19.0f }, { x, top } });
        // Five bars end at 4.5 + 4 * 3.75 = 19.5, which leaves the same margin on both sides.
        // Another bar would need a smaller step.
        x += 3.75f;
    }
    return icon;
}

Icon icons::reorder()
{
    Icon icon;
    for (const auto& [from, to] : { std::pair (7.0f, 17.0f), { 17.0f, 7.0f } })
    {
        icon.lines.startNewSubPath (3.5f, from);
        // Each control point has the height of its own end, so the curves leave and arrive level
        // and the arrow heads fit without being turned. The two cross halfway, at a height of 12.
        icon.lines.cubicTo (11.0f, from, 11.0f, to, 19.5f, to);
        addLine (icon.lines, { { 16.8f, to - 2.8f }, { 19.8f, to }, { 16.8f, to + 2.8f } });
    }
    return icon;
}

Icon icons::copy()
{
    Icon icon;
    icon.lines.addRoundedRectangle (4.5f, 4.5f, 10.5f, 10.5f, 2.0f);
    // Only the part of the rear sheet that shows is drawn, as outlines cannot cover what lies
    // behind them.
    addLine (icon.lines, { { 9.0f, 18.0f }, { 9.0f, 19.5f }, { 19.5f, 19.5f }, { 19.5f, 9.0f }, { 18.0f, 9.0f } });
    return icon;
}

Icon icons::paste()
{
    Icon icon;
    icon.lines.addRoundedRectangle (5.5f, 5.5f, 13.0f, 14.5f, 2.0f);
    icon.lines.addRoundedRectangle (9.0f, 3.5f, 6.0f, 4.0f, 1.3f);
    return icon;
}

Icon icons::sound()
{
    Icon icon;
    auto x = 3.5f;
    for (const auto height : { 3.0f, 7.0f, 4.5f, 9.0f, 6.0f, 2.5f })
    {
        // The numbers are half heights: 9 gives a bar from 3 to 21. Six bars at steps of 3.4 run
        // from 3.5 to 20.5, centred in the square.
        addLine (icon.lines, { { x, centre.y - height }, { x, centre.y + height } });
        x += 3.4f;
    }
    return icon;
}
