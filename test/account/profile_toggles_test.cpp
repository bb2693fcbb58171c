#include "account/user/profile_toggles.h"

#include "account/user/own_clan_tag.h"
#include "foundation/settings/feature_switches.h"
#include "test/support/account_test.h"
#include "ui/navigation/meta_hud_controller.h"

namespace account {
namespace {

using engine::Json;

struct ProfileSwitches : test::AccountTest {
    struct Clans final : engine::Object, OwnClanTagPort {
        void RequestTag() override { tagLoaded.Raise(tag); }
        engine::Task<bool> ChangeAppearanceStatus(bool isTagHidden) override {
            co_await engine::NextFrame();
            if (accepts) tag->isHidden = isTagHidden;
            co_return accepts;
        }
        std::optional<UserTag> tag;
        bool accepts = true;
    };
    bool IsOn(const std::string& name) { return switches.Named(name)->Find<engine::Toggle>()->On(); }

    engine::Node& switches = engine::Templates::Build("Profile_Switches", *screen);
};

TEST_F(ProfileSwitches, TheGoldenNameIsSwitchedWithoutARename) {
    constexpr auto kUpdate = "/api/player/7/update/";
    auto& presenter = *switches.Find<ProfileGoldenNameTogglePresenter>();
    SignIn(7);
    presenter.Setup();
    EXPECT_FALSE(Has("Golden Name"));

    std::vector<bool> reported;
    SignIn(7, {{"profile_theme", "gold"}, {"visible_name_theme", false}});
    presenter.Setup({screen.Get(), [&](bool isVisible) { reported.push_back(isVisible); }});
    http.Once("POST", kUpdate, {{"code", "no"}}, 403);
    Tap("Golden Name");
    EXPECT_FALSE(IsOn("Golden Name")) << "refused";
    http.Once("POST", kUpdate, Player(7, {{"profile_theme", "gold"}, {"visible_name_theme", true}}));
    Tap("Golden Name");
    EXPECT_EQ(http.calls.back().Body(), (Json{{"visible_name_theme", true}}));
    EXPECT_EQ(http.calls.size(), 2u);
    EXPECT_TRUE(me->User().profile->isNameThemeVisible);
    EXPECT_EQ(reported, (std::vector{true, false, true}));
}

TEST_F(ProfileSwitches, ARefusalAfterTheProfileWasClosedStillResetsTheHud) {
    struct Hud final : engine::Object, ui::MetaHUDController {
        void UpdateHUDData() override {}
        void IncreseCoinOrGemCount(int, const std::string&, bool) override {}
        int GetCoinOrGemCount(const std::string&) const override { return 0; }
        void SetCurrencyRefreshSuspended(bool) override {}
        engine::Vec2 GetCoinOrGemPosition(const std::string&) const override { return {}; }
        engine::Vec2 GetPlayerAvatarPosition() const override { return {}; }
        engine::Node* CoinSection() const override { return nullptr; }
        engine::Node* GemSection() const override { return nullptr; }
        engine::Node* PlayerInfo() const override { return nullptr; }
        void OnProfileClick(engine::Callback<void()>) override {}
        void SetNameThemeVisible(bool isVisible) override { shown.push_back(isVisible); }
        std::vector<bool> shown;
    };
    auto& hud = Service<Hud>();
    SignIn(7, {{"profile_theme", "gold"}, {"visible_name_theme", false}});
    switches.Find<ProfileGoldenNameTogglePresenter>()->Setup();
    http.Once("POST", "/api/player/7/update/", {{"code", "no"}}, 403);
    switches.Named("Golden Name")->Find<engine::Toggle>()->Set(true);
    switches.Destroy();
    Settle();
    EXPECT_EQ(hud.shown, (std::vector{true, false}));
}

TEST_F(ProfileSwitches, AHiddenTagIsFaded) {
    auto& clans = Service<Clans>();
    auto& activation = Service<foundation::ClanActivationService>();
    const struct {
        std::optional<UserTag> tag;
        bool clansAreOn, shows;
    } cases[] = {{{}, true, false},
                 {UserTag{"  "}, true, false},
                 {UserTag{"WOLF"}, false, false},
                 {UserTag{"WOLF", false, {"", TagTopAsset::Crown}}, true, true}};
    for (auto& c : cases) {
        clans.tag = c.tag;
        activation.SetFeatureActivationState(c.clansAreOn);
        switches.Find<ProfileHiddingTagPresenter>()->Setup();
        EXPECT_EQ(Has("Show Tag"), c.shows);
    }
    EXPECT_EQ(clans.tagLoaded.Size(), 1u);
    Picture("profile_switches");

    const double& opacity = switches.At("Clan Tag/Tag").Find<engine::CanvasGroup>()->alpha;
    Tap("Show Tag");
    EXPECT_TRUE(clans.tag->isHidden);
    EXPECT_DOUBLE_EQ(opacity, 0.5);
    clans.accepts = false;
    Tap("Show Tag");
    EXPECT_FALSE(IsOn("Show Tag")) << "refused";
    EXPECT_DOUBLE_EQ(opacity, 0.5);
}

}  // namespace
}  // namespace account
