#pragma once
#include "ui/util/number_text.h"

namespace match {

/// How players call a seat, for texts.
inline std::string SeatNumber(int logicalId) { return ui::NumberText(logicalId + 1); }

}  // namespace match
