#pragma once
#include "engine/kernel/type.h"

namespace match {

/// Disconnects when the game goes to the background, so that nobody waits for an empty seat. On return it reconnects if
/// the server's grace period hasn't passed. Lives in the match's scene.
class AFKSocketObserverImplementation final : public engine::Component {
public:
    static const engine::TypeOf<AFKSocketObserverImplementation> type;
    void OnCreate() override;
    void OnDestroy() override;

    /// Disconnects and goes home.
    static void LeaveMatch();

private:
    static void DisconnectFromGame();
    static void LeaveSeat();
    void HandlePause();
    engine::Task<> HandleUnpause();
    std::optional<double> pausedAtRealtime;
};

}  // namespace match
