#pragma once
#include "engine/view/selectable.h"

namespace engine {

/// A golden button that is off is grey, and what is dark on it is white: gold that fades on violet is a muddy brown.

bool TurnsGrey(const Selectable& control);
/// Whether it stands on such a button that is off.
bool IsOnGreyButton(const Graphic& graphic);
/// The panel's style, as it is shown now.
const std::string& ShownStyle(const Panel& panel);
/// The graphic's colour, as it is shown now.
Color ShownColor(const Graphic& graphic);

}  // namespace engine
