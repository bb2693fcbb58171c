#pragma once
#include "foundation/screens/popup_and_state_manager.h"
#include "supporter/banner/support_banner_vorn_view.h"
#include "test/bench/measure.h"
#include "test/bench/start.h"

namespace bench {

/// The home page while its banners turn, at 1080 x 1920. The goal: under 4 ms a frame.
struct HomeBanners {
    static void Run() {
        std::puts("The home page with its banners (ms a frame)");
        const auto folder = std::filesystem::temp_directory_path() / ("banners-bench-" + std::to_string(getpid()));
        const auto data = engine::Folders::Persistent();
        const auto cache = engine::Folders::Cache();
        engine::Folders::Set(folder / "data", folder / "cache");
        practice::Server server;
        app::ApplicationManager::server = server.Address();
        Play();
        engine::Folders::Set(data, cache);
        std::filesystem::remove_all(folder);
    }

private:
    static void Play() {
        constexpr int kWidth = 1080, kHeight = 1920;
        constexpr int kFramesOfOneTurn = 9 * 60;
        engine::Screen::Resize(kWidth, kHeight);
        engine::Loop loop;
        engine::World world;
        engine::Layout::Begin();
        engine::Repainter repainter;
        std::vector<std::uint32_t> pixels(kWidth * kHeight);
        const auto play = [&](int frames) {
            std::vector<double> took;
            for (int i = 0; i < frames; ++i) {
                took.push_back(ProcessorTime([&] {
                    loop.Frame();
                    repainter.Update(pixels.data(), kWidth, kHeight, kWidth * 4);
                }));
                std::this_thread::sleep_for(std::chrono::milliseconds(2));  // for the server and the downloads
            }
            return took;
        };
        app::DefineScenes();
        world.Load("Intro");
        play(kFramesOfOneTurn);
        foundation::Popups().CloseAllPopups();
        play(60);
        if (!world.Find<supporter::SupportBannerVornView>()) return Report("two turns", {});
        const auto took = play(2 * kFramesOfOneTurn);
        Report("two turns", took);
        std::printf("  %-44s %8.3f\n", "longest frame", std::ranges::max(took));
    }
};

}  // namespace bench
