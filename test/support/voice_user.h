#pragma once
#include "engine/link/http.h"
#include "net/http/server_connection.h"
#include "net/voice/udp_voice_client.h"
#include "practice/server.h"
#include "test/support/fake_headset.h"
#include "test/support/lossy_port.h"

namespace test {

/// Somebody with a voice client and a headset, and without a game around them.
struct VoiceUser {
    VoiceUser(practice::Server& server, std::string accessToken, double tone, double loss = 0)
        : address(server.Address()),
          token(std::move(accessToken)),
          client(engine::Make<net::UdpVoiceClient>(*headset, std::make_unique<LossyPort>(loss))) {
        headset->tone = tone;
        client->settings = {.server = "127.0.0.1", .port = server.Voices().Port()};
        client->settings.getPass = [this](const std::string& room, const std::string& user) {
            return GetPass(room, user);
        };
    }
    VoiceUser(const VoiceUser&) = delete;

    engine::Task<net::Reply<net::VoicePass>> GetPass(const std::string& room, const std::string& user) const {
        return AskForPass({.method = "POST",
                           .url = address + "/api/match/voice/pass/",
                           .headers = {{"Authorization", "Bearer " + token}, {"Content-Type", "application/json"}},
                           .body = engine::Json{{"room", room}, {"user", user}}.Text()});
    }
    static engine::Task<net::Reply<net::VoicePass>> AskForPass(engine::HttpRequest request) {
        const auto owner = engine::Make<engine::Object>();
        const engine::Completion<engine::HttpResponse> answer;
        engine::HttpPort::Get().Send(request, {owner.get(), [answer](auto& response) { answer.Set(response); }});
        const engine::HttpResponse response = co_await answer.Result();
        net::Reply<net::VoicePass> reply{{.status = response.status > 0 ? response.status : net::kNeverSent}, {}};
        if (response.Ok()) reply.data = engine::FromJson<net::VoicePass>(engine::Json::Parse(response.body));
        co_return reply;
    }

    std::string address;
    std::string token;
    engine::Own<FakeHeadset> headset = engine::Make<FakeHeadset>();
    engine::Own<net::UdpVoiceClient> client;
};

}  // namespace test
