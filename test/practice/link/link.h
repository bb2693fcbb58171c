#pragma once
#include <atomic>
#include <thread>

#include "engine/link/http.h"
#include "practice/socket_io_server.h"
#include "test/support/game_test.h"

namespace test {

/// Never sends a look-up beyond this machine: a label this long is refused by the resolver itself.
inline const std::string noHost = std::string(70, 'x') + ".invalid";

struct Link : GameTest {
    Link() {
        patience = kHoldClock;
        practice::SocketIoServer* io = &sockets;
        web.Start({.call = [](const practice::WebRequest& request) { return Answer(request); },
                   .connect =
                       [io](const practice::WebRequest& request, const std::shared_ptr<practice::WebSocket>& socket) {
                           if (request.path.starts_with("/socket.io")) return io->Connect(request, socket);
                           return Echo(request, socket);
                       }});
    }
    ~Link() override { web.Stop(); }

    static practice::WebResponse Answer(const practice::WebRequest& request) {
        if (request.path == "/echo")
            return {.status = 201,
                    .body = request.method + " " + request.Query("q") + " " + request.Header("x-mark") + " " +
                            request.body};
        if (request.path == "/form") return {.body = request.body, .type = request.Header("content-type")};
        if (request.path == "/late") return {.body = "late", .delay = 0.15};
        if (request.path == "/hang") return {.delay = 60};
        if (request.path == "/drop") return {.drop = true};
        if (request.path == "/big") return {.body = std::string(300'000, 'x')};
        if (request.path == "/huge") return {.body = std::string(17 << 20, 'x')};
        return {.status = 404, .body = "{}"};
    }
    static int Echo(const practice::WebRequest& request, const std::shared_ptr<practice::WebSocket>& socket) {
        if (request.Header("authorization") != "Bearer t") return 401;
        socket->received = [socket = std::weak_ptr(socket)](std::string message, bool binary) {
            if (auto s = socket.lock()) {
                if (message == "end")
                    s->Close(4001);
                else
                    s->Send(message, binary);
            }
        };
        return 101;
    }
    /// Runs on the server's thread and waits for it.
    template <class F> void OnServer(F run) {
        std::atomic<bool> done = false;
        web.Post([&] {
            run();
            done = true;
        });
        while (!done)
            std::this_thread::sleep_for(std::chrono::microseconds(100));
    }

    std::string Url(std::string path = "") const { return fmt::format("http://127.0.0.1:{}{}", web.Port(), path); }
    engine::HttpResponse Call(engine::HttpPort& port, engine::HttpRequest request) {
        std::optional<engine::HttpResponse> answer;
        port.Send(std::move(request), {&Root(), [&](const engine::HttpResponse& a) { answer = a; }});
        EXPECT_TRUE(RunUntil([&] { return answer.has_value(); }));
        return answer.value_or(engine::HttpResponse());
    }

    practice::WebServer web{0};
    practice::SocketIoServer sockets{web};
};

inline int FreePort() { return practice::WebServer(0).Port(); }

}  // namespace test
