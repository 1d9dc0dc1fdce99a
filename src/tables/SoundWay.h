#pragma once

/** The names at the view's left edge tell the sound's way from top to bottom. The picture behind the view has them all,
    and the view lights up those of what is heard. Pixels of a view 1000 wide; how far down each name stands is in the
    label of its switch. */
namespace soundWay
{
constexpr float centre = 33.0f;
constexpr float textWidth = 60.0f, textHeight = 13.0f;
constexpr float width = 66.0f; // of the whole column
} // namespace soundWay
