#include "net/address/server_uri_retriever_service.h"

#include "test/support/net_test.h"

using namespace net;
using engine::Json;
using Found = std::optional<std::string>;

namespace {

struct ServerAddress : test::NetTest {
    engine::Own<ServerUriRetrieverServiceImplementation> Retriever(bool plainHttp = false) {
        std::vector<std::string> documents{"https://a.example/f.json", "https://b.example/g.json"};
        return engine::Make<ServerUriRetrieverServiceImplementation>(documents, plainHttp);
    }
};

TEST_F(ServerAddress, TheFirstValidAnswerDecides) {
    http.On("GET", "/f.json", {.body = "{}", .delay = 1});
    http.On("GET", "/g.json", {.body = R"({"service": "https://new.example/", "more": "x"})", .delay = 2});
    auto retriever = Retriever();
    EXPECT_EQ(Await(retriever->GetNewAvailableUri()), "https://new.example");
    EXPECT_EQ(http.Last("GET", "/g.json").request.timeout, 5);
    EXPECT_EQ(Await(retriever->GetNewAvailableUri()), std::nullopt) << "one look in a run";
    EXPECT_EQ(http.calls.size(), 2u);
}

TEST_F(ServerAddress, ABadAnswerIsNone) {
    http.On("GET", "/f.json", {.fault = engine::HttpResponse::Fault::NameUnresolved});
    struct Case {
        test::FakeHttp::Script answer;
        bool mayAskAgain;
    };
    for (auto& [answer, again] :
         std::vector<Case>{{{.body = "<html>"}, true},
                           {{.body = R"({"service": " "})"}, true},
                           {{.body = R"({"service": "http://new.example"})"}, true},
                           {{.body = R"({"service": "new.example"})"}, true},
                           {{.body = R"({"service": "https://new.example@evil.example"})"}, true},
                           {{.status = 500, .body = R"({"service": "https://new.example"})"}, true},
                           {{.body = R"({"service": "https://new.example"})", .delay = 6}, true},
                           {{.body = R"({"service": "https://MAIN.example"})"}, false}}) {
        auto retriever = Retriever();
        http.On("GET", "/g.json", answer);
        EXPECT_EQ(Await(retriever->GetNewAvailableUri()), std::nullopt) << answer.body;
        http.On("GET", "/g.json", {{"service", "https://new.example"}});
        EXPECT_EQ(Await(retriever->GetNewAvailableUri()), again ? Found("https://new.example") : Found())
            << answer.body;
    }
    http.On("GET", "/g.json", {{"service", "http://127.0.0.1:8000"}});
    EXPECT_EQ(Await(Retriever(true)->GetNewAvailableUri()), "http://127.0.0.1:8000");
}

TEST_F(ServerAddress, ComesFromTheBuildsSettings) {
    foundation::ServiceLocator::Register(engine::Make<DomainResolverServiceImplementation>());
    auto& hosts = foundation::ServiceLocator::Find<DomainResolverService>();
    auto address = [&](const Json& settings) {
        engine::FromJson<ServerConnectionConfigurer>(settings).Configure(*connection);
        return connection->GetBaseUrl();
    };
    EXPECT_EQ(address({{"url", "https://fixed.example"}}), "https://fixed.example");
    EXPECT_EQ(address({{"useDomainResolver", true}, {"domainKeyOverride", 1}}),
              "http://" + hosts.GetHost(DomainKey::ZolvaneStage));
    EXPECT_FALSE(IsProductionEnvironment());
    EXPECT_EQ(address({{"useDomainResolver", true}}), "https://" + hosts.GetHost(DomainKey::ZolvaneMiddleware));
    EXPECT_TRUE(IsProductionEnvironment());
}

TEST(PrefixConfig, IsReadFromJson) { EXPECT_EQ(engine::FromJson<PrefixConfig>({{"value", "fa-"}}).value, "fa-"); }

}  // namespace
