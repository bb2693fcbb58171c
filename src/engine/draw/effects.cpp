#include "engine/draw/effects.h"

#include <cairo.h>

#include "engine/draw/pixels.h"
#include "engine/draw/style.h"

namespace engine {
namespace {

constexpr int kGreySteps = 32, kDissolveSteps = 64;

double Random(int x, int y) {
    std::uint32_t n = std::uint32_t(x) * 374761393u + std::uint32_t(y) * 668265263u;
    n = (n ^ (n >> 13)) * 1274126177u;
    return ((n ^ (n >> 16)) & 0xFFFF) / 65535.;
}
/// Value noise from 0 to 1, with features about one unit wide.
double Spots(double x, double y) {
    double left = std::floor(x), top = std::floor(y), u = x - left, v = y - top;
    u = u * u * (3 - 2 * u);
    v = v * v * (3 - 2 * v);
    auto at = [&](int dx, int dy) { return Random(int(left) + dx, int(top) + dy); };
    return std::lerp(std::lerp(at(0, 0), at(1, 0), u), std::lerp(at(0, 1), at(1, 1), u), v);
}

Pixel Grey(Pixel p, std::uint32_t share) {
    std::uint32_t light = (((p >> 16) & 255) * 77 + ((p >> 8) & 255) * 150 + (p & 255) * 29) >> 8;
    return Mix(p, (p & 0xFF000000) | light * 0x010101u, share);
}

}  // namespace

Effects::Effects(const Paint& paint)
    : grey_(std::int32_t(std::lround(std::clamp(paint.grey, 0., 1.) * kGreySteps))),
      dissolve_(std::int32_t(std::lround(std::clamp(paint.dissolve, 0., 1.) * kDissolveSteps))),
      shadow_(float(std::max(paint.shadow, 0.))) {
    if (dissolve_) edge_ = ToPixel(paint.dissolve_edge);
}

void Effects::Apply(cairo_t* cairo) const {
    cairo_surface_t* surface = cairo_get_target(cairo);
    cairo_surface_flush(surface);
    int width = cairo_image_surface_get_width(surface), height = cairo_image_surface_get_height(surface);
    auto* pixels = reinterpret_cast<Pixel*>(cairo_image_surface_get_data(surface));
    double scale_x = 1, scale_y = 0;
    cairo_user_to_device_distance(cairo, &scale_x, &scale_y);
    double scale = std::hypot(scale_x, scale_y), gone = double(dissolve_) / kDissolveSteps;
    constexpr double kSpot = 26, kEdge = 0.07;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Pixel& pixel = pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)];
            if (pixel == 0) continue;
            if (grey_) pixel = Grey(pixel, std::uint32_t(grey_ * 256 / kGreySteps));
            if (dissolve_) {
                double u = x / (scale * kSpot), v = y / (scale * kSpot);
                double left = Spots(u, v) * 0.7 + Spots(u * 3, v * 3) * 0.3 - gone * (1 + kEdge) + kEdge;
                if (left < 0 || dissolve_ == kDissolveSteps)
                    pixel = 0;
                else if (left < kEdge)
                    pixel = Multiply(edge_, (pixel >> 24) * 0x01010101u);
            }
        }
    cairo_surface_mark_dirty(surface);
    if (shadow_ == 0) return;

    auto* mask = cairo_image_surface_create(CAIRO_FORMAT_A8, width, height);
    int stride = cairo_image_surface_get_stride(mask);
    unsigned char* cover = cairo_image_surface_get_data(mask);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            cover[y * stride + x] = (unsigned char)(pixels[y * width + x] >> 24);
    Blur(cover, width, height, stride, shadow_ * scale);
    cairo_surface_mark_dirty(mask);
    double down_x = 0, down_y = shadow_ * 0.6;
    cairo_user_to_device_distance(cairo, &down_x, &down_y);
    cairo_save(cairo);
    cairo_identity_matrix(cairo);
    cairo_set_operator(cairo, CAIRO_OPERATOR_DEST_OVER);
    SetColor(cairo, Color::Hex(0x0B0424, 0.5));
    cairo_mask_surface(cairo, mask, down_x, down_y);
    cairo_restore(cairo);
    cairo_surface_destroy(mask);
}

void Blur(unsigned char* pixels, int width, int height, int stride, double radius) {
    int reach = std::max(1, int(std::lround(radius / 2)));  // three box blurs approximate a Gaussian
    std::vector<unsigned char> line(std::size_t(std::max(width, height)));
    auto pass = [&](unsigned char* at, int count, int step) {
        unsigned sum = 0, divisor = unsigned(2 * reach + 1);
        for (int i = 0; i < count; ++i)
            line[std::size_t(i)] = at[i * step];
        for (int i = 0; i < std::min(reach, count); ++i)
            sum += line[std::size_t(i)];
        for (int i = 0; i < count; ++i) {
            if (i + reach < count) sum += line[std::size_t(i + reach)];
            if (i - reach - 1 >= 0) sum -= line[std::size_t(i - reach - 1)];
            at[i * step] = (unsigned char)(sum / divisor);
        }
    };
    for (int round = 0; round < 3; ++round) {
        for (int y = 0; y < height; ++y)
            pass(pixels + y * stride, width, 1);
        for (int x = 0; x < width; ++x)
            pass(pixels + x, height, stride);
    }
}

}  // namespace engine
