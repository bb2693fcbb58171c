#include "net/http/outage_watch.h"

#include "foundation/application/look_again.h"
#include "net/http/main_server_request.h"
#include "test/support/net_test.h"

namespace net {
namespace {

struct TokensRequest : Request<std::string> {
    TokensRequest() : Request(GET, "/api/tokens/") {}
};

struct Outage : test::NetTest {
    Outage() {
        foundation::LookAgainSignal::Get();
        foundation::Listen<foundation::LookAgain>(listener.get(), [this] { ++looks; });
    }
    engine::Own<engine::Object> listener = engine::Make<engine::Object>();
    int looks = 0;
};

TEST_F(Outage, EndsWithALookAlsoWhereNobodyAsksAgain) {
    http.On("GET", "/api/tokens/", engine::Json::Object(), 503);
    EXPECT_FALSE(Await(TokensRequest().Send()));
    loop.Run(120);
    EXPECT_EQ(looks, 0);
    EXPECT_GT(http.Count("GET", "/api/tokens/"), 5u);
    EXPECT_LT(http.Count("GET", "/api/tokens/"), 15u) << "with growing pauses";
    http.On("GET", "/api/tokens/", engine::Json::Object());
    loop.Run(25);
    EXPECT_EQ(looks, 1);
    const auto calls = http.Count("GET", "/api/tokens/");
    loop.Run(120);
    EXPECT_EQ(http.Count("GET", "/api/tokens/"), calls);
}

TEST_F(Outage, OneThatFailsForGoodKeepsNothingElseBusy) {
    http.On("GET", "/api/tokens/", engine::Json::Object(), 500);
    Await(TokensRequest().Send());
    loop.Run(600);
    EXPECT_EQ(looks, 0);
}

}  // namespace
}  // namespace net
