/*
 * Fills the screen with a pooled list and times it at rest and at two scrolling speeds. The list
 * binds its rows through BindRow, which makes every text from the row's index. Each step moves the
 * content, runs a frame of the loop and draws the world into a pixel buffer, so binding and
 * drawing are both in the time. The number of built rows comes last and shows how far the pool
 * kept them below the number of items.
 */
#pragma once
#include "engine/kernel/template.h"
#include "engine/kernel/world.h"
#include "foundation/services/event_manager.h"
#include "test/bench/measure.h"
#include "ui/lists/list_view.h"
#include "ui/lists/pooled_list.h"
#include "ui/util/number_text.h"

namespace bench {

/// A list of 5,000 players that fills a screen of 1080 x 1920, scrolled and drawn. The goal is under 4 ms a frame.
struct Lists {
    static void Run() {
        std::puts("A list of 5,000 rows (ms a frame)");
        engine::Screen::Resize(1080, 1920);
        engine::Loop loop;
        engine::World world;
        foundation::ServiceLocator::Init();
        foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
        engine::Node& screen = world.Root().AddChild("Screen").Add<engine::Canvas>().GetNode();
        engine::Templates::Build("Background", screen);
        auto& view = engine::Templates::Build<ui::ListView>(screen);
        view.GetNode().rect.Stretch(88, 200, 88, 200);

        using List = ui::PooledList<engine::Node, int>;
        auto list = engine::Make<List>(view.Content(), List::Options{.rowTemplate = "Row", .bind = {&view, BindRow}});
        // The items are 5000 zeros, which is enough because BindRow ignores the value and uses
        // only the index.
        list->Show(std::vector<int>(5000));

        std::vector<std::uint32_t> pixels(1080 * 1920);
        const auto scrollBy = [&](double distance) {
            view.Content().rect.position.y += distance;
            loop.Frame();
            engine::Painter painter(pixels.data(), 1080, 1920, 1080 * 4, 1);
            engine::DrawWorld(painter);
            engine::TrimRasters(engine::RoomForRasters(1080, 1920));
        };
        scrollBy(0);
        // Moving by 0 still runs the loop and draws everything, which gives the base cost to
        // compare the scrolling with.
        Measure("at rest", [&] { scrollBy(0); }, 300);
        Measure("scrolled, a screen a second", [&] { scrollBy(25.3); }, 600);
        // Goes on from where the slower scroll ended, after 600 * 25.3 = 15,180 units, and asks
        // for 600 * 142.3 = 85,380 more.
        Measure("flung, a new row in every frame", [&] { scrollBy(142.3); }, 600);
        std::printf("  %-44s %8zu\n", "rows built", list->BuiltRowsTopToBottom().size());
    }

private:
    static void BindRow(engine::Node& row, int, int index, engine::Lifetime&) {
        row.At("Name").Find<engine::Label>()->SetText("بازیکن " + ui::NumberText(index + 1));
        // The score differs in every row and stays positive: the last one, index 4999, gets 90000
        // - 84983 = 5017. So a newly bound row brings texts that no other row has shown.
        row.At("Line").Find<engine::Label>()->SetText(ui::NumberText(90000 - index * 17) + " جام");
        row.At("Button/Text").Find<engine::Label>()->SetText("دعوت");
    }
};

}  // namespace bench
