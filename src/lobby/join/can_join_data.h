#pragma once
#include "engine/kernel/record.h"

namespace lobby {

/// The main server's answer to a player who wants to join a match, watch one or come back to one. When it says yes it
/// also tells where matches hosted by a player meet, and where their voices do. A refusal may come with the end of a
/// block.
///
/// Holds credentials: none of this belongs in a log.
struct CanJoinResponseData {
    bool canJoin = false;
    std::string nakamaIP, nakamaServerKey, scheme;
    int nakamaPort = 0;
    bool vivoxActive = false, photonVoiceActive = false;
    std::string vivoxServerURI, vivoxIssuer, vivoxDomain, vivoxSecretKey, photonVoiceUrl;
    int photonVoicePort = 0;
    std::int64_t deadline = 0;  // of a block, in Unix seconds

    FIELDS()
    /// Throws for a server that can't be read, so that the answer counts as a refusal.
    void AfterRead(const engine::Json& from);
};

/// Keeps what a refusal says of the player's block, and gives its end; 0 when there is none.
std::int64_t StoreBlock(const engine::Json& refusal);

/// Keeps where to meet, for the gameplay and its voices.
void CacheMatchInfo(const CanJoinResponseData& data);

/// "02 روز 05 دقیقه ": days, hours and minutes that are left, without those that are zero.
std::string GetRemainingBlockTime(std::int64_t deadline);

}  // namespace lobby
