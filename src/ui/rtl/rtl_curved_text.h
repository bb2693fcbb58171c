// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// A label whose text is bent along a curve. A template names it in place of `Label`, with the same fields.
class RTLCurvedText final : public engine::Label {
public:
    static const engine::TypeOf<RTLCurvedText> type;

    /// Keys from the text's left end (x = 0) to its right end (x = 1). The curve is level at each key.
    std::vector<engine::Vec2> curve{{0, 0}, {0.5, 1}, {1, 0}};
    double curveStrength = 5;  // the rise for each character of the text, where the curve is 1
    double curveLengthCoefficient = 1;

    void SetCurve(double strength) { curveStrength = strength; }
    /// How far the text is raised at a share of its width.
    double RiseAt(double share) const;

    void Draw(engine::Painter& painter) override;
    engine::Area Reach() override;
};

}  // namespace ui
