#include "engine/draw/pixels.h"

#include <cstring>

// Each pixel is processed as two pairs of 16-bit numbers (blue and red, green and alpha), eight pixels at a time. The
// compiler builds a version for each instruction set, and the best is chosen at start-up.
#if defined(__x86_64__) && defined(__clang__)
#if __has_feature(thread_sanitizer)  // which isn't ready yet when the loader chooses between the clones
#define EACH_PROCESSOR
#else
#define EACH_PROCESSOR __attribute__((target_clones("avx2", "default")))
#endif
#else
#define EACH_PROCESSOR
#endif
#define ALWAYS_INLINE inline __attribute__((always_inline))

namespace engine {
namespace {

constexpr int kLanes = 8;
using Pixels = std::uint32_t __attribute__((vector_size(4 * kLanes)));
using Halves = std::uint16_t __attribute__((vector_size(4 * kLanes)));

/// a * b / 255, rounded; both from 0 to 255.
ALWAYS_INLINE void Scale(Halves& a, const Halves& b) {
    a = a * b + 128;
    a = (a + (a >> 8)) >> 8;
}
/// The pixels times a share for each pair.
ALWAYS_INLINE void Scale(Pixels& pixels, const Halves& lowShare, const Halves& highShare) {
    Halves low = Halves(pixels & 0x00FF00FF), high = Halves((pixels >> 8) & 0x00FF00FF);
    Scale(low, lowShare);
    Scale(high, highShare);
    pixels = Pixels(low) | (Pixels(high) << 8);
}
ALWAYS_INLINE void Over(Pixels& to, const Pixels& from) {
    Pixels through = 255 - (from >> 24);
    Halves share = Halves(through | (through << 16));
    Scale(to, share, share);
    to += from;
}

ALWAYS_INLINE bool IsClear(const Pixels& pixels) { return __builtin_reduce_or(pixels) == 0; }

/// Runs over a row in full blocks; what is left goes through a block of its own.
template <class Work> ALWAYS_INLINE void EachBlock(Pixel* to, int count, const Work& work) {
    Pixels block;
    int done = 0;
    for (; done + kLanes <= count; done += kLanes) {
        std::memcpy(&block, to + done, sizeof block);
        work(block, done, kLanes);
        std::memcpy(to + done, &block, sizeof block);
    }
    if (int left = count - done; left > 0) {
        block = Pixels{};
        std::memcpy(&block, to + done, std::size_t(left) * 4);
        work(block, done, left);
        std::memcpy(to + done, &block, std::size_t(left) * 4);
    }
}
ALWAYS_INLINE void Load(Pixels& block, const Pixel* from, int count) {
    if (count == kLanes)
        std::memcpy(&block, from, sizeof block);
    else
        std::memcpy(&block, from, std::size_t(count) * 4);
}

ALWAYS_INLINE std::uint64_t LoadPair(const Pixel* from) { return from[0] | std::uint64_t(from[1]) << 32; }
/// Adds the pixels' channels, times shares from 0 to 256, to the sums of both pairs.
ALWAYS_INLINE void AddShare(Halves& low, Halves& high, const Pixels& pixels, const Pixels& shares) {
    const Halves share = Halves(shares | (shares << 16));
    low += Halves(pixels & 0x00FF00FF) * share;
    high += Halves((pixels >> 8) & 0x00FF00FF) * share;
}

}  // namespace

Pixel ToPixel(const Color& color, double alpha) {
    alpha = std::clamp(alpha * color.a, 0., 1.);
    auto part = [&](double share) { return Pixel(std::lround(std::clamp(share, 0., 1.) * alpha * 255)); };
    return part(1) << 24 | part(color.r) << 16 | part(color.g) << 8 | part(color.b);
}

EACH_PROCESSOR void BlendRow(Pixel* to, const Pixel* from, int count) {
    EachBlock(to, count, [from](Pixels& block, int at, int size) __attribute__((always_inline)) {
        Pixels add{};
        Load(add, from + at, size);
        Over(block, add);
    });
}

EACH_PROCESSOR void BlendRow(Pixel* to, const Pixel* from, int count, Pixel factor) {
    Pixels all = factor - Pixels{};
    Halves low = Halves(all & 0x00FF00FF), high = Halves((all >> 8) & 0x00FF00FF);
    EachBlock(to, count, [from, low, high](Pixels& block, int at, int size) __attribute__((always_inline)) {
        Pixels add{};
        Load(add, from + at, size);
        if (IsClear(add)) return;
        Scale(add, low, high);
        Over(block, add);
    });
}

EACH_PROCESSOR void BlendColor(Pixel* to, int count, Pixel color) {
    if (color >> 24 == 255) {
        std::fill_n(to, count, color);
        return;
    }
    Pixels add = color - Pixels{};
    EachBlock(to, count, [add](Pixels& block, int, int) __attribute__((always_inline)) { Over(block, add); });
}

EACH_PROCESSOR void MultiplyAlpha(Pixel* to, const std::uint8_t* from, int count) {
    EachBlock(to, count, [from](Pixels& block, int at, int size) __attribute__((always_inline)) {
        std::memcpy(&block, from + 4 * std::ptrdiff_t(at), std::size_t(size) * 4);
        const Pixels alpha = block >> 24;
        Scale(block, Halves(alpha | (alpha << 16)), Halves(alpha | (255 << 16)));
        block = (block & 0xFF00FF00) | ((block & 255) << 16) | ((block >> 16) & 255);
    });
}

EACH_PROCESSOR int SampleBlocks(Pixel* to, int count, const Pixel* picture, int width, SampleLine line) {
    using Pairs = std::uint64_t __attribute__((vector_size(8 * kLanes)));
    const Pixels lanes{0, 1, 2, 3, 4, 5, 6, 7};
    Pixels x = line.x + lanes * line.stepX, y = line.y + lanes * line.stepY;
    int done = 0;
    for (; done + kLanes <= count; done += kLanes, x += line.stepX * kLanes, y += line.stepY * kLanes) {
        const Pixels at = (y >> 16) * std::uint32_t(width) + (x >> 16);
        Pairs upper{}, lower{};  // a pixel and its right neighbour
        for (int lane = 0; lane < kLanes; ++lane) {
            upper[lane] = LoadPair(picture + at[lane]);
            lower[lane] = LoadPair(picture + at[lane] + width);
        }
        const Pixels right = (x >> 8) & 255, down = (y >> 8) & 255, both = right * down >> 8;
        Halves low{}, high{};
        AddShare(low, high, __builtin_convertvector(upper, Pixels), 256 - down - right + both);
        AddShare(low, high, __builtin_convertvector(upper >> 32, Pixels), right - both);
        AddShare(low, high, __builtin_convertvector(lower, Pixels), down - both);
        AddShare(low, high, __builtin_convertvector(lower >> 32, Pixels), both);
        const Pixels block = Pixels(low >> 8) | (Pixels(high) & 0xFF00FF00);
        std::memcpy(to + done, &block, sizeof block);
    }
    return done;
}

EACH_PROCESSOR void MixRows(Pixel* to, const Pixel* from, int stride, const std::uint16_t* shares, int rows,
                            int count) {
    EachBlock(to, count, [=](Pixels& block, int at, int size) __attribute__((always_inline)) {
        Halves low = Halves{} + 128, high = low;
        for (int row = 0; row < rows; ++row) {
            Pixels add{};
            Load(add, from + std::ptrdiff_t(row) * stride + at, size);
            AddShare(low, high, add, shares[row] - Pixels{});
        }
        block = Pixels(low >> 8) | (Pixels(high) & 0xFF00FF00);
    });
}

void StretchRow(Pixel* to, int count, const Pixel* from, std::uint32_t start, std::uint32_t step) {
    for (int i = SampleBlocks(to, count, from, 0, {start, 0, step, 0}); i < count; ++i) {
        const std::uint32_t at = start + std::uint32_t(i) * step;
        to[i] = Mix(from[at >> 16], from[(at >> 16) + 1], (at >> 8) & 255);
    }
}

EACH_PROCESSOR void ShadeRow(Pixel* to, int count, const Pixel* shades, int size, double start, double slope,
                             double bend) {
    using Reals = float __attribute__((vector_size(4 * kLanes)));
    using Numbers = std::int32_t __attribute__((vector_size(4 * kLanes)));
    const Reals lanes{0, 1, 2, 3, 4, 5, 6, 7};
    EachBlock(to, count, [=](Pixels& block, int at, int) __attribute__((always_inline)) {
        // From the block's first pixel on, so that small floats are exact enough
        const auto first = float(start + at * (slope + at * bend)), rise = float(slope + 2 * at * bend);
        const Reals place = first + lanes * (rise + lanes * float(bend));
        const Numbers inside = place < float(size);
        const Numbers index = __builtin_convertvector(place, Numbers) & inside;
        for (int lane = 0; lane < kLanes; ++lane)
            block[lane] = shades[index[lane]];
        block &= Pixels(inside);
    });
}

void CoverRow(Pixel* row, const std::uint8_t* cover, int count) {
    for (int i = 0; i < count; ++i)
        if (cover[i] != 255) row[i] = Multiply(row[i], cover[i] * 0x01010101u);
}

}  // namespace engine
