#pragma once
#include "net/http/main_server_request.h"

namespace net {

/// Lets a player into one voice room, once and within seconds. Both sides encrypt what they send there with its key.
struct VoicePass {
    std::string token, sessionKey;  // the key in Base64
    FIELDS(kSnakeCase, token, sessionKey)
};

/// Asks the main server, which knows who may be in the room.
struct VoicePassRequest : Request<VoicePass> {
    VoicePassRequest(const std::string& room, const std::string& user)
        : Request(POST, "/api/match/voice/pass/", {{"room", room}, {"user", user}}) {}
};

}  // namespace net
