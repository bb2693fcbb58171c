#pragma once
#include "net/voice/voice_client.h"

namespace test {

/// For a match without a voice server: the room is as silent as it is reliable, and every seat is in it.
class SilentVoiceClient final : public net::VoiceClient {
public:
    engine::Task<std::optional<Refusal>> Enter(std::string userId, std::string name) override {
        user = userId;
        room = name;
        co_return std::nullopt;
    }
    std::set<std::string> Members() const override {
        return {user, "0", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10"};
    }
};

struct SilentVoiceSource final : engine::Object, net::VoiceClientSource {
    engine::Own<net::VoiceClient> MakeClient() override { return engine::Make<SilentVoiceClient>(); }
};

}  // namespace test
