// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/view/graphics.h"

namespace ui {

/// Flies its node along a randomly bent path, spinning and shrinking; then fades it out and destroys it.
class DaruPathMove final : public engine::Component {
public:
    static const engine::TypeOf<DaruPathMove> type;
    engine::Ref<engine::Image> image;  // what fades

    /// The positions are in world space.
    DaruPathMove& Setup(engine::Vec2 startPosition, engine::Vec2 endPosition, double duration);

private:
    engine::Task<> FadeOutAfter(double seconds);
};

}  // namespace ui
