/*
 * Works out captions, grid sizes, cell boxes and shape bands from a control's raw settings.
 * ButtonGrid decodes the counts that get_Button_Sub_Element then lays out as boxes.
 */
#include "editor/mainview/ControlGeometry.h"

// "+Mix:A" gives "Mix". A whole run of the leading sign goes, but only of that one sign.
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
    const auto scale = p[controlSetting::countsTo90] > 0.5f ? 90.0f : 9.0f;
    // Fractions are cut, not rounded: 0.25 on the scale of 9 gives 2, hence three columns. Columns
    // and rows get one more, so 0 still means one; extra cells may be none.
    const auto steps = [scale] (float v) { return juce::jlimit (0, 255, (int) (v * scale)); };
    extra = steps (p[controlSetting::extraCells]);
    columns = steps (p[controlSetting::columns]) + 1;
    rows = steps (p[controlSetting::rows]) + 1;
    marginX = p[controlSetting::marginX];
    marginY = p[controlSetting::marginY];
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
    // In a box 100 high, range 0.4 and offset 0.5 give a band 40 high that starts 30 below the
    // top.
    const auto top = box.getY() + (1.0f - r) * (1.0f - o) * box.getHeight();
    area = box.withHeight (height).withY (juce::jlimit (box.getY(), box.getBottom() - height, top));
}
