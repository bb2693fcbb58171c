/*
 * Measures in software what a long list costs: a made-up response is read, built into a panel and
 * painted into a plain pixel buffer. One frame function does the whole work of a frame, so opening
 * and scrolling are timed alike. The world and the services must exist before the first node is
 * built.
 */
#pragma once
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "seasons/leaderboard/leaderboard_content_per_type_controller.h"
#include "test/bench/measure.h"

namespace bench {

/// A leaderboard of 5,000 rows at 1080 x 1920, read from its response, opened and scrolled. The goals are no frame over
/// 33 ms while it opens, and under 4 ms a frame while it scrolls.
struct Boards {
    static void Run() {
        std::puts("A leaderboard of 5,000 rows (ms a frame)");
        engine::Screen::Resize(1080, 1920);
        engine::Loop loop;
        engine::World world;
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<foundation::DataManager>());
        engine::Node& screen = world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
        engine::Templates::Build("Background", screen);
        std::vector<std::uint32_t> pixels(1080 * 1920);
        const auto frame = [&] {
            loop.Frame();
            engine::Painter painter(pixels.data(), 1080, 1920, 1080 * 4, 1);
            engine::DrawWorld(painter);
            engine::TrimRasters(engine::RoomForRasters(1080, 1920));
        };
        // Draws the background once untimed, so that its first drawing doesn't count as part of
        // the opening.
        frame();

        const std::string response = Response(5000);
        engine::Ref<ui::ListView> list;
        // Building the panel, setting up its rows and the first frame are timed as one, because a
        // player would wait for them together.
        double longest = Time([&] {
            engine::Node& panel = engine::Templates::Build("Leaderboard_Content", screen);
            panel.rect.Stretch(32, 256, 32, 352);
            list = panel.FindBelow<ui::ListView>();
            panel.Find<seasons::LeaderboardContentPerTypeController>()->SetupRows(
                {&panel, [&](auto) { return seasons::ReadLeaderboard(response, seasons::LeaderboardPeriod::This); }});
            frame();
        });
        // Frames in which the list is still loading are timed but not counted, so 60 more follow
        // after the rows are there.
        for (int shown = 0; shown < 60; shown += list->State() != ui::ListState::Loading)
            longest = std::max(longest, Time(frame));
        std::printf("  %-44s %8.3f\n", "longest frame while it opens", longest);
        const auto scrollBy = [&](double distance) {
            list->Content().rect.position.y += distance;
            frame();
        };
        // Both runs add to the position, so the second goes on where the first stopped.
        Measure("scrolled, a screen a second", [&] { scrollBy(25.3); }, 600);
        Measure("flung, a new row in every frame", [&] { scrollBy(138.3); }, 600);
        foundation::ServiceLocator::Clear();
    }

private:
    static std::string Response(int count) {
        engine::Json rows = engine::Json::Array();
        for (int rank = 1; rank <= count; ++rank)
            rows.Add({{"id", rank},
                      {"rank", rank},
                      {"score", 90000 - rank * 17},
                      {"profile_name", "بازیکن " + std::to_string(rank)},
                      {"avatar", {{"current", std::to_string(1 + rank % 24)}}}});
        return engine::Json{{"top_players", rows}}.Text();
    }
};

}  // namespace bench
