#include "engine/draw/pixels.h"

#include "engine/draw/effects.h"

#include <gtest/gtest.h>

#include <numeric>
#include <random>

using namespace engine;

TEST(Pixels, ABlurSpreadsABoxEvenlyAndKeepsItsMiddleAndItsPadding) {
    constexpr int kSide = 60, kStride = 64, kFirst = 15, kEnd = 45, kPadding = 7;
    std::vector<unsigned char> mask(kSide * kStride, kPadding);
    const auto at = [&](int x, int y) -> unsigned char& { return mask[std::size_t(y * kStride + x)]; };
    for (int y = 0; y < kSide; ++y)
        for (int x = 0; x < kSide; ++x)
            at(x, y) = x >= kFirst && x < kEnd && y >= kFirst && y < kEnd ? 255 : 0;
    engine::Blur(mask.data(), kSide, kSide, kStride, 6);
    EXPECT_EQ(at(30, 30), 255);
    EXPECT_EQ(at(0, 0), 0);
    EXPECT_NEAR(at(kFirst - 1, 30) + at(kFirst, 30), 255, 4);
    for (int place = 0; place < kSide; ++place) {
        EXPECT_EQ(at(place, 30), at(kSide - 1 - place, 30)) << place;
        EXPECT_EQ(at(place, 30), at(30, place)) << place;
        EXPECT_EQ(at(kSide, place), kPadding) << place;
    }
}

TEST(Pixels, BlocksOfSamplesBlendTheirFourNeighbours) {
    constexpr int kSide = 40, kCount = 19, kOne = 1 << 16;
    std::mt19937 random(1);
    std::vector<Pixel> picture(kSide * kSide);
    std::ranges::generate(picture, [&] { return Pixel(random()); });

    for (auto [stepX, stepY] : {std::pair{kOne, 0}, {41000, 23000}, {-52000, 9000}, {700, -60000}}) {
        const SampleLine line{20 * kOne + 999, 19 * kOne + 30000, std::uint32_t(stepX), std::uint32_t(stepY)};
        std::vector<Pixel> sampled(kCount);
        ASSERT_EQ(SampleBlocks(sampled.data(), kCount, picture.data(), kSide, line), 16);
        EXPECT_EQ(sampled[16], 0u);
        for (std::uint32_t i = 0; i < 16; ++i) {
            const std::uint32_t x = line.x + i * line.stepX, y = line.y + i * line.stepY;
            const Pixel* at = &picture[(y >> 16) * kSide + (x >> 16)];
            const std::uint32_t right = x >> 8 & 255, down = y >> 8 & 255;
            const Pixel expected = Mix(Mix(at[0], at[1], right), Mix(at[kSide], at[kSide + 1], right), down);
            for (int shift : {0, 8, 16, 24})
                EXPECT_NEAR(sampled[i] >> shift & 255, expected >> shift & 255, 3) << stepX << " " << i;
        }
    }
}

TEST(Pixels, ARowOfShadesFadesWithTheDistance) {
    constexpr int kSize = 100, kCount = 83;
    std::vector<Pixel> shades(kSize), row(kCount, 7);
    std::iota(shades.begin(), shades.end(), 1000);
    for (double from : {-40., -3.5, 30., 200.}) {  // the first pixel, seen from the middle; a shade is 10 square pixels
        ShadeRow(row.data(), kCount, shades.data(), kSize, (from * from + 9) / 10, 2 * from / 10, 0.1);
        for (int i = 0; i < kCount; ++i) {
            const double shade = ((from + i) * (from + i) + 9) / 10;
            const bool isEdge = std::abs(shade - std::round(shade)) < 1e-3;
            if (!isEdge) ASSERT_EQ(row[std::size_t(i)], shade < kSize ? 1000 + Pixel(shade) : 0) << from << " " << i;
        }
    }
}
