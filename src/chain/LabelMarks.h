#pragma once

#include "chain/FFX_Element.h"

#include <string_view>

/** Reads what the marks behind a control's caption say. Letter case counts only for a few of them. */
FFX_Props readLabelMarks (std::string_view finalLabel);
