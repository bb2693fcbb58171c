#include "foundation/analytics/ftue_funnel.h"

#include "foundation/analytics/micro_events.h"
#include "test/support/net_test.h"

using analytics::FtueFunnel;

namespace {

struct FtueFunnelTest : test::NetTest {
    struct Statistics final : engine::Object, foundation::EventListener {
        void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
            auto* step = event.As<analytics::FtueFunnelEvent>();
            if (step) heard.push_back(step->CustomId + (step->HasValue ? " " + std::to_string(int(step->Value)) : ""));
        }
        std::vector<std::string> heard;
    };
    FtueFunnelTest() {
        foundation::SetData<foundation::UUID>("u1");
        FtueFunnel::OnGuestSignupSucceeded({{"created_time", epoch / 1000}});
        foundation::ServiceLocator::Find<foundation::EventManager>().Register(statistics.get());
    }
    engine::Own<Statistics> statistics = engine::Make<Statistics>();
};

TEST_F(FtueFunnelTest, FollowsTheFirstTwoMatches) {
    auto search = [&](double seconds) {
        FtueFunnel::OnMatchmakingStarted();
        loop.Run(seconds);
    };
    search(5);
    FtueFunnel::OnMatchmakingCancelled();
    FtueFunnel::OnMatchmakingCancelled();  // nobody was searching: no wait to tell
    search(20);
    FtueFunnel::OnMatchFound("a");
    FtueFunnel::OnMatchFound("a");
    search(60);
    FtueFunnel::OnMatchmakingTimedOut();
    search(7);
    FtueFunnel::OnMatchFound("b");
    search(7);
    FtueFunnel::OnMatchmakingCancelled();
    FtueFunnel::OnMatchFound("c");
    EXPECT_EQ(
        statistics->heard,
        (std::vector<std::string>{"Exit:MatchmakingCancelled:Match1 5", "Exit:MatchmakingCancelled:Match1",
                                  "10_MatchFound 20", "Exit:MatchmakingTimeout:Match2 60", "16_SecondMatchFound 7"}));
}

TEST_F(FtueFunnelTest, OnlyTheFirstMatchsResultIsAStep) {
    FtueFunnel::OnResultSeen("");
    FtueFunnel::OnMatchFound("a");
    FtueFunnel::OnMatchFound("b");
    statistics->heard.clear();
    FtueFunnel::OnResultSeen("b");
    EXPECT_TRUE(statistics->heard.empty());
    FtueFunnel::OnResultSeen("a");
    EXPECT_EQ(statistics->heard, std::vector<std::string>{"14_ResultSeen"});
}

}  // namespace
