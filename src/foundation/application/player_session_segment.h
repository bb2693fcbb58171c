#pragma once
#include "foundation/services/state_service.h"

namespace foundation {

/// Whether this is a new player's first session, and whether a match was played in it: offers wait until then.
/// Start-up and the scene changes keep it up to date; it is forgotten when the game starts anew.
struct PlayerSessionSegment final : StateService<PlayerSessionSegment> {
    bool IsFtueSession() const { return isCaptured_ && isFirstSession_; }
    bool CanShowPostFirstMatchPopups() const { return !IsFtueSession() || HasCompletedMatchThisSession; }

    /// Only the first call after a reset counts.
    void CaptureOnce(bool hasProfileName) {
        if (!isCaptured_) {
            isCaptured_ = true;
            isFirstSession_ = !hasProfileName;
        }
    }
    void OnMetaLoaded(bool cameFromGameplay) {
        IsReturningFromMatch = cameFromGameplay;
        HasCompletedMatchThisSession |= cameFromGameplay;
    }
    void Reset() { isCaptured_ = isFirstSession_ = HasCompletedMatchThisSession = IsReturningFromMatch = false; }

    bool HasCompletedMatchThisSession = false;
    bool IsReturningFromMatch = false;

private:
    bool isCaptured_ = false;
    bool isFirstSession_ = false;
};

}  // namespace foundation
