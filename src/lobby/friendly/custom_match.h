#pragma once
#include "hosted/relay/vavuz_meta_gameplay_data_holder.h"
#include "lobby/friendly/lobby_events.h"

namespace lobby {

/// Says whether a room is full, gone or out of reach, by the relay's error.
void RaiseJoinFailure(const std::string& error);

/// The player's place in a lobby of the relay. It turns the relay's lobby states into events.
class CustomMatch final : public engine::Object {
public:
    CustomMatch(hosted::NakamaManager& relay, SetupLobby scenario);

    /// Both store or read the room's name in LastFriendlyRoomName, and raise an event when they fail.
    engine::Task<bool> CreateCustomMatch();
    engine::Task<bool> JoinCustomMatchLobby();
    /// After a lost connection. Gives the relay's error; empty on success.
    engine::Task<std::string> ReturnToLobby();

    void AnnounceLobbyId(const std::string& lobbyId);
    void SendReadyStatusToNakamaServer(bool isReady);
    void RequestStart();
    void LeaveCustomMatchLobby();
    bool HasStarted() const { return hasStarted_; }

private:
    /// The player's entry in the list of the lobby's players.
    void SendMe(int opCode);
    void Send(int opCode, const std::string& text = "");
    void HandleLobbyState(int opCode, const std::string& text);

    engine::Ref<hosted::NakamaManager> relay_;
    SetupLobby scenario_;
    hosted::RoomPlayerInfo me_;
    bool hasStarted_ = false;
};

/// Follows who is in the lobby, and notices when its owner leaves.
class LobbyNakamaModel final : public engine::Object {
public:
    void MatchPresenceHasBeenUpdatedCallback(const hosted::PresenceTable& table);

private:
    std::vector<std::string> present_;  // the players' ids
};

}  // namespace lobby
