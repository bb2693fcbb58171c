#pragma once
#include <vector>

#include "hosted/wire/records.h"

// What a hosted match reads from the stored data, and writes to it.
namespace hosted {

/// What the player has chosen for the matches of their own rooms; the usual for what was never chosen.
SpeakingTimes ChosenSpeakingTimes();
Scenario ChosenScenario();
/// The requests that cancel a match; 0 when it can't be cancelled.
int CancelVotesNeeded();
/// How long a player may be away before the next night takes them out of the game.
float OfflineTimeoutSeconds();
/// Stores that these seats can no longer be reported for exposing their role.
void UpdateUnreportableRoles(const std::vector<int>& exposedSeats);

}  // namespace hosted
