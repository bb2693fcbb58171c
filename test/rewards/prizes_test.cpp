#include "assets/install.h"
#include "engine/app/app.h"
#include "foundation/application/look_again.h"
#include "foundation/application/player_session_segment.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/utility.h"
#include "inventory/wallet/currencies_image_config.h"
#include "net/http/send_once.h"
#include "rewards/achievements/achievement_manager.h"
#include "rewards/achievements/achievement_page_controller.h"
#include "rewards/daily/daily_reward_feature_controller.h"
#include "rewards/daily/popup_daily_reward.h"
#include "rewards/giftcode/popup_gift_code.h"
#include "rewards/packages/popup_claim_package.h"
#include "rewards/result/popup_reward_result.h"
#include "rewards/wheel/popup_lucky_wheel_presenter.h"
#include "test/support/account_test.h"
#include "ui/home/home_board.h"
#include "ui/navigation/back_on_home_page.h"
#include "ui/navigation/meta_hud_controller.h"

using namespace engine;
using namespace foundation;
using namespace rewards;
using daily::DailyRewardType;

namespace {

Json PrizeItem(const std::string& name, int amount, int type = 0) {
    return {{"amount", amount}, {"currency", {{"id", 1}, {"type", type}, {"name", name}, {"image", {{"id", 201}}}}}};
}

class Prizes : public test::AccountTest {
protected:
    Prizes() {
        SignIn(7);
        http.On("GET", "/api/player/wallet/", Json::Array({PrizeItem("coin", 1705)}));
    }
    std::int64_t Now() const { return UnixMillis() / 1000; }
};

class DailyPrize : public Prizes {
protected:
    static constexpr const char* kList = "/api/daily_reward/";
    static constexpr const char* kClaim = "/api/daily_reward/claim/";

    DailyPrize() {
        Service<ui::HomeBoard>();
        Service<ui::FeatureActivationService>();
        daily::DailyRewardFeatureController::Install();
        http.On("GET", kList, Streak(2));
    }
    /// Day n pays 111 * n coins.
    static Json Streak(int lastStep, Json claimTime = {}, const char* type = "1") {
        Json days = Json::Array();
        for (int day = 1; day <= 7; ++day)
            days.Add({{"step", day},
                      {"reward_package",
                       {{"items", Json::Array({PrizeItem("Coin", 111 * day), PrizeItem("star", 1),
                                               PrizeItem("coin_avatar", 1, 1)})}}}});
        return Json::Array({Json{{"last_step", lastStep},
                                 {"last_step_update_time", claimTime},
                                 {"daily_reward_set", {{"id", 1}, {"packages", days}}},
                                 {"daily_reward_definition", {{"number_of_steps", 7}, {"type", type}}}}});
    }
    bool IsOfferedAtHome() {
        popups->CloseAllPopups();
        Raise(MainMenuLoaded_GameStartupEvent());
        Settle(1);
        return popups->GetPopup<daily::Popup_DailyReward>();
    }
    void LookAgainAtHome() {
        FlagsHolder::Get().IsMainMenuLoaded = true;
        LookAgainSignal::Get().Request();
        Settle(LookAgainSignal::kPauseSeconds + 1);
    }
    /// The day whose prize shines.
    int DayOnOffer() {
        const auto cards = world.FindAll<daily::StreakDailyRewardPackagePresenter>();
        const auto shines = [](auto* card) { return card->GetNode().At("ClaimableMarker").Active(); };
        return int(std::ranges::find_if(cards, shines) - cards.begin()) + 1;
    }
};

TEST_F(DailyPrize, IsOfferedUntilItIsClaimedAndOnceADayByTheServersClock) {
    EXPECT_TRUE(IsOfferedAtHome());
    EXPECT_TRUE(IsOfferedAtHome()) << "the game was closed over it";
    http.On("GET", kClaim, Streak(3, Now()));
    Tap("Claim");
    Settle(2);
    EXPECT_FALSE(IsOfferedAtHome());
    const std::int64_t serverTime = Now();
    epoch += 3 * 86'400'000;
    Utility::SetServerTime(serverTime);
    EXPECT_FALSE(IsOfferedAtHome());
    Utility::SetServerTime(serverTime + 86'400);
    http.On("GET", kList, {.status = 500});
    EXPECT_TRUE(IsOfferedAtHome()) << "from the device's copy";
}

TEST_F(DailyPrize, IsOfferedOnceWhenANewDayBeginsOnTheHomePage) {
    ASSERT_TRUE(IsOfferedAtHome());
    http.On("GET", kClaim, Streak(3, Now()));
    Tap("Claim");
    Settle(2);
    popups->CloseAllPopups();
    FlagsHolder::Get().IsMainMenuLoaded = true;
    const auto comesBack = [&] {
        popups->CloseAllPopups();
        engine::App::paused.Raise(true);
        engine::App::paused.Raise(false);
        Settle(LookAgainSignal::kPauseSeconds + 1);
        return popups->GetPopup<daily::Popup_DailyReward>() != nullptr;
    };
    EXPECT_FALSE(comesBack());
    epoch += 86'400'000;
    EXPECT_TRUE(comesBack());
    EXPECT_FALSE(comesBack());
}

TEST_F(DailyPrize, AfterAFailedClaimWaitsForTheNextLook) {
    ASSERT_TRUE(IsOfferedAtHome());
    const auto comesBack = [this] {
        Raise(ui::BackOnHomePage());
        Settle(1);
        return popups->GetPopup<daily::Popup_DailyReward>() != nullptr;
    };
    popups->CloseAllPopups();  // by a tapped notification
    EXPECT_TRUE(comesBack());
    http.Once("GET", kClaim, {.status = 500});
    Tap("Claim");
    ASSERT_TRUE(RunUntil([&] { return Shows("جایزه دریافت نشد"); }, 30));
    TakeErrors();
    popups->CloseAllPopups();
    EXPECT_FALSE(comesBack()) << "not on each return to the page";
    LookAgainAtHome();
    EXPECT_TRUE(popups->GetPopup<daily::Popup_DailyReward>());
}

TEST_F(DailyPrize, AfterAFailedClaimIsOfferedAlsoWhenALookHasComeBeforeItWasClosed) {
    ASSERT_TRUE(IsOfferedAtHome());
    http.Once("GET", kClaim, {.status = 500});
    Tap("Claim");
    ASSERT_TRUE(RunUntil([&] { return Shows("جایزه دریافت نشد"); }, 30));
    TakeErrors();
    LookAgainAtHome();
    popups->CloseAllPopups();
    LookAgainAtHome();
    EXPECT_TRUE(popups->GetPopup<daily::Popup_DailyReward>());
}

TEST_F(DailyPrize, WaitsForANewPlayersFirstMatchAndEndsWithTheAccount) {
    PlayerSessionSegment::Get().CaptureOnce(false);
    EXPECT_FALSE(IsOfferedAtHome());
    PlayerSessionSegment::Get().OnMetaLoaded(true);
    EXPECT_TRUE(IsOfferedAtHome());
    EndAccount();
    EXPECT_EQ(Data<DailyRewardDataCache>(), "");
    EXPECT_FALSE(ServiceLocator::Find<daily::DailyRewardFeatureController>().IsDailyRewardEnabled());
}

TEST_F(DailyPrize, IsLeftOnlyByTheClaimUnlessThatFails) {
    ASSERT_TRUE(IsOfferedAtHome());
    const auto isOpen = [&] {
        PressBack();
        Settle(1);
        return popups->GetPopup<daily::Popup_DailyReward>() != nullptr;
    };
    EXPECT_FALSE(Has("Close"));
    EXPECT_TRUE(isOpen());

    http.Once("GET", kClaim, {.status = 500});
    Tap("Claim");
    ASSERT_TRUE(RunUntil([&] { return Shows("جایزه دریافت نشد"); }, 30));
    TakeErrors();
    Settle();
    EXPECT_TRUE(isOpen()) << "only the message is closed";
    EXPECT_FALSE(isOpen());
    EXPECT_TRUE(IsOfferedAtHome()) << "the day isn't lost";
}

TEST_F(DailyPrize, AFailedClaimIsNotShownAsWonAndADoubleTapClaimsOnce) {
    ASSERT_TRUE(IsOfferedAtHome());
    using Script = test::FakeHttp::Script;
    for (const Script& fault : {Script{.status = 500}, Script{.body = "garbage"}, Script{.body = "[]", .delay = 20}}) {
        http.Once("GET", kClaim, fault);
        Tap("Claim");
        ASSERT_TRUE(RunUntil([&] { return Shows("جایزه دریافت نشد"); }, 30));
        EXPECT_EQ(Data<DailyRewardLastClaimTime>(), "");
        Settle();
        PressBack();
    }
    TakeErrors();
    http.On("GET", kClaim, Streak(3, Now()));
    world.Find<daily::ClaimDailyRewardPackagesController>()->ClaimRewardPackages();
    world.Find<daily::ClaimDailyRewardPackagesController>()->ClaimRewardPackages();
    Settle(2);
    EXPECT_TRUE(Shows("۳۳۳"));
    EXPECT_EQ(http.Count("GET", kClaim), 4u);
    EXPECT_FALSE(IsOfferedAtHome());
}

TEST_F(DailyPrize, IsNotOfferedWhileTheOutcomeOfItsClaimIsSought) {
    ASSERT_TRUE(IsOfferedAtHome());
    http.Once("GET", kClaim, {.status = 500});
    http.On("GET", kList, {.status = 0});
    Tap("Claim");
    Settle(8);
    PressBack();
    EXPECT_FALSE(IsOfferedAtHome());
    http.On("GET", kList, Streak(2));
    Settle(10);
    EXPECT_TRUE(IsOfferedAtHome()) << "it wasn't claimed";
    TakeErrors();
}

TEST_F(DailyPrize, ThePrizeIsTheOneThatTheServerCounted) {
    ASSERT_TRUE(IsOfferedAtHome());
    http.On("GET", kClaim, Streak(1, Now()));
    Tap("Claim");
    Settle(2);
    EXPECT_TRUE(Shows("۱۱۱"));
    EXPECT_FALSE(Shows("۳۳۳"));
}

TEST_F(DailyPrize, ADayMissedWhileItIsOpenIsShownBeforeTheClaim) {
    ASSERT_TRUE(IsOfferedAtHome());
    epoch += 86'400'000;
    http.On("GET", kList, Streak(0));
    http.On("GET", kClaim, Streak(1, Now()));
    Tap("Claim");
    Settle(2);
    EXPECT_EQ(http.Count("GET", kClaim), 0u);
    Tap("Claim");
    Settle(2);
    EXPECT_EQ(http.Count("GET", kClaim), 1u);
}

TEST_F(DailyPrize, ADayMissedWhileItIsOpenChangesWhatItPromises) {
    ASSERT_TRUE(IsOfferedAtHome());
    EXPECT_EQ(DayOnOffer(), 3);
    epoch += 86'400'000;
    http.On("GET", kList, Streak(0));
    LookAgainAtHome();
    EXPECT_EQ(DayOnOffer(), 1);
}

TEST_F(DailyPrize, AClaimWhoseResponseWasLostIsNotOfferedAgain) {
    ASSERT_TRUE(IsOfferedAtHome());
    http.On("GET", kClaim, {{"code", "already_claimed"}}, 400);
    http.On("GET", kList, Streak(3, Now()));
    Tap("Claim");
    Settle(2);
    EXPECT_TRUE(Shows("جایزهٔ امروز را گرفته‌ای"));
    EXPECT_FALSE(Has("Claim"));
    EXPECT_EQ(http.Count("GET", "/api/player/wallet/"), 1u);
}

TEST_F(DailyPrize, UnknownTracksAndItemsAreLeftOut) {
    Json records = Streak(0, {}, "3");
    records.Add(Streak(2)[0]);
    const auto tracks = daily::DailyRewardAdapter::MapDailyRewards(FromJson<daily::DailyRewardList>(records));
    ASSERT_EQ(tracks.size(), 1u);
    EXPECT_EQ(tracks[0].rewardPackages[0].rewardItems.size(), 1u);
    EXPECT_TRUE(tracks[0].rewardPackages[1].isClaimed);
    EXPECT_TRUE(tracks[0].CanClaimReward(3));
    EXPECT_FALSE(tracks[0].CanClaimReward(4));
    EXPECT_EQ(tracks[0].PictureIndexOf(111, 5), 0);
    EXPECT_EQ(tracks[0].PictureIndexOf(444, 5), 2);
    EXPECT_EQ(tracks[0].PictureIndexOf(777, 5), 4);
}

TEST(DailyMilestones, EachOwnsAnEqualShareOfTheBar) {
    daily::DailyReward track{.type = DailyRewardType::Milestone};
    for (int day : {7, 10, 20, 30})
        track.rewardPackages.push_back({.claimableDayNumber = day});
    for (auto [level, fill] : {std::pair{0, 0.0}, {1, 1 / 28.0}, {15, 0.625}, {30, 1.0}, {31, 1.0}}) {
        track.currentLevel = level;
        EXPECT_DOUBLE_EQ(track.FillAmount(), fill) << level;
    }
    track.currentLevel = 9;
    EXPECT_TRUE(track.DoesNextLevelHaveReward());
    EXPECT_FALSE(track.Claim(9));
}

struct CountingHud final : Object, ui::MetaHUDController {
    std::vector<int> steps;
    void IncreseCoinOrGemCount(int amount, const std::string&, bool) override { steps.push_back(amount); }
    void UpdateHUDData() override {}
    int GetCoinOrGemCount(const std::string&) const override { return 0; }
    void SetCurrencyRefreshSuspended(bool) override {}
    Vec2 GetCoinOrGemPosition(const std::string&) const override { return {}; }
    Vec2 GetPlayerAvatarPosition() const override { return {}; }
    Node* CoinSection() const override { return nullptr; }
    Node* GemSection() const override { return nullptr; }
    Node* PlayerInfo() const override { return nullptr; }
    void SetNameThemeVisible(bool) override {}
    void OnProfileClick(Callback<void()>) override {}
};

TEST_F(Prizes, CoinsFlyOnceAndAddUpToTheirAmount) {
    auto& hud = Service<CountingHud>();
    auto& popup = Open<Popup_RewardResult>().Setup("Coin", 1005, "");
    Settle();
    popup.OnClose();
    popup.OnClose();
    Settle(2);
    EXPECT_EQ(hud.steps, (std::vector{-1005, 100, 100, 100, 100, 100, 100, 100, 100, 100, 105}));
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(Prizes, ACouponShowsThePictureOfItsNumberOrATicket) {
    const auto pictureOf = [](Popup_RewardResult& popup) {
        return popup.GetNode().FindBelow<RewardResultSingleItem>()->GetNode().At("Picture").Find<Image>()->sprite.name;
    };
    for (auto [number, picture] : {std::pair{202, "coupon_egg"}, {0, "ticket"}})
        EXPECT_EQ(pictureOf(Open<Popup_RewardResult>().Setup({daily::RewardCouponItemImplementation{
                      .name = "surprise_coupon", .amount = 1, .imageId = number}})),
                  picture);
    EXPECT_EQ(pictureOf(Open<Popup_RewardResult>().Setup("coupon", 1, "99999999999999999999")), "ticket");
}

TEST_F(Prizes, ASupporterStatusIsAnnouncedAndUnknownItemsGetNoTile) {
    int claims = 0;
    Listen<SupporterStatusClaimed>(popups.Get(), [&] { ++claims; });
    auto& popup = Open<Popup_RewardResult>().Setup(
        RewardResultPackage{.support_type = "gold", .items = {{"gem", 50}, {"coins", 5}}});
    Picture("reward_result");
    EXPECT_EQ(popup.GetNode().FindAll<RewardResultSingleItem>().size(), 2u);
    Tap("Claim");
    EXPECT_EQ(claims, 1);
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(Prizes, SixteenAtOnceLeaveTheButtonInReach) {
    Open<Popup_RewardResult>().Setup(
        RewardResultPackage{.items = std::vector<RewardResultPackage::Item>(16, {"gem", 50})});
    Picture("reward_result_of_sixteen");
    Tap("Claim");
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(Prizes, TheWheelOpensAlsoWithoutItsWaitAndLeavesOutWholeDays) {
    assets::Install();
    auto& wheel = Service<LuckyWheelManager>();
    http.On(
        "GET", "/api/lucky_wheel/",
        Json::Parse(
            R"({"id": 4, "reward_packages": [{"id": 9, "image": {"id": "coin"}, "items": [{"amount": 50, "name": "Coin"}]}, {"id": 8}]})"));
    http.Once("GET", "/api/player/lucky_wheel/", {.status = 500});
    wheel.OpenWheel();
    Settle(1);
    EXPECT_TRUE(Has("Spin"));
    http.On("GET", "/api/player/lucky_wheel/", Json::Array({Json{{"next_spin_time", Now() + 25 * 3600 + 90}}}));
    wheel.OpenWheel();
    Settle(1);
    EXPECT_TRUE(Shows("۰۱:۰۱:"));
    http.On("GET", "/api/player/lucky_wheel/", Json::Array({Json{{"next_spin_time", Now() + 2 * 3600 + 90}}}));
    wheel.OpenWheel();
    Settle(1);
    EXPECT_TRUE(Shows("۰۲:۰۱:"));

    http.Once("GET", "/api/lucky_wheel/4/spin/", Json{{"reward", {{"id", 8}}}, {"next_spin_time", Now() + 9 * 3600}});
    EXPECT_EQ(Await(wheel.GetSingleClaimedRewardFromServer()).slice, 1u);
    for (const char* noPrize : {"{}", R"({"reward": {"id": 77}})"}) {
        http.Once("GET", "/api/lucky_wheel/4/spin/", Json::Parse(noPrize));
        EXPECT_EQ(Await(wheel.GetSingleClaimedRewardFromServer()).outcome, WheelSpin::Outcome::None);
    }
    EXPECT_GT(wheel.GetNextSpinTimeSpan(), std::chrono::hours(8));
}

TEST_F(Prizes, AGiftCodesRefusalIsSaidAndTheCodeIsKept) {
    const std::string path = "/api/player/gift-code/";
    auto& input = *Open<Popup_GiftCode>().GetNode().FindBelow<TextInput>();
    input.Set("  ");
    Settle();
    Tap("Submit");
    EXPECT_EQ(http.Count("POST", path), 0u);
    input.Set(" abc");
    for (auto [code, text] :
         {std::pair{"code_already_used", "قبلا استفاده"}, {"gift_code_not_found", "نامعتبر"}, {"other", "ثبت نشد"}}) {
        http.Once("POST", path, {{"code", code}}, 400);
        Tap("Submit");
        EXPECT_TRUE(Shows(text)) << code;
        EXPECT_EQ(http.Last("POST", path).Body()["code"], Json("abc"));
    }

    const std::string wallet = "/api/player/wallet/";
    const auto refreshes = http.Count("GET", wallet);
    http.Once("POST", path, {.fault = HttpResponse::Fault::Dropped});
    http.Once("POST", path, {{"code", "code_already_used"}}, 400);
    Tap("Submit");
    Settle();
    EXPECT_TRUE(Shows("این کد ثبت شده")) << "the lost answer had accepted it";
    EXPECT_EQ(http.Count("GET", wallet), refreshes + 1);
}

TEST_F(Prizes, ANextGiftCodeIsAnsweredWhileTheOutcomeOfTheLastIsSought) {
    int told = 0;
    Listen<net::OutcomeIsSought>(&world.Root(), [&] { ++told; });
    auto& popup = Open<Popup_GiftCode>();
    auto& input = *popup.GetNode().FindBelow<TextInput>();
    http.On("POST", "/api/player/gift-code/", {.fault = HttpResponse::Fault::Dropped});
    input.Set("salam");
    popup.OnSubmitButtonPressed();
    ASSERT_TRUE(RunUntil([&] { return told == 1; }));
    input.Set("yalda");
    popup.OnSubmitButtonPressed();
    EXPECT_EQ(told, 2) << "the tap isn't ignored";
    EXPECT_EQ(http.Last("POST", "/api/player/gift-code/").Body()["code"], Json("salam"));
}

TEST_F(Prizes, PackagesAreClaimedInTurnAndAFailureMovesOn) {
    Service<inventory::CurrenciesImageConfig>();
    auto& claimer = Service<PackageClaimerService>();
    const auto package = [](int id, bool claimed, bool claimable) {
        const Json items = Json::Array({PrizeItem("Coin", 70), PrizeItem("Is_Searchable", 1)});
        return Json{{"id", id},
                    {"is_claimed", claimed},
                    {"package", {{"is_claimable", claimable}, {"type_display_value", "هدیه"}, {"items", items}}}};
    };
    http.On("GET", "/api/player/reward/package/",
            Json::Array(
                {package(1, false, false), package(2, true, true), package(3, false, true), package(4, false, true)}));
    ASSERT_TRUE(Await(claimer.GetRewardPackages()));
    EXPECT_EQ(claimer.GetAllUnclaimedPackages().at(0).items.at(1).itemType, RewardType::Searchable);
    auto packages = claimer.GetAllUnclaimedPackages();
    packages.push_back(LuckyWheelPackage(false, 5));
    Open<Popup_ClaimPackage>().Setup(packages);
    Picture("claim_package");
    http.Once("POST", "/api/player/claim/reward/", Json::Object());
    Tap("Claim");
    EXPECT_TRUE(Shows("۲/۳"));
    http.Once("POST", "/api/player/claim/reward/", {.status = 400});
    Tap("Claim");
    EXPECT_EQ(http.Last("POST", "/api/player/claim/reward/").Body()["player_reward_id"], Json(4));
    Tap("confirm");
    http.Once("POST", "/api/player/claim/reward/", Json::Object());
    Tap("Claim");
    EXPECT_EQ(http.Last("POST", "/api/player/claim/reward/").Body()["player_reward_id"], Json(5));
    Settle();
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
}

TEST_F(Prizes, AchievementsAreLoadedIntoAnEmptiedPage) {
    Service<AchievementManager>();
    http.On("GET", "/api/match/achievement/", Json::Array());
    http.On("GET", "/api/player/achievement/", Json::Object());
    auto& page = Open<AchievementPageController>();
    page.ContentParent->AddChild("old");
    bool isPrepared = false;
    page.Setup({&page, [&] { isPrepared = true; }});
    EXPECT_TRUE(isPrepared);
    Settle();
    EXPECT_EQ(http.Count("GET", "/api/match/achievement/"), 1u);
    ASSERT_EQ(page.ContentParent->Children().size(), 1u);
    EXPECT_EQ(page.ContentParent->Children().front()->name, "Achievements_Empty");
}

TEST(Achievements, TheHighestLevelOfEachBaseGoesByTheCatalogue) {
    const auto level = [](int id, int base, int threshold) {
        return AchievementDataModel{.Id = id, .Threshold = threshold, .achievementBaseModel = {.Id = base}};
    };
    const AllAchievementDataModel all{{level(1, 5, 10), level(2, 5, 100), level(3, 5, 100), level(4, 2, 1)}};
    const OtherUserAchievmentsModel earned{
        {level(1, 5, 999), level(4, 2, 0), level(2, 5, 0), level(3, 5, 0), level(77, 5, 50)}};
    const auto highest = earned.GetHighestAchievements(all);
    ASSERT_EQ(highest.size(), 2u);
    EXPECT_EQ(highest[0].Id, 2);
    EXPECT_EQ(highest[1].Id, 4);
}

}  // namespace
