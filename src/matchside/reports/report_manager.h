#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"
#include "matchside/reports/report_data.h"

namespace matchside {

/// Keeps the server's report reasons for the table of bans, and sends the reports of hosted matches.
class ReportManager final : public engine::Object, public foundation::Service {
public:
    /// The running hosted match, or the last one. The main server knows it without the name of its relay node.
    static std::string MatchId();
    /// From the cache while that is current, else from the server.
    engine::Task<foundation::LoadOutcome> LoadReasons();
    void SetReasonList(ReportReasons reasons) { reasonsList_ = std::move(reasons); }
    const ReportReasons& GetReasonsList() const { return reasonsList_; }

    void OpenReportReasonsInformation();
    /// Once, after the player's first win.
    void ShowBanPopupIFHasNotShowedYet();

    /// Begins a report and returns the reasons for its popup. Those already used against that seat can't be selected.
    const ReportReasons& CreateNewReport(ReportedPlayer player);
    /// The same for the survey that asks to cancel the match, in which all reasons can be selected.
    const ReportReasons& CreateNewCancelledMatchReport();
    /// Marks the reasons as used against the player of the last CreateNewReport, or against these, and counts each
    /// once.
    void SaveReasonList(const ReportDataModel& report) { SaveReasonList(report, {reportedPlayer_}); }
    void SaveReasonList(const ReportDataModel& report, const std::vector<ReportedPlayer>& players);
    /// The match itself has shown the roles of these seats.
    void ForbidRoleExposeReports(const std::vector<int>& seats);
    /// Without a server id, against the player of the last CreateNewReport. True when the server has accepted it.
    engine::Task<bool> SendData(ReportDataModel report, std::optional<int> reportedPlayerServerId = {});

    void SendCancelReportDataToHost(const CancelMatchReportData& vote) { CancelVoteCast.Raise(vote); }
    engine::Event<const CancelMatchReportData&> CancelVoteCast;  // for the running hosted match to pass on

private:
    ReportReasons reasonsList_;
    ReportedPlayer reportedPlayer_;
};

}  // namespace matchside
