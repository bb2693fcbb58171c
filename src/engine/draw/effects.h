#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// Post-processing of a drawing: desaturation, dissolve and drop shadow.
class Effects {
public:
    explicit Effects(const Paint& paint);
    bool None() const { return grey_ == 0 && dissolve_ == 0 && shadow_ == 0; }
    /// The cache key.
    std::string_view Bits() const { return {reinterpret_cast<const char*>(this), sizeof *this}; }
    void Apply(cairo_t* cairo) const;

private:
    std::int32_t grey_, dissolve_;  // quantised, so that an animation needs few rasters
    std::uint32_t edge_ = 0;
    float shadow_;
};

/// Draws a sprite from (0, 0) on, y down.
void DrawSprite(cairo_t* cairo, const Sprite& sprite, double width, double height);

/// Blurs one byte a pixel; `radius` in pixels.
void Blur(unsigned char* pixels, int width, int height, int stride, double radius);
/// Paints the source through a blurred mask. It is not interpolated, which is slow and would not show.
void PaintBlurredMask(cairo_t* cairo, cairo_surface_t* mask, double x, double y);

}  // namespace engine
