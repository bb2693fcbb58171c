#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// Changes a finished drawing: its colours, its dissolving edge, the soft shadow below it.
class Effects {
public:
    explicit Effects(const Paint& paint);
    bool None() const { return grey_ == 0 && dissolve_ == 0 && shadow_ == 0; }
    std::string_view Bits() const { return {reinterpret_cast<const char*>(this), sizeof *this}; }  // tells them apart
    void Apply(cairo_t* cairo) const;

private:
    std::int32_t grey_, dissolve_;  // in steps, so that a running change needs few drawings
    std::uint32_t edge_ = 0;
    float shadow_;
};

/// Draws a sprite from (0, 0) on, y down.
void DrawSprite(cairo_t* cairo, const Sprite& sprite, double width, double height);

/// Blurs one byte a pixel; `radius` in pixels.
void Blur(unsigned char* pixels, int width, int height, int stride, double radius);

}  // namespace engine
