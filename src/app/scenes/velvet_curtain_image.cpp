#include "app/scenes/velvet_curtain_image.h"

#include <cairo.h>

#include "engine/draw/effects.h"
#include "engine/draw/large_pages.h"
#include "engine/draw/style.h"
#include "foundation/util/background.h"

namespace app {

using namespace engine;

namespace {

int PixelsFor(double length) {
    constexpr double kRounding = 1e-6;
    return int(std::ceil(length - kRounding));
}

cairo_surface_t* SurfaceOf(const std::vector<Pixel>& pixels, int width, int height) {
    auto* bytes = reinterpret_cast<unsigned char*>(const_cast<Pixel*>(pixels.data()));
    return cairo_image_surface_create_for_data(bytes, CAIRO_FORMAT_ARGB32, width, height, width * 4);
}

}  // namespace

const TypeOf<VelvetCurtainImage> VelvetCurtainImage::type{
    "Features.SceneTransition.VelvetCurtainImage",
    {Base<Graphic>(), Field("sprite", &VelvetCurtainImage::sprite), Field("texel", &VelvetCurtainImage::texel)}};

Task<> VelvetCurtainImage::Weave() {
    const Vec2 size = GetNode().rect.Size();
    const double scale = CanvasOf(GetNode())->Root().Scale();
    weavingSince_ = Loop::Get().real.now;
    auto work = foundation::Background::Run([half = Half(), size, scale] { return DrawCloth(half, size, scale); });
    co_await work.Finished();
    isWoven_ = true;
    cloth_ = work.await_resume();
}

bool VelvetCurtainImage::IsWoven() const {
    constexpr double kLongestWait = 0.5;  // other work may come first
    return isWoven_ || Loop::Get().real.now - weavingSince_ >= kLongestWait;
}

Sprite VelvetCurtainImage::Half() const {
    Sprite half = sprite;
    half.part = {texel, 0, PanelTexels, double(sprite.texture->Height())};
    half.top = RodBandTexels;
    half.bottom = FringeBandTexels;
    return half;
}

auto VelvetCurtainImage::DrawCloth(Sprite half, Vec2 size, double scale) -> std::shared_ptr<const Cloth> {
    half.pixelsPerUnit = PanelTexels / size.x;
    Cloth cloth{.width = PixelsFor(size.x * scale), .height = PixelsFor(size.y * scale)};
    // One more, so that the last pixel has a neighbour
    ResizeInLargePages(cloth.pixels, std::size_t(cloth.width) * std::size_t(cloth.height) + 1);
    auto* surface = SurfaceOf(cloth.pixels, cloth.width, cloth.height);
    cairo_t* cairo = cairo_create(surface);
    cairo_scale(cairo, scale, scale);
    SetColor(cairo, Color::Hex(0x1C0608));  // seen between rod and cloth, and through the fringe
    for (auto [from, height] :
         {std::pair(0., half.top), std::pair(size.y - half.bottom / half.pixelsPerUnit, half.bottom)}) {
        cairo_rectangle(cairo, 0.03 * size.x, from, 0.94 * size.x, height / half.pixelsPerUnit);
        cairo_fill(cairo);
    }
    DrawSprite(cairo, half, size.x, size.y);
    cairo_destroy(cairo);
    cairo_surface_finish(surface);
    cairo_surface_destroy(surface);
    return std::make_shared<Cloth>(std::move(cloth));
}

/// The screen may have changed its size since the cloth was woven.
auto VelvetCurtainImage::ClothFor(double scale) -> const Cloth& {
    const Vec2 size = GetNode().rect.Size();
    const bool fits =
        cloth_ && cloth_->width == PixelsFor(size.x * scale) && cloth_->height == PixelsFor(size.y * scale);
    if (!fits) cloth_ = DrawCloth(Half(), size, scale);
    return *cloth_;
}

void VelvetCurtainImage::Draw(Painter& painter) {
    const Area area = GetNode().rect.Local();
    if (!sprite || !(area.w > 0 && area.h > 0)) return;
    if (std::abs(swing) < 0.5)
        return painter.Cached("curtain " + std::to_string(texel), area, 0, [&](cairo_t* cairo) { Hang(cairo); });
    // In steps, so that most frames find memory of the right size
    constexpr double kStep = 64;
    const double reach = kStep * std::ceil(1.15 * std::abs(swing) / kStep);
    painter.Direct({area.x - reach, area.y, area.w + 2 * reach, area.h}, [&](cairo_t* cairo) { Bend(cairo, reach); });
}

void VelvetCurtainImage::Hang(cairo_t* cairo) {
    cairo_matrix_t space;
    cairo_get_matrix(cairo, &space);
    const Cloth& cloth = ClothFor(space.xx);
    auto* surface = SurfaceOf(cloth.pixels, cloth.width, cloth.height);
    cairo_identity_matrix(cairo);
    cairo_set_source_surface(cairo, surface, space.x0, space.y0);
    cairo_paint(cairo);
    cairo_surface_destroy(surface);
}

/// The rod stays where it is; the further down, the further the cloth swings, with a ripple across. Row by row, each
/// column takes its part of the cloth at rest. `left`: how far from the drawing's edge the panel begins.
void VelvetCurtainImage::Bend(cairo_t* cairo, double left) {
    cairo_matrix_t space;
    cairo_get_matrix(cairo, &space);
    const double scale = space.xx;
    const Cloth& cloth = ClothFor(scale);
    const int width = cloth.width, height = cloth.height;
    auto* target = cairo_get_target(cairo);
    cairo_surface_flush(target);
    const int stride = cairo_image_surface_get_stride(target) / 4, mostX = cairo_image_surface_get_width(target) - 1;
    auto* pixels = reinterpret_cast<Pixel*>(cairo_image_surface_get_data(target));
    const double begin = space.x0 + left * scale, column = double(width - 1) / Columns;
    for (int y = 0, to = int(space.y0); y < height && to < cairo_image_surface_get_height(target) - 1; ++y, ++to) {
        const double below = double(y) / height, hem = std::pow(below, 1.7) * swing * scale;
        auto edge = [&](int i) {
            const double across = double(i) / Columns;
            return begin + column * i + (1 + 0.12 * std::sin(2 * M_PI * across + 2.5 * below)) * hem;
        };
        const Pixel* from = &cloth.pixels[std::size_t(y) * std::size_t(width)];
        Pixel* row = pixels + std::size_t(to) * std::size_t(stride);
        for (int i = 0; i < Columns; ++i) {
            const double x0 = edge(i), x1 = edge(i + 1), step = column / std::max(x1 - x0, 1e-3);
            const int x = std::max(1, int(std::ceil(x0))), end = std::min(int(std::ceil(x1)), mostX);
            // 65536 for each pixel of the cloth
            const double at = column * i + (x - x0) * step;
            StretchRow(row + x, end - x, from, std::uint32_t(at * 65536), std::uint32_t(step * 65536));
        }
    }
    cairo_surface_mark_dirty(target);
}

}  // namespace app
