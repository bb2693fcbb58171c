#pragma once
#include "engine/view/graphics.h"

namespace match {

/// Draws the eye to its node, which grows and glows as long as this is on.
class RectSizePulse final : public engine::Component {
public:
    static const engine::TypeOf<RectSizePulse> type;
    float amplitude = 0.12f, duration = 0.8f;  // how much larger, and in how many seconds
    float minAlpha = 0.8f;                     // of its image when it is smallest
    void OnEnable() override;
    void OnDisable() override;

private:
    engine::Vec2 base_;
};

}  // namespace match
