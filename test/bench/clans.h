#pragma once
#include "account/user/user_model_container.h"
#include "engine/app/repainter.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "practice/clans/clan_book.h"
#include "social/clans/screens/detail/manage_clan_presenter.h"
#include "test/bench/measure.h"
#include "test/support/home_test.h"
#include "test/support/temp_folders.h"
#include "ui/navigation/navigation_controller.h"

namespace bench {

/// The clan page at 1080 x 1920, without a clan and with one. The goal is no frame over 33 ms while it opens.
class Clans final : test::TempFolders, test::HomeTest {
public:
    static void Run() {
        std::puts("the clan page (ms a frame: median, slowest tenth)");
        Clans().OpenSuggestions();
        Clans().OpenOwnClan();
    }

private:
    static constexpr int kWidth = 1080, kHeight = 1920;
    static constexpr int kFramesAtHome = 30;  // the home page makes its own rasters over several frames

    Clans() {
        foundation::logReader = nullptr;  // as for a player; the log searches each response for secrets
        engine::Screen::Resize(kWidth, kHeight);
        ComeHome();
        Settle(10);                        // the other pages load meanwhile
        practice::ClanBook(server).All();  // the server fills its tables at their first use
        for (int frame = 0; frame < kFramesAtHome; ++frame)
            Frame();
    }
    void TestBody() override {}

    void Frame() {
        loop.Frame(1.0 / 60);
        repainter_.Update(pixels_.data(), kWidth, kHeight, kWidth * 4);
    }
    void MeasureOpening(const char* name, const std::function<void()>& open) {
        constexpr std::size_t kFrames = 120;
        std::vector<double> frames{ProcessorTime([&] {
            open();
            Frame();
        })};
        while (frames.size() < kFrames)
            frames.push_back(ProcessorTime([&] { Frame(); }));
        Report(name, frames);
        std::printf("  %-44s %8.3f\n", "  its longest frame", std::ranges::max(frames));
    }
    void GoToPage() { world.Find<ui::NavigationController>()->NavigateToPage(ui::GamePages::CLAN); }

    void OpenSuggestions() {
        MeasureOpening("opening with suggested clans", [&] { GoToPage(); });
    }
    void OpenOwnClan() {
        constexpr int kLargestClan = 1;
        const int player = foundation::ServiceLocator::Find<account::UserModelContainer>().User().id;
        practice::ClanBook(server).AddMember(kLargestClan, player);
        MeasureOpening("opening with the player's clan", [&] { GoToPage(); });
        MeasureOpening("opening its members", [&] { world.Find<social::clans::ManageClanPresenter>()->Setup(); });
    }

    engine::Repainter repainter_;
    std::vector<std::uint32_t> pixels_ = std::vector<std::uint32_t>(kWidth * kHeight);
};

}  // namespace bench
