#pragma once
#include <set>

#include "engine/kernel/task.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"

namespace match {

/// What the game needs of a voice service: a room with a name, who is in it, and a switch for the microphone and for
/// each voice.
class VoiceClient : public engine::Object {
public:
    struct Settings {
        std::string server;
        int port = 0;
        int disconnectTimeoutMs = 5000;  // of a connection that has fallen silent
        bool echoCancellation = true, noiseSuppression = true, automaticGainControl = true;
        int gainCompression = 9;
    };
    struct Refusal {
        int code = 0;
        std::string message;
    };
    /// Connects if needed, and joins the room or makes it. Nothing when in the room.
    virtual engine::Task<std::optional<Refusal>> Enter(std::string userId, std::string room) = 0;
    virtual std::set<std::string> Members() const = 0;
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
    engine::Event<std::string> Dropped;  // with the cause; empty when this client wished it
    engine::Event<> MembersChanged;
};

/// For a computer without a voice service: the room is as silent as it is reliable, and all who sit at the table are in
/// it.
class SilentVoiceClient final : public VoiceClient {
public:
    engine::Task<std::optional<Refusal>> Enter(std::string userId, std::string name) override {
        user = userId;
        room = name;
        co_return std::nullopt;
    }
    std::set<std::string> Members() const override {
        std::set<std::string> members{user};
        for (auto& [seat, player] : model_->Players)
            members.insert(std::to_string(seat));
        return members;
    }

private:
    Needs<GameModel> model_;
};

}  // namespace match
