#include "rewards/ads/advertisement_handler.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "net/cache/common_configuration_provider.h"
#include "rewards/ads/ad_manager.h"
#include "rewards/ads/video_network.h"
#include "test/support/net_test.h"

namespace rewards {
namespace {

using engine::Json;

class AdNetworks : public test::NetTest {
protected:
    void StartWith(const std::string& policy) {
        http.On("GET", "/api/common/configuration/",
                Json::Parse(R"([{"json_config": [{"name": "adnetwork_policy", "config": )" + policy + "}]}]"));
        foundation::ServiceLocator::Register(engine::Make<net::CommonConfigurationProvider>());
        VideoNetwork::Get().forcedOutcome = VideoOutcome::Watched;
        handler->Initialize();
        test::RunFor(1);
    }
    /// The end of the placement that was shown: a for Adivery, b for Tapsell, 1 for the shop. Or "none".
    std::string Show() {
        std::string shown;
        handler->ShowAdIfAvailable(
            AdType::Shop,
            {.onAdSeenCompletely = {&world, [&] { shown += VideoNetwork::Get().shownPlacements.back().substr(34); }},
             .onAdNotAvailable = {&world, [&] { shown += "none"; }}});
        test::RunFor(6);
        return shown;
    }
    engine::Own<AdvertisementHandler> handler = engine::Make<AdvertisementHandler>();
};

TEST_F(AdNetworks, TakeTurnsInTheServersOrder) {
    EXPECT_EQ(Show(), "none") << "before the set-up";
    StartWith(
        R"({"policy": "Sequential", "serviceTypes": ["Adivery", "Tapsell"], "priorityList": ["Tapsell", "Adivery"]})");
    for (const char* expected : {"b1", "a1", "b1", "a1"})
        EXPECT_EQ(Show(), expected);
}

TEST_F(AdNetworks, ThePolicyOfAnEarlierRunHoldsWhenTheServerSendsNone) {
    using foundation::ServiceLocator;
    StartWith(R"({"serviceTypes": ["Tapsell"], "priorityList": ["Tapsell"]})");
    foundation::ReplaceData<foundation::AdServicesConfig>({});
    foundation::ReplaceData<foundation::AdServicesPriorityConfig>({});
    ServiceLocator::Find<net::CommonConfigurationProvider>().Invalidate();
    http.On("GET", "/api/common/configuration/", Json::Array({}));
    handler = engine::Make<AdvertisementHandler>();
    handler->Initialize();
    test::RunFor(1);
    EXPECT_EQ(Show(), "b1");
}

TEST_F(AdNetworks, APriorityThatWasNotCreatedIsPassedOver) {
    StartWith(R"({"policy": "Random", "serviceTypes": ["Tapsell"], "priorityList": ["Adivery"]})");
    EXPECT_EQ(Show(), "b1");
    EXPECT_EQ(Show(), "b1");
}

TEST_F(AdNetworks, ALoadIsWaitedForButNotForEver) {
    VideoNetwork::Get().loadSeconds = 9;
    StartWith(R"({"serviceTypes": ["Tapsell"], "priorityList": ["Tapsell"]})");
    EXPECT_TRUE(handler->IsAdAvailable(AdType::Shop));
    EXPECT_EQ(Show(), "none");
    EXPECT_EQ(Show(), "b1");
}

TEST_F(AdNetworks, AnEmptyNetworkIsAskedAgain) {
    VideoNetwork::Get().hasAds = false;
    StartWith("{}");
    VideoNetwork::Get().hasAds = true;
    EXPECT_EQ(Show(), "none");
    EXPECT_EQ(Show(), "a1");
}

using VideoWait = test::NetTest;

TEST_F(VideoWait, GoesByTheServersClock) {
    const std::int64_t serverNow = foundation::Utility::GetCurrentUnixTime() - 100'000;
    foundation::Utility::SetServerTime(serverNow);
    const auto response = engine::FromJson<SeeIfYouCanWatchAdResponse>(Json{{"next_ads_video_time", serverNow + 90}});
    EXPECT_EQ(response.GetTimeRemaining(), 90);
}

}  // namespace
}  // namespace rewards
