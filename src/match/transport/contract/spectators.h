/*
 * Carries what a spectator is told: the state of a match on joining, how many are watching, and
 * the outcome of a request to join or to tag a match as VIP. A refusal is a message of its own
 * with a reason, so the receiver tells success from failure by the class. They are plain data;
 * DERIVED_FIELDS lists the members next to those of Response.
 */
#pragma once
#include "match/transport/contract/flow.h"

namespace match {

struct SpectatorStartGameResponse : Response {
    int spectatorId = 0;
    std::vector<int> allPlayerLogicalIds;
    std::vector<Profile> profiles;
    std::vector<PlayerVoiceChatDto> playersVoiceChats;
    // Starts at -1 where the other ids start at 0, so a value that was never set differs from id
    // 0.
    int gameMasterLogicalId = -1;
    DERIVED_FIELDS(Response, spectatorId, allPlayerLogicalIds, profiles, playersVoiceChats, gameMasterLogicalId)
};
struct SpectatorPresenceResponse : Response {
    int presentSpectatorCount = 0, totalSpectatorCount = 0;
    DERIVED_FIELDS(Response, presentSpectatorCount, totalSpectatorCount)
};
enum class CannotJoinAsSpectatorReason {
    Failed,
    FeatureDisabled,
    MatchFinished,
    LimitReached,
    CannotSpectateOwnMatch,
    AlreadySpectating
};
struct CannotJoinAsSpectatorResponse : Response {
    // The empty braces give the first enumerator, Failed, so that one has to stay first for the
    // default to remain the general failure.
    CannotJoinAsSpectatorReason reason{};
    DERIVED_FIELDS(Response, reason)
};

struct MatchTaggedAsVipResponse : Response {
    int taggedByPlayerId = 0;
    DERIVED_FIELDS(Response, taggedByPlayerId)
};
enum class CannotTagMatchAsVipReason {
    Failed,
    InsufficientWallet,
    AlreadyVip,
    PlayerNotInMatch,
    FeatureDisabled,
    MetaError
};
struct CannotTagMatchAsVipResponse : Response {
    CannotTagMatchAsVipReason reason{};
    DERIVED_FIELDS(Response, reason)
};

}  // namespace match
