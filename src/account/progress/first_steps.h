#pragma once
#include "account/progress/forced_start_highlight.h"

namespace account {

/// Leads a new player over the home page: first the profile, then the reward for it, then the start button. Lies on the
/// page:
///
///     "FirstSteps": {"start": "Start"}
class FirstSteps final : public engine::Component {
public:
    static const engine::TypeOf<FirstSteps> type;
    void OnStart() override;
    void OnDestroy() override;

private:
    void AskForProfile();
    void ShowLightOnlyAtHome();
    engine::Task<> ShowRewardAndStart();
    engine::Ref<engine::Button> start;
    engine::Ref<ForcedStartHighlight> highlight_;
    bool isRunning_ = false;
};

}  // namespace account
