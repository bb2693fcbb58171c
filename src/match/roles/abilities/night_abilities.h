#pragma once
#include "match/roles/abilities/night_ability.h"

namespace match {

// What the roles do at night, in the order in which they wake.

class NormalVavuzShotPresenter final : public SeatAbilityPresenter<UseNormalVavuzPendingShotResponse, NormalVavuzShotAbilityRequest> {
public:
    NormalVavuzShotPresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::GodFatherShotPopup, .Sounds = {Sounds::WakeupVavuz}, .ConfirmSound = false}) {}
};

class DoctorLecterHealPresenter final : public SeatAbilityPresenter<UseDoctorLecterVavuzPendingHealResponse, DoctorLecterHealAbilityRequest> {
public:
    DoctorLecterHealPresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::DoctorLecterPopup, .Indicator = PlayerSelectorAssetIdentifier::Doctor,
                                .Sounds = {Sounds::WakeupVavuz, Sounds::AskLecter}, .ConfirmSoundInTheEnd = true,
                                .Phase = &UIStateCleaner::RegisterViewToGetClean<DoctorLecterHealState>}) {}
};

/// The shot falls to Doctor Lecter when those before are out of the game. It ends the heal.
class DoctorLecterShotPresenter final : public SeatAbilityPresenter<UseDoctorLecterPendingShotResponse, DoctorLecterShotAbilityRequest> {
public:
    DoctorLecterShotPresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::GodFatherShotPopup, .ConfirmSound = false,
                                .Phase = &UIStateCleaner::RegisterViewToGetClean<VavuzShotState>}) {}
private:
    void OnOffered() override { cleaner_->CleanState<DoctorLecterHealState>(); }
};

class DoctorHealPresenter final : public SeatAbilityPresenter<UseHealAbilityResponse, DoctorHealAbilityRequest> {
public:
    DoctorHealPresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::DoctorSavePopup, .Indicator = PlayerSelectorAssetIdentifier::Doctor,
                                .Sounds = {Sounds::DoctorWakeup, Sounds::AskDoctor}, .ConfirmSoundInTheEnd = true}) {}
};

class ProfessionalShotPresenter final : public SeatAbilityPresenter<UseProfessionalAbilityResponse, ProfessionalShotAbilityRequest> {
public:
    ProfessionalShotPresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::ProfessionalShotPopup, .Sounds = {Sounds::ProffessionalWakeup, Sounds::AskProffessional}}) {}
};

/// Whoever was muted bears a sign until the next night.
class PsychologistAbilityPresenter final : public SeatAbilityPresenter<UsePsychiatristMuteAbilityResponse, PsychiatristMuteRequest> {
public:
    PsychologistAbilityPresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::PsychologyPopup, .Indicator = PlayerSelectorAssetIdentifier::Psychologist,
                                .Sounds = {Sounds::PsychWakeup, Sounds::AskPsych}}) {}
private:
    void OnUsed(int player) override;
    Needs<PlayerInfoVornViewFactory> seats_;
};

class DetectivePresenter final : public SeatAbilityPresenter<UseInspectionAbilityResponse, DetectiveInspectionAbilityRequest> {
public:
    DetectivePresenter()
        : SeatAbilityPresenter({.Popup = GameplayPopupIdentifier::DetectiveAbilityPopup, .Indicator = PlayerSelectorAssetIdentifier::Detective,
                                .Sounds = {Sounds::DetectiveWakeup, Sounds::AskDetectiveInquiry}}) {}
    using SeatAbilityPresenter::Present;
    void Present(const GeneralResponseModel<InspectionResultResponse>& result);
    void Present(const RejoinResponseModel<InspectionResultResponse>&) {}
};

/// May ask for the roles of those who are out. They come with the morning's news.
class DiehardPresenter final : public AbilityPresenter {
public:
    void Present(const GeneralResponseModel<UseDieHardInquiryResponse>&);
    void Present(const RejoinResponseModel<UseDieHardInquiryResponse>&) {}
};

/// Shoots, or names a player's role.
class GodFatherChooseAbilityPresenter final : public AbilityPresenter {
public:
    void Present(const GeneralResponseModel<UseGodFatherAbilityResponse>& offer);
    void Present(const RejoinResponseModel<UseGodFatherAbilityResponse>&) {}

private:
    void SelectShoot(const std::vector<int>& players);
    void SelectRoleGuess(const std::vector<int>& players);
    void ChoosePlayerToGuessRole(int player, RoleType role);
};

}  // namespace match
