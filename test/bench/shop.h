/*
 * Uses the test fixtures to bring the game to its home page with a shop of at least 230 packages,
 * then measures in three steps that depend on their order: frames until a card appears behind the
 * home page, the opening of the shop, and the scroll to the end. Frame drives them all and gives
 * the processor time in milliseconds, while the game's clock moves on by a fixed 1/60 s.
 */
#pragma once
#include "engine/app/repainter.h"
#include "engine/view/scroll_view.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/pages/page/redesigned_shop_page.h"
#include "test/bench/measure.h"
#include "test/support/home_test.h"
#include "test/support/temp_folders.h"

namespace bench {

/// A shop of 200 packages at 1080 x 1920: built behind the home page, opened, and scrolled to its end.
class Shop final : test::TempFolders, test::HomeTest {
public:
    static void Run() {
        std::puts("shop of 200 packages (ms a frame: median, slowest tenth)");
        Shop shop;
        shop.Build();
        shop.Open();
        shop.Scroll();
    }

private:
    static constexpr int kWidth = 1080, kHeight = 1920;
    static constexpr std::size_t kPackages = 200;
    static constexpr double kFrame = 1.0 / 60;

    Shop() {
        foundation::logReader = nullptr;  // as for a player; the log searches each response for secrets
        engine::Json catalogue = server.Data("shop.json");
        engine::Json packages = catalogue["packages"];
        // The id also picks the model: 10,003 is made from packages[3]. The first ten entries must
        // exist, and the list ends at 230 with the originals in it.
        for (int id = 10'000; packages.Size() < kPackages + 30; ++id) {  // not all of the others are on sale today
            engine::Json copy = packages[id % 10];
            copy.Set("id", id);
            packages.Add(copy);
        }
        catalogue.Set("packages", packages);
        server.ReplaceData("shop.json", catalogue);
        engine::Screen::Resize(kWidth, kHeight);
        ComeHome();
        Frame();
    }
    // The work starts from Run, so the body that a test must have stays empty.
    void TestBody() override {}

    double Frame() {
        return ProcessorTime([&] {
            loop.Frame(kFrame);
            repainter_.Update(pixels_.data(), kWidth, kHeight, kWidth * 4);
        });
    }
    engine::Node& Page() { return world.Find<shop::RedesignedShopPage>()->GetNode(); }
    // Looks at the first card found, and is true from the first step of a fade-in, as an alpha
    // just above 0 will do.
    bool ShowsACard() {
        auto* card = Page().FindBelow<shop::ShopPackageVornView>();
        return card && card->GetNode().Find<engine::CanvasGroup>()->alpha > 0;
    }
    static void ReportWithLongest(const char* name, const std::vector<double>& frames) {
        Report(name, frames);
        if (!frames.empty()) std::printf("  %-44s %8.3f\n", "  its longest frame", std::ranges::max(frames));
    }

    void Build() {
        std::vector<double> frames;
        // 3600 frames are a minute of game time, the limit if no card appears.
        while (!ShowsACard() && frames.size() < 3600)
            frames.push_back(Frame());
        ReportWithLongest("building behind the home page", frames);
        std::printf("  %-44s %8zu\n", "  cards", Page().FindAll<shop::ShopPackageVornView>().size());
    }

    void Open() {
        foundation::Raise(ui::GoToShopEvent());
        std::vector<double> frames;
        double firstCards = 0;
        for (bool isShown = false; frames.size() < 120;) {
            frames.push_back(Frame());
            // A frame counts for its cost but for no less than 1/60 s: 40 ms adds 0.04, 5 ms adds
            // 0.0167. isShown still holds the state before this frame, so the frame that brings
            // the cards is included.
            if (!isShown) firstCards += std::max(frames.back() / 1000, kFrame);
            isShown = ShowsACard() && Page().Find<engine::Canvas>()->SwitchedOn();
        }
        std::printf("  %-44s %8.3f\n", "seconds from the tap to the first cards", firstCards);
        ReportWithLongest("opening", frames);
    }

    void Scroll() {
        constexpr double kUnitsPerFrame = 30;
        auto& scroll = *Page().FindBelow<engine::ScrollView>();
        std::vector<double> frames;
        while (scroll.Vertical() > 0 && frames.size() < 3600) {
            scroll.content->rect.position.y += kUnitsPerFrame;
            frames.push_back(Frame());
        }
        ReportWithLongest("scrolling", frames);
    }

    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_ = std::vector<std::uint32_t>(kWidth * kHeight);
};

}  // namespace bench
