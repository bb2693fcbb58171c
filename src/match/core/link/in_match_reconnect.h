#pragma once
#include "match/transport/link/network_config.h"

namespace match {

/// Brings a player back into the running match after the link was lost, as long as the server keeps the seat: connects
/// again over the same transport, then loads the match's scene anew, which joins and is told all that has happened.
struct InMatchReconnect {
    static constexpr auto GAMEPLAY_SCENE = "ServerAuthoritativeGameplay";

    /// False when there is nothing to come back to; the caller leads home then. `alreadyOffline`: for how many seconds
    /// the link has been down.
    static bool TryStart(const std::string& why, double alreadyOffline = 0);
    static bool CanReconnect(double alreadyOffline) { return Window(alreadyOffline) > 0; }
    /// The player goes home.
    static void GiveUp();
    /// Joins once more over the link that stands. False when that can't be.
    static bool RejoinMatchInPlace(const std::string& why);

    static bool IsInProgress();
    /// The scene ends, but nobody leaves the match.
    static bool IsReloadingScene();

private:
    static double Window(double alreadyOffline);  // how many seconds are left to come back in
    static engine::Task<> Run(GameTransportKind transport, double deadline);
    static engine::Task<bool> Connect(GameTransportKind transport, double deadline);
    static engine::Task<> Reload();
};

}  // namespace match
