#pragma once
#include "foundation/services/event_manager.h"
#include "match/transport/link/network_config.h"

namespace match {

/// The connection was lost at the result and is restored.
struct BackAtResult : foundation::GameEvent {};

/// Reconnects to a running match within the server's grace period, over the same transport. It then reloads the match's
/// scene, which joins again and gets a replay of the match so far.
struct InMatchReconnect {
    static constexpr auto GAMEPLAY_SCENE = "ServerAuthoritativeGameplay";

    /// False when there is nothing to rejoin; the caller then goes home. `alreadyOffline` is in seconds.
    static bool TryStart(const std::string& why, double alreadyOffline = 0);
    static bool CanReconnect(double alreadyOffline) { return Window(alreadyOffline) > 0; }
    /// For whoever is at the result: connects and joins the match's room again until the server closes it. The scene
    /// stays as it is. Then follows BackAtResult, or in the end PostMatchWindowEnded.
    static void ReturnToTalk();
    static bool IsReturningToTalk();
    /// The player goes home, or the account ends.
    static void GiveUp();
    /// Joins again over the open connection. False when that isn't possible.
    static bool RejoinMatchInPlace(const std::string& why);

    static bool IsInProgress();
    /// The scene ends, but nobody leaves the match.
    static bool IsReloadingScene();

private:
    static double Window(double alreadyOffline);  // how many seconds are left to come back in
    static engine::Task<> Run(GameTransportKind transport, double deadline);
    static engine::Task<> JoinTalkAgain(double deadline);
    static engine::Task<bool> Connect(GameTransportKind transport, double deadline);
    static engine::Task<> Reload();
    static engine::Task<> ReconnectAfter(engine::Task<> reloaded);
};

}  // namespace match
