#pragma once
#include "foundation/services/state_service.h"
#include "match/transport/packet/packet.h"

namespace match {

/// Blocks a spectator's gameplay requests.
struct SpectatorReadOnlyGuard {
    static bool IsSpectatorSession();
    static bool ShouldBlock(const Message& request);
};

/// Whether a spectator still waits for the match's first snapshot, and the timeout of that wait.
struct SpectatorJoinSnapshotState final : foundation::StateService<SpectatorJoinSnapshotState> {
    static void MarkJoinRequestSent(int timeoutSeconds);  // below 1 means the usual time
    static void MarkSnapshotReceived() { Get().IsWaitingForSnapshot = false; }
    static void Reset() { Get().IsWaitingForSnapshot = false; }
    static bool HasTimedOut();
    bool IsWaitingForSnapshot = false;

private:
    double until_ = 0;
};

/// Tells the player that there is nothing to watch, and leads home. Once for each match.
struct SpectatorErrorExit {
    static void ShowAndExit();
};

}  // namespace match
