#pragma once
#include <malloc.h>

#include "engine/app/repainter.h"
#include "engine/draw/raster.h"
#include "engine/kernel/census.h"
#include "match/roles/popups/gameplay_popup_view.h"
#include "test/bench/measure.h"
#include "test/support/played_match_test.h"
#include "test/support/temp_folders.h"

namespace bench {

/// Whole matches with all their features, against the referee and nine practice players.
class Match final : test::TempFolders, test::PlayedMatchTest {
public:
    /// Every frame of a match's first day and night at 1080 x 1920, each drawn whole, as if all of it had changed.
    static void Frames() {
        std::puts("match (ms a frame: median, slowest tenth)");
        Match match(1080, 1920);
        match.playsForUs = false;
        match.Deal(3, match::RoleType::GodFatherRoleType);
        std::vector<double> table, dialog;
        while (match.Referee().Day() < 2 && !match.Referee().Over()) {
            const double took = Time([&] {
                match.loop.Frame(1 / 30.);
                match.repainter_.Forget();
                match.Draw();
            });
            (match.world.Find<match::GameplayPopupView>() ? dialog : table).push_back(took);
        }
        Report("ten seats, from sitting down to the night", table);
        Report("ten seats and a dialog", dialog);
    }

    /// Matches one after the other, drawn once a second, and what is held at home after them.
    static void Memory() {
        std::puts("memory (megabytes on the heap, of them kept drawings; objects)");
        Match match(540, 960);
        for (std::uint64_t played = 1; played <= 50; ++played) {
            match.Deal(played);
            for (int after = 20; after > 0; after -= match.Referee().Over()) {
                match.loop.Run(1, 0.1);
                match.Draw();
            }
            match.GoHome();
            match.Draw();
            if (played != 1 && played % 10 != 0) continue;
            const auto heap = mallinfo2();
            std::printf("  after %2d matches %35.1f  (%.1f; %zu)\n", int(played),
                        double(heap.uordblks + heap.hblkhd) / 1e6, double(engine::Rasters::Now().bytes) / 1e6,
                        engine::LivingObjects());
        }
    }

private:
    Match(int width, int height) : pixels_(std::size_t(width * height)) { engine::Screen::Resize(width, height); }
    void TestBody() override {}
    void Draw() {
        repainter_.Update(pixels_.data(), engine::Screen::width, engine::Screen::height, engine::Screen::width * 4);
        engine::TrimRasters(engine::RoomForRasters(engine::Screen::width, engine::Screen::height));
    }

    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_;
};

}  // namespace bench
