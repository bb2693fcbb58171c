// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/view/canvas.h"

namespace ui {

/// Keeps the canvas of its node in front of the main camera, wherever that moves, even if it was made for the world.
class MainCameraFinder final : public engine::Component {
public:
    static const engine::TypeOf<MainCameraFinder> type;

private:
    void OnStart() override;
};

}  // namespace ui
