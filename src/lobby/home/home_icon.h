#pragma once
#include "ui/home/home_board.h"

namespace lobby {

/// Builds an icon of the home board, which does `onTap` when it is tapped.
engine::Node& BuildHomeIcon(const ui::HomeIcon& icon, engine::Node& parent, engine::Callback<void()> onTap);
/// Hides the badge when the text is empty.
void SetHomeBadge(engine::Node& badge, const std::string& text);

}  // namespace lobby
