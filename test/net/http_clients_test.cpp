#include "engine/draw/sprite.h"
#include "foundation/util/log.h"
#include "net/http/http_request_handler.h"
#include "net/http/request_log.h"
#include "net/http/sequential_request_manager.h"
#include "net/http/vorn_server_connection.h"
#include "test/support/net_test.h"
#include "test/support/recording_device.h"

namespace net {
namespace {

using engine::Json;
using Fault = engine::HttpResponse::Fault;
using Lines = std::vector<std::string>;
using enum HTTPRequestType;

struct HttpClients : test::NetTest {
    HttpClients() {
        foundation::logReader = [this](foundation::LogLevel, const std::string& line) { log += line + "\n"; };
    }
    ~HttpClients() override { foundation::logReader = nullptr; }
    ServerConnection::OnResponse Note(std::string kind) {
        return {&Root(), [this, kind](const std::string& text, int status) {
                    notes.push_back(fmt::format("{} {} {}", kind, text, status));
                }};
    }
    test::RecordingDevice device;
    Lines notes;
    std::string log;
};

struct Receipt {
    int state = 0;
    FIELDS(state)
};

TEST_F(HttpClients, TheHandlerTurnsEveryFailureIntoAStatus) {
    const HttpRequestHandler store("https://store.example");
    const std::pair<test::FakeHttp::Script, int> failures[] = {{{.status = 409, .body = R"({"state":1})"}, 409},
                                                               {{.delay = 16}, 408},
                                                               {{.fault = Fault::NameUnresolved}, 404},
                                                               {{.fault = Fault::Tls}, 417}};
    for (auto& [script, status] : failures) {
        http.Once("GET", "/receipt", script);
        const auto response = Await(store.SendRequestAsync<Receipt>({.Path = "/receipt", .Body = Json{{"a", 1}}}));
        EXPECT_EQ(response.StatusCode, status);
        EXPECT_FALSE(response.ParsedBody);
        EXPECT_EQ(http.calls.back().request.body, "");
    }

    device.reach = engine::Device::Reach::None;
    int offline = 0;
    store.SendRequest<Receipt>({.Path = "/receipt"}, {},
                               {&Root(), [&](auto& response) { offline = response.StatusCode; }});
    loop.Run(1);
    EXPECT_EQ(offline, 503);
    EXPECT_EQ(http.calls.size(), std::size(failures));
}

TEST_F(HttpClients, TheHandlerSendsOnlyItsOwnCredentialsAndLogsNone) {
    const HttpRequestHandler store("https://store.example");
    const HttpRequest verify{"/verify", POST, Json{{"purchase_token", "s3cret"}}, {{"Authorization", "Token s3cret"}}};
    http.Once("POST", "/verify", {{"state", 2}, {"echo", "s3cret"}});
    EXPECT_EQ(Await(store.SendRequestAsync<Receipt>(verify)).ParsedBody.value().state, 2);
    EXPECT_EQ(http.calls.back().Header("Authorization"), "Token s3cret");
    EXPECT_EQ(http.calls.back().Header("Content-Type"), "application/json");
    EXPECT_EQ(log.find("s3cret"), log.npos) << log;

    http.Once("POST", "/verify", {.status = 201, .body = "<html>"});
    const auto garbage = Await(store.SendRequestAsync<Receipt>({"/verify", POST}));
    EXPECT_TRUE(garbage.IsShowingSuccess());
    EXPECT_FALSE(garbage.ParsedBody);
    EXPECT_EQ(http.calls.back().Header("Authorization"), "");
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(HttpClients, TheClientFollowsTheServersTimeout) {
    auto client = engine::Make<VornHttpClient>(5);
    const HTTPRequest slow{.url = "https://a.example/slow", .parameters = {{"a", "1 2"}}};
    http.On("GET", "/slow?a=1%202", {.body = "late", .delay = 20});
    Await(client->Request(slow, Note("ok"), Note("failed")));
    foundation::SetData<foundation::ServerTimeoutValue>(25);
    client->UpdateTimeoutValue();
    Await(client->Request(slow, Note("ok"), Note("failed")));
    Await(client->Request({.requestType = NONE}, Note("ok"), Note("failed")));
    EXPECT_EQ(notes, (Lines{"failed timeout 0", "ok late 200", "failed unsupportedRequestType -1"}));
}

TEST_F(HttpClients, TheClientDownloadsPicturesAndSounds) {
    auto client = engine::Make<VornHttpClient>(5);
    http.On("GET", "/a.png", {.body = engine::Texture::FromPixels(3, 1, {1, 2, 3})->Png()});
    http.On("GET", "/a.mp3", {.body = "sound"});
    http.On("GET", "/gone", {.status = 404});
    const ServerConnection::OnTexture picture{&Root(),
                                              [&](auto got) { notes.push_back(std::to_string(got->Width())); }};
    for (std::string name : {"a.png", "a.mp3", "gone"})
        Await(client->RequestTexture({.url = "https://a.example/" + name}, picture, Note("failed")));
    EXPECT_EQ(notes, (Lines{"3", "failed The response is no picture 200", "failed HTTP 404 404"}));

    std::string saved;
    const ServerConnection::OnText sound{&Root(), [&](const std::string& file) { std::ifstream(file) >> saved; }};
    Await(client->RequestSound({.url = "https://a.example/a.mp3"}, sound, {}));
    EXPECT_EQ(saved, "sound");
}

TEST_F(HttpClients, AConnectionObjectServesOneRequestAndLogsItsFailure) {
    http.On("PATCH", "/me", {.status = 403, .body = "no s3cret"});
    engine::Ref<VornServerConnection> refused = &Add<VornServerConnection>(),
                                      unsupported = &Add<VornServerConnection>();
    refused->Request({PATCH, "https://a.example/me", R"({"password":"s3cret"})"}, Note("ok"), Note("failed"));
    unsupported->Request({.requestType = GET_IMAGE}, Note("ok"), Note("failed"));
    loop.Run(1);
    EXPECT_EQ(notes, Lines{"failed no s3cret 403"});
    EXPECT_FALSE(refused || unsupported);
    EXPECT_NE(log.find(R"("message":"custom log")"), log.npos);
    EXPECT_EQ(log.find("s3cret"), log.npos) << log;
}

TEST_F(HttpClients, ARequestCarriesFilesAndTheLogNamesATransportError) {
    http.On("POST", "/upload/", {.delay = 20});
    Request<> form(UPLOAD, "/upload/", {{"reason", 3}});
    form.SetMultiFiles({{"shot", "a.png", "image/png", "bytes"}});
    EXPECT_TRUE(Await(form.Send()));
    const auto parts = http.calls.back().request.form;
    ASSERT_EQ(parts.size(), 2u);
    EXPECT_EQ(parts[0].name + parts[0].data + parts[1].fileName, "reason3a.png");

    Request<> raw(UPLOAD, "/upload/");
    raw.SetFiles("bytes", "audio/ogg");
    EXPECT_TRUE(Await(raw.Send()));
    EXPECT_EQ(http.calls.back().request.body + http.calls.back().Header("Content-Type"), "bytesaudio/ogg");

    LogResponse({}, {.fault = Fault::Tls, .message = "self-signed certificate"});
    EXPECT_NE(log.find("self-signed certificate"), log.npos);
}

TEST_F(HttpClients, ARequestReportsItsDownloadInPercent) {
    struct HalfwayPort : engine::HttpPort {
        int Send(engine::HttpRequest, Answer, engine::Callback<void(double)> progress) override {
            progress(0.379);
            return 1;
        }
        void Cancel(int) override {}
    } port;
    engine::HttpPort::Use(&port);
    Request<> request(GET, "/large/");
    int percent = 0;
    request.SetProgressCallback({&Root(), [&](int reported) { percent = reported; }});
    request.SendRequest();
    engine::HttpPort::Use(&http);
    EXPECT_EQ(percent, 37);
}

struct SequentialRequests : HttpClients {
    SequentialRequests() {
        for (std::string name : {"a", "b", "c"}) {
            http.On("GET", "/" + name, {.body = name, .delay = 1});
            manager->RegisterRequestQuery(Request<std::string>(GET, "/" + name),
                                          {&Root(), [this](std::string text) { notes.push_back(text); }},
                                          {&Root(), [this](std::string) { notes.push_back("failed"); }});
        }
        foundation::Listen<SequentialOneDownloadFinishedEvent>(
            &Root(), [this](const SequentialOneDownloadFinishedEvent& event) {
                notes.push_back(fmt::format("{}/{}", event.current, event.count));
            });
        foundation::Listen<SequentialDownloadProgressEvent>(&Root(),
                                                            [this](const SequentialDownloadProgressEvent& event) {
                                                                notes.push_back(std::to_string(event.progress) + "%");
                                                            });
        foundation::Listen<SequentialDownloadCompletEvent>(&Root(), [this] { notes.push_back("complete"); });
    }
    engine::Own<SequentialRequestManager> manager = engine::Make<SequentialRequestManager>();
};

TEST_F(SequentialRequests, AFailureStopsTheSequenceAndANewStartSendsAllAgain) {
    http.Once("GET", "/b", {.status = 500});
    manager->StartRequsts();
    EXPECT_EQ(http.calls.size(), 1u);
    loop.Run(10);
    EXPECT_EQ(std::exchange(notes, {}), (Lines{"a", "1/3", "failed"}));
    EXPECT_TRUE(manager->HasAnyDownload());

    manager->StartRequsts();
    for (int progress : {0, 37, 100})
        manager->DownloadProgress(progress);
    loop.Run(10);
    EXPECT_EQ(notes, (Lines{"37%", "a", "1/3", "b", "2/3", "c", "complete"}));
    EXPECT_FALSE(manager->HasAnyDownload());
}

}  // namespace
}  // namespace net
