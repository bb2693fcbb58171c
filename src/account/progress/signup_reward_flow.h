#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/event_manager.h"

namespace account {

/// The server has the profile of a player who is due the reward.
struct SignupProfileSaved : foundation::GameEvent {};

/// What a new player gets for signing up: the coins and gems that the account begins with are handed over on the home
/// screen, and then the start button glows until it is tapped. Until then the wallet shows none, and queued popups
/// wait. A game that ends on the way goes on from there at its next start.
struct SignupRewardFlow {
    /// Whether this player takes part.
    static bool IsEligible();

    // What is still to come. Nothing is as long as the profile has no name, or for another account.
    static bool IsRewardPending();
    static bool IsForcedStartPending();
    static bool IsActive() { return IsRewardPending() || IsForcedStartPending(); }
    /// Whether the coins and gems are still a surprise.
    static bool IsWalletMasked();

    /// Right before the profile goes to the server: from the moment it is there, the reward is due. False for those who
    /// get none.
    static bool OnProfileSaving();
    static void OnProfileSaveCompleted() { foundation::Raise(SignupProfileSaved()); }

    /// Ends when the player has taken the reward, or at once when there is none.
    static engine::Task<> ShowReward();
    static void OnStartHighlighted();
    static void OnForcedStartTapped();
    static void HoldPopupQueue(bool hold);
};

}  // namespace account
