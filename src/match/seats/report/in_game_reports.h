#pragma once
#include "foundation/application/account_lifetime.h"
#include "foundation/services/state_service.h"
#include "foundation/util/utility.h"
#include "match/seats/report/in_game_report_submit_requester_service.h"

namespace match {

/// The reports about players at the table, from their sending to all that follows from the answer. They outlast their
/// form and the table, which is built anew after a reconnect.
class InGameReports final : public foundation::StateService<InGameReports> {
public:
    /// What has been reported against one player in this match.
    struct History {
        std::set<int> disabledOptions;
        std::optional<foundation::DateTime> lastReportAt;
        bool isSending = false;
    };
    /// By the player's id on the main server.
    const History& Of(int reportedId) { return (*histories_)[DraftOf(reportedId)]; }
    /// What a report of this player in this match is kept as until it is sent.
    static std::string DraftOf(int reportedId);

    /// Tells the outcome in a toast, wherever the player is by then.
    engine::Task<> Send(SubmitReportDto report);
    engine::Event<int, bool> Answered;  // a report of that player, and whether it was accepted

private:
    foundation::PerAccount<std::map<std::string, History>> histories_;  // by draft
};

}  // namespace match
