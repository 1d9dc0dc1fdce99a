#pragma once

/** The names at the view's left edge, from top to bottom. The picture behind the view has them all, and the view lights
    up what is heard. In widths of the view. */
namespace soundWay
{
constexpr float centre = 0.033f, textHeight = 0.013f, margin = 0.014f;

/** The middle of a name, from the top. */
constexpr float middle (int step, int steps, float viewHeight)
{
    return margin + ((float) step + 0.5f) * (viewHeight - 2.0f * margin) / (float) steps;
}
} // namespace soundWay
