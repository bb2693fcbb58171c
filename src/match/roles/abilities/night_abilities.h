#pragma once
#include "match/roles/abilities/night_ability.h"

namespace match {

// What the roles do at night, in the order in which they wake.

/// Shoots, or names a player's role.
class GodFatherChooseAbilityPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseGodFatherAbilityResponse>& offer);

private:
    void SelectShoot(const std::vector<int>& players);
    void SelectRoleGuess(const std::vector<int>& players);
    void AskForRole(int player);
    void ChoosePlayerToGuessRole(int player, RoleType role);
};

/// Heals one of the vavuz, and shoots when the godfather is out of the game.
class DoctorLecterPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseDoctorLecterVavuzPendingHealResponse>& offer);
    void Present(const GeneralResponseModel<UseDoctorLecterPendingShotResponse>& offer);
};

class NormalVavuzShotPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseNormalVavuzPendingShotResponse>& offer);
};

class DoctorHealPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseHealAbilityResponse>& offer);
};

class DetectivePresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseInspectionAbilityResponse>& offer);
    void Present(const GeneralResponseModel<InspectionResultResponse>& result);

private:
    void OnUsed(int player) override { inspected_ = player; }
    int inspected_ = GameModel::kNobody;  // the answer doesn't name the player
};

class ProfessionalShotPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseProfessionalAbilityResponse>& offer);
};

/// Whoever was muted bears a sign until the next night.
class PsychologistAbilityPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UsePsychiatristMuteAbilityResponse>& offer);

private:
    void OnUsed(int player) override;
    Needs<PlayerInfoVornViewFactory> seats_;
};

/// May ask for the roles of those who are out. They come with the morning's news.
class DiehardPresenter final : public AbilityPresenter {
public:
    using AbilityPresenter::Present;
    void Present(const GeneralResponseModel<UseDieHardInquiryResponse>&);

private:
    void SelectInquiryChosen();
    void SelectInquiryDeclined() { PlayConfirm(); }
};

}  // namespace match
