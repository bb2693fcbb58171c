#pragma once
#include "foundation/services/event_manager.h"
#include "foundation/services/state_service.h"

namespace match {

/// From the end of a match, the loss of its connection after that, or from when the server cancelled it, until the
/// player leaves. A lost connection is ignored then: see StayAtResult.
struct PostMatchWindow final : foundation::StateService<PostMatchWindow> {
    static void MarkEnded() { Get().IsEnded = true; }
    static void Reset() { Get().IsEnded = false; }
    bool IsEnded = false;
};

/// Raised when the player leaves the match's scene for the home screen.
struct LeavingMatch : foundation::GameEvent {};

/// The one way out of the match's scene.
struct MetaNavigator {
    static void NavigateToMeta();
    /// The same after the connection was lost for good, with a toast at home. Does nothing if already leaving.
    static void NavigateToMetaWithoutLink();
    /// True during the transition, while the match's scene is still loaded.
    static bool IsLeaving();
};

/// Forgets the match, so that nobody comes back to it.
struct MatchDataCleaner {
    static void CleanMatch();
};

}  // namespace match
