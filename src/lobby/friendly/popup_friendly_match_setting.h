#pragma once
#include <array>

#include "engine/view/widgets.h"
#include "ui/popups/base_popup.h"

namespace lobby {

/// The scenario and the speaking times of a friendly match. The choice is stored on the device, and counts in the rooms
/// that its player opens.
class Popup_FriendlyMatchSetting final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_FriendlyMatchSetting> type;
    void Setup();
    void OnClickLeftScenarioButton() { ChangeScenario(currentScenario_ - 1); }
    void OnClickRightScenarioButton() { ChangeScenario(currentScenario_ + 1); }

private:
    enum Time { Turn, Challenge, Defence };

    bool CanChoose(int scenario) const;
    void ChangeScenario(int next);
    void ShowScenario(int scenario, bool isChosen, double seconds);
    void Step(Time time, int seconds);
    void Store() const;
    void SubmitSetting();

    engine::Ref<engine::Node> scenariosView, allRolesObj;  // a card and a panel of roles for each scenario
    engine::Ref<engine::Node> steppers;                    // a row for each time
    engine::Ref<engine::Node> guestNote;                   // the owner's choice counts
    int firstComingSoonScenarioIndex = 0;
    double spacingAmount = 0;  // between the cards

    int currentScenario_ = 0;
    std::array<int, 3> times_{45, 20, 30};
    bool isChangingScenario_ = false;
};

}  // namespace lobby
