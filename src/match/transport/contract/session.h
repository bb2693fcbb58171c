#pragma once
#include "match/transport/contract/message.h"

namespace match {

// Messages around a match. They travel without an envelope.

struct AuthInfo : Record {
    std::string authToken;
    FIELDS(authToken)
};

struct Ping : Record {
    Guid MatchId, ClientId;
    FIELDS(MatchId, ClientId)
};
struct Pong : Response {};

/// A match has been made: its id, and this client's id in it.
struct ClientMatchToken : Record {
    Guid matchId, token;
    FIELDS(matchId, token)
};

namespace Shared {
enum class MatchState { Canceled = -1, WaitingForStart, Started, Finished, TryingToStartGame };
}
struct MatchData : Record {
    std::string matchType;
    Guid godGuid, matchGuid;  // the game master's client; the match
    Shared::MatchState matchState{};
    DateTime startTime;
    FIELDS(matchType, godGuid, matchGuid, matchState, startTime)
};
struct QueryForRunningMatches : Record {
    Guid clientId;
    FIELDS(clientId)
};
struct RunningMatchesResponse : Record {
    Guid clientId;
    std::vector<MatchData> runningMatches;
    FIELDS(clientId, runningMatches)
};

struct JoinToRoomRequest : Record {
    Guid matchId, jointClient;
    std::string VoiceChatId;
    FIELDS(matchId, jointClient, VoiceChatId)
};
struct JoinSpectatorToRoomRequest : Record {
    Guid matchId, spectatorClient;
    FIELDS(matchId, spectatorClient)
};
struct LeaveSpectatorFromRoomRequest : Record {
    Guid matchId, spectatorClient;
    FIELDS(matchId, spectatorClient)
};
struct MakeMatchVipRequest : Record {
    Guid matchId, requesterClient;
    FIELDS(matchId, requesterClient)
};

// Requests to the match's chat room carry the match and the sender themselves.
struct ChatRequestModel : GeneralGameRequestModel<> {};
struct JoinToChatRoomRequest : ChatRequestModel {};
struct SendMessageRequest : ChatRequestModel {
    std::string Message, ChannelId;
    DERIVED_FIELDS(ChatRequestModel, Message, ChannelId)
};

// Match-making for tests: the token goes, the match comes.
struct FakeJoinedMatchMaking : Record {
    std::string id;
    FIELDS(id)
};
struct FakeMatchMade : Record {
    std::string matchType, matchId;
    std::vector<std::string> serverIds;
    FIELDS(matchType, matchId, serverIds)
};

}  // namespace match
