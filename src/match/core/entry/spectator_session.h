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

/// Tells the player why there is nothing to watch, and leads home. Only the first failure of an entry is shown.
class SpectatorErrorExit final : public foundation::StateService<SpectatorErrorExit> {
public:
    static constexpr auto kKeyPrefix = "spectator_join_error_";
    static constexpr auto kTimeout = "spectator_join_error_timeout";
    static constexpr auto kNetwork = "spectator_join_error_network";

    /// `bodyKey` names a text of the server's live-match configuration.
    static void ShowAndExit(const std::string& bodyKey);
    static void Reset() { Get().isExiting_ = false; }
    /// Ends the watching. At home, the live-match list opens.
    static void ExitToMeta();

private:
    bool isExiting_ = false;
};

/// Sends a spectator's two messages. Without a connection it takes the error exit.
struct SpectatorConnectionSender {
    static void SendJoin(const Guid& matchId, const Guid& spectatorClient);
    static void SendLeave(const Guid& matchId, const Guid& spectatorClient);
};

}  // namespace match
