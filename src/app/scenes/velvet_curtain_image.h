#pragma once
#include "engine/draw/pixels.h"
#include "engine/view/graphics.h"

namespace app {

/// One half of the curtain: cloth that hangs from its rod, and whose hem swings.
class VelvetCurtainImage final : public engine::Graphic {
public:
    static const engine::TypeOf<VelvetCurtainImage> type;
    // The picture shows both halves side by side. The rod above and the fringe below keep their height, the cloth
    // between stretches.
    static constexpr double PanelTexels = 521, RodBandTexels = 30, FringeBandTexels = 40;
    static constexpr int Columns = 6;  // in which the cloth is bent

    VelvetCurtainImage() { catches_touches = false; }
    void SetSwing(double hemOffset) { swing = hemOffset; }  // in layout units
    void Draw(engine::Painter& painter) override;
    engine::Area Reach() override { return GetNode().rect.Local().Grown(1.2 * std::abs(swing)); }

private:
    void DrawAtRest(cairo_t* cairo, engine::Vec2 size) const;
    void Bend(cairo_t* cairo, engine::Vec2 size, double left);

    engine::Sprite picture;
    double texel = 0;  // where this half begins in the picture
    double swing = 0;
    std::vector<engine::Pixel> cloth_;  // at rest, as large as it is shown; kept while it swings
    int width_ = 0, height_ = 0;
};

}  // namespace app
