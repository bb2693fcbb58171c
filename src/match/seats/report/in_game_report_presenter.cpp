/*
 * Carries a report about a player from opening the form to handing it over for sending. Present
 * opens the form and fills in the reasons once they arrive; the send button leads to OnSubmit,
 * which builds the report and, for a claimed role, first asks which one. Sending, cooldown times
 * and answers live in InGameReports under the player's server id, so a form can close or be
 * reopened while a report is in flight.
 */
#include "match/seats/report/in_game_report_presenter.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/retry_pause.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/roles/popups/guess_role_popup_view.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using foundation::ServiceLocator;

namespace match {

constexpr std::chrono::seconds kReportCooldown{20};

// The first request goes out without a pause, since the pause sits in the loop's step. An empty
// list shows the form without reasons and is asked for again. The first list with reasons ends the
// loop, because SetOptions adds rows without removing earlier ones. The form is tested after each
// wait, as it may have closed meanwhile.
Task<> InGameReportPresenter::Present(int playerLogicalId) {
    if (model_->IsSpectator) co_return Toast("spectator");
    const int reportedId = model_->Players.at(playerLogicalId).ServerId;
    const bool isIncludeGod = playerLogicalId == model_->GameMasterId;
    const Form form = &OpenForm(playerLogicalId, reportedId);
    constexpr double kLongestPause = 8;
    for (foundation::RetryPause pause(kLongestPause); form; co_await pause.Next()) {
        const auto reasons =
            co_await ServiceLocator::Find<InGameReportOptionsGetterRequestService>().GetOrSendRequest(isIncludeGod);
        if (form) form->SetOptions(reasons, InGameReports::Get().Of(reportedId).disabledOptions);
        if (!reasons.empty()) co_return;
    }
}

// SetDraft has to run before the reasons arrive, because SetOptions ticks rows from the draft. The
// sending state comes from the history, so a form opened during a send starts out locked.
InGameReportView& InGameReportPresenter::OpenForm(int playerLogicalId, int reportedId) {
    if (form_) form_->ClosePopup();
    auto& form = screen_->Create<InGameReportView>();
    form_ = &form;
    form.SetPlayer(playerLogicalId);
    form.SetDraft(InGameReports::DraftOf(reportedId));
    form.SetSubmitAction({this, [this, &form, reportedId] { OnSubmit(form, reportedId); }});
    form.SetSending(InGameReports::Get().Of(reportedId).isSending);
    // Answers about other players arrive here too, hence the test of the id. A refused report only
    // unlocks the form, so that it can be sent again.
    InGameReports::Get().Answered.Add(&form, [&form, reportedId](int answered, bool isAccepted) {
        if (answered != reportedId) return;
        form.SetSending(false);
        if (isAccepted) form.ClosePopup();
    });
    cleaner_->RegisterViewToGetClean<InGameReportState>(form);
    form.OpenPopup();
    return form;
}

void InGameReportPresenter::OnSubmit(InGameReportView& form, int reportedId) {
    if (!CanReportOrToastCooldown(reportedId)) return;
    SubmitReportDto report{
        .Reported = reportedId, .Reporter = Data<foundation::ID>(), .Description = form.Description()};
    bool claimsRole = false;
    for (auto& reason : form.SelectedOptions()) {
        report.Reasons.push_back(reason.Index);
        claimsRole |= reason.Name == kRoleClaimReason;
    }
    if (claimsRole)
        AskForClaimedRole(&form, report);
    else
        Send(&form, report);
}

/// The request has no field for the role.
void InGameReportPresenter::AskForClaimedRole(Form form, const SubmitReportDto& report) {
    using enum RoleType;
    // The report is copied into the callback, which runs after this method has returned. The check
    // is repeated because another report may have gone out while the question was open.
    const auto send = [this, form, report](RoleType) {
        if (CanReportOrToastCooldown(report.Reported)) Send(form, report);
    };
    const GuessRolePopupBuilder question{
        .Player = GameModel::kNobody,
        .Roles = {CitizenRoleType, DetectiveRoleType, DoctorRoleType, DoctorLecterRoleType, DieHardRoleType,
                  ProfessionalRoleType, GodFatherRoleType, NormalVavuzRoleType, PsychiatristRoleType},
        .Guessed = {this, send},
        .Message = Texts::Get("seat_menu.report.which_role"),
        .Title = kRoleClaimReason,
        .Picture = "masks",
    };
    auto& popup = question.Open();
    popup.canForceClose = true;
    cleaner_->RegisterViewToGetClean<OverSeatsState>(popup);
}

bool InGameReportPresenter::CanReportOrToastCooldown(int reportedId) {
    const auto& history = InGameReports::Get().Of(reportedId);
    if (history.isSending) {
        Toast("sending");
        return false;
    }
    if (!history.lastReportAt) return true;
    const auto left = kReportCooldown - (GameplayUtility::GetDateTimeUtc() - *history.lastReportAt);
    // Rounded up, so that a started second still counts: 12.4 seconds after a report 7.6 are left
    // and the toast says 8. From 20 seconds on the result is 0 or less and the report may go.
    const auto seconds = std::chrono::ceil<std::chrono::seconds>(left).count();
    if (seconds > 0) Toast("cooldown", {ui::NumberText(seconds)});
    return seconds <= 0;
}

void InGameReportPresenter::Send(Form form, const SubmitReportDto& report) {
    if (form) form->SetSending(true);
    InGameReports::Get().Send(report).Forget();
}

void InGameReportPresenter::Toast(const std::string& key, const std::vector<std::string>& arguments) {
    constexpr double kToastSeconds = 2;
    toasts_->Show(Texts::Get("seat_menu.report." + key, arguments), kToastSeconds);
}

}  // namespace match
