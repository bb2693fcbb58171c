#pragma once

namespace foundation {

/// Whether this is a new player's first session, and whether a match was played in it: offers wait until then.
/// Start-up and the scene changes keep it up to date; it is forgotten when the game starts anew.
struct PlayerSessionSegment {
    static bool IsFtueSession() { return captured && first_session; }
    static bool CanShowPostFirstMatchPopups() { return !IsFtueSession() || HasCompletedMatchThisSession; }

    /// Only the first call after a reset counts.
    static void CaptureOnce(bool hasProfileName) {
        if (!captured) {
            captured = true;
            first_session = !hasProfileName;
        }
    }
    static void OnMetaLoaded(bool cameFromGameplay) {
        IsReturningFromMatch = cameFromGameplay;
        HasCompletedMatchThisSession |= cameFromGameplay;
    }
    static void Reset() { captured = first_session = HasCompletedMatchThisSession = IsReturningFromMatch = false; }

    static inline bool HasCompletedMatchThisSession = false, IsReturningFromMatch = false;

private:
    static inline bool captured = false, first_session = false;
};

}  // namespace foundation
