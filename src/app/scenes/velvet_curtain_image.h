#pragma once
#include "engine/draw/pixels.h"
#include "engine/kernel/task.h"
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
    /// Draws the cloth on another thread, before anybody sees it.
    engine::Task<> Weave();
    /// Also when it took too long or failed: Draw makes up for that.
    bool IsWoven() const;
    void SetSwing(double hemOffset) { swing = hemOffset; }  // in layout units
    void Draw(engine::Painter& painter) override;
    engine::Area Reach() override { return GetNode().rect.Local().Grown(1.2 * std::abs(swing)); }

private:
    /// A half at rest, as large as it is shown.
    struct Cloth {
        int width = 0, height = 0;
        std::vector<engine::Pixel> pixels;
    };
    static std::shared_ptr<const Cloth> DrawCloth(engine::Sprite half, engine::Vec2 size, double scale);
    engine::Sprite Half() const;
    const Cloth& ClothFor(double scale);
    void Hang(cairo_t* cairo);
    void Bend(cairo_t* cairo, double left);

    engine::Sprite sprite;
    double texel = 0;  // where this half begins in the picture
    double swing = 0;
    std::shared_ptr<const Cloth> cloth_;
    bool isWoven_ = false;
    double weavingSince_ = 0;
};

}  // namespace app
