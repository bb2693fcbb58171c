#include "match/roles/abilities/night_abilities.h"

#include "match/roles/popups/guess_role_popup.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

void PsychologistAbilityPresenter::OnUsed(int player) {
    auto& sign = seats_->GetOrCreateView<PlayerSilenceView>(player);
    sign.Show();
    cleaner_->RegisterViewToGetClean<PlayerSilenceState>(sign);
}

void DetectivePresenter::Present(const GeneralResponseModel<InspectionResultResponse>& result) {
    AskAtNight(result.response.IsPositive ? GameplayPopupIdentifier::DetectiveLikePopup : GameplayPopupIdentifier::DetectiveDislikePopup, {});
}

void DiehardPresenter::Present(const GeneralResponseModel<UseDieHardInquiryResponse>&) {
    auto ask = [this] {
        server_->SendRequest(model_->FromMe(DieHardInquiryExecutionRequest()));
        Confirm();
    };
    AskAtNight(GameplayPopupIdentifier::DiehardAbilityPopup, {{this, ask}, {this, [this] { Confirm(); }}}, {this, [this] { Confirm(); }});
    Play({Sounds::DiehardWakeup, Sounds::AskDiehard}).Forget();
}

void GodFatherChooseAbilityPresenter::Present(const GeneralResponseModel<UseGodFatherAbilityResponse>& offer) {
    const auto players = offer.response.AvailablePlayers;
    AskAtNight(GameplayPopupIdentifier::GodFatherAbilityPopup,
               {{this, [this, players] { SelectShoot(players); }}, {this, [this, players] { SelectRoleGuess(players); }}});
    Play({Sounds::WakeupVavuz, Sounds::ActionDecision}).Forget();
}

void GodFatherChooseAbilityPresenter::SelectShoot(const std::vector<int>& players) {
    AskForTarget<GodFatherShotAbilityRequest>({.Popup = GameplayPopupIdentifier::GodFatherShotPopup, .Sounds = {Sounds::AskVavuzForShot}, .ConfirmSound = false,
                                               .Phase = &UIStateCleaner::RegisterViewToGetClean<VavuzShotState>}, players);
}

/// Whoever is only chosen when the time runs out is not guessed about.
void GodFatherChooseAbilityPresenter::SelectRoleGuess(const std::vector<int>& players) {
    Ask({.Popup = GameplayPopupIdentifier::GodFatherGuessRolePopup}, players, {this, [this](int player, bool in_time) {
        if (!in_time) return;
        using enum RoleType;
        cleaner_->RegisterViewToGetClean<NightPartOneState>(GuessRolePopupBuilder{
            .Player = player,
            .Roles = {CitizenRoleType, DetectiveRoleType, DoctorRoleType, PsychiatristRoleType, DieHardRoleType, MayorRoleType, ProfessionalRoleType},
            .Guessed = {this, [this, player](RoleType role) { ChoosePlayerToGuessRole(player, role); }},
            .StartTime = model_->NightStart,
            .EndTime = model_->NightEnd,
        }.Open());
    }});
}

void GodFatherChooseAbilityPresenter::ChoosePlayerToGuessRole(int player, RoleType role) {
    SixthSenseAbilityRequest request;
    request.TargetId = player;
    request.PlayerRole = role;
    server_->SendRequest(model_->FromMe(request));
    title_->SetTitle(RoleActionsResultsTexts::GetTargetedAbilityResultText<SixthSenseAbilityRequest>(), {SeatNumber(player)});
}

}  // namespace match
