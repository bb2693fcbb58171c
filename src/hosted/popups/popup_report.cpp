#include "hosted/popups/popup_report.h"

#include "engine/kernel/strings.h"
#include "engine/kernel/world.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/popups/popup_guess_role.h"
#include "hosted/popups/report_reasons_presneter.h"
#include "matchside/reports/report_manager.h"
#include "settings/devtools/development_console_panel.h"
#include "ui/loading/loading_overlay.h"

namespace hosted {

using namespace engine;
using foundation::ServiceLocator;
using matchside::ReportCode;
using matchside::ReportManager;

const TypeOf<Popup_Report> Popup_Report::type{
    "Features.Hosted.Popup_Report",
    {Base<MatchPopup>(), Field("portrait", &Popup_Report::portrait),
     Field("reportReasonsParent", &Popup_Report::reportReasonsParent), Field("noOptions", &Popup_Report::noOptions),
     Field("inputText", &Popup_Report::inputText), Operation("SendButton", &Popup_Report::SendButton),
     Operation("ActiveLog", &Popup_Report::ActiveLog)}};

void Popup_Report::Setup(matchside::ReportedPlayer player, PublicRole roleData) {
    roleData_ = std::move(roleData);
    ShowPlayer(*portrait, SeatedPlayer(player.localId));
    for (auto& reason : ServiceLocator::Find<ReportManager>().CreateNewReport(player))
        if (reason.code != ReportCode::UnfairJudgement)
            ReportReasonsPresneter::Create(reason, *reportReasonsParent, TickInto(*this, aprrovedReasons_));
    noOptions->SetActive(reportReasonsParent->Children().empty());
}

void Popup_Report::SendButton() {
    constexpr int kRoleExpose = int(ReportCode::RoleExpose);
    if (isSending_) return;
    if (roleData_.GetTrueRole() == RoleList::Default) return ShowReportMessage("GameHasntStartedYet");
    if (aprrovedReasons_.empty()) return ShowReportMessage("YouMustChooseAnOption");
    const bool claimsExposure = Contains(aprrovedReasons_, kRoleExpose);
    if (claimsExposure && !namedTrueRole_) {
        if (auto* guess = foundation::Popups().OpenPopup<Popup_GuessRole>())
            guess->SetupReport(roleData_.roles, {this, &Popup_Report::CheckClaimedRole});
        return;
    }
    matchside::ReportDataModel report{std::string(Trimmed(inputText->Text())), aprrovedReasons_};
    if (claimsExposure && !*namedTrueRole_) {
        std::erase(report.approvedReasons, kRoleExpose);
        report.unprovenReasons.push_back(kRoleExpose);
    }
    DecisionToSend(std::move(report)).Forget();
}

void Popup_Report::ActiveLog() {
    if (auto* console = World::Get().Find<devtools::DevelopmentConsolePanel>()) console->Toggle();
}

void Popup_Report::CheckClaimedRole(RoleList claimed) {
    namedTrueRole_ = claimed == roleData_.GetTrueRole();
    SendButton();
}

Task<> Popup_Report::DecisionToSend(matchside::ReportDataModel report) {
    auto& reports = ServiceLocator::Find<ReportManager>();
    isSending_ = true;
    const ui::Loading loading("");
    if (report.approvedReasons.empty()) {
        // A wrong guess looks like a report that is sent, or the form would tell the player's role.
        constexpr double kPretendedSeconds = 0.5;
        co_await RealSeconds(kPretendedSeconds);
    } else {
        auto sending = reports.SendData(report);
        foundation::Raise(analytics::ReportButtonPressed(), this);
        isSending_ = co_await sending;
        if (!isSending_) co_return ShowReportMessage("ReportFailed");
    }
    reports.SaveReasonList(report);
    reported.Raise();
    Close([] { ShowReportMessage("ReportSubmitted"); });
}

}  // namespace hosted
