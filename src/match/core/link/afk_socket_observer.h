#pragma once
#include "engine/kernel/type.h"

namespace match {

/// Lies in the match's scene. A player who leaves the game for another application gives up the link at once, so that
/// nobody waits for an empty seat, and comes back into the match only within the time that the server keeps it.
class AFKSocketObserverImplementation final : public engine::Component {
public:
    static const engine::TypeOf<AFKSocketObserverImplementation> type;
    void OnCreate() override;
    void OnDestroy() override;

    /// Drops the link and leads home.
    static void LeaveMatch();

private:
    static void DisconnectFromGame();
    engine::Task<> HandleUnpause();
    std::optional<double> pausedAtRealtime;
};

}  // namespace match
