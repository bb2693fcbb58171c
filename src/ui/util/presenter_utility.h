#pragma once
#include <cmath>

#include "engine/view/canvas.h"

namespace ui {

struct PresenterUtility {
    /// How much smaller a popup is shown on narrow screens, so that it keeps a margin: 1 on all that are wider than
    /// 0.56.
    static double ScreenFitScale() {
        const double aspect = engine::Screen::Aspect();
        return aspect > 0.56 ? 1 : 0.8 + (aspect - 0.45) / (0.56 - 0.45) * (1 - 0.8);
    }

    struct Scales {
        double stage;
        double seat;
        double width;
    };
    /// How large a table and its seats are shown, and a width that goes from the first value on phones of 9:16 to the
    /// second on tablets of 3:4.
    static Scales CalcPresenterScale(double widthMin, double widthMax) {
        constexpr double phone = 9.0 / 16;
        constexpr double tablet = 3.0 / 4;
        const double aspect = engine::Screen::Aspect();
        if (aspect < phone) {
            const double scale = 1 + 0.25 * (aspect - 0.45) / (phone - 0.45);
            return {scale, scale, widthMin};
        }
        const double way = (aspect - phone) / (tablet - phone);
        const double bend = 1 + 0.25 * (tablet - aspect) / (tablet - phone);
        return {1.223 + 0.027 * 2 * std::abs(way - 0.5), 1.25,
                way > 1 ? widthMax : widthMin + bend * way * (widthMax - widthMin)};
    }
};

}  // namespace ui
