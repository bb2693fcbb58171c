/*
 * Gives the practice server a large sticker inventory, opens it from the home page and scrolls
 * through it. The steps build on each other: the home page comes first, then the server's prepared
 * answer, then the popup, and last the screen inside it. Loading and opening are judged by their
 * longest frame, since one stall is what a player would notice, and scrolling by its median and
 * slowest tenth.
 */
#pragma once
#include "engine/app/repainter.h"
#include "engine/draw/raster.h"
#include "engine/view/scroll_view.h"
#include "inventory/screen/inventory_main.h"
#include "test/bench/measure.h"
#include "test/support/home_test.h"
#include "test/support/temp_folders.h"

namespace bench {

/// An inventory of 500 stickers at 1080 x 1920. The goals: no frame over 33 ms, and under 4 ms while it scrolls.
class Inventory final : test::TempFolders, test::HomeTest {
public:
    static void Run() {
        std::puts("An inventory of 500 items (ms a frame)");
        Inventory().LoadOpenAndScroll();
    }

private:
    void TestBody() override {}

    void LoadOpenAndScroll() {
        engine::Screen::Resize(1080, 1920);
        ComeHome();
        Settle(5);
        // Must precede the popup, because an inventory loaded before this would lack the stickers.
        ServeStickers(500);
        for (int frame = 0; frame < 30; ++frame)
            Frame();  // the home page is drawn before, as in the game
        auto* popup = foundation::Popups().OpenPopupUntyped(*engine::Type::Find("Popup_InventoryPreview"));
        // Covers the 120 frames after the popup was requested; the time of the opening call itself
        // is not in the figure. The same holds for screen.Open() below.
        ReportLongestFrame("loading, longest frame");
        auto& screen = *popup->GetNode().FindBelow<inventory::InventoryMain>();
        screen.Open();
        ReportLongestFrame("opening, longest frame");
        engine::Node& content = *screen.GetNode().FindAll<engine::ScrollView>(false).at(0)->content;
        const auto scroll = [&] {
            content.rect.position.y += 25.3;
            Frame();
        };
        // Measure goes by the wall clock, while ReportLongestFrame counts only this thread's
        // processor time, so the two kinds of figures are not directly comparable.
        Measure("scrolled, a screen a second", scroll, 600);
    }

    void ServeStickers(int count) {
        const char* pictures[] = {"laugh", "wink", "ghost", "think", "fox", "cool", "party"};
        engine::Json items = engine::Json::Array();
        // The 500 stickers share seven pictures in turn: id 1 takes "wink", and id 7 takes
        // "laugh", as 7 % 7 = 0.
        for (int id = 1; id <= count; ++id)
            items.Add({{"id", id}, {"currency", {{"type", 2}, {"image", {{"id", pictures[id % 7]}}}}}});
        const engine::Json section{{"section_slug", "sticker"}, {"items", items}};
        // A fault serves here to replace the server's answer for this path: the reply is an array
        // with the one section built above.
        server.Fail("GET /api/player/inventory/", practice::Fault::Parse("answer [" + section.Text() + "]"));
    }

    void ReportLongestFrame(const char* name) {
        double longest = 0;
        for (int frame = 0; frame < 120; ++frame)
            longest = std::max(longest, ProcessorTime([&] { Frame(); }));
        std::printf("  %-44s %8.3f\n", name, longest);
    }

    void Frame() {
        loop.Frame();
        repainter_.Update(pixels_.data(), 1080, 1920, 1080 * 4);
        engine::TrimRasters(engine::RoomForRasters(1080, 1920));
    }

    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_ = std::vector<std::uint32_t>(1080 * 1920);
};

}  // namespace bench
