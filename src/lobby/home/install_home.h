#pragma once

namespace lobby {

/// Makes what the home scene needs for the whole game: the HomeBoard, with those entries of the menu that belong to no
/// other feature. The scene itself is the template "Meta".
void InstallHome();

}  // namespace lobby
