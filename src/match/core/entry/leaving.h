#pragma once
#include "foundation/services/event_manager.h"

namespace match {

/// From the end of a match until the player leaves its result; a lost link means nothing then.
struct PostMatchWindow {
    static inline bool IsEnded = false;
    static void MarkEnded() { IsEnded = true; }
    static void Reset() { IsEnded = false; }
};

/// A player leaves the match's scene for the home screen, for whoever has to look what the match has changed.
struct LeavingMatch : foundation::GameEvent {};

/// The one way out of the match's scene.
struct MetaNavigator {
    static void NavigateToMeta();
    /// The same because the link is gone for good, which the player reads at home. Nothing for who is on the way
    /// already.
    static void NavigateToMetaWithoutLink();
    /// The match's scene is still there, while the curtain closes.
    static bool IsLeaving();
};

/// Forgets the match, so that nobody comes back to it.
struct MatchDataCleaner {
    static void CleanMatch();
};

}  // namespace match
