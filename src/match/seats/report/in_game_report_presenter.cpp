#include "match/seats/report/in_game_report_presenter.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/data/drafts.h"
#include "match/core/link/server_clock.h"
#include "match/core/model/gameplay_states.h"
#include "match/roles/popups/guess_role_popup_view.h"
#include "ui/util/number_text.h"

using namespace engine;
using foundation::Data;
using foundation::ServiceLocator;

namespace match {

constexpr std::chrono::seconds kReportCooldown{20};

/// What a report of this player in this match is kept as until it is sent.
static std::string DraftOf(int reportedId) {
    return fmt::format("report {} {}", Data<foundation::RiziMatchId>(), reportedId);
}

Task<> InGameReportPresenter::Present(int playerLogicalId) {
    if (model_->IsSpectator) co_return Toast("spectator");
    const int reportedId = model_->Players.at(playerLogicalId).ServerId;
    const bool isIncludeGod = playerLogicalId == model_->GameMasterId;
    const int number = ++newestRequest_, phase = phase_->Number();
    const auto reasons =
        co_await ServiceLocator::Find<InGameReportOptionsGetterRequestService>().GetOrSendRequest(isIncludeGod);
    if (number != newestRequest_ || !phase_->OnlySpeechesSince(phase)) co_return;

    auto& form = screen_->Create<InGameReportView>();
    form.SetPlayer(playerLogicalId);
    form.SetOptions(reasons, histories_[reportedId].disabledOptions, DraftOf(reportedId));
    form.SetSubmitAction({this, [this, &form, reportedId] { OnSubmit(form, reportedId); }});
    cleaner_->RegisterViewToGetClean<InGameReportState>(form);
    form.OpenPopup();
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
        SendRequest(&form, report).Forget();
}

/// The request has no field for the role.
void InGameReportPresenter::AskForClaimedRole(Form form, const SubmitReportDto& report) {
    using enum RoleType;
    const auto send = [this, form, report](RoleType) {
        if (CanReportOrToastCooldown(report.Reported)) SendRequest(form, report).Forget();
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
    const History& history = histories_[reportedId];
    if (history.isSending) {
        Toast("sending");
        return false;
    }
    if (!history.lastReportAt) return true;
    const auto left = kReportCooldown - (GameplayUtility::GetDateTimeUtc() - *history.lastReportAt);
    const auto seconds = std::chrono::ceil<std::chrono::seconds>(left).count();
    if (seconds > 0) Toast("cooldown", {ui::NumberText(seconds)});
    return seconds <= 0;
}

Task<> InGameReportPresenter::SendRequest(Form form, SubmitReportDto report) {
    auto request =
        ServiceLocator::Find<InGameReportSubmitRequesterService>().SendRequest(report, Data<foundation::RiziMatchId>());
    const std::string draft = DraftOf(report.Reported);
    History& history = histories_[report.Reported];
    history.isSending = true;
    if (form) form->SetSending(true);
    const bool isAccepted = co_await request;
    history.isSending = false;
    Toast(isAccepted ? "sent" : "failed");
    if (!isAccepted) {
        if (form) form->SetSending(false);
        co_return;
    }
    foundation::EndDraft(draft);
    history.lastReportAt = GameplayUtility::GetDateTimeUtc();
    history.disabledOptions.insert(report.Reasons.begin(), report.Reasons.end());
    if (form) form->ClosePopup();
}

void InGameReportPresenter::Toast(const std::string& key, const std::vector<std::string>& arguments) {
    constexpr double kToastSeconds = 2;
    toasts_->Show(Texts::Get("seat_menu.report." + key, arguments), kToastSeconds);
}

}  // namespace match
