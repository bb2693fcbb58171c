#include "match/roles/abilities/night_abilities.h"

#include "match/roles/popups/guess_role_popup_view.h"
#include "match/seats/widgets/seat_marks.h"
#include "match/transport/link/lite_net_lib_client.h"

namespace match {
namespace {

/// Whom the detective has asked about. The answer doesn't say, and is told again after a reconnect, which builds the
/// match anew.
struct LastInspection final : foundation::StateService<LastInspection> {
    Guid matchId;
    int player = GameModel::kNobody;
};

}  // namespace

void GodFatherChooseAbilityPresenter::Present(const UseGodFatherAbilityResponse& offer) {
    const auto players = offer.AvailablePlayers;
    AskAtNight(Popups::GodFatherAbilityPopup,
               {{this, [this, players] { shot_->Show(players); }}, {this, [this, players] { guess_->Show(players); }}});
    sounds_->PlayMultipleSound({Sounds::WakeupVavuz, Sounds::ActionDecision}).Forget();
}

void VavuzShotAbilityViewManager::Show(const std::vector<int>& availablePlayers) {
    AskForTarget<GodFatherShotAbilityRequest, VavuzShotState>(
        {.Popup = Popups::GodFatherShotPopup, .Sounds = {Sounds::AskVavuzForShot}, .Confirm = ConfirmSound::Never},
        availablePlayers);
}

/// Whoever is only chosen when the time runs out is not guessed about.
void VavuzGuessRoleAbilityViewManager::Show(const std::vector<int>& availablePlayers) {
    cleaner_->RegisterViewToGetClean<NightPartOneState>(
        Ask({.Popup = Popups::GodFatherGuessRolePopup}, availablePlayers, {this, [this](int player, bool inTime) {
                                                                               if (inTime) AskForRole(player);
                                                                           }}));
}

void VavuzGuessRoleAbilityViewManager::AskForRole(int player) {
    using enum RoleType;
    cleaner_->RegisterViewToGetClean<NightPartOneState>(GuessRolePopupBuilder{
        .Player = player,
        .Roles = {CitizenRoleType, DetectiveRoleType, DoctorRoleType, PsychiatristRoleType, DieHardRoleType,
                  MayorRoleType, ProfessionalRoleType},
        .Guessed = {this, [this, player](RoleType role) { ChoosePlayerToGuessRole(player, role); }},
        .Window = Night(),
    }
                                                            .Open());
}

void VavuzGuessRoleAbilityViewManager::ChoosePlayerToGuessRole(int player, RoleType role) {
    SixthSenseAbilityRequest request;
    request.PlayerRole = role;
    Use<NightPartOneState>(request, player);
}

void DoctorLecterPresenter::Present(const UseDoctorLecterVavuzPendingHealResponse& offer) {
    AskForTarget<DoctorLecterHealAbilityRequest, DoctorLecterHealState>(
        {.Popup = Popups::DoctorLecterPopup,
         .Indicator = Indicators::Doctor,
         .Sounds = {Sounds::WakeupVavuz, Sounds::AskLecter},
         .Confirm = ConfirmSound::Always},
        offer.AvailableTargets);
}

void DoctorLecterPresenter::Present(const UseDoctorLecterPendingShotResponse& offer) {
    TakeChoice();
    cleaner_->CleanState<DoctorLecterHealState>();
    AskForTarget<DoctorLecterShotAbilityRequest, VavuzShotState>(
        {.Popup = Popups::GodFatherShotPopup, .Confirm = ConfirmSound::Never}, offer.AvailableTargets);
}

void NormalVavuzShotPresenter::Present(const UseNormalVavuzPendingShotResponse& offer) {
    AskForTarget<NormalVavuzShotAbilityRequest>(
        {.Popup = Popups::GodFatherShotPopup, .Sounds = {Sounds::WakeupVavuz}, .Confirm = ConfirmSound::Never},
        offer.AvailableTargets);
}

void DoctorHealPresenter::Present(const UseHealAbilityResponse& offer) {
    AskForTarget<DoctorHealAbilityRequest>({.Popup = Popups::DoctorSavePopup,
                                            .Indicator = Indicators::Doctor,
                                            .Sounds = {Sounds::DoctorWakeup, Sounds::AskDoctor},
                                            .Confirm = ConfirmSound::Always},
                                           offer.AvailablePlayers);
}

void DetectivePresenter::Present(const UseInspectionAbilityResponse& offer) {
    AskForTarget<DetectiveInspectionAbilityRequest>({.Popup = Popups::DetectiveAbilityPopup,
                                                     .Indicator = Indicators::Detective,
                                                     .Sounds = {Sounds::DetectiveWakeup, Sounds::AskDetectiveInquiry}},
                                                    offer.AvailablePlayers);
}

void DetectivePresenter::OnUsed(int player) {
    LastInspection::Get().matchId = MatchSession::Get().matchId;
    LastInspection::Get().player = player;
}

/// Without a countdown: the answer to a question of the last moment comes when the night's time is over.
void DetectivePresenter::Present(const InspectionResultResponse& result) {
    auto& popup =
        GameplayPopupBuilder{.Popup = result.IsPositive ? Popups::DetectiveLikePopup : Popups::DetectiveDislikePopup,
                             .CarriesResult = true}
            .Open();
    const LastInspection& asked = LastInspection::Get();
    if (asked.player != GameModel::kNobody && asked.matchId == MatchSession::Get().matchId)
        popup.SetPlayer(asked.player);
    cleaner_->RegisterViewToGetClean<NightPartOneState>(popup);
}

void ProfessionalShotPresenter::Present(const UseProfessionalAbilityResponse& offer) {
    AskForTarget<ProfessionalShotAbilityRequest>(
        {.Popup = Popups::ProfessionalShotPopup, .Sounds = {Sounds::ProffessionalWakeup, Sounds::AskProffessional}},
        offer.AvailablePlayers);
}

void PsychologistAbilityPresenter::Present(const UsePsychiatristMuteAbilityResponse& offer) {
    AskForTarget<PsychiatristMuteRequest>({.Popup = Popups::PsychologyPopup,
                                           .Indicator = Indicators::Psychologist,
                                           .Sounds = {Sounds::PsychWakeup, Sounds::AskPsych}},
                                          offer.AvailablePlayers);
}

void PsychologistAbilityPresenter::OnUsed(int player) {
    auto& sign = seats_->GetOrCreateView<PlayerSilenceView>(player);
    sign.Show();
    cleaner_->RegisterViewToGetClean<PlayerSilenceState>(sign);
}

void DiehardPresenter::Present(const UseDieHardInquiryResponse&) {
    const engine::Callback<void()> decline{this, &DiehardPresenter::SelectInquiryDeclined};
    AskAtNight(Popups::DiehardAbilityPopup, {{this, &DiehardPresenter::SelectInquiryChosen}, decline}, decline);
    sounds_->PlayMultipleSound({Sounds::DiehardWakeup, Sounds::AskDiehard}).Forget();
}

void DiehardPresenter::SelectInquiryChosen() {
    server_->SendRequest(model_->FromMe(DieHardInquiryExecutionRequest()));
    PlayConfirm();
}

}  // namespace match
