#include "editor/mainview/ControlGeometry.h"

juce::String captionOf (const FFX_Element& e)
{
    if (e.finalLabel == "-")
        return {};
    return juce::String (juce::CharPointer_UTF8 (e.finalLabel.c_str()))
        .trimCharactersAtStart (e.finalLabel.starts_with ('*') ? "*" : "+")
        .upToFirstOccurrenceOf (":", false, false);
}

ButtonGrid::ButtonGrid (const FFX_Element& e)
{
    const auto& p = e.guiParams;
    const auto scale = p[20] > 0.5f ? 90.0f : 9.0f;
    const auto steps = [scale] (float v) { return juce::jlimit (0, 255, (int) (v * scale)); };
    extra = steps (p[15]);
    columns = steps (p[16]) + 1;
    rows = steps (p[17]) + 1;
    marginX = p[18];
    marginY = p[19];
}

std::vector<juce::Rectangle<float>> get_Button_Sub_Element (const FFX_Element& e, const ButtonGrid& grid)
{
    std::vector<juce::Rectangle<float>> cells;
    for (const auto& c :
         gridCells ({ e.x, e.y, e.w, e.h }, grid.columns, grid.rows, grid.extra, grid.marginX, grid.marginY))
        cells.emplace_back (c.x, c.y, c.w, c.h);
    return cells;
}

ShapeBand::ShapeBand (juce::Rectangle<float> box, float r, float o)
    : area (box)
    , range (r)
    , offset (o)
    , narrowed (r < 1.0f)
{
    if (! narrowed)
        return;
    const auto height = juce::jmax (0.0f, r) * box.getHeight();
    const auto top = box.getY() + (1.0f - r) * (1.0f - o) * box.getHeight();
    area = box.withHeight (height).withY (juce::jlimit (box.getY(), box.getBottom() - height, top));
}

juce::Rectangle<float> gripCircle (juce::Rectangle<float> box, const ShapeBand& band)
{
    const auto strip = 0.118f * box.getWidth();
    const auto diameter = 0.32f * strip;
    return juce::Rectangle<float> (diameter, diameter)
        .withCentre ({ box.getRight() - 1.45f * diameter, band.area.getCentreY() });
}

RangeHandle rangeHandleAt (juce::Point<float> p, juce::Rectangle<float> box, const ShapeBand& band)
{
    if (! box.contains (p))
        return RangeHandle::none;
    const auto grip = gripCircle (box, band);
    if (p.getDistanceFrom (grip.getCentre()) <= grip.getWidth())
        return RangeHandle::body;

    const auto reach = juce::jmax (4.0f, 0.05f * box.getHeight());
    const auto toTop = std::abs (p.y - band.area.getY());
    const auto toBottom = std::abs (p.y - band.area.getBottom());
    if (juce::jmin (toTop, toBottom) > reach)
        return RangeHandle::none;
    if (toTop == toBottom)
        return p.y < band.area.getCentreY() ? RangeHandle::top : RangeHandle::bottom;
    return toTop < toBottom ? RangeHandle::top : RangeHandle::bottom;
}

juce::Rectangle<float> menuButtonArea (juce::Rectangle<float> box, float viewHeight)
{
    const auto side = juce::jmax (0.05f * box.getHeight(), 0.023f * viewHeight);
    return { box.getX() + 0.2f * side, box.getCentreY() - 0.5f * side, side, side };
}
