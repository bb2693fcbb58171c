#include "assets/install.h"
#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
#include "foundation/application/look_again.h"
#include "match/core/entry/spectator_session.h"
#include "match/live/spectator/reduv_od_port_implementations.h"
#include "match/transport/link/game_server_socket_reconnection_service.h"
#include "matchside/tv/reduv_od_mock_providers.h"
#include "matchside/tv/reduv_od_presenter.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"
#include "test/support/account_test.h"

namespace matchside {
namespace {

using engine::Json;
constexpr auto kMatchScene = "ServerAuthoritativeGameplay";

/// Connects after a delay, or never.
struct SlowLink final : engine::Object, match::GameServerSocketReconnectionService {
    engine::Task<> Reconnect() override {
        ++attempts;
        co_await engine::RealSeconds(seconds);
        connected = reachable;
    }
    bool IsSocketConnected() override { return connected; }
    bool connected = false, reachable = true;
    double seconds = 0.1;
    int attempts = 0;
};

struct LiveMatchList : test::AccountTest {
    LiveMatchList() {
        assets::Install();
        world.Define(kMatchScene, [this](engine::Node& root) {
            popups->canvas = &root.AddChild("Screen").Add<engine::Canvas>().GetNode();
        });
        Service<match::ReduvOdGameServerGateImplementation>();
        Service<match::ReduvOdSpectatorJoinerImplementation>();
        foundation::SetData<foundation::IsServerAuthoritativeSpectatorAvailable>(true);
        foundation::SetData<foundation::AccessToken>("access");
        Serve("1", 1, 0, false);
        Serve("none", 1, 0, false);
    }
    void Serve(const std::string& tag, int page, int count, bool more) {
        Json results = Json::Array();
        for (int i = 0; i < count; ++i) {
            Json players = Json::Array();
            for (int seat = 1; seat <= 10; ++seat)
                players.Add({{"id", seat}, {"profile_name", "P" + std::to_string(seat)}, {"cup", 100 - seat}});
            results.Add({{"uuid", match::Guid::New().Text()},
                         {"start_time_timestamp", engine::UnixSeconds()},
                         {"players", players}});
        }
        http.On("GET", fmt::format("/api/match/?page_size=20&tv_available=true&page={}&tag_type={}", page, tag),
                {{"results", results}, {"next", more ? Json("more") : Json()}});
    }
    void OpenList() {
        presenter->OpenPopup();
        Settle(2);
    }
    std::vector<ReduvOdMatchRowView*> Rows() { return Root().FindAll<ReduvOdMatchRowView>(false); }
    engine::ScrollView& Scroll() { return *Root().FindAll<engine::ScrollView>(false).at(0); }
    std::size_t Requests() const { return http.Count("GET", "/api/match/"); }

    SlowLink& link = Service<SlowLink>();
    engine::Own<ReduvOdPresenter> presenter = engine::Make<ReduvOdPresenter>();
};

TEST_F(LiveMatchList, TheMocksFillBothTabsWithoutAServer) {
    OpenMockLiveList();
    Settle(2);
    EXPECT_EQ(Rows().size(), 8u);
    Picture("live_list_mocks");
    Tap("Tab_vip");
    Settle(2);
    EXPECT_EQ(Rows().size(), 6u);
    EXPECT_EQ(Requests(), 0u);
}

TEST_F(LiveMatchList, TheGeneralTabWalksVipThenUntaggedAndSkipsEmptyPages) {
    Serve("1", 1, 0, true);
    Serve("1", 2, 1, false);
    Serve("none", 1, 0, true);
    Serve("none", 2, 8, true);
    Serve("none", 3, 2, false);
    OpenList();
    ASSERT_EQ(Rows().size(), 9u);
    EXPECT_FALSE(Rows().front()->IsHidden());
    EXPECT_TRUE(Rows().back()->IsHidden());
    Scroll().SetVertical(0);
    Settle();
    ASSERT_EQ(Rows().size(), 11u);
    EXPECT_FALSE(Rows()[8]->IsHidden());
    EXPECT_EQ(Requests(), 5u);

    Tap("Tab_vip");
    Settle();
    EXPECT_EQ(Rows().size(), 1u);
    Tap("Tab_normal");
    EXPECT_EQ(Rows().size(), 11u);
    EXPECT_EQ(Requests(), 7u);
}

TEST_F(LiveMatchList, ComesBackFromWatchingAsItWasLeft) {
    Serve("1", 1, 6, false);
    OpenList();
    Tap("Tab_vip");
    Settle(2);
    Rows()[0]->GetNode().Named("ToggleOthersButton")->Find<engine::Button>()->Click();
    Settle();
    Scroll().content->rect.position.y = 40;
    const std::string first = Rows()[0]->MatchGuid();
    Rows()[0]->GetNode().Named("WatchButton")->Find<engine::Button>()->Click();
    Settle();
    EXPECT_EQ(world.ActiveScene(), kMatchScene);
    EXPECT_EQ(foundation::Data<foundation::RiziMatchId>(), first);
    EXPECT_TRUE(match::SpectatorReadOnlyGuard::IsSpectatorSession());
    EXPECT_FALSE(foundation::ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown());

    popups->CloseAllPopups();
    Settle();
    test::RunFor(60);
    presenter = engine::Make<ReduvOdPresenter>();
    presenter->ReopenFromSpectate();
    Settle();
    EXPECT_TRUE(Root().Named("Tab_vip")->Find<engine::Toggle>()->On());
    EXPECT_NEAR(Scroll().content->rect.position.y, 40, 1);
    EXPECT_GT(Rows()[0]->GetNode().rect.Size().y, Rows()[1]->GetNode().rect.Size().y + 300);
    Serve("1", 1, 4, false);
    Tap("Tab_normal");
    EXPECT_EQ(Rows().size(), 4u) << "two have ended meanwhile";
}

TEST_F(LiveMatchList, AskedAgainItStillHasItsLaterPages) {
    Serve("1", 1, 2, false);
    Serve("none", 1, 3, false);
    OpenList();
    ASSERT_EQ(Rows().size(), 5u);
    test::RunFor(10);
    foundation::Raise(foundation::LookAgain());
    Settle(2);
    EXPECT_EQ(Rows().size(), 5u);
}

TEST_F(LiveMatchList, LeftOpenForHoursItShowsWhatRunsNow) {
    Serve("1", 1, 6, false);
    OpenList();
    EXPECT_TRUE(Shows("همین حالا"));
    test::RunFor(61);
    EXPECT_TRUE(Shows("۱ دقیقه پیش"));
    epoch += 3 * 3600'000;
    Serve("1", 1, 2, false);
    foundation::Raise(foundation::LookAgain());
    Settle(2);
    EXPECT_EQ(Rows().size(), 2u);
    EXPECT_TRUE(Shows("همین حالا"));
}

TEST_F(LiveMatchList, OpensOnlyWithAGameServerAndAsksItOnce) {
    link.reachable = false;
    presenter->OpenPopup();
    OpenList();
    EXPECT_EQ(link.attempts, 1);
    EXPECT_TRUE(Shows("اتصال به سرور بازی برقرار نشد"));
    EXPECT_FALSE(world.Find<ReduvOdPopupView>());
}

TEST_F(LiveMatchList, ASilentGameServerHoldsTheHomePageForTenSeconds) {
    link.seconds = 30;
    presenter->OpenPopup();
    test::RunFor(10.5);
    EXPECT_TRUE(Shows("اتصال به سرور بازی برقرار نشد"));
    EXPECT_FALSE(foundation::ServiceLocator::Find<ui::LoadingOverlay>().IsLoadingOverlayBeingShown());
}

TEST_F(LiveMatchList, WithoutTabsItSaysSo) {
    ReduvOdVipRemoteConfigCache::SetRawJson(R"({"general_tab_enabled": false, "vip_tab_enabled": false})");
    OpenList();
    EXPECT_TRUE(Shows("در دسترس نیست"));
    EXPECT_EQ(Requests(), 0u);
}

TEST_F(LiveMatchList, AResponseAfterClosingTouchesNothing) {
    http.Once("GET", "/api/match/", {.body = R"({"results": [{"uuid": "x"}]})", .delay = 4});
    OpenList();
    OpenList();  // closes it
    test::RunFor(5);
    EXPECT_TRUE(Rows().empty());
}

TEST_F(LiveMatchList, EachFailedEntryHasItsMessageAndALateOneLeadsNowhere) {
    auto join = [&](const std::string& id) {
        auto joining = foundation::ServiceLocator::Find<ReduvOdSpectatorJoiner>().Join(id);
        test::RunFor(20);
        return Result(joining).value_or("");
    };
    const std::string id = match::Guid::New().Text();
    EXPECT_EQ(join("no id"), "این بازی به پایان رسیده است");
    EXPECT_EQ(join(match::Guid().Text()), "این بازی به پایان رسیده است");
    link.reachable = false;
    EXPECT_EQ(join(id), "اتصال به سرور بازی برقرار نشد");
    link.reachable = true;
    link.seconds = 12;
    EXPECT_EQ(join(id), "اتصال به سرور بازی برقرار نشد");
    foundation::SetData<foundation::IsServerAuthoritativeSpectatorAvailable>(false);
    EXPECT_EQ(join(id), "امکان تماشای این بازی وجود ندارد");
    EXPECT_NE(world.ActiveScene(), kMatchScene);
    EXPECT_FALSE(match::SpectatorReadOnlyGuard::IsSpectatorSession());

    foundation::SetData<foundation::IsServerAuthoritativeSpectatorAvailable>(true);
    EXPECT_EQ(join("{" + engine::Upper(id) + "}"), "");
    EXPECT_EQ(foundation::Data<foundation::LastSpectatingID>(), id);
}

}  // namespace
}  // namespace matchside
