#pragma once

namespace hosted {

class GameModel;

/// The counted events of a hosted match. A bot's seat counts nothing.
struct MatchAnalytics {
    /// Counts the player's matches of the day. The host also reports the start.
    static void OnSetUp(GameModel& model);
    /// The host reports the end and how long the match took.
    static void OnFinished(GameModel& model);
    /// The relay has called the match off while the search was still on.
    static void OnCanceledInSearch();
    /// The relay has called the match off at the table.
    static void OnCanceledAtTable(bool amIHost);
};

}  // namespace hosted
