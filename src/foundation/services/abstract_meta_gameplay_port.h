#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace foundation {

/// One player of a match, as the screens before it know them.
struct RoomPlayerData {
    std::string profileName, avatarId;
    int id = 0;
    std::string uuid;
};

/// Through this the screens around the matches drive whichever gameplay the build has. There is one; it registers
/// itself.
class AbstractMetaGameplayPort : public engine::Object, public Service {
public:
    using MatchFound = engine::Callback<void(std::string matchId)>;
    AbstractMetaGameplayPort();

    virtual void SetupANewGameplaySession(bool isFriendly) = 0;
    virtual void TerminateGameplaySession(bool mustWipeMatchId) = 0;
    virtual void TerminateGameplayPhoton(bool mustWipeMatchId) = 0;
    virtual void RequestToFindMatch(MatchFound onFound, engine::Callback<void()> disableBackButton) = 0;
    virtual void GodModeRequestToFindMatch(MatchFound onFound, engine::Callback<void()> disableBackButton) = 0;
    virtual void RequestToConnectToNakama(engine::Callback<void()> done) = 0;
    virtual std::string GetMatchId() = 0;
    virtual bool DoesUserHaveOngoingMatchIdCached() = 0;
    virtual void RejoinPreviousMatch(const std::string& matchId, engine::Callback<void()> onRejoined) = 0;
    virtual void PingPort() = 0;
    virtual void MakeThePlayersPresentationDataReadyForGameplay(const std::vector<RoomPlayerData>& players,
                                                                bool isRejoining) = 0;
    virtual void MakeThePlayersPresentationDataInLobby(const std::string& rawData) = 0;
    virtual void OnMatchJoinFailureFromMiddleware() = 0;
};

}  // namespace foundation
