/*
 * Changes a finished cairo picture in place: greys its pixels, eats them away in a noise pattern
 * and lays a blurred shadow beneath. The constructor turns a paint's settings into a few small
 * numbers, and Apply walks the pixels with them. The shadow comes last, from the opacity that the
 * first two effects left. It passes through Blur, which works with BoxBlur, and then through
 * PaintBlurredMask.
 */
#include "engine/draw/effects.h"

#include <cairo.h>

#include <numeric>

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
    // Flattens the slope at whole coordinates, so that no creases show between the cells: 0.25
    // becomes 0.15625, and 0.5 stays.
    u = u * u * (3 - 2 * u);
    v = v * v * (3 - 2 * v);
    auto at = [&](int dx, int dy) { return Random(int(left) + dx, int(top) + dy); };
    return std::lerp(std::lerp(at(0, 0), at(1, 0), u), std::lerp(at(0, 1), at(1, 1), u), v);
}

Pixel Grey(Pixel p, std::uint32_t share) {
    // The weights add up to 256, so white stays 255. Colours are premultiplied, and so the mean
    // can't exceed the alpha.
    std::uint32_t light = (((p >> 16) & 255) * 77 + ((p >> 8) & 255) * 150 + (p & 255) * 29) >> 8;
    return Mix(p, (p & 0xFF000000) | light * 0x010101u, share);
}

/// Replaces each value by the mean of those within its reach. Beyond the edges all are 0.
class BoxBlur {
public:
    static constexpr int kRounds = 3;  // so many approximate a Gaussian

    // The share is rounded up, or the mean of a uniform area would come out one too dark: with a
    // reach of 1, 765 * 5592405 >> 24 is 254, and with 5592406 it is 255.
    explicit BoxBlur(int reach) : reach_(reach), share_((1u << kShareBits) / std::uint32_t(2 * reach + 1) + 1) {}

    /// All rounds. A row that equals the one above it, as most rows of a box do, is copied.
    void Across(std::uint8_t* pixels, int width, int height, int stride) const {
        // Only the middle of `padded` is overwritten, so the zeros at both ends stay. `above`
        // holds the previous row as it was before its blur.
        std::vector<std::uint8_t> above, padded(std::size_t(width + 2 * reach_));
        for (int y = 0; y < height; ++y) {
            std::uint8_t* row = pixels + y * stride;
            if (y > 0 && std::equal(above.begin(), above.end(), row)) {
                std::copy_n(row - stride, width, row);
                continue;
            }
            above.assign(row, row + width);
            for (int round = 0; round < kRounds; ++round) {
                std::copy_n(row, width, padded.begin() + reach_);
                Slide(padded.data(), row, width);
            }
        }
    }

    /// One round, with a running sum for each column, so that memory is read in its order.
    void Down(std::uint8_t* pixels, int width, int height, int stride) const {
        const int window = 2 * reach_ + 1;
        const BoxBlur blur = *this;  // a local copy, or the loops would not be vectorised
        std::vector<std::uint32_t> columnSums(std::size_t(width), 0);
        std::vector<std::uint8_t> recentRows(std::size_t(window * width), 0), blank(std::size_t(width), 0);
        std::uint32_t* sums = columnSums.data();
        // Runs on for `reach_` blank rows, as a row gets its mean only once the rows below it have
        // entered.
        for (int y = 0; y < height + reach_; ++y) {
            const std::uint8_t* entering = y < height ? pixels + y * stride : blank.data();
            // A ring of the last rows, unblurred, as those in the picture have been overwritten by
            // now. With a reach of 1, row 3 finds row 0 here, and the sums then give the mean of
            // rows 1 to 3 for row 2.
            std::uint8_t* leaving = recentRows.data() + y % window * width;
            for (int x = 0; x < width; ++x)
                sums[x] = sums[x] + entering[x] - leaving[x];
            std::copy_n(entering, width, leaving);
            if (y < reach_) continue;
            std::uint8_t* middle = pixels + (y - reach_) * stride;
            for (int x = 0; x < width; ++x)
                middle[x] = blur.Mean(sums[x]);
        }
    }

private:
    static constexpr int kShareBits = 24;

    // The product stays within 32 bits for windows below 65793 values, as a sum is at most 255
    // times the window.
    std::uint8_t Mean(std::uint32_t sum) const { return std::uint8_t(sum * share_ >> kShareBits); }
    void Slide(const std::uint8_t* padded, std::uint8_t* row, int width) const {
        std::uint32_t sum = std::accumulate(padded, padded + 2 * reach_, 0u);
        for (int x = 0; x < width; ++x) {
            sum += padded[x + 2 * reach_];
            row[x] = Mean(sum);
            sum -= padded[x];
        }
    }

    int reach_;
    std::uint32_t share_;  // of one value in the mean; multiplying is much faster than dividing
};

}  // namespace

Effects::Effects(const Paint& paint)
    : grey_(std::int32_t(std::lround(std::clamp(paint.grey, 0., 1.) * kGreySteps))),
      dissolve_(std::int32_t(std::lround(std::clamp(paint.dissolve, 0., 1.) * kDissolveSteps))),
      shadow_(float(std::max(paint.shadow, 0.))) {
    // Set only when it shows: the cache key covers this field too, and an unused colour would
    // split equal pictures.
    if (dissolve_) edge_ = ToPixel(paint.dissolveEdge);
}

void Effects::Apply(cairo_t* cairo) const {
    cairo_surface_t* surface = cairo_get_target(cairo);
    cairo_surface_flush(surface);
    int width = cairo_image_surface_get_width(surface), height = cairo_image_surface_get_height(surface);
    auto* pixels = reinterpret_cast<Pixel*>(cairo_image_surface_get_data(surface));
    double scaleX = 1, scaleY = 0;
    cairo_user_to_device_distance(cairo, &scaleX, &scaleY);
    double scale = std::hypot(scaleX, scaleY), gone = double(dissolve_) / kDissolveSteps;
    constexpr double kSpot = 26, kEdge = 0.07;
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x) {
            Pixel& pixel = pixels[std::size_t(y) * std::size_t(width) + std::size_t(x)];
            if (pixel == 0) continue;
            if (grey_) pixel = Grey(pixel, std::uint32_t(grey_ * 256 / kGreySteps));
            if (dissolve_) {
                double u = x / (scale * kSpot), v = y / (scale * kSpot);
                // Falls as the dissolve goes on. Halfway it is the noise minus 0.465: pixels with
                // noise below 0.465 vanish, and those up to 0.535 take the edge's colour.
                double left = Spots(u, v) * 0.7 + Spots(u * 3, v * 3) * 0.3 - gone * (1 + kEdge) + kEdge;
                // The last step is checked by itself, as noise of exactly 1 would leave 0 and keep
                // a coloured pixel.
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
    double downX = 0, downY = shadow_ * 0.6;
    cairo_user_to_device_distance(cairo, &downX, &downY);
    cairo_save(cairo);
    cairo_identity_matrix(cairo);
    cairo_set_operator(cairo, CAIRO_OPERATOR_DEST_OVER);
    SetColor(cairo, Color::Hex(0x0B0424, 0.5));
    PaintBlurredMask(cairo, mask, downX, downY);
    cairo_restore(cairo);
    cairo_surface_destroy(mask);
}

void Blur(unsigned char* pixels, int width, int height, int stride, double radius) {
    // Three rounds with half the radius each spread a value by one and a half times the radius: 8
    // gives a reach of 4 and a spread of 12.
    const BoxBlur blur(std::max(1, int(std::lround(radius / 2))));
    blur.Across(pixels, width, height, stride);
    for (int round = 0; round < BoxBlur::kRounds; ++round)
        blur.Down(pixels, width, height, stride);
}

void PaintBlurredMask(cairo_t* cairo, cairo_surface_t* mask, double x, double y) {
    cairo_pattern_t* pattern = cairo_pattern_create_for_surface(mask);
    cairo_matrix_t shift;
    // The matrix leads from the target to the mask, hence the minus signs.
    cairo_matrix_init_translate(&shift, -x, -y);
    cairo_pattern_set_matrix(pattern, &shift);
    cairo_pattern_set_filter(pattern, CAIRO_FILTER_NEAREST);
    cairo_mask(cairo, pattern);
    cairo_pattern_destroy(pattern);
}

}  // namespace engine
