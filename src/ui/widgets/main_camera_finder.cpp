/*
 * Switches the canvas on its node to screen mode at the start and fits it again; without a canvas
 * it does nothing.
 */
#include "ui/widgets/main_camera_finder.h"

namespace ui {

const engine::TypeOf<MainCameraFinder> MainCameraFinder::type{"VozuVevi.Presenter.MainCameraFinder", {}};

void MainCameraFinder::OnStart() {
    auto* canvas = GetNode().Find<engine::Canvas>();
    if (!canvas) return;
    canvas->mode = engine::Canvas::Mode::Screen;
    canvas->Fit();
}

}  // namespace ui
