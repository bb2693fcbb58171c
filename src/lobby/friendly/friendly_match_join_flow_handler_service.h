#pragma once
#include "lobby/friendly/custom_match.h"
#include "lobby/friendly/lobby_requests.h"
#include "lobby/join/match_join_flow_handler_service.h"

namespace lobby {

using FriendlyMatchJoinFlowState = MatchJoinFlowState;

/// Leads into a lobby of friends or of a group, from there into its match, and back into that match. It asks the main
/// server for permission and holds the player's place on the relay. It shows the loading overlay and all refusals.
///
///     if (co_await service.TryJoinALobby(SetupLobby::Group, id)) Popup_Lobby::Open(SetupLobby::Group);
class FriendlyMatchJoinFlowHandlerService final : public engine::Object, public foundation::Service {
public:
    FriendlyMatchJoinFlowHandlerService();

    /// Both are false at once while another attempt runs, and are cancelled when the lobby is left meanwhile.
    engine::Task<bool> TryToCreateAFriendlyLobby(SetupLobby identifier);
    engine::Task<bool> TryJoinALobby(SetupLobby setupLobby, int lobbyID);
    /// A link that is refused is tried again when the home page loads next, unless its lobby is gone.
    engine::Task<> TryJoinLobbyWithDeepLink();

    /// Ends an attempt, or gives up the place in the lobby, and ends the gameplay session.
    void LeaveLobby();
    /// The player is in the lobby only while this screen is there.
    void StayWhileShown(engine::Object& screen);
    bool AmIOwnerOfALobby() const;

    /// Hands the lobby's players to the match. False when they aren't known; the player is told.
    bool PrepareTheMatch();
    void ChangeSceneToGameScene();
    /// Whether the match of LastFriendlyMatchID can be returned to. The id stays as long as the server hasn't answered.
    engine::Task<RejoinReply> CheckIfCanUserRejoinAFriendlyMatch();
    /// Leads back into it. False when that failed and the player is still at home.
    engine::Task<bool> RejoinPreviousFriendlyMatch();

    FriendlyMatchJoinFlowState GetJoinFlowState() const { return state_; }

    bool isFriendlyMatchShared = false;  // of the lobby to be created: everybody pays a share
    engine::Own<CustomMatch> customMatch;

private:
    engine::Task<> RetryDeepLink();
    engine::Task<bool> Attempt(engine::Callback<engine::Task<bool>()> enter);
    engine::Task<bool> CreateLobby(SetupLobby identifier);
    engine::Task<bool> JoinLobby(SetupLobby setupLobby, int lobbyID);
    engine::Task<bool> GetFriendlyMatchTypes();
    engine::Task<bool> CheckIfUserCanCreateFriendlyLobbyRequest();
    engine::Task<bool> HandleLobbyCreation(SetupLobby identifier);
    engine::Task<bool> PrepareTheGameplayAndRequestToJoinToNakama(SetupLobby identifier);
    engine::Task<> LeaveAfter(CustomMatch& room, engine::Ref<engine::Object> screen);
    engine::Task<> ReturnToLobby(CustomMatch& room);

    void EndSession();
    void HandleConnectionLost();
    void DeleteSession(const std::string& error);
    void CloseLostLobby();
    void OnMatchFindFail(const std::string& source);
    void EndLobbyWithMessage(const std::string& textKey);

    std::optional<engine::Task<bool>> attempt_;
    std::optional<engine::Task<>> returning_;
    std::vector<std::string> allServers_;
    engine::Own<LobbyNakamaModel> lobbyNakamaModel_;
    FriendlyMatchJoinFlowState state_ = FriendlyMatchJoinFlowState::NotStarted;
};

inline FriendlyMatchJoinFlowHandlerService& LobbyService() {
    return foundation::ServiceLocator::Find<FriendlyMatchJoinFlowHandlerService>();
}

/// Who the lobby popup shows as the owner until the relay's list arrives.
void StoreLobbyOwner(const std::string& id, const std::string& name, const std::string& avatarId);

}  // namespace lobby
