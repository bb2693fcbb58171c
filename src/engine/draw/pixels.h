#pragma once
#include "engine/draw/color.h"

namespace engine {

/// One premultiplied ARGB pixel, as Cairo and the window have them.
using Pixel = std::uint32_t;
constexpr Pixel kFull = 0xFFFFFFFF;  // as a factor: changes nothing

/// The colour as a pixel; as a factor it tints and fades.
Pixel ToPixel(const Color& color, double alpha = 1);

/// Vectorised blending of rows. A factor multiplies each channel.
void BlendRow(Pixel* to, const Pixel* from, int count);
void BlendRow(Pixel* to, const Pixel* from, int count, Pixel factor);
void BlendColor(Pixel* to, int count, Pixel color);
/// Multiplies each pixel by its coverage, from 0 to 255.
void CoverRow(Pixel* row, const std::uint8_t* cover, int count);
/// Makes pixels from bytes: red, green, blue, and the alpha that these don't contain yet.
void MultiplyAlpha(Pixel* to, const std::uint8_t* from, int count);

/// A straight line of sample points through a picture, in 65536ths of a pixel.
struct SampleLine {
    std::uint32_t x, y, stepX, stepY;  // a negative step wraps around
};
/// Vectorised bilinear sampling of whole blocks of points; returns how many it has written. Each point must have a
/// pixel to its right and one below it.
int SampleBlocks(Pixel* to, int count, const Pixel* picture, int width, SampleLine line);

/// Samples one row between its pixels; `start` and `step` in 65536ths. Each point must have a pixel to its right.
void StretchRow(Pixel* to, int count, const Pixel* from, std::uint32_t start, std::uint32_t step);
/// Makes a row from the rows below each other at `from`, `stride` pixels apart; the shares total 256.
void MixRows(Pixel* to, const Pixel* from, int stride, const std::uint16_t* shares, int rows, int count);
/// The same for one pixel, from its neighbours in a row.
inline Pixel MixPixels(const Pixel* from, const std::uint16_t* shares, int count) {
    std::uint32_t low = 0x00800080, high = 0x00800080;
    for (int i = 0; i < count; ++i) {
        low += (from[i] & 0x00FF00FF) * shares[i];
        high += ((from[i] >> 8) & 0x00FF00FF) * shares[i];
    }
    return ((low >> 8) & 0x00FF00FF) | (high & 0xFF00FF00);
}

/// Takes each pixel from a table of shades, at start + i * (slope + i * bend); beyond the table they are clear. That
/// number grows with the square of a distance, so it must not be negative.
void ShadeRow(Pixel* to, int count, const Pixel* shades, int size, double start, double slope, double bend);

inline Pixel Multiply(Pixel a, Pixel b) {
    auto part = [&](int shift) {
        std::uint32_t t = ((a >> shift) & 255) * ((b >> shift) & 255) + 128;
        return ((t + (t >> 8)) >> 8) << shift;
    };
    return part(0) | part(8) | part(16) | part(24);
}
/// Between two pixels; `share` runs from 0 to 256.
inline Pixel Mix(Pixel a, Pixel b, std::uint32_t share) {
    std::uint32_t low = ((a & 0xFF00FF) * (256 - share) + (b & 0xFF00FF) * share) >> 8;
    std::uint32_t high = ((a >> 8) & 0xFF00FF) * (256 - share) + ((b >> 8) & 0xFF00FF) * share;
    return (low & 0xFF00FF) | (high & 0xFF00FF00);
}

}  // namespace engine
