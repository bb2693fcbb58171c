/*
 * Measures how 200 remote pictures burden the frames of one thread. Run points the engine's
 * folders at a temporary directory and calls Show twice with the same server, so the second pass
 * can read what the first one stored; their order matters. Show builds a grid, warms up with one
 * picture, asks for all of them in a single frame, and then runs frames until all are visible or
 * 30 seconds are over.
 */
#pragma once
#include <thread>

#include "assets/images/remote_image.h"
#include "assets/images/remote_image_loader.h"
#include "engine/app/repainter.h"
#include "engine/device/store.h"
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "engine/view/layout.h"
#include "practice/server.h"
#include "test/bench/measure.h"

namespace bench {

/// 200 portraits of 320 x 320 pixels, all asked for in one frame and all in sight, on a screen of 1080 x 1920 at sixty
/// frames a second. The goal is no frame over 16 ms.
struct Pictures {
    static void Run() {
        std::puts(
            "200 pictures at once (ms: the longest frame; the one that asks; the median; then the time until all show)");
        const auto folder = std::filesystem::temp_directory_path() / ("pictures-bench-" + std::to_string(getpid()));
        const auto data = engine::Folders::Persistent();
        const auto cache = engine::Folders::Cache();
        engine::Folders::Set(folder / "data", folder / "cache");
        practice::Server server;
        Show("downloaded", server.Address());
        Show("from the disk cache", server.Address());
        // Put back before the deletion, so that the engine isn't left pointing at a folder that is
        // gone.
        engine::Folders::Set(data, cache);
        std::filesystem::remove_all(folder);
    }

private:
    using Clock = std::chrono::steady_clock;
    static constexpr std::chrono::microseconds kFrame{16667};
    static constexpr int kWarmUpFrames = 30;
    static constexpr int kCount = 200;
    static constexpr int kColumns = 10;
    static constexpr int kWidth = 1080;
    static constexpr int kHeight = 1920;

    /// Milliseconds of this thread alone, so that other programs on the machine count as little as may be.
    template <class F> static double CpuTime(F&& run) {
        // Time asleep and the work of other threads don't count.
        const auto now = [] {
            timespec time;
            clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
            return double(time.tv_sec) * 1e3 + double(time.tv_nsec) / 1e6;
        };
        const double start = now();
        run();
        return now() - start;
    }

    static std::vector<engine::Image*> BuildGrid(engine::Node& screen) {
        // 108 x 96 units: 1080 / 10 columns and 1920 / 20 rows.
        constexpr engine::Vec2 kCell{kWidth / kColumns, kHeight / (kCount / kColumns)};
        std::vector<engine::Image*> images;
        for (int i = 0; i < kCount; ++i) {
            engine::Node& node = screen.AddChild("Picture");
            node.rect.SetSize({90, 90});
            // Centres the grid on the parent. i = 13 is column 3, row 1 by integer division: x =
            // 108 * 3.5 - 540 = -162, y = 96 * 1.5 - 960 = -816.
            node.rect.position =
                kCell * engine::Vec2{i % kColumns + 0.5, i / kColumns + 0.5} - engine::Vec2{kWidth / 2, kHeight / 2};
            images.push_back(&node.Add<engine::Image>());
        }
        return images;
    }

    static void Show(const char* name, const std::string& server) {
        engine::Screen::Resize(kWidth, kHeight);
        engine::Loop loop;
        engine::World world;
        engine::Layout::Begin();
        engine::Node& screen = world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
        engine::Templates::Build("Background", screen);
        const auto images = BuildGrid(screen);

        engine::Repainter repainter;
        std::vector<std::uint32_t> pixels(kWidth * kHeight);
        const auto frame = [&] {
            loop.Frame();
            repainter.Update(pixels.data(), kWidth, kHeight, kWidth * 4);
        };
        frame();
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<assets::RemoteImageLoader>());
        // What the first picture of a run sets up, such as the HTTP client, isn't measured.
        assets::RemoteImage::SetRemoteImage(*images[0], server + "/pictures/coin.png");
        // 30 sleeps of a frame give the first picture at least half a second to arrive.
        for (int i = 0; i < kWarmUpFrames; ++i) {
            frame();
            std::this_thread::sleep_for(kFrame);
        }

        const auto start = Clock::now();
        // The first entry holds the requests and the frame after them; it is read as `asking`
        // before the sort moves it.
        std::vector<double> took{CpuTime([&] {
            // 24 files serve 200 pictures, and the query keeps the addresses apart: i = 0 and i =
            // 24 both name avatar_1.png, with ?0 and ?24.
            for (int i = 0; i < kCount; ++i)
                assets::RemoteImage::SetRemoteImage(*images[i],
                                                    fmt::format("{}/pictures/avatar_{}.png?{}", server, i % 24 + 1, i));
            frame();
        })};
        // A picture that is still fading in doesn't count yet.
        const auto shows = [](engine::Image* image) { return image->sprite && image->render_alpha == 1; };
        while (!std::ranges::all_of(images, shows) && Clock::now() - start < std::chrono::seconds(30)) {
            // Set before the frame runs, so the sleep lasts just for what the frame left over.
            const auto next = Clock::now() + kFrame;
            took.push_back(CpuTime(frame));
            std::this_thread::sleep_until(next);
        }
        const double asking = took.front();
        std::ranges::sort(took);
        std::printf("  %-44s %8.3f  (%.3f; %.3f; %.1f s, %td shown)\n", name, took.back(), asking,
                    took[took.size() / 2], std::chrono::duration<double>(Clock::now() - start).count(),
                    std::ranges::count_if(images, shows));
    }
};

}  // namespace bench
