#pragma once

#include "modulation/PAXE_SHAPE_Store.h"

#include <optional>

constexpr int factoryShapeCount = 12;

/** Appends built-in shape `number`, 0 to 11, to a shape; other numbers append nothing. With a level given, every
    segment of the shape is then laid flat at it, at the same x positions. */
void _fill_factory_shape (PAXE_SHAPE_Store&, int number, std::optional<float> flatLevel = {});
