#pragma once
#include "engine/kernel/record.h"

namespace lobby {

/// The response to a request to join, watch or rejoin a match. A permission names the relay and voice servers; a
/// refusal may carry the end of a block.
///
/// Holds credentials: never log it.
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

using CanJoinAsSpectatorResponseData = CanJoinResponseData;
using CanRejoinResponseData = CanJoinResponseData;

/// Stores the block that a refusal reports and returns its end; 0 when there is none.
std::int64_t StoreBlock(const engine::Json& refusal);

/// Stores the relay and voice servers for the match.
void CacheMatchInfo(const CanJoinResponseData& data);

/// "02 روز 05 دقیقه ": days, hours and minutes that are left, without those that are zero.
std::string GetRemainingBlockTime(std::int64_t deadline);

}  // namespace lobby
