/*
 * Keeps the list of report reasons and carries a report from the choice of reasons to the server.
 * LoadReasons fills the list, and CreateNewReport marks what may still be chosen for a player and
 * remembers that player for SendData. SaveReasonList and ForbidRoleExposeReports add to the
 * ReportedPlayersRole record, which belongs to one match and feeds those marks. Saving and sending
 * are independent: SendData neither reads nor writes the record.
 */
#include "matchside/reports/report_manager.h"

#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "matchside/reports/popup_ban_informations.h"
#include "matchside/reports/report_request.h"
#include "net/cache/feature_version_container_service.h"
#include "net/http/refusal.h"
#include "net/http/send_report.h"
#include "ui/loading/loading_overlay.h"
#include "ui/navigation/feature_activation_service.h"

using engine::Task;
using namespace foundation;

namespace matchside {
namespace {

struct GetReasonsRequest : net::Request<ReportReasons> {
    GetReasonsRequest() : Request(GET, "/api/reason/") { SetHandleError(false); }
};

/// Empty when the stored record is of another match, or unreadable.
ReportReasonSavedData LoadSavedData() {
    ReportReasonSavedData saved;
    // A parse error leaves saved in its default state, so a damaged record costs the player's
    // history but doesn't stop a new report.
    try {
        const std::string& text = Data<ReportedPlayersRole>();
        if (!text.empty()) saved = engine::FromJson<ReportReasonSavedData>(engine::Json::Parse(text));
    } catch (const engine::JsonError& error) {
        LogWarning("The record of reported players is dropped: {}", error.what());
    }
    // A record of another match is replaced by a blank one with the current id, so its seats don't
    // block anyone here. The stored text itself changes only at the next save.
    return saved.match == ReportManager::MatchId() ? saved : ReportReasonSavedData{.match = ReportManager::MatchId()};
}

void RaiseReasonEvents(const ReportDataModel& report) {
    using enum ReportCode;
    constexpr std::pair<ReportCode, const char*> kEvents[] = {
        {WrongAge, "WrongAge"}, {InappropriateName, "InappropriateName"}, {Insult, "Insult"}, {LeaveGame, "LeaveGame"},
        {Toxic, "Toxic"},       {RoleExpose, "CorrectRoleExpose"}};
    for (auto [code, name] : kEvents)
        if (std::ranges::count(report.approvedReasons, int(code))) Raise(analytics::ReportReason(name));
    // The same reason has two events: an approved RoleExpose raises "CorrectRoleExpose" above, and
    // an unproven one raises "WrongRoleExpose". The other unproven reasons raise nothing.
    if (std::ranges::count(report.unprovenReasons, int(RoleExpose))) Raise(analytics::ReportReason("WrongRoleExpose"));
}

}  // namespace

// LastMatchID comes first, and the friendly match's id is used only when it is empty. The relay's
// suffix is cut out, so "m7" with and without it gives the same id for the saved record and for
// the report.
std::string ReportManager::MatchId() {
    constexpr std::string_view kRelayNode = ".nakama-node-1";
    std::string id = Data<LastMatchID>().empty() ? Data<LastFriendlyMatchID>() : Data<LastMatchID>();
    while (id.find(kRelayNode) != std::string::npos)
        id.erase(id.find(kRelayNode), kRelayNode.size());
    return id;
}

Task<foundation::LoadOutcome> ReportManager::LoadReasons() {
    constexpr auto kKind = net::FeatureConfigType::ReportReasons;
    auto& cache = ServiceLocator::Find<net::FeatureVersionContainerService>();
    std::optional<ReportReasons> reasons;
    if (!cache.IsCachedFeatureConfigDeprecated(kKind))
        reasons = cache.GetLastCachedFeatureConfigData<ReportReasons>(kKind);
    // Reached without reasons both when the cache is deprecated and when it has no copy.
    if (!reasons) {
        const auto reply = co_await GetReasonsRequest().Send();
        // Returns before SetReasonList, so a failed request leaves the earlier list in place.
        if (!reply) co_return net::OutcomeOf(reply);
        reasons = reply.data;
        cache.CacheFeatureConfig(kKind, *reasons);
    }
    SetReasonList(*reasons);
    co_return true;
}

void ReportManager::OpenReportReasonsInformation() {
    // OpenPopup may give null, and then there is nothing to fill.
    if (auto* popup = Popups().OpenPopup<Popup_BanInformations>()) popup->Setup(reasonsList_);
}

void ReportManager::ShowBanPopupIFHasNotShowedYet() {
    if (!ServiceLocator::Find<ui::FeatureActivationService>().IsPopupActive(ui::MetaPopups::BAN_INFORMATIONS)) return;
    // Asks for at least one win, on either side, before the table is shown.
    if (Data<IsSeenBanPopup>() || Data<PlayerWinsAsCity>() + Data<PlayerWinsAsVavuz>() <= 0) return;
    // The callback reads reasonsList_ when it runs and not when the popup is queued, so a list
    // loaded in between is the one shown.
    Popups().EnqueuePopup<Popup_BanInformations>(
        PopupQueuePriority::AdvanceInbox, {this, [this](Popup_BanInformations& popup) { popup.Setup(reasonsList_); }});
}

// The marks are written into the shared list, and a reference to it is returned. The next call for
// another player changes what an earlier caller still holds.
const ReportReasons& ReportManager::CreateNewReport(ReportedPlayer player) {
    reportedPlayer_ = player;
    const ReportReasonSavedData saved = LoadSavedData();
    for (auto& reason : reasonsList_)
        reason.canSelect = saved.Allows(reason.code, player.localId);
    return reasonsList_;
}

// Opens every reason again, whatever CreateNewReport had closed. It sets no reported player, so
// SendData needs an explicit server id here, or it would use the player of the last
// CreateNewReport.
const ReportReasons& ReportManager::CreateNewCancelledMatchReport() {
    for (auto& reason : reasonsList_)
        reason.canSelect = true;
    return reasonsList_;
}

void ReportManager::SaveReasonList(const ReportDataModel& report, const std::vector<ReportedPlayer>& players) {
    ReportReasonSavedData saved = LoadSavedData();
    // Unproven reasons are recorded too, so a wrongly named role can't be tried again on the same
    // seat. The events are raised once per report, however many players it covers.
    for (auto& player : players)
        saved.Add(report.GetAllReasons(), player.localId);
    RaiseReasonEvents(report);
    SetData<ReportedPlayersRole>(engine::ToJson(saved).Text());
}

// Closes the role reason for these seats as if it had been used, but raises no event and sends
// nothing.
void ReportManager::ForbidRoleExposeReports(const std::vector<int>& seats) {
    ReportReasonSavedData saved = LoadSavedData();
    for (int seat : seats)
        saved.Add({int(ReportCode::RoleExpose)}, seat);
    SetData<ReportedPlayersRole>(engine::ToJson(saved).Text());
}

Task<bool> ReportManager::SendData(ReportDataModel report, std::optional<int> reportedPlayerServerId) {
    // Without an id, the player given to the last CreateNewReport is meant.
    const int reported = reportedPlayerServerId.value_or(reportedPlayer_.serverId);
    LogInfo("Reporter Player ID: {} Reported Player ID: {}", Data<ID>(), reported);
    const net::RawReply reply =
        co_await net::SendReport(ReportRequest(report.message, reported, report.approvedReasons, MatchId()));
    LogInfo(reply.success ? "Report Success: " + reply.text : "Report Failed.");
    co_return reply.success;
}

}  // namespace matchside
