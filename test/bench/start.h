/*
 * Launches the game twice in one process on the same temporary folders, so that the second launch
 * finds what the first one saved, and then measures what the game costs while its window is
 * minimised. The launches drive a loop of their own and take wall-clock time; the hidden case runs
 * the real application under SDL's dummy drivers. The practice server lives in this process too,
 * and the game's address is set to it before the first launch.
 */
#pragma once
#include <SDL.h>

#include <thread>

#include "app/root/application_manager.h"
#include "app/root/install_list.h"
#include "engine/app/app.h"
#include "engine/app/repainter.h"
#include "engine/device/store.h"
#include "engine/view/layout.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/settings/flags_holder.h"
#include "practice/server.h"

namespace bench {

/// The game from its launch to the home screen, at sixty frames a second: of a new player and of one who comes back.
struct Start {
    using Clock = std::chrono::steady_clock;
    static double Since(Clock::time_point then) { return std::chrono::duration<double>(Clock::now() - then).count(); }

    static void Run() {
        std::puts("start: seconds to the home screen, and its longest frame in milliseconds");
        const auto folder = std::filesystem::temp_directory_path() / ("start-bench-" + std::to_string(getpid()));
        const auto data = engine::Folders::Persistent(), cache = engine::Folders::Cache();
        engine::Folders::Set(folder / "data", folder / "cache");
        practice::Server server;
        app::ApplicationManager::server = server.Address();
        Once("a new player");
        Once("the same player again");
        Hidden(server);
        engine::Folders::Set(data, cache);
        std::filesystem::remove_all(folder);
    }

private:
    /// What the home page costs, with its music, while the window is minimised.
    static void Hidden(practice::Server& server) {
        // Set before App::Run starts SDL, so that no real window or sound device is needed.
        setenv("SDL_VIDEODRIVER", "dummy", 1);
        setenv("SDL_AUDIODRIVER", "dummy", 1);
        engine::App::Run({}, [&] {
            app::DefineScenes();
            engine::World::Get().Load("Intro");
            // Not awaited: the task runs beside the game and ends it with Quit. Its callback holds
            // the server by reference, so the server has to outlive App::Run.
            MeasureHidden({&engine::World::Get(), [&] { return GameCpuSeconds(server); }}).Forget();
        });
    }
    static double CpuSeconds(clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) + double(time.tv_nsec) / 1e9;
    }
    static double GameCpuSeconds(practice::Server& server) {
        // The server's thread belongs to this process, so its share is taken off. This needs Do to
        // run the function on that thread.
        return CpuSeconds(CLOCK_PROCESS_CPUTIME_ID) - server.Do([] { return CpuSeconds(CLOCK_THREAD_CPUTIME_ID); });
    }
    static engine::Task<> MeasureHidden(engine::Callback<double()> cpuSeconds) {
        constexpr double kSeconds = 4;
        co_await engine::RealSeconds(8);  // the downloads are over
        SDL_Event minimise{.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_MINIMIZED}};
        SDL_PushEvent(&minimise);
        // A second for the minimising to take effect before counting starts.
        co_await engine::RealSeconds(1);
        const double before = cpuSeconds();
        co_await engine::RealSeconds(kSeconds);
        std::printf("  %-44s %8.1f\n", "window hidden, % of a core", 100 * (cpuSeconds() - before) / kSeconds);
        engine::App::Quit();
    }

    static void Once(const char* name) {
        engine::Screen::Resize(540, 960);
        const auto launch = Clock::now();
        auto last = launch;
        double longest = 0;
        std::string after;
        engine::Loop loop;
        engine::World world;
        engine::Layout::Begin();
        engine::Repainter repainter;
        std::vector<std::uint32_t> pixels(540 * 960);
        // Painting hangs on the loop, so that loop.Frame below covers both update and painting.
        loop.lateUpdate.Add(&world, [&](double) { repainter.Update(pixels.data(), 540, 960, 540 * 4); });
        foundation::StartupTimeline::Reset();
        // May still be true from an earlier launch in this process, and then the loop below would
        // end at once.
        foundation::FlagsHolder::Get().IsMainMenuLoaded = false;
        app::DefineScenes();
        world.Load("Intro");
        while (!foundation::FlagsHolder::Get().IsMainMenuLoaded && Since(launch) < 20) {
            const auto frame = Clock::now();
            // Read before the frame, so it names the last step that was logged before a long frame
            // began. The timeline needs an entry by now.
            const std::string label = foundation::StartupTimeline::Entries().back().Label;
            loop.Frame(std::chrono::duration<double>(frame - std::exchange(last, frame)).count());
            if (double seconds = Since(frame); seconds > longest) {
                longest = seconds;
                after = label;
            }
            std::this_thread::sleep_until(frame + std::chrono::microseconds(16667));
        }
        std::printf("  %-44s %8.3f  (%.1f, after %s)\n", name, Since(launch), longest * 1000, after.c_str());
    }
};

}  // namespace bench
