#include "net/cache/meta_requests_interval_service.h"

#include "foundation/application/account_lifetime.h"
#include "test/support/net_test.h"

namespace net {
namespace {

using enum MetaRequestPage;
using MetaRequestsInterval = test::NetTest;

TEST_F(MetaRequestsInterval, APageWaitsForItsOwnInterval) {
    auto intervals = engine::Make<MetaRequestsIntervalService>();
    intervals->SetIntervalsConfig(R"({"shop": 10, "leaderboard": 20})");
    EXPECT_TRUE(intervals->ShouldRefresh(Shop));
    for (auto page : {Shop, Leaderboard, Home})
        intervals->MarkRefreshed(page);
    EXPECT_TRUE(intervals->ShouldRefresh(Home));
    loop.Frame(570);
    EXPECT_FALSE(intervals->ShouldRefresh(Shop));
    loop.Frame(30);
    EXPECT_TRUE(intervals->ShouldRefresh(Shop));
    EXPECT_FALSE(intervals->ShouldRefresh(Leaderboard));

    for (auto unusable : {"", " ", "null", "{", "[1]"}) {
        intervals->SetIntervalsConfig(unusable);
        EXPECT_TRUE(intervals->ShouldRefresh(Leaderboard)) << unusable;
        intervals->SetIntervalsConfig(R"({"leaderboard": 20})");
        EXPECT_FALSE(intervals->ShouldRefresh(Leaderboard));
    }
    foundation::EndAccount();
    EXPECT_TRUE(intervals->ShouldRefresh(Leaderboard));
}

}  // namespace
}  // namespace net
