/*
 * Works out which part of the shape is shown and where the zoom bar lies, both led by one number,
 * opened, that runs from 0 (closed) to 1 (open). open() and close() set the goal; advance() then
 * moves opened and mixes the shown range from it, step by step, while show() and reset() jump
 * there. setSize() has to come first, since the bar, its thumb and the magnifier are computed from
 * its sizes at each call.
 */
#include "editor/sgeditor/curve/CurveWindow.h"

#include "editor/widgets/Animation.h"

#include <cmath>

namespace
{
constexpr float narrowest = 0.01f;
constexpr float leastMargin = 20.0f, marginShare = 0.027f; // pixels; of the curve's width
constexpr float leastBarHeight = 16.0f, barShare = 0.0198f;
constexpr float barInset = 2.0f;
constexpr float openPerSecond = 7.3f, closePerSecond = 3.7f;
} // namespace

juce::Range<float> CurveWindow::fitted (juce::Range<float> range)
{
    auto from = range.getStart(), to = range.getEnd();
    // What hangs over one end is added at the other: -0.1..0.3 becomes 0..0.4, and below, 0.8..1.2
    // becomes 0.6..1.
    if (from < 0.0f)
        to -= std::exchange (from, 0.0f);
    if (to > 1.0f)
        from -= std::exchange (to, 1.0f) - 1.0f;
    from = juce::jmax (0.0f, from);
    if (to - from < narrowest)
        from < 0.5f ? to = from + narrowest : from = to - narrowest;
    return { from, to };
}

void CurveWindow::setSize (int width, int height)
{
    const auto bounds = juce::Rectangle (width, height).toFloat();
    componentWidth = bounds.getWidth();
    barHeight = juce::jmax (leastBarHeight, barShare * componentWidth);
    canvas = bounds.reduced (std::round (juce::jmax (leastMargin, marginShare * componentWidth)));
}

juce::Rectangle<float> CurveWindow::bar() const
{
    const auto right = componentWidth - barInset;
    const auto width = barHeight + opened * (right - barInset - barHeight);
    const auto top = canvas.getBottom() + 0.5f * (margin() - barHeight);
    return { right - width, top, width, barHeight };
}

juce::Rectangle<float> CurveWindow::thumb() const
{
    const auto b = bar();
    return b.withX (b.getX() + shown.getStart() * b.getWidth()).withWidth (shown.getLength() * b.getWidth());
}

juce::Rectangle<float> CurveWindow::magnifier() const { return bar().removeFromRight (barHeight); }

void CurveWindow::open (juce::Range<float> range)
{
    wanted = fitted (range);
    wantsOpen = true;
    // Fully open, advance() would return before it touches shown, so a new range must be taken
    // over here.
    if (opened == 1.0f)
        shown = wanted;
}

void CurveWindow::close() { wantsOpen = false; }

void CurveWindow::show (juce::Range<float> range)
{
    shown = wanted = fitted (range);
    wantsOpen = true;
    opened = 1.0f;
}

void CurveWindow::reset()
{
    shown = wanted = whole;
    wantsOpen = false;
    opened = 0.0f;
}

bool CurveWindow::advance (float seconds)
{
    if (! follow (opened, wantsOpen, openPerSecond, closePerSecond, seconds))
        return false;

    // Fast where one comes from the whole shape, gentle at the other end.
    const auto share = wantsOpen ? std::sqrt (opened) : opened * opened;
    // With wanted at 0.4..0.6 and opened at 0.25, share is 0.5 while opening and shows 0.2..0.8;
    // while closing it is 0.0625 and shows 0.025..0.975.
    shown = opened == 0.0f   ? whole
            : opened == 1.0f ? wanted
                             : juce::Range<float> (share * wanted.getStart(), share * wanted.getEnd() + 1.0f - share);
    return true;
}
