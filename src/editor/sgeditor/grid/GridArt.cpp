/*
 * Supplies colours and vector drawings for the grid's screen. Apart from the mouse, which is
 * painted straight into a box, the drawings are returned as paths or icons in fixed coordinates of
 * their own, for the caller to place, scale and paint.
 */
#include "editor/sgeditor/grid/GridArt.h"

#include "editor/widgets/Look.h"
#include "modulation/PAXE_SHAPE_Store.h"

juce::Colour gridArt::levelColour (int level, juce::Colour accent)
{
    // Level 0 and below have no colour of their own and take the accent.
    return level <= 0 ? accent : PAXE_SHAPE_Store::MSH_get_level_colour (level, 1.0f);
}

juce::Path gridArt::hexagon (juce::Point<float> centre, float radius)
{
    juce::Path path;
    // The radius reaches to the corners, and the first corner points straight up.
    path.addPolygon (centre, 6, radius);
    return path;
}

void gridArt::MSH_Draw_Mouse_in_rect (juce::Graphics& g, juce::Rectangle<float> box, Gesture gesture, juce::Colour lit,
                                      float alpha)
{
    constexpr float proportion = 0.69f;
    // The largest body of this proportion that fits: a box of 50 by 40 gives 27.6 by 40, one of 30
    // by 100 about 30 by 43.5.
    const auto height = juce::jmin (box.getHeight(), box.getWidth() / proportion);
    const auto body = juce::Rectangle<float> (proportion * height, height).withCentre (box.getCentre());
    const auto corner = 0.5f * body.getWidth(), split = body.getY() + 0.43f * height;
    const auto wheel = juce::Rectangle<float> (0.14f * height, 0.24f * height)
                           .withCentre ({ body.getCentreX(), body.getY() + 0.25f * height });

    if (gesture == Gesture::left || gesture == Gesture::right)
    {
        // The clip gives the lit button the body's round corner, though a plain rectangle is
        // filled. It ends with this block, so the outline drawn next isn't cut to its inner half.
        const juce::Graphics::ScopedSaveState state (g);
        juce::Path shape;
        shape.addRoundedRectangle (body, corner);
        g.reduceClipRegion (shape);
        g.setColour (lit.withMultipliedAlpha (alpha));
        const auto top = body.withBottom (split);
        g.fillRect (gesture == Gesture::left ? top.withRight (top.getCentreX()) : top.withLeft (top.getCentreX()));
    }

    // Small drawings keep a line of one pixel: height 10 would give 0.7, height 40 gives 2.8.
    const auto thickness = juce::jmax (1.0f, 0.07f * height);
    g.setColour (juce::Colour (look::text).withMultipliedAlpha (alpha));
    g.drawRoundedRectangle (body, corner, thickness);
    g.fillRect (body.getX(), split, body.getWidth(), thickness);

    // The line between the buttons would run through the wheel, so it is drawn only when the wheel
    // isn't shown.
    if (gesture != Gesture::wheel)
    {
        g.fillRect (juce::Rectangle<float> (thickness, split - body.getY())
                        .withCentre ({ body.getCentreX(), 0.5f * (body.getY() + split) }));
        return;
    }
    g.setColour (lit.withMultipliedAlpha (alpha));
    g.fillRoundedRectangle (wheel, 0.5f * wheel.getWidth());
}

juce::Path gridArt::speaker()
{
    // Drawn about the origin and within -1 to 1 on both axes, with the waves to the right.
    juce::Path path;
    path.startNewSubPath (-0.8f, -0.27f);
    for (const auto& p : { juce::Point<float> (-0.46f, -0.27f),
                           { 0.0f, -0.66f },
                           { 0.0f, 0.66f },
                           { -0.46f, 0.27f },
                           { -0.8f, 0.27f } })
        path.lineTo (p);
    path.closeSubPath();

    juce::Path waves;
    // Angles run clockwise from the top, so 0.8 to 2.35 is about a quarter circle around the
    // right. Each arc starts its own sub-path; otherwise a line would join the two.
    for (const auto radius : { 0.42f, 0.78f })
        waves.addCentredArc (0.06f, 0.0f, radius, radius, 0.0f, 0.8f, 2.35f, true);
    // Turns the arcs into outlines, so that cone and waves can be filled as one path.
    juce::PathStrokeType (0.17f, juce::PathStrokeType::curved, juce::PathStrokeType::rounded)
        .createStrokedPath (waves, waves);
    path.addPath (waves);
    return path;
}

Icon gridArt::people()
{
    Icon icon;
    icon.lines.addEllipse (8.4f, 4.0f, 7.2f, 7.2f);
    icon.lines.startNewSubPath (4.4f, 20.5f);
    icon.lines.quadraticTo (4.6f, 13.6f, 12.0f, 13.6f);
    icon.lines.quadraticTo (19.4f, 13.6f, 19.6f, 20.5f);
    return icon;
}

Icon gridArt::clock()
{
    Icon icon;
    icon.lines.addEllipse (4.0f, 4.0f, 16.0f, 16.0f);
    // Both hands are one line bent at the centre (12, 12), so they meet without a gap.
    icon.lines.startNewSubPath (12.0f, 7.4f);
    icon.lines.lineTo (12.0f, 12.0f);
    icon.lines.lineTo (15.2f, 13.9f);
    return icon;
}

Icon gridArt::up()
{
    Icon icon;
    icon.lines.startNewSubPath (12.0f, 19.5f);
    icon.lines.lineTo (12.0f, 4.8f);
    // The head is a line of its own whose corner lies on the shaft's upper end.
    icon.lines.startNewSubPath (5.8f, 11.0f);
    icon.lines.lineTo (12.0f, 4.8f);
    icon.lines.lineTo (18.2f, 11.0f);
    return icon;
}
