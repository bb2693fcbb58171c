/*
 * Runs the game against a local practice server whose season data has been stretched, and times
 * two things: the longest frame while the season page opens, and the frames while its content
 * scrolls. Run prepares the folders, the server's data and its address before Play starts the
 * game, and cleans up after Play has let go of its loop and world.
 */
#pragma once
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "seasons/pass/views/popup_season_pass_main_page.h"
#include "test/bench/measure.h"
#include "test/bench/start.h"

namespace bench {

/// The page of a season with 100 levels in the real game, at 1080 x 1920. The goal: no frame over 33 ms while it
/// opens, and under 4 ms a frame while it scrolls.
struct Season {
    static void Run() {
        std::puts("A season of 100 levels (ms a frame)");
        const auto folder = std::filesystem::temp_directory_path() / ("season-bench-" + std::to_string(getpid()));
        const auto data = engine::Folders::Persistent();
        const auto cache = engine::Folders::Cache();
        engine::Folders::Set(folder / "data", folder / "cache");
        practice::Server server;
        server.Do([&] {
            engine::Json season = server.Data("season.json");
            season.Set("last_level", 99);
            server.ReplaceData("season.json", season);
        });
        app::ApplicationManager::server = server.Address();
        Play();
        engine::Folders::Set(data, cache);
        std::filesystem::remove_all(folder);
    }

private:
    static void Play() {
        engine::Screen::Resize(1080, 1920);
        engine::Loop loop;
        engine::World world;
        engine::Layout::Begin();
        engine::Repainter repainter;
        std::vector<std::uint32_t> pixels(1080 * 1920);
        const auto frame = [&] {
            loop.Frame();
            repainter.Update(pixels.data(), 1080, 1920, 1080 * 4);
        };
        // Gives the highest processor time of the frames; the sleep lies outside the timed call.
        const auto longestOf = [&](int frames) {
            double longest = 0;
            for (int i = 0; i < frames; ++i) {
                longest = std::max(longest, ProcessorTime(frame));
                std::this_thread::sleep_for(std::chrono::milliseconds(5));  // for the server and the downloads
            }
            return longest;
        };
        app::DefineScenes();
        world.Load("Intro");
        // The result is dropped: these 600 frames, at least 3 seconds with the sleeps, carry the
        // game through its launch.
        longestOf(600);
        // Done before Setup, so that neither an open popup nor the tutorial gets in the way of the
        // page.
        foundation::Popups().CloseAllPopups();
        foundation::SetData<foundation::HasPlayerSeenSeasonPassTutorialForTheFirstTime>(true);
        seasons::SeasonPassMainPagePresenter::Get().Setup();
        std::printf("  %-44s %8.3f\n", "longest frame while it opens", longestOf(120));

        auto* page = foundation::Popups().GetPopup<seasons::Popup_SeasonPassMainPage>();
        // Without the page there is nothing to scroll; an empty list is reported instead of
        // reading through null.
        if (!page) return Report("scrolled", {});
        engine::Node& content = *page->GetNode().FindBelow<engine::ScrollView>()->content;
        const auto scroll = [&] {
            content.rect.position.y += 25.3;
            frame();
        };
        Measure("scrolled, a screen a second", scroll, 600);
    }
};

}  // namespace bench
