#pragma once
#include "engine/kernel/json.h"
#include "engine/kernel/task.h"
#include "engine/link/http.h"

namespace test {

/// The servers of a test. It answers by script, by method and path, and remembers what was sent:
///
///     FakeHttp http;                                                          // a member of the fixture
///     http.On("GET", "/api/player/wallet/", {{"coin", 500}});                 // from now on
///     http.Once("POST", "/api/shop/buy/", {{"code", "too_poor"}}, 403);       // the next time; comes before On
///     http.On("GET", "/api/player/7/", {.body = "garbage", .delay = 3});      // or .fault: no answer at all
///     ...
///     EXPECT_EQ(http.Last("POST", "/api/shop/buy/").Body()["package"], 12);
///
/// Answers arrive by the fake clock, in a later frame than the call. A call that no script knows fails the test, unless
/// `others` answers it.
class FakeHttp final : public engine::HttpPort, public engine::Object {
public:
    struct Script {
        int status = 200;
        std::string body;
        double delay = 0;  // seconds; past the caller's limit it hears of a time-out
        engine::HttpResponse::Fault fault = engine::HttpResponse::Fault::None;
        std::vector<std::pair<std::string, std::string>> headers;
    };
    struct Call {
        std::string method, host, path, query;  // "http://a.b", "/api/x/", "id=1"
        engine::HttpRequest request;
        engine::Json Body() const { return engine::Json::Parse(request.body); }
        std::string Header(const std::string& name) const;  // "" when it was not sent
    };

    FakeHttp();
    ~FakeHttp() override;

    /// `path` may end in a query, which then has to fit too; without one any does.
    void On(const std::string& method, const std::string& path, Script answer) {
        always_[{method, path}] = std::move(answer);
    }
    void On(const std::string& method, const std::string& path, engine::Json answer, int status = 200) {
        On(method, path, Script{status, answer.Text()});
    }
    void Once(const std::string& method, const std::string& path, Script answer) {
        once_.push_back({{method, path}, std::move(answer)});
    }
    void Once(const std::string& method, const std::string& path, engine::Json answer, int status = 200) {
        Once(method, path, Script{status, answer.Text()});
    }
    std::optional<Script> others;

    std::vector<Call> calls;  // in order
    std::size_t Count(const std::string& method, const std::string& path) const;
    /// The last such call; fails the test when there was none.
    const Call& Last(const std::string& method, const std::string& path) const;

    int Send(engine::HttpRequest request, Answer answer, engine::Callback<void(double)> progress = {}) override;
    void Cancel(int request) override { waiting_.erase(request); }

private:
    using Key = std::pair<std::string, std::string>;  // method and path
    static bool Fits(const Call& call, const Key& key);
    Script Find(const Call& call);
    engine::Task<> Deliver(int id, Script script, double limit);
    std::map<Key, Script> always_;
    std::vector<std::pair<Key, Script>> once_;
    std::map<int, Answer> waiting_;
    int lastId_ = 0;
};

/// Adds the services that send requests, to "https://main.example", for a fixture that has none.
void AddMainServer(const std::string& address = "https://main.example");

}  // namespace test
