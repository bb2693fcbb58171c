#pragma once
#include "foundation/services/event_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/util/date_time.h"

namespace match {

/// When a match is over, its server lets the players talk for some minutes. `IsEnded` from the end of these, or from
/// when the server cancelled the match, until the player leaves: a lost connection is ignored then.
struct PostMatchWindow final : foundation::StateService<PostMatchWindow> {
    static constexpr double kSeconds = 300;
    static void MarkEnded() { Get().IsEnded = true; }
    static void Reset();
    /// The earliest known moment counts: who comes back later is told the result anew.
    static void NoteMatchWasOver(foundation::DateTime moment);
    static double SecondsLeft();
    bool IsEnded = false;

private:
    foundation::DateTime matchOverAt_ = foundation::DateTime::max();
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
