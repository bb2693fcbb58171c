#include "app/scenes/velvet_curtain_image.h"

#include <cairo.h>

#include "engine/draw/effects.h"
#include "engine/draw/style.h"

namespace app {

using namespace engine;

const TypeOf<VelvetCurtainImage> VelvetCurtainImage::type{
    "Features.SceneTransition.VelvetCurtainImage",
    {Base<Graphic>(), Field("picture", &VelvetCurtainImage::picture), Field("texel", &VelvetCurtainImage::texel)}};

void VelvetCurtainImage::Draw(Painter& painter) {
    const Area area = GetNode().rect.Local();
    if (!picture || !(area.w > 0 && area.h > 0)) return;
    if (std::abs(swing) < 0.5) {
        cloth_ = {};
        width_ = 0;
        return painter.Cached("curtain " + std::to_string(texel), area, 0,
                              [&](cairo_t* cairo) { DrawAtRest(cairo, area.Size()); });
    }
    const double reach = 1.15 * std::abs(swing);
    painter.Direct({area.x - reach, area.y, area.w + 2 * reach, area.h},
                   [&](cairo_t* cairo) { Bend(cairo, area.Size(), reach); });
}

void VelvetCurtainImage::DrawAtRest(cairo_t* cairo, Vec2 size) const {
    Sprite half = picture;
    half.part = {texel, 0, PanelTexels, double(picture.texture->Height())};
    half.top = RodBandTexels;
    half.bottom = FringeBandTexels;
    half.pixels_per_unit = PanelTexels / size.x;
    SetColor(cairo, Color::Hex(0x1C0608));  // seen between rod and cloth, and through the fringe
    for (auto [from, height] :
         {std::pair(0., half.top), std::pair(size.y - half.bottom / half.pixels_per_unit, half.bottom)}) {
        cairo_rectangle(cairo, 0.03 * size.x, from, 0.94 * size.x, height / half.pixels_per_unit);
        cairo_fill(cairo);
    }
    DrawSprite(cairo, half, size.x, size.y);
}

/// The rod stays where it is; the further down, the further the cloth swings, with a ripple across. Row by row, each
/// column takes its part of the cloth at rest. `left`: how far from the drawing's edge the panel begins.
void VelvetCurtainImage::Bend(cairo_t* cairo, Vec2 size, double left) {
    cairo_matrix_t space;
    cairo_get_matrix(cairo, &space);
    const double scale = space.xx;
    const int width = int(std::ceil(size.x * scale)), height = int(std::ceil(size.y * scale));
    if (width_ != width || height_ != height) {
        width_ = width;
        height_ = height;
        cloth_.assign(std::size_t(width) * std::size_t(height) + 1, 0);  // and a neighbour for the last pixel
        auto* bytes = reinterpret_cast<unsigned char*>(cloth_.data());
        auto* surface = cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, width, height, width * 4);
        cairo_t* drawing = cairo_create(surface);
        cairo_scale(drawing, scale, scale);
        DrawAtRest(drawing, size);
        cairo_destroy(drawing);
        cairo_surface_finish(surface);
        cairo_surface_destroy(surface);
    }

    auto* target = cairo_get_target(cairo);
    cairo_surface_flush(target);
    const int stride = cairo_image_surface_get_stride(target) / 4, most_x = cairo_image_surface_get_width(target) - 1;
    auto* pixels = reinterpret_cast<Pixel*>(cairo_image_surface_get_data(target));
    const double begin = space.x0 + left * scale, column = double(width - 1) / Columns;
    for (int y = 0, to = int(space.y0); y < height && to < cairo_image_surface_get_height(target) - 1; ++y, ++to) {
        const double below = double(y) / height, hem = std::pow(below, 1.7) * swing * scale;
        auto edge = [&](int i) {
            const double across = double(i) / Columns;
            return begin + column * i + (1 + 0.12 * std::sin(2 * M_PI * across + 2.5 * below)) * hem;
        };
        const Pixel* from = &cloth_[std::size_t(y) * std::size_t(width)];
        Pixel* row = pixels + std::size_t(to) * std::size_t(stride);
        for (int i = 0; i < Columns; ++i) {
            const double x0 = edge(i), x1 = edge(i + 1), step = column / std::max(x1 - x0, 1e-3);
            const int x = std::max(1, int(std::ceil(x0))), end = std::min(int(std::ceil(x1)), most_x);
            // 65536 for each pixel of the cloth
            const double at = column * i + (x - x0) * step;
            StretchRow(row + x, end - x, from, std::uint32_t(at * 65536), std::uint32_t(step * 65536));
        }
    }
    cairo_surface_mark_dirty(target);
}

}  // namespace app
