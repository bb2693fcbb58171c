#pragma once
#include <vector>

// What a hosted match reads from the stored data, and writes to it.
namespace hosted {

/// The requests that cancel a match; 0 when it can't be cancelled.
int CancelVotesNeeded();
/// How long a player may be away before the next night takes them out of the game.
float OfflineTimeoutSeconds();
/// Stores that these seats can no longer be reported for exposing their role.
void UpdateUnreportableRoles(const std::vector<int>& exposedSeats);

}  // namespace hosted
