/*
 * Declares the seat choices that a person answers on the screen. Each request returns at once and
 * delivers its result later through the callbacks passed in.
 */
#pragma once
#include "hosted/screen/ports/ui_port_controller.h"

namespace hosted {

/// Asks a person to choose among seats.
class UIPlayerSelectionPort final : public UIPortController, public IPlayerSelectionPort {
public:
    void WaitForSelectPlayer(const Selection& selection, Answer<int> answer) override;
    void WaitForSelectAbility(const Selection& selection, const std::vector<RoleList>& roles,
                              Answer<int, RoleList> answer) override;
    void WaitForHealAndShot(const Selection& heal, const Selection& shot, Answer<int> onHeal,
                            Answer<int> onShot) override;
    void WaitForGuessRole(const Selection& selection, const std::vector<RoleList>& roles,
                          Answer<int, RoleList> answer) override;

private:
    // Confirms the choice in the title; called before the answer is passed on.
    void ShowChoice(NightActionState state, int seat);
    // The second half of WaitForGuessRole, run once a seat has been answered.
    void AskForRole(int seat, const std::vector<RoleList>& roles, Answer<int, RoleList> answer);
};

}  // namespace hosted
