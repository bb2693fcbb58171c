#pragma once
#include <algorithm>

#include "foundation/services/state_service.h"

namespace app {

enum class StartupStage { Connecting, SigningIn, LoadingData, EnteringGame };

/// How far the start is, for the bar that shows it. It never goes back, except when another bar begins.
class StartupProgress final : public foundation::StateService<StartupProgress> {
public:
    void Report(StartupStage stage) { Stage = std::max(Stage, stage); }
    /// How far the home scene is loaded, 0 to 1.
    void ReportSceneLoad(float progress) {
        Report(StartupStage::EnteringGame);
        SceneLoadProgress = std::max(SceneLoadProgress, std::clamp(progress, 0.f, 1.f));
    }
    /// The bar jumps to its end.
    void ForceComplete() {
        ReportSceneLoad(1);
        IsForcedComplete = true;
    }
    void Reset() {
        Stage = StartupStage::Connecting;
        SceneLoadProgress = DisplayedProgress = 0;
        IsForcedComplete = false;
    }
    bool IsDisplayComplete() const { return !HasView || DisplayedProgress >= kFullBar; }

    StartupStage Stage = StartupStage::Connecting;
    float SceneLoadProgress = 0;
    bool IsForcedComplete = false;
    float DisplayedProgress = 0;  // what the bar shows now
    bool HasView = false;         // there is a bar

private:
    static constexpr float kFullBar = 0.999f;
};

}  // namespace app
