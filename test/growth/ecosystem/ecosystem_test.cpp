#include "foundation/analytics/micro_events.h"
#include "growth/ecosystem/kethra_main.h"
#include "growth/ecosystem/kethra_popup_presenter.h"
#include "net/http/send_once.h"
#include "test/support/account_test.h"
#include "test/support/practice_server.h"
#include "test/support/recording_device.h"
#include "ui/popups/error_event_presentation_handler.h"

using namespace engine;

namespace growth::ecosystem {
namespace {

const std::string kGames = "/api/inter_app/ecosystem/", kLink = "/api/inter_app/identity/link/",
                  kPending = "/api/inter_app/cross_reward/pending/", kClaim = "/api/inter_app/cross_reward/claim-all/";

struct GameBridge : test::AccountTest {
    GameBridge() {
        SignIn(7, {{"app_id", "GLM-7"}});
        http.On("GET", kGames, Json::Parse(R"({"games": [
          {"id": 1, "priority": 1, "game_prefix": "OLD", "display_name": "Old", "is_linked": true, "app_id": "OLD-1"},
          {"id": 2, "game_prefix": "NEW", "display_name": "New", "config": null, "purchase_reward_percentage": 7.5,
           "rewards": [
             {"trigger_type": "game_win", "reward_package": {"items": [
               {"amount": 100, "currency": {"name": "coin"}}, {"amount": 5, "currency": {"name": "GEM"}}, {"amount": 9}]}},
             {"trigger_type": null, "reward_package": {"items": [{"amount": 1, "currency": {"name": "coin"}}]}},
             {"trigger_type": "game_win", "reward_package": null},
             {"trigger_type": "game_win", "reward_package": {"items": [{"amount": 50, "currency": {"name": "coin"}}]}}]}]})"));
        http.On("GET", kPending, Json::Parse(R"({"prefix_to_name_mapping": {"OLD": "Old game"}, "none": null,
          "OLD": [{"reward_package": {"items": [{"name": "coin", "amount": 100}]}},
                  {"reward_package": {"items": [{"name": "coin", "amount": 23}]}}],
          "x": [{"source_game_prefix": "XYZ", "reward_package": {"items": [{"name": "gem_pack", "amount": 4}]}},
                {"source_game_prefix": "NIL"}]})"));
        foundation::Listen<analytics::DesignEvent>(&root, [this](auto& event) { counted += event.CustomId + " "; });
    }
    void OpenBridge() {
        root.Open();
        Settle(2);
    }
    KethraPopupView* View() { return popups->GetPopup<KethraPopupView>(); }
    KethraGameRowView& Row(std::size_t index) { return *View()->rowsContainer->Child(index).Find<KethraGameRowView>(); }
    void Confirm(KethraGameRowView& row, const std::string& id) {
        row.idInputField->Set(id);
        row.confirmButton->Click();
        row.confirmButton->Click();
        Settle();
    }

    test::RecordingDevice device;
    ui::ErrorEventPresentationHandler& letsThePlayerGo = Service<ui::ErrorEventPresentationHandler>();
    KethraMain& root = Service<KethraMain>();
    std::string counted;
};

TEST_F(GameBridge, ShowsGamesByPriorityAndSumsWhatTheyGive) {
    root.Open();
    OpenBridge();
    EXPECT_EQ(popups->GetOpenPopupCount(), 1u) << "the second opening drops the first";
    Picture("bridge");
    EXPECT_EQ(Row(0).gameNameText->Text(), "New");
    for (auto text : {"۱۵۰ سکه و ۵ الماس به ازای هر برد", "OLD-1", "Old game", "۱۲۳", "XYZ"})
        EXPECT_TRUE(Shows(text)) << text;
    EXPECT_FALSE(Shows("NIL"));
    EXPECT_EQ(DefaultTextProvider().PurchaseCaption({.PurchaseRewardPercentage = 7.5}), "7.5% از هر خرید به تو میرسد");
    EXPECT_EQ(DefaultTextProvider().PurchaseCaption({.PurchaseRewardPercentage = 9.98}), "10% از هر خرید به تو میرسد");
    EXPECT_EQ(DefaultTextProvider().CurrencyName("COIN", 1), "سکه");
    EXPECT_EQ(DefaultTextProvider().CurrencyName("Ticket", 1), "Ticket");
    Tap("CopyButton");
    EXPECT_EQ(device.clipboard, "GLM-7");
    Tap("InstallButton");
    EXPECT_EQ(counted, "Install_Button:NEW ");
    EXPECT_TRUE(device.links.empty()) << "the web site's build has no store";
}

TEST_F(GameBridge, AFailedLinkSaysWhyAndAGoodOneIsCounted) {
    OpenBridge();
    Tap("LinkButton");
    Confirm(Row(0), "  ");
    EXPECT_TRUE(Shows("آیدی را وارد کنید."));
    const std::pair<test::FakeHttp::Script, std::string> failures[] = {
        {{409, R"({"detail": "taken"})"}, "taken"},
        {{404, R"({"detail": " "})"}, "این آیدی پیدا نشد."},
        {{400, "<html>"}, "این آیدی پیدا نشد."},
        {{200, "<html>"}, "خطا در ارتباط با سرور."}};
    for (auto& [response, message] : failures) {
        http.Once("POST", kLink, response);
        Confirm(Row(0), " new-2");
        EXPECT_EQ(Row(0).errorText->Text(), message);
    }
    TakeErrors();
    EXPECT_EQ(http.Count("POST", kLink), 4u) << "a double tap sends once";
    EXPECT_EQ(http.Last("POST", kLink).Body(), Json({{"target_game", 2}, {"target_app_id", "new-2"}}));

    http.On("POST", kLink, Json{{"target_app_id", "NEW-2"}});
    Confirm(Row(0), "new-2");
    EXPECT_TRUE(Shows("NEW-2"));
    Row(0).changeIdButton->Click();
    Confirm(Row(0), "new-3");
    EXPECT_EQ(counted, "SuccessAccountLinking:NEW:2 ChangeLink:NEW ");
}

TEST_F(GameBridge, RewardsStayUntilTheClaimSucceeds) {
    OpenBridge();
    http.others = test::FakeHttp::Script{500, "{}"};
    http.Once("POST", kClaim, Json::Object(), 403);
    Tap("CollectButton");
    EXPECT_TRUE(Shows("Old game"));
    EXPECT_EQ(counted, "");
    http.On("POST", kClaim, Json::Array());
    Tap("CollectButton");
    EXPECT_TRUE(RunUntil([&] { return !View(); })) << "also when the wallet can't be refreshed";
    EXPECT_EQ(counted, "ClaimReward ");
    TakeErrors();
}

TEST_F(GameBridge, AClaimWhoseAnswerWasLostIsSoughtWithoutHoldingThePlayer) {
    OpenBridge();
    http.Once("POST", kClaim, {.fault = HttpResponse::Fault::Dropped});
    http.On("GET", kPending, {.fault = HttpResponse::Fault::Dropped});
    http.On("GET", "/api/player/wallet/", Json::Array());
    Tap("CollectButton");
    PressBack();
    EXPECT_TRUE(View()) << "it waits for the answer";
    Settle(net::OpenCall::kLongestHold);
    PressBack();
    EXPECT_FALSE(View());
    http.On("GET", kPending, Json::Object());
    EXPECT_TRUE(RunUntil([&] { return Shows("«دریافت جایزه» انجام شد"); }));
    EXPECT_EQ(counted, "ClaimReward ");
    EXPECT_EQ(http.Count("POST", kClaim), 1u);
}

TEST_F(GameBridge, WhatItAskedForMayComeAfterItHasClosed) {
    const auto closeBefore = [&](const std::string& call, test::FakeHttp::Script response) {
        response.delay = 1;
        http.Once("POST", call, response);
        if (call == kLink)
            Confirm(Row(0), "new-2");
        else
            Tap("CollectButton");
        View()->Close();
        Settle(2);
    };
    OpenBridge();
    Row(0).linkButton->Click();
    closeBefore(kLink, {404, R"({"detail": "no such id"})"});
    EXPECT_EQ(counted, "");
    OpenBridge();
    const std::string wallet = "/api/player/wallet/";
    http.On("GET", wallet, Json::Array());
    closeBefore(kClaim, {200, "[]"});
    EXPECT_EQ(counted, "ClaimReward ");
    EXPECT_EQ(http.Count("GET", wallet), 1u) << "the rewards show without a new start";
}

TEST_F(GameBridge, AnUnreadableLoadOpensNothingAndNoGamesIsSaid) {
    http.Once("GET", kPending, Json{{"OLD", 3}});
    OpenBridge();
    EXPECT_EQ(popups->GetOpenPopupCount(), 0u);
    TakeErrors();
    http.On("GET", kGames, Json());
    http.On("GET", kPending, Json::Object());
    OpenBridge();
    Picture("bridge_empty");
    EXPECT_TRUE(Shows("بازی دیگری"));
}

TEST_F(GameBridge, TheSamplesLinkAndClaimWithoutAServer) {
    auto mock = Make<MockKethraRepository>();
    EXPECT_THROW(Result(mock->LinkAccount(4, "qiz-1")), LinkException);
    EXPECT_TRUE(Result(mock->LinkAccount(4, " QIZ_1 ")).IsFirstTimeLink);
    EXPECT_EQ(Result(mock->GetEcosystem()).Games[3].LinkedAppId, "QIZ_1");
    EXPECT_EQ(Result(mock->ClaimFrom("NRD")).size(), 2u);
    EXPECT_EQ(Result(mock->ClaimAll()).size(), 2u);
    EXPECT_TRUE(Result(mock->GetPendingRewards()).empty());
}

TEST_F(GameBridge, OverflowingPrizesScrollAndComeBackFromTheFarEdge) {
    Node& viewport = screen->AddChild("Viewport");
    viewport.rect.SetSize({100, 200});
    Node& content = viewport.AddChild("Content");
    content.Add<VerticalMarqueeScroll>();
    Settle(2);
    EXPECT_EQ(content.rect.position.y, 0) << "it fits";
    content.rect.SetHeight(300);
    Settle(1.5);
    EXPECT_NEAR(content.rect.position.y, 40, 2);
    Settle(7.2);
    EXPECT_NEAR(content.rect.position.y, -196, 4);
}

using PracticeEcosystem = test::PracticeTest;

TEST_F(PracticeEcosystem, AnIdBelongsToOnePlayerAndEachWinPaysOnce) {
    const Json me = server.SignUp("a");
    const std::string token = me["credentials"]["access"].String();
    const std::string other = server.SignUp("b")["credentials"]["access"].String();
    auto link = [&](const std::string& who, const std::string& id) {
        return Ask("POST " + kLink, {{"target_game", 1}, {"target_app_id", id}}, who).status;
    };
    auto coins = [&] { return server.Do([&] { return server.players.Amount(me["id"].Int(), "coin"); }); };
    const auto before = coins();
    EXPECT_EQ(link(token, "VAJ-1"), 404);
    EXPECT_EQ(link(token, "NRD-1"), 200);
    EXPECT_EQ(link(other, "nrd-1"), 409);
    Ask("POST " + kClaim, Json::Object(), token);
    EXPECT_EQ(link(token, "NRD-2"), 200);
    Ask("POST " + kClaim, Json::Object(), token);
    EXPECT_EQ(coins(), before + 20);
    server.MoveTime(10LL * 24 * 60 * 60 * 1000);
    const Json later = server.Do([&] { return server.players.Own({me["id"].Int()}); });
    Ask("POST /api/inter_app/cross_reward/claim/", {{"source_game_prefix", "NRD"}},
        later["credentials"]["access"].String());
    EXPECT_EQ(coins(), before + 20 + 3 * 20) << "only the three newest wins wait";
}

}  // namespace
}  // namespace growth::ecosystem
