#include "engine/draw/row_work.h"

using namespace engine;

// Large enough for several threads.
TEST(RowWork, DrawsEachPixelOfTheRegionFromBackToFront) {
    constexpr int kWidth = 800, kHeight = 1000, kDrawings = 6;
    const std::vector<PixelBox> region{{0, 0, 300, 1000}, {300, 100, 700, 900}};
    std::vector<std::uint32_t> pixels(std::size_t(kWidth * kHeight), 1);
    const auto at = [&](int x, int y) -> std::uint32_t& { return pixels[std::size_t(y * kWidth + x)]; };
    RowWork work;
    for (std::uint32_t drawing = 0; drawing < kDrawings; ++drawing)
        work.Add(region, {10, 10, kWidth, kHeight}, 1, [=](int row, int begin, int end) {
            for (int x = begin; x < end; ++x)
                at(x, row) = at(x, row) * 31 + drawing;
        });
    std::uint32_t drawn = 1;
    for (std::uint32_t drawing = 0; drawing < kDrawings; ++drawing)
        drawn = drawn * 31 + drawing;
    for (int round = 0; round < 3; ++round) {
        work.DoAll();  // the work is forgotten after the first time
        for (int y = 0; y < kHeight; ++y)
            for (int x = 0; x < kWidth; ++x) {
                const bool isInside = x >= 10 && y >= 10 && (x < 300 || (x < 700 && y >= 100 && y < 900));
                ASSERT_EQ(at(x, y), isInside ? drawn : 1) << x << ' ' << y;
            }
    }
}
