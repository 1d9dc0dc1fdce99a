#pragma once

#include "StructureTable.h"

/** SG_COLOR_ of a control: all its colours follow from the accent of its group. */
std::array<std::uint32_t, 13> controlColours (std::uint32_t accent, StructureTable::Kind);
