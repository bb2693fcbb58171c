#include "engine/draw/pixels.h"

#include <gtest/gtest.h>

#include <random>

using namespace engine;

TEST(Pixels, blocks_of_samples_blend_their_four_neighbours) {
    constexpr int kSide = 40, kCount = 19, kOne = 1 << 16;
    std::mt19937 random(1);
    std::vector<Pixel> picture(kSide * kSide);
    std::ranges::generate(picture, [&] { return Pixel(random()); });

    for (auto [step_x, step_y] : {std::pair{kOne, 0}, {41000, 23000}, {-52000, 9000}, {700, -60000}}) {
        const SampleLine line{20 * kOne + 999, 19 * kOne + 30000, std::uint32_t(step_x), std::uint32_t(step_y)};
        std::vector<Pixel> sampled(kCount);
        ASSERT_EQ(SampleBlocks(sampled.data(), kCount, picture.data(), kSide, line), 16);
        EXPECT_EQ(sampled[16], 0u);
        for (std::uint32_t i = 0; i < 16; ++i) {
            const std::uint32_t x = line.x + i * line.step_x, y = line.y + i * line.step_y;
            const Pixel* at = &picture[(y >> 16) * kSide + (x >> 16)];
            const std::uint32_t right = x >> 8 & 255, down = y >> 8 & 255;
            const Pixel expected = Mix(Mix(at[0], at[1], right), Mix(at[kSide], at[kSide + 1], right), down);
            for (int shift : {0, 8, 16, 24})
                EXPECT_NEAR(sampled[i] >> shift & 255, expected >> shift & 255, 3) << step_x << " " << i;
        }
    }
}
