/*
 * Runs the player's side of a friendly match's lobby over the relay. The host creates a match and
 * a guest joins by the stored room name; both then announce themselves by sending me_ as JSON. The
 * lobby's messages return through HandleLobbyState, which turns them into game events until the
 * match starts. LobbyNakamaModel compares successive presence tables to find out who has left.
 */
#include "lobby/friendly/custom_match.h"

#include "foundation/data/data_manager.h"
#include "foundation/services/abstract_meta_gameplay_port.h"
#include "lobby/friendly/lobby_requests.h"

namespace lobby {

using engine::Task;
using namespace foundation;
namespace relay = hosted::relay;

// Looks for the relay's reason anywhere in the error text. A rejected join is reported as a full
// lobby, and an error with neither reason as a connection problem.
void RaiseJoinFailure(const std::string& error) {
    const auto says = [&](const char* reason) { return error.find(reason) != std::string::npos; };
    if (says(relay::kJoinRejected))
        Raise(OnLobbyIsFull());
    else if (says(relay::kMatchNotFound))
        Raise(OnLobbyNotFound());
    else
        Raise(OnLobbyConnectionProblem());
}

CustomMatch::CustomMatch(hosted::NakamaManager& relay, SetupLobby scenario) : relay_(&relay), scenario_(scenario) {
    // A copy of the stored profile, taken once. The methods below change only isHost and
    // isPlayerReady in it.
    me_ = {.id = StoredId(Data<ID>()),
           .uuid = Data<UUID>(),
           .playerName = Data<ProfileName>(),
           .avatarId = Data<AvatarID>()};
    relay.RegisterLobbyStateCallback({this, &CustomMatch::HandleLobbyState});
}

Task<bool> CustomMatch::CreateCustomMatch() {
    if (!co_await relay_->matchmaker->CreateMatch({{"scenario", int(scenario_)}, {"size", relay::kLobbySeats}})) {
        Raise(OnLobbyConnectionProblem(), this);
        co_return false;
    }
    // JoinCustomMatchLobby reads this same value, so the room can be joined again by its stored
    // name.
    SetData<LastFriendlyRoomName>(relay_->matchmaker->GetMatchID());
    // Set before SendMe, because the message carries the whole of me_ and would otherwise announce
    // the host as a guest.
    me_.isHost = true;
    SendMe(relay::kLobbyJoined);
    co_return true;
}

Task<bool> CustomMatch::JoinCustomMatchLobby() {
    const auto joined = co_await relay_->matchmaker->JoinMatchOfID(Data<LastFriendlyRoomName>());
    if (joined)
        SendMe(relay::kLobbyJoined);
    else
        RaiseJoinFailure(joined.error);
    co_return bool(joined);
}

Task<std::string> CustomMatch::ReturnToLobby() {
    hosted::NakamaMatchmaker::JoinResult joined;
    // A join counts only if the connection is up when its answer is handled; if not, even a
    // successful one is repeated. A join that fails while connected ends the loop, and its error
    // goes to the caller.
    do {
        joined = co_await relay_->matchmaker->JoinPersistently(relay_->matchmaker->GetMatchID());
        // The connection may be lost again in the frame in which the answer comes, as on a phone that wakes up.
    } while (relay_->connectionStatus != hosted::NakamaConnectionStatus::Connected);
    if (joined) SendMe(relay::kLobbyJoined);
    co_return joined.error;
}

void CustomMatch::AnnounceLobbyId(const std::string& lobbyId) { Send(relay::kLobbyRegistered, lobbyId); }

void CustomMatch::SendReadyStatusToNakamaServer(bool isReady) {
    me_.isPlayerReady = isReady;
    SendMe(relay::kLobbyReady);
}

void CustomMatch::RequestStart() { Send(relay::kLobbyStart); }

void CustomMatch::LeaveCustomMatchLobby() {
    if (!relay_ || relay_->connectionStatus != hosted::NakamaConnectionStatus::Connected) return;
    // Sent before the match is left, because it travels as match state. The leaving itself is not
    // waited for.
    Send(relay::kLobbyLeft);
    relay_->LeaveMatchAsync(relay_->matchmaker->GetMatchID()).Forget();
}

void CustomMatch::SendMe(int opCode) { Send(opCode, engine::ToJson(me_).Text()); }

void CustomMatch::Send(int opCode, const std::string& text) {
    if (relay_) relay_->SendMessage_AsMatchState(opCode, text);
}

void CustomMatch::HandleLobbyState(int opCode, const std::string& text) {
    // Once the match has started, later lobby messages are dropped, including a second start or
    // the end of the lobby's time.
    if (hasStarted_) return;
    if (opCode == relay::kLobbyPlayers) {
        ServiceLocator::Find<AbstractMetaGameplayPort>().MakeThePlayersPresentationDataInLobby(text);
    } else if (opCode == relay::kLobbyStarted) {
        // Set before the event is raised, so a listener that causes another lobby message finds
        // the lobby already closed to it.
        hasStarted_ = true;
        Raise(OnStartMatch(), this);
    } else if (opCode == relay::kLobbyTimeOver) {
        Raise(OnMatchTerminateEvent(), this);
    }
}

void LobbyNakamaModel::MatchPresenceHasBeenUpdatedCallback(const hosted::PresenceTable& table) {
    // Takes the former list out and leaves present_ empty for the new one, which is complete
    // before an event is raised. With a, b, c before and a, c now, only b is reported; the first
    // table reports nobody.
    const std::vector<std::string> before = std::exchange(present_, {});
    for (auto& player : table.players)
        present_.push_back(player.uid);
    for (auto& id : before) {
        if (std::ranges::find(present_, id) != present_.end()) continue;
        Raise(OnPlayerLeftLobby(id), this);
        // When the stored owner is the one who left, the lobby closes as well, after the event for
        // the leaving player.
        if (id == Data<LastFriendlyLobbyOwner>()) Raise(OnLobbyClosedEvent(), this);
    }
}

}  // namespace lobby
