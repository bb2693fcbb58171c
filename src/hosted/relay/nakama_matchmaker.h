#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "matchside/items/match_item_consumer_request_handler.h"

namespace hosted {

class NakamaManager;

/// Whom a player wants to play with.
struct MatchSettings {
    int minLobbySize = 0, maxLobbySize = 0, minVersion = 0;
    std::string queryString;
    bool isPlayerOverAge = false, isPlayerExperienced = false, isAgeApplied = false, isExperienceApplied = false;
    bool amIGod = false;
    FIELDS(minLobbySize, maxLobbySize, minVersion, queryString, isPlayerOverAge, isPlayerExperienced, isAgeApplied,
           isExperienceApplied, amIGod)
};

/// Finds, creates and joins the relay's rooms, and knows the current one.
class NakamaMatchmaker final : public engine::Object, public matchside::RelayMatchIdSource {
public:
    enum class Status { Idle, Started, Done };
    struct JoinResult {
        std::string error;             // empty on success
        bool mustWipeMatchId = false;  // the room is gone, or won't have this player
        explicit operator bool() const { return error.empty(); }
    };
    /// Resume: this client still has its table, and only the connection is new.
    enum class Joining { Afresh, Resume };

    explicit NakamaMatchmaker(NakamaManager& relay) : relay_(relay) {}

    void RegisterCallbackForMatchMakeSuccess(engine::Callback<void()> callback) { onMatchMade_ = std::move(callback); }
    void RegisterCallbackForMatchMakeWithMatchIdSuccess(engine::Callback<void()> callback) {
        onMatchMadeWithId_ = std::move(callback);
    }

    /// Sends the ticket. A refusal goes to the relay client's `matchStartFailedCallback`.
    engine::Task<> RequestToFindAMatch(MatchSettings matchSettings, int thisMatchType);
    /// Asks for a room of this player's own and joins it.
    engine::Task<JoinResult> CreateMatch(engine::Json matchData = engine::Json::Object());
    engine::Task<JoinResult> JoinMatchOfID(std::string id, Joining joining = Joining::Afresh);
    /// Over as many connections as it takes.
    engine::Task<JoinResult> JoinPersistently(std::string id);
    /// The current room, or else that of LastMatchID.
    engine::Task<JoinResult> RejoinPreviousMatch();

    /// With the node's suffix; LastFriendlyRoomName when there is no current room.
    std::string GetMatchID() const;
    std::string GetCleanedMatchID() const override;
    bool IsTheLobbyFull() const;

    /// A match whose seat is paid for. A refusal goes to `matchStartFailedCallback`.
    engine::Task<bool> JoinFoundMatch(std::string id);

    // For the relay client.
    engine::Task<> HandleMatched(std::string id);
    void HandleMatchedWithId(const std::string& id);
    void ForgetMatch(const std::string& id);

    Status matchmakingStatus = Status::Idle;

private:
    NakamaManager& relay_;
    std::string matchId_;
    int lobbySize_ = 0;
    engine::Callback<void()> onMatchMade_, onMatchMadeWithId_;
};

}  // namespace hosted
