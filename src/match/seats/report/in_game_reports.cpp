/*
 * Sends reports and remembers, for each match and player, what was accepted, when, and whether one
 * is in flight. Send updates that history before it raises Answered, so listeners that read it
 * find the new state.
 */
#include "match/seats/report/in_game_reports.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/drafts.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/core/link/server_clock.h"
#include "match/roles/popups/toast.h"
#include "ui/toasts/toasts.h"

using foundation::Data;

namespace match {

static void TellOutcome(const char* key) {
    constexpr float kToastSeconds = 2;
    const std::string text = engine::Texts::Get(key);
    // A table that is about to be built anew would take its toast along.
    auto* table = InMatchReconnect::IsInProgress() ? nullptr : MatchObjects::TryFind<ToastViewManager>();
    if (table)
        table->Show(text, kToastSeconds);
    else
        ui::Toast(text, kToastSeconds);
}

// Names both the stored draft and the history entry, such as "report abc 42". The match id in it
// gives each match its own cooldown and used reasons.
std::string InGameReports::DraftOf(int reportedId) {
    return fmt::format("report {} {}", Data<foundation::RiziMatchId>(), reportedId);
}

// The key is made before the wait, so the answer is filed under the match the report came from. A
// refusal clears only the sending flag: the draft stays, no reason is used up and no cooldown
// starts.
engine::Task<> InGameReports::Send(SubmitReportDto report) {
    const std::string draft = DraftOf(report.Reported);
    auto& requester = foundation::ServiceLocator::Find<InGameReportSubmitRequesterService>();
    auto request = requester.SendRequest(report, Data<foundation::RiziMatchId>());
    (*histories_)[draft].isSending = true;
    const bool isAccepted = co_await request;

    History& history = (*histories_)[draft];
    history.isSending = false;
    if (isAccepted) {
        foundation::EndDraft(draft);
        history.lastReportAt = GameplayUtility::GetDateTimeUtc();
        history.disabledOptions.insert(report.Reasons.begin(), report.Reasons.end());
    }
    TellOutcome(isAccepted ? "seat_menu.report.sent" : "seat_menu.report.failed");
    Answered.Raise(report.Reported, isAccepted);
}

}  // namespace match
