#include "net/cache/common_configuration_provider.h"

#include "test/support/net_test.h"

namespace net {
namespace {

using engine::Json;
const std::string kPath = "/api/common/configuration/";

struct CommonConfiguration : test::NetTest {
    engine::Own<CommonConfigurationProvider> made = engine::Make<CommonConfigurationProvider>();
    CommonConfigurationProvider& provider = *made;
    std::size_t Calls() { return http.Count("GET", kPath); }
};

TEST_F(CommonConfiguration, IsFetchedOnceForAll) {
    std::vector<std::string> told;
    provider.RegisterSpecificError("maintenance_mode", {&provider, [&](const std::string&) { told.push_back("old"); }});
    provider.RegisterSpecificError("maintenance_mode",
                                   {&provider, [&](const std::string& why) { told.push_back(why); }});
    http.Once("GET", kPath, {{"code", "maintenance_mode"}, {"detail", "until noon"}}, 503);
    for (auto& waiting : {provider.Get(), provider.Get(), provider.Get()})
        EXPECT_EQ(Await(waiting).code, "maintenance_mode");
    EXPECT_EQ(Calls(), 1u);
    EXPECT_EQ(told, std::vector<std::string>{"until noon"});

    http.On("GET", kPath, Json::Array({Json{{"app_name", "x"}}}));
    for (auto& waiting : {provider.Get(), provider.Get()})
        EXPECT_EQ((*Await(waiting))[0]["app_name"], Json("x"));
    EXPECT_TRUE(provider.Get().Done());
    EXPECT_EQ(Calls(), 2u);

    provider.Invalidate();
    Await(provider.Get());
    EXPECT_EQ(Calls(), 3u);
}

/// A request that waits for a new sign-in may never be answered.
TEST_F(CommonConfiguration, ALostRequestIsNotWaitedForForever) {
    struct SignIn : engine::Object, foundation::EventListener {
        void OnEvent(const foundation::GameEvent& event, engine::Object*) override {
            if (auto* expired = event.As<AccessTokenExpiredEvent>()) held = expired->request;
        }
        std::shared_ptr<RefusedRequest> held;
    };
    auto signIn = engine::Make<SignIn>();
    foundation::ServiceLocator::Find<foundation::EventManager>().Register(signIn.get());
    http.Once("GET", kPath, Json::Parse(R"({"code": "token_not_valid", "messages": [{"token_type": "access"}]})"), 401);
    http.On("GET", kPath, Json::Array({Json::Object()}));
    auto first = provider.Get();
    loop.Run(59);
    auto second = provider.Get();
    loop.Run(0.5);
    EXPECT_FALSE(second.Done());
    loop.Run(1);
    auto third = provider.Get();
    for (auto& task : {first, second, third})
        EXPECT_TRUE(Await(task));
    EXPECT_EQ(Calls(), 2u);
}

}  // namespace
}  // namespace net
