#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// Shows a text that changes with the clock, such as "3 minutes ago", and keeps it true as long as the label is seen:
///
///     ShowByClock(*timeText, {this, [sent] { return AgeText(sent); }});
void ShowByClock(engine::Label& label, engine::Callback<std::string()> text);

}  // namespace ui
