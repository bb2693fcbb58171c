#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// Lays out a dialog's long text as a column in place of its `content`:
///
///     A line that ends with a colon is a heading:
///     - one that begins with a dash is a point, and gets the next picture
///     <color=green>Open</color>: this point has a title
///
/// All other lines are plain text.
void ShowHelpPoints(engine::Label& content, const std::vector<std::string>& pictures);

}  // namespace ui
