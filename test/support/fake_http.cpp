/*
 * Answers HTTP requests from scripts and records them. Send splits the request into a Call, stores
 * the answer callback under a new id, picks a script with Find and leaves the rest to Deliver,
 * which waits on the loop's clock before it calls back. The object is the HTTP port in use from
 * its construction to its destruction.
 */
#include "test/support/fake_http.h"

#include <gtest/gtest.h>

#include "net/address/server_connection_configurer.h"

namespace test {
namespace {

FakeHttp::Call Taken(engine::HttpRequest request) {
    FakeHttp::Call call{.method = request.method};
    std::size_t host = request.url.find("://"), path = request.url.find('/', host == std::string::npos ? 0 : host + 3);
    std::size_t query = std::min(request.url.find('?'), request.url.size());
    // Without a slash before the query the path is empty, and the host ends where the query
    // begins.
    path = std::min(path, query);
    call.host = request.url.substr(0, path);
    call.path = request.url.substr(path, query - path);
    if (query < request.url.size()) call.query = request.url.substr(query + 1);
    call.request = std::move(request);
    return call;
}

}  // namespace

std::string FakeHttp::Call::Header(const std::string& name) const {
    for (auto& [key, value] : request.headers)
        if (key == name) return value;
    return {};
}

FakeHttp::FakeHttp() { Use(this); }

FakeHttp::~FakeHttp() {
    Use(nullptr);
    Retire();
}

bool FakeHttp::Fits(const Call& call, const Key& key) {
    return call.method == key.first && (key.second == call.path || key.second == call.path + "?" + call.query);
}

FakeHttp::Script FakeHttp::Find(const Call& call) {
    // A one-time script is removed as it is used, so two for the same call answer in the order
    // they were added.
    for (auto it = once_.begin(); it != once_.end(); ++it) {
        if (!Fits(call, it->first)) continue;
        Script script = std::move(it->second);
        once_.erase(it);
        return script;
    }
    // A script that names the query wins over one for the bare path.
    for (auto& path : {call.path + "?" + call.query, call.path})
        if (auto it = always_.find({call.method, path}); it != always_.end()) return it->second;
    if (!others) ADD_FAILURE() << "no answer is scripted for " << call.method << " " << call.request.url;
    return others.value_or(Script{.status = 404});
}

std::size_t FakeHttp::Count(const std::string& method, const std::string& path) const {
    return std::size_t(std::ranges::count_if(calls, [&](auto& call) { return Fits(call, {method, path}); }));
}

// The reference points into `calls`, so a later Send can invalidate it.
const FakeHttp::Call& FakeHttp::Last(const std::string& method, const std::string& path) const {
    for (auto call = calls.rbegin(); call != calls.rend(); ++call)
        if (Fits(*call, {method, path})) return *call;
    ADD_FAILURE() << "nobody sent " << method << " " << path;
    static const Call none{.request = {.body = "{}"}};
    return none;
}

int FakeHttp::Send(engine::HttpRequest request, Answer answer, engine::Callback<void(double)>) {
    calls.push_back(Taken(std::move(request)));
    waiting_.emplace(++lastId_, std::move(answer));
    Deliver(lastId_, Find(calls.back()), calls.back().request.timeout).Forget();
    return lastId_;
}

engine::Task<> FakeHttp::Deliver(int id, Script script, double limit) {
    engine::HttpResponse answer{.fault = script.fault, .headers = std::move(script.headers)};
    // With a delay of 3 and a limit of 2 the caller hears TimedOut after 2 seconds. A limit of 0
    // means there is none.
    if (limit > 0 && script.delay > limit) answer = {.fault = engine::HttpResponse::Fault::TimedOut};
    if (answer.fault == engine::HttpResponse::Fault::None) {
        answer.status = script.status;
        answer.body = std::move(script.body);
    }
    co_await engine::RealSeconds(limit > 0 ? std::min(script.delay, limit) : script.delay);
    // The entry leaves the map before its callback runs. A cancelled call has no entry any more
    // and stays unanswered.
    if (auto entry = waiting_.extract(id)) entry.mapped()(answer);
}

void AddMainServer(const std::string& address) {
    using foundation::ServiceLocator;
    ServiceLocator::Register(engine::Make<foundation::ConfigurationManager>())
        .Register<net::VornServerConnectionManager>(std::make_shared<net::ServerConnectionConfigurer>(address));
    ServiceLocator::Register(engine::Make<net::VornServerConnectionManager>());
}

}  // namespace test
