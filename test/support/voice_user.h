#pragma once
#include "net/voice/udp_voice_client.h"
#include "test/support/fake_headset.h"
#include "test/support/lossy_port.h"

namespace test {

/// Somebody with a voice client and a headset, and without a game around them.
struct VoiceUser {
    VoiceUser(int port, const std::string& token, double tone, double loss = 0)
        : client(engine::Make<net::UdpVoiceClient>(*headset, std::make_unique<LossyPort>(loss))) {
        headset->tone = tone;
        client->settings = {.server = "127.0.0.1", .port = port, .token = token};
    }
    engine::Own<FakeHeadset> headset = engine::Make<FakeHeadset>();
    engine::Own<net::UdpVoiceClient> client;
};

}  // namespace test
