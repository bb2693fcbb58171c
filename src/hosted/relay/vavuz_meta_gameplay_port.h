#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/abstract_meta_gameplay_port.h"

namespace hosted {

class NakamaManager;

/// Through this the home screen starts, finds, rejoins and ends a match that a player's device hosts. A session's
/// services live from its set-up to its termination, and so does all that waits for the relay.
class VavuzMetaGameplayPort final : public foundation::AbstractMetaGameplayPort {
public:
    /// A session that is still open is ended first, keeping the stored ids.
    void SetupANewGameplaySession(bool isFriendly) override;
    void TerminateGameplaySession(bool mustWipeMatchId) override;
    void TerminateGameplayPhoton(bool mustWipeMatchId) override;
    void RequestToFindMatch(MatchFound onFound, engine::Callback<void()> disableBackButton) override;
    void GodModeRequestToFindMatch(MatchFound onFound, engine::Callback<void()> disableBackButton) override;
    void RequestToConnectToNakama(engine::Callback<void()> done) override;
    std::string GetMatchId() override;
    bool DoesUserHaveOngoingMatchIdCached() override;
    /// A failure drops the callback.
    void RejoinPreviousMatch(const std::string& matchId, engine::Callback<void()> onRejoined) override;
    void PingPort() override {}
    /// Tells the player and throws when a seat's player is missing from the list.
    void MakeThePlayersPresentationDataReadyForGameplay(const std::vector<foundation::RoomPlayerData>& players,
                                                        bool isRejoining) override;
    void MakeThePlayersPresentationDataInLobby(const std::string& rawData) override;
    void OnMatchJoinFailureFromMiddleware() override;

private:
    // These end with the relay client.
    engine::Task<> FindAsPlayer(NakamaManager& relay);
    engine::Task<> RequestToFindMatchAsAGod(NakamaManager& relay);
    engine::Task<> MatchMakingMatchedForGod(NakamaManager& relay, std::string rawData);
    engine::Task<> OnMatchFindSuccessfully(NakamaManager& relay);

    MatchFound matchFoundSuccessfullyCallback;
    engine::Callback<void()> backButtonDisableCallback;
    bool gameplaySessionIsSetuppedSuccessfully = false;
};

}  // namespace hosted
