#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/abstract_meta_gameplay_port.h"
#include "hosted/relay/relay_match_search.h"
#include "lobby/join/can_join_data.h"
#include "net/http/main_server_request.h"

namespace lobby {

enum class MatchJoinFlowState {
    NotStarted,
    GettingMatchTypes,
    WaitingForMiddlewareToGiveMatchTypes,
    WaitingForMiddlewareToSayIfYoureAllowedToPlay,
    AllowedToMakeMatch,
    WaitingForMatchmakerToFindMatch,
    WaitingForMiddlewareToGiveUserData,
    ReadyToEnterTheMatch,
    Failed,
};

/// Why a match that was searched can't be played: its players never became known, or the relay refused it.
inline constexpr const char* kNoPlayers = "mw";
using hosted::kRelayRefused;
using hosted::RelayMatchSearch;

// What the search and the friendly lobbies share.

void ShowMatchFindFailure(const std::string& source, engine::Callback<void()> onConfirmed);
std::optional<std::vector<foundation::RoomPlayerData>> ReadRoomData(const std::string& matchData);
/// Takes the seat in a running match again, and fetches its players.
engine::Task<bool> RejoinRelayMatch(std::string matchId);
void EnterHostedMatchScene();

struct CanRejoinRequest : net::Request<CanRejoinResponseData> {
    explicit CanRejoinRequest(const std::string& matchId);
};
/// Has data only if the player may rejoin.
using RejoinReply = net::Reply<CanRejoinResponseData>;

/// Leads from the home screen into a match. The checks send a request under the loading overlay, show a refusal to the
/// player, and store what is needed to join. The other methods find and enter player-hosted matches.
///
///     if (co_await ServiceLocator::Find<MatchJoinFlowHandlerService>().CheckIfCanUserCanJoinAMatch()) ...
class MatchJoinFlowHandlerService : public engine::Object, public foundation::Service {
public:
    /// Stores the id of the type that the player chose; false when the server has named no such type.
    static bool ResolveRiziMatchId();
    /// A match of that type.
    engine::Task<bool> CheckIfCanUserCanJoinAMatch();
    /// The same match as a spectator, or once more as its player: that of LastMatchID, unless one is named.
    engine::Task<bool> CheckIfCanUserCanJoinAMatchAsASpectator(std::string matchId = "");
    /// Says and shows nothing. LastMatchID stays as long as the server hasn't answered.
    engine::Task<RejoinReply> CheckIfCanUserCanRejoinAMatch();
    /// Opens the popup in which a player makes a lobby for friends, once the server has named the match types.
    engine::Task<> CheckIfCanUserCanJoinFriendlyLobby();
    /// Whether a relay is known already, so that a spectator needs no check.
    static bool CheckingTrueTheHostAndPortBeforeJoinOfSpectatorToTheMatch();

    // Matches that a player's device hosts
    using Failed = engine::Callback<void(std::string source)>;
    void PrepareTheGameplayAndRequestToFindMatch(engine::Callback<void()> found, Failed failed,
                                                 engine::Callback<void()> disableBackButton);
    void PrepareTheGameplayToRejoin();
    /// True when the player may enter; the port tells the player if the relay has no such match any more.
    engine::Task<bool> RejoinPreviousMatch();
    void ChangeToGameplayScene();
    static void DeactiveActions();  // closes the social socket
    void TerminateMatchJoinFlow();
    static bool CheckIfUserHasHadOngoingMatch();

    MatchJoinFlowState GetJoinFlowState() const { return matchJoinFlowState; }
    void changeStateToReady() { matchJoinFlowState = MatchJoinFlowState::ReadyToEnterTheMatch; }

    /// For statistics: "Under15Seconds" to "MoreThan5Minutes" between the two ticks of a search.
    static std::string CalculateTimeSpanRange();

protected:
    /// Overridden for the game master's search.
    virtual bool IsForGameMaster() const { return false; }
    using Port = foundation::AbstractMetaGameplayPort;
    virtual void RequestToFindMatch(Port& port, Port::MatchFound found, engine::Callback<void()> disableBackButton) {
        port.RequestToFindMatch(std::move(found), std::move(disableBackButton));
    }

private:
    void SetRoomData(const std::string& matchData);
    void OnMatchFindSuccessfully(const std::string& matchId);
    void RetryFindMatch();

    engine::Callback<void()> matchJoinPageMatchFindSuccessCallback;
    Failed matchJoinPageMatchFindFailCallback;
    std::optional<std::vector<foundation::RoomPlayerData>> retrievedRoomData;
    MatchJoinFlowState matchJoinFlowState = MatchJoinFlowState::NotStarted;
};

}  // namespace lobby
