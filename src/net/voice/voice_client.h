#pragma once
#include <set>

#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"
#include "net/voice/voice_pass.h"

namespace net {

/// What the game needs of a voice service: a room with a name, who is in it, and a switch for the microphone and for
/// each voice.
class VoiceClient : public engine::Object {
public:
    struct Settings {
        std::string server;
        int port = 0;
        int disconnectTimeoutMs = 5000;  // of a connection that has fallen silent
        std::function<engine::Task<Reply<VoicePass>>(std::string room, std::string user)> getPass =
            [](const std::string& room, const std::string& user) { return VoicePassRequest(room, user).Send(); };
    };
    struct Refusal {
        int code = 0;
        std::string message;
    };
    /// Connects and joins the room. Nothing when in the room.
    virtual engine::Task<std::optional<Refusal>> Enter(std::string userId, std::string room) = 0;
    virtual std::set<std::string> Members() const = 0;
    virtual bool HasMicrophone() const { return true; }
    /// Whether a voice comes from this member at the moment, or from this client's microphone. Practice players have
    /// none, and always seem to talk.
    virtual bool IsTalking(const std::string&) const { return true; }
    virtual void Disconnect() {
        user.clear();
        room.clear();
    }

    // What the game sets,
    Settings settings;
    bool transmits = false;         // this client's microphone
    std::set<std::string> audible;  // the members whose voices sound here
    // and what the service tells.
    std::string user, room;              // empty outside of a room
    engine::Event<> Connected;           // the server has accepted the connection
    engine::Event<std::string> Dropped;  // with the cause; empty when this client wished it
    engine::Event<> MembersChanged;
    engine::Event<> MicrophoneFailed;  // it was to transmit and can't be opened; `transmits` is false again
};

/// A service that, when registered, supplies the voice clients in place of UdpVoiceClient.
class VoiceClientSource : public foundation::Service {
public:
    virtual engine::Own<VoiceClient> MakeClient() = 0;
};

engine::Own<VoiceClient> MakeVoiceClient();

}  // namespace net
