#include <boost/asio/ip/tcp.hpp>

#include "assets/download/download_file.h"
#include "test/practice/link/link.h"

using namespace engine;
using namespace std::chrono_literals;
using Fault = HttpResponse::Fault;
using Http = test::Link;

TEST_F(Http, HttpCarriesMethodQueryHeadersAndBody) {
    auto http = HttpPort::Make();
    struct Case {
        const char* method;
        const char* body;
    } cases[] = {{"GET", ""},  {"GET", "{}"},  {"POST", "سلام"}, {"POST", ""},
                 {"PUT", "1"}, {"PATCH", "2"}, {"DELETE", ""},   {"DELETE", "{}"}};
    for (auto [method, body] : cases) {
        auto answer =
            Call(*http, {.method = method, .url = Url("/echo?q=a%20b"), .headers = {{"X-Mark", "m"}}, .body = body});
        EXPECT_EQ(answer.fault, Fault::None) << answer.message;
        EXPECT_EQ(answer.status, 201);
        EXPECT_EQ(answer.body, std::string(method) + " a b m " + body);
        EXPECT_EQ(answer.Header("CONTENT-type"), "application/json");
    }
    EXPECT_EQ(Call(*http, {.url = Url("/none")}).status, 404);
}

TEST_F(Http, HttpNamesTheCauseOfAFailure) {
    auto http = HttpPort::Make();
    struct Case {
        std::string url;
        double timeout;
        Fault fault;
    } cases[] = {
        {Url("/hang"), 0.3, Fault::TimedOut},
        {Url("/drop"), 15, Fault::Dropped},
        {Url("/big"), 15, Fault::TooLarge},
        {fmt::format("http://127.0.0.1:{}/", test::FreePort()), 15, Fault::Refused},
        {"http://" + test::noHost + "/", 15, Fault::NameUnresolved},
        {"https" + Url("/echo").substr(4), 15, Fault::Tls},
        {"file:///etc/passwd", 15, Fault::Other},
    };
    for (auto& c : cases) {
        auto answer = Call(*http, {.url = c.url, .timeout = c.timeout, .mostBytes = 1000});
        EXPECT_EQ(answer.fault, c.fault) << c.url << ": " << answer.message;
        EXPECT_EQ(answer.status, 0);
        EXPECT_FALSE(answer.message.empty());
    }
}

TEST_F(Http, OnlyWhoAsksForALargeResponseGetsIt) {
    auto http = HttpPort::Make();
    EXPECT_EQ(Call(*http, {.url = Url("/huge")}).fault, Fault::TooLarge);
    EXPECT_EQ(Call(*http, {.url = Url("/huge"), .mostBytes = 32u << 20}).body.size(), 17u << 20);
}

TEST_F(Http, OnlyARequestThatHasLeftTimesOut) {  // the server may have it
    const auto faultsOf = [&](const std::string& url, const std::vector<double>& timeouts) {
        const auto http = HttpPort::Make();
        std::map<Fault, int> faults;
        std::size_t answers = 0;
        for (double timeout : timeouts)
            http->Send({.method = "POST", .url = url, .timeout = timeout}, {&Root(), [&](const HttpResponse& answer) {
                                                                                ++faults[answer.fault];
                                                                                ++answers;
                                                                            }});
        EXPECT_TRUE(RunUntil([&] { return answers == timeouts.size(); }));
        return faults;
    };
    using Faults = std::map<Fault, int>;
    EXPECT_EQ(faultsOf(Url("/hang"), {2, 2, 2, 2, 2, 2, 0.3, 0.3}),
              (Faults{{Fault::TimedOut, 6}, {Fault::Unreachable, 2}}))
        << "two wait for a turn that comes too late";

    boost::asio::io_context context;
    const boost::asio::ip::tcp::acceptor silent(context, {boost::asio::ip::address_v4::loopback(), 0});
    const std::string silentHost = fmt::format("https://127.0.0.1:{}/", silent.local_endpoint().port());
    EXPECT_EQ(faultsOf(silentHost, {0.3}), (Faults{{Fault::Unreachable, 1}})) << "it never finishes connecting";
}

TEST_F(Http, FilesThatNeverComeHoldUpNoRequest) {
    std::vector<Task<assets::Bytes>> files;
    for (int i = 0; i < 8; ++i)
        files.push_back(assets::DownloadFile(Root(), Url("/hang"), 3, 1000));
    EXPECT_EQ(Call(HttpPort::Get(), {.url = Url("/echo"), .timeout = 1}).status, 201);
    for (auto& file : files)
        file.Forget();
}

TEST_F(Http, NobodyHearsAnAnswerWhoCancelledOrIsGone) {
    auto http = HttpPort::Make();
    auto owner = Make<Lifetime>(&Root());
    int heard = 0, last = 0;
    auto count = [&](const HttpResponse&) { ++heard; };
    int cancelled = http->Send({.url = Url("/late")}, {&Root(), count});
    http->Send({.url = Url("/echo")}, {owner.get(), count});
    http->Cancel(cancelled);
    owner = nullptr;
    http->Send({.url = Url("/late")}, {&Root(), [&](const HttpResponse&) { ++last; }});
    EXPECT_TRUE(RunUntil([&] { return last == 1; }));
    http->Send({.url = Url("/hang")}, {&Root(), count});
    auto start = std::chrono::steady_clock::now();
    http = nullptr;
    EXPECT_LT(std::chrono::steady_clock::now() - start, 5s);
    loop.Run(1);
    EXPECT_EQ(heard, 0);
}

TEST_F(Http, HttpReportsProgressUpToTheEnd) {
    auto http = HttpPort::Make();
    double part = 0;
    bool done = false;
    http->Send({.url = Url("/big")}, {&Root(), [&](const HttpResponse& a) { done = a.Ok(); }}, {&Root(), [&](double p) {
                                                                                                    EXPECT_GT(p, part);
                                                                                                    part = p;
                                                                                                }});
    EXPECT_TRUE(RunUntil([&] { return done; }));
    EXPECT_EQ(part, 1);
}

TEST_F(Http, StalledTransfersWithoutATimeoutEndAndFreeTheirHost) {
    auto http = HttpPort::Make();
    std::vector<Fault> faults;
    for (int i = 0; i < 6; ++i)
        http->Send({.url = Url("/hang"), .timeout = 0, .stallTimeout = 1},
                   {&Root(), [&](const HttpResponse& response) { faults.push_back(response.fault); }});
    EXPECT_EQ(Call(*http, {.url = Url("/echo"), .timeout = 0}).status, 201);
    EXPECT_TRUE(RunUntil([&] { return faults.size() == 6; }));
    EXPECT_EQ(faults, std::vector(6, Fault::TimedOut));
}

TEST_F(Http, AFormGoesOutAsMultipartWithABoundaryOfItsOwn) {
    const std::string bytes("a\0\r\n--b", 7);
    const auto response = Call(*HttpPort::Make(), {.method = "POST",
                                                   .url = Url("/form"),
                                                   .headers = {{"Content-Type", "application/json"}},
                                                   .form = {{"shot", "a\".png", "image/png", bytes}}});
    const std::string type = response.Header("Content-Type"), prefix = "multipart/form-data; boundary=";
    ASSERT_TRUE(type.starts_with(prefix)) << type;
    const std::string boundary = "--" + type.substr(prefix.size());
    EXPECT_EQ(response.body, boundary + "\r\nContent-Disposition: form-data; name=\"shot\"; filename=\"a%22.png\"\r\n" +
                                 "Content-Type: image/png\r\n\r\n" + bytes + "\r\n" + boundary + "--\r\n");
}
