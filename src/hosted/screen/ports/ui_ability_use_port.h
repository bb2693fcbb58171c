#pragma once
#include "hosted/screen/ports/ui_port_controller.h"

namespace hosted {

/// Asks a person to use an ability, or shows how long others may.
class UIAbilityUsePort final : public UIPortController, public IAbilityUsePort {
public:
    void StartTimer(PhaseTime time, NightActionState state, int actorId, Done onEnd) override;
    void WaitForMayorAction(const SeatIds& defendants, PhaseTime time, Answer<int> answer) override;
    void WaitForDieHardInquiry(PhaseTime time, Answer<bool> answer) override;
};

}  // namespace hosted
