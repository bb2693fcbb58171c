#include "assets/images/remote_sprite_source.h"
#include "foundation/analytics/micro_events.h"
#include "match/live/sponsor/sponsorship_view.h"
#include "test/support/match_test.h"

using foundation::ServiceLocator;
using growth::GameScreenAdMode;

namespace match {
namespace {

/// Serves the game's own art by its name: "coin" takes longest, and "gone" isn't there.
struct SponsorPictures final : engine::Object, assets::RemoteSpriteSource {
    engine::Sprite TryGetReady(const std::string&) override { return {}; }
    engine::Task<engine::Sprite> Load(const std::string& url) override { return Fetch(url); }
    engine::Task<engine::Sprite> Fetch(std::string url) {
        co_await engine::Seconds(url == "coin" ? 1 : 0.1);
        co_return url == "gone" || url.empty() ? engine::Sprite() : engine::Sprite::Named(url);
    }
};

struct Sponsorship : test::MatchTest {
    Sponsorship() {
        StartGame();
        ServiceLocator::UnRegister<assets::RemoteSpriteSource>();
        ServiceLocator::Register(engine::Make<SponsorPictures>());
        loop.Run(1);
        view = world.Find<SponsorshipView>();
        foundation::Listen<analytics::SponsoredAdEvent>(
            view, [this](const analytics::SponsoredAdEvent& event) { counted += event.CustomId + " "; });
    }
    /// A picture takes 10 seconds with its fades and the interval.
    static growth::GameScreenAdDTO Ads(GameScreenAdMode mode, const std::vector<std::string>& pictures) {
        growth::GameScreenAdDTO ads{.IsActive = true, .AdMode = mode, .IntervalTimeInSeconds = 3};
        for (auto& picture : pictures)
            ads.GameScreenAdsData.push_back({picture, 4, picture, "first"});
        return ads;
    }
    SponsorshipView* view = nullptr;
    std::string counted;
};

TEST_F(Sponsorship, ThePicturesFollowTheirPattern) {
    using enum GameScreenAdMode;
    const struct {
        GameScreenAdMode mode;
        std::vector<std::string> pictures;
        std::string counted, left;
    } cases[] = {
        {FirstPicture, {"coin", "gem"}, "coin first ", "coin"},
        {FirstPicture, {"gone", "gem"}, "", ""},
        {EachOnce, {"coin", "gone", "gem"}, "coin first gem first ", ""},
        {Loop, {"gone", "gem"}, "gem first gem gem ", ""},
        {Loop, {"gone"}, "", ""},
        {GameScreenAdMode(7), {"gem"}, "", ""},
    };
    for (auto& expected : cases) {
        view->ResetView();
        counted.clear();
        view->StartShowingImages(Ads(expected.mode, expected.pictures));
        loop.Run(29);
        EXPECT_EQ(counted, expected.counted);
        EXPECT_EQ(view->GetNode().FindBelow<engine::Image>()->sprite.name, expected.left);
    }
}

TEST_F(Sponsorship, ANewStartEndsTheRunningOne) {
    view->StartShowingImages(Ads(GameScreenAdMode::Loop, {"gem", "star"}));
    loop.Run(1);
    view->StartShowingImages(Ads(GameScreenAdMode::Loop, {"gem"}));
    loop.Run(15);
    view->StartShowingImages(std::nullopt);
    loop.Run(30);
    EXPECT_EQ(counted, "gem first gem ");
}

}  // namespace
}  // namespace match
