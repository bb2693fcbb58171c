#include "net/cache/live_notify_response_cache.h"

#include "foundation/services/game_events.h"
#include "test/support/net_test.h"

namespace net {
namespace {

using namespace foundation;

constexpr const char* kLive = "/api/notification/live/";

struct LiveBadges : test::NetTest {
    LiveBadges() {
        SetData<AdvanceNotificationActive>(true);
        cache->Updated.Add(&Root(), [this](auto&) { ++updates; });
    }
    void ComeHome(const std::string& response, int status = 200) {
        http.On("GET", kLive, test::FakeHttp::Script{status, response});
        Raise(MainMenuLoaded_GameStartupEvent());
        loop.Run(1);
    }
    engine::Own<LiveNotifyResponseCache> cache = engine::Make<LiveNotifyResponseCache>();
    int updates = 0;
};

TEST_F(LiveBadges, ASeenBadgeStaysOffUntilItsVersionGrows) {
    const std::string first = R"([{"key": "shop:12", "version": 3}, {"key": "advance_offer:4", "version": 0}])";
    ComeHome(first);
    EXPECT_EQ(updates, 1);
    EXPECT_TRUE(cache->HasShopPackageBadge(12));
    EXPECT_TRUE(cache->HasAdvanceOfferShopPackageBadge(4));
    EXPECT_FALSE(cache->HasShopPackageBadge(4));
    cache->MarkNotificationAsSeen(LiveNotifyResponseCache::BuildShopPackageKey(12));
    EXPECT_FALSE(cache->HasShopPackageBadge(12));

    cache = engine::Make<LiveNotifyResponseCache>();  // as after a restart
    ComeHome(first);
    EXPECT_FALSE(cache->HasShopPackageBadge(12));
    EXPECT_TRUE(cache->HasAdvanceOfferShopPackageBadge(4));
    ComeHome(R"([{"key": "shop:12", "version": 4}])");
    EXPECT_TRUE(cache->HasShopPackageBadge(12));
    EXPECT_FALSE(cache->HasAdvanceOfferShopPackageBadge(4));
}

TEST_F(LiveBadges, OutliveAFailureButNotTheAccount) {
    SetData<SeenLiveNotificationVersions>("damaged");
    ComeHome(R"([{"key": "shop:1", "version": 1}, {"key": "shop:2", "version": 1}])");
    cache->MarkNotificationAsSeen("shop:2");
    ComeHome("garbage");
    ComeHome("{}", 500);
    EXPECT_TRUE(cache->HasShopPackageBadge(1));
    EXPECT_EQ(updates, 1);

    EndAccount();
    EXPECT_FALSE(cache->HasShopPackageBadge(1));
    ComeHome(R"([{"key": "shop:2", "version": 1}])");
    EXPECT_TRUE(cache->HasShopPackageBadge(2)) << "another player has seen it";
}

TEST_F(LiveBadges, AreNotAskedForWhileTheyAreOff) {
    SetData<AdvanceNotificationActive>(false);
    ComeHome("[]");
    EXPECT_EQ(http.Count("GET", kLive), 0u);
}

}  // namespace
}  // namespace net
