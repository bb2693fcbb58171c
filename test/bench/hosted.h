#pragma once
#include <malloc.h>

#include "engine/app/repainter.h"
#include "engine/draw/raster.h"
#include "engine/kernel/census.h"
#include "test/bench/measure.h"
#include "test/support/hosted_table_test.h"
#include "test/support/temp_folders.h"

namespace bench {

/// Hosted matches among nine bots, whose clients run in the same frames.
class HostedTable final : test::TempFolders, test::HostedTableTest {
public:
    /// Every frame of the first day and night at 1080 x 1920, each drawn whole.
    static void Frames() {
        std::puts("hosted match (ms a frame: median, slowest tenth)");
        HostedTable table(1080, 1920);
        table.SitDown(3);
        std::vector<double> frames;
        while (table.Model().dayCounter < 2 && !table.IsOver())
            frames.push_back(Time([&] {
                table.loop.Frame(1 / 30.);
                table.repainter_.Forget();
                table.Draw();
            }));
        Report("ten seats, from sitting down to the morning", frames);
    }

    /// Matches one after the other, drawn every few seconds, and what is held at home after them.
    static void Memory() {
        std::puts("hosted memory (megabytes on the heap, of them kept drawings; objects)");
        HostedTable table(540, 960);
        for (unsigned played = 1; played <= 50; ++played) {
            table.SitDown(played);
            while (!table.PlayUntil([&] { return table.IsOver(); }, 5))
                table.Draw();
            table.world.Load("Meta");
            table.loop.Run(1);
            table.Draw();
            if (played != 1 && played % 10 != 0) continue;
            const auto heap = mallinfo2();
            std::printf("  after %2u matches %35.1f  (%.1f; %zu)\n", played, double(heap.uordblks + heap.hblkhd) / 1e6,
                        double(engine::Rasters::Now().bytes) / 1e6, engine::LivingObjects());
        }
    }

private:
    HostedTable(int width, int height) : pixels_(std::size_t(width * height)) { engine::Screen::Resize(width, height); }
    void TestBody() override {}
    void Draw() {
        repainter_.Update(pixels_.data(), engine::Screen::width, engine::Screen::height, engine::Screen::width * 4);
        engine::TrimRasters(engine::RoomForRasters(engine::Screen::width, engine::Screen::height));
    }

    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_;
};

}  // namespace bench
