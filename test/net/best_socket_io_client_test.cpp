#include "net/socket/best_socket_io_client.h"

#include "net/socket/socket_config.h"
#include "net/socket/socket_management_service.h"
#include "test/support/fake_socket_io.h"
#include "test/support/net_test.h"

using namespace net;
using engine::Json;

namespace {

struct ChatSocket : test::NetTest {
    test::FakeSocketIo sockets;
    std::vector<std::string> heard;
};

TEST_F(ChatSocket, Addresses) {
    struct Case {
        const char *url, *given, *root, *space;
    };
    for (auto& [url, given, root, space] :
         std::vector<Case>{{"https://a.example:9001/chat/", "", "https://a.example:9001", "/chat"},
                           {"https://a.example/chat?x=/1", " ", "https://a.example", "/chat"},
                           {"https://a.example/chat", "lobby", "https://a.example", "/lobby"},
                           {"https://a.example", "", "https://a.example", "/"},
                           {"https://a.example///", "///", "https://a.example", "/"}}) {
        auto address = SocketIOAddress::Parse(url, given);
        EXPECT_EQ(address.ServerRoot, root) << url;
        EXPECT_EQ(address.Namespace, space) << url;
    }
    EXPECT_THROW(engine::Make<BestSocketIOClient>("  "), std::invalid_argument);
}

TEST_F(ChatSocket, ConnectsWithFreshCredentials) {
    std::string token = "1";
    auto client = engine::Make<BestSocketIOClient>(
        "https://a.example/chat",
        BestSocketIOOptions{.Reconnection = true,
                            .HeaderProvider = [&] { return TextMap{{"authorization", token}, {"empty", ""}}; },
                            .QueryProvider = [&] { return TextMap{{"token", token}, {"empty", ""}, {"", "x"}}; }});
    auto first = client->ConnectAsync(), second = client->ConnectAsync();
    auto& link = sockets.Last();
    link.Accept();
    EXPECT_TRUE(Await(first) && Await(second) && Await(client->ConnectAsync()));
    token = "2";
    link.options.renew(link.options);
    EXPECT_EQ(link.options.headers, (std::vector<std::pair<std::string, std::string>>{{"authorization", "2"}}));
    std::ranges::sort(link.options.query);
    EXPECT_EQ(link.options.query, (std::vector<std::pair<std::string, std::string>>{{"empty", ""}, {"token", "2"}}));
}

TEST_F(ChatSocket, SaysWhenItCannotConnect) {
    auto client = engine::Make<BestSocketIOClient>("https://a.example/chat");
    client->Error.Add(client.get(), [&](std::string message) { heard.push_back(message); });
    client->Disconnected.Add(client.get(), [&](std::string reason) { heard.push_back(reason); });
    auto refused = client->ConnectAsync();
    sockets.Last().Refuse("bad token");
    EXPECT_FALSE(Await(refused));
    EXPECT_FALSE(Await(client->ConnectAsync())) << "nobody answers";
    EXPECT_EQ(heard, std::vector<std::string>{"bad token"});
    EXPECT_THROW(client->EmitAsync("hello"), std::logic_error);

    auto late = client->ConnectAsync();
    sockets.Last().Accept();
    EXPECT_TRUE(Await(late));
    sockets.Last().Lose();
    EXPECT_EQ(heard.back(), "transport closed");

    auto open = client->ConnectAsync();
    client = nullptr;
    EXPECT_FALSE(Await(open));
    EXPECT_TRUE(sockets.links.empty());
}

TEST_F(ChatSocket, ExchangesEvents) {
    auto client = engine::Make<BestSocketIOClient>("https://a.example/chat");
    client->ConnectAsync().Forget();
    auto& link = sockets.Last();
    link.Accept();
    std::optional<Json> acknowledged;
    client->On("message", {client.get(), [&](const Json& payload) {
                               heard.push_back(payload.Text() + (acknowledged ? " acknowledged" : ""));
                           }});
    link.Push("message", {{"id", 1}}, &acknowledged);
    link.Push("other", 2);
    client->Off("message");
    link.Push("message", 3);
    EXPECT_EQ(heard, std::vector<std::string>{"{\"id\":1} acknowledged"});
    client->EmitAsync("typing", Json{{"room", 4}});
    EXPECT_EQ(link.sent.back().argument["room"], 4);
    EXPECT_THROW(client->EmitAsync(" "), std::invalid_argument);
}

TEST_F(ChatSocket, AnEventWithoutALiveHandlerIsNotAcknowledged) {
    auto client = engine::Make<BestSocketIOClient>("https://a.example/chat");
    auto isAcknowledged = [&] {
        std::optional<Json> acknowledged;
        sockets.Last().Push("message", "hi", &acknowledged);
        return acknowledged.has_value();
    };
    EXPECT_FALSE(isAcknowledged());
    engine::Lifetime screen(client.get());
    client->On("message", {&screen, [](const Json&) {}});
    EXPECT_TRUE(isAcknowledged());
    screen.End();
    EXPECT_FALSE(isAcknowledged());
    client->On("message", [](const Json&) {});
    client->Off("message");
    EXPECT_FALSE(isAcknowledged());
}

TEST_F(ChatSocket, CancellingOneWaitLeavesTheOthersConnecting) {
    auto client = engine::Make<BestSocketIOClient>("https://a.example/chat");
    engine::Lifetime token(client.get());
    auto cancelled = client->ConnectAsync(token), other = client->ConnectAsync();
    token.End();
    EXPECT_FALSE(Await(cancelled, 1));
    sockets.Last().Accept();
    EXPECT_TRUE(Await(other));
}

TEST_F(ChatSocket, TheBuildsEndpointsReachTheServiceAndAuthenticateWithTheCurrentToken) {
    auto& configuration = foundation::ServiceLocator::Find<foundation::ConfigurationManager>();
    engine::FromJson<SocketConfigRepository>(Json::Parse(R"({"socketConfigs": [{"id": "chat"}]})"))
        .RegisterSelf(configuration);
    auto service = engine::Make<SocketManagementService>();
    configuration.Configure(*service);
    const auto authenticator = service->GetConfig().socketConfigs.at(0).socketAuthenticateConfig.GetAuthenticator();
    foundation::SetData<foundation::AccessToken>("access-2");
    EXPECT_EQ(dynamic_cast<SocketAuthenticator&>(*authenticator).GetAuthPayload().Text(),
              R"({"authorization":"access-2"})");
}

}  // namespace
