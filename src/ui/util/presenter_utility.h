#pragma once
#include "engine/view/canvas.h"

namespace ui {

struct PresenterUtility {
    /// How much smaller a popup is shown on narrow screens, so that it keeps a margin: 1 on all that are wider than 0.56.
    static double ScreenFitScale() {
        const double aspect = engine::Screen::Aspect();
        return aspect > 0.56 ? 1 : 0.8 + (aspect - 0.45) / (0.56 - 0.45) * (1 - 0.8);
    }
};

}  // namespace ui
