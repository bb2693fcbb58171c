#pragma once
#include "ui/facades/facade_component.h"
#include "ui/facades/identifiers.h"

namespace social::groups {

/// Unlocks a level's option or offer on this device. Only the development console runs one at present.
class RewardComponent final : public ui::SwitchedFacadeComponent<ui::Identifiers::Reward> {
public:
    static const engine::TypeOf<RewardComponent> type;

    int GroupId = 0;

private:
    void Operation() override;
};

}  // namespace social::groups
