#pragma once
#include "match/roles/abilities/night_ability.h"

namespace match {

// What the roles do at night, in the order in which they wake.

/// The godfather's shot.
class VavuzShotAbilityViewManager final : public AbilityPresenter {
public:
    void Show(const std::vector<int>& availablePlayers);
};

/// The godfather's sixth sense: asks for a player, and then for a guess at that player's role.
class VavuzGuessRoleAbilityViewManager final : public AbilityPresenter {
public:
    void Show(const std::vector<int>& availablePlayers);

private:
    void AskForRole(int player);
    void ChoosePlayerToGuessRole(int player, RoleType role);
};

/// Has the godfather choose one of the two.
class GodFatherChooseAbilityPresenter final : public AbilityPresenter {
public:
    void Present(const UseGodFatherAbilityResponse& offer);

private:
    Needs<VavuzShotAbilityViewManager> shot_;
    Needs<VavuzGuessRoleAbilityViewManager> guess_;
};

/// Heals one of the vavuz, and shoots when the godfather is out of the game.
class DoctorLecterPresenter final : public AbilityPresenter {
public:
    void Present(const UseDoctorLecterVavuzPendingHealResponse& offer);
    void Present(const UseDoctorLecterPendingShotResponse& offer);
};

class NormalVavuzShotPresenter final : public AbilityPresenter {
public:
    void Present(const UseNormalVavuzPendingShotResponse& offer);
};

class DoctorHealPresenter final : public AbilityPresenter {
public:
    void Present(const UseHealAbilityResponse& offer);
};

class DetectivePresenter final : public AbilityPresenter {
public:
    void Present(const UseInspectionAbilityResponse& offer);
    void Present(const InspectionResultResponse& result);

private:
    void OnUsed(int player) override;
};

class ProfessionalShotPresenter final : public AbilityPresenter {
public:
    void Present(const UseProfessionalAbilityResponse& offer);
};

/// Whoever was muted bears a sign until the next night.
class PsychologistAbilityPresenter final : public AbilityPresenter {
public:
    void Present(const UsePsychiatristMuteAbilityResponse& offer);

private:
    void OnUsed(int player) override;
    Needs<PlayerInfoVornViewFactory> seats_;
};

/// May ask for the roles of those who are out. They come with the morning's news.
class DiehardPresenter final : public AbilityPresenter {
public:
    void Present(const UseDieHardInquiryResponse&);

private:
    void SelectInquiryChosen();
    void SelectInquiryDeclined() { PlayConfirm(); }
};

}  // namespace match
