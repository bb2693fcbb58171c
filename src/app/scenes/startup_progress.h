#pragma once
#include <algorithm>

namespace app {

enum class StartupStage { Connecting, SigningIn, LoadingData, EnteringGame };

/// How far the start is, for the bar that shows it. It never goes back, except when another bar begins.
class StartupProgress {
public:
    static void Report(StartupStage stage) { Stage = std::max(Stage, stage); }
    /// How far the home scene is loaded, 0 to 1.
    static void ReportSceneLoad(float progress) {
        Report(StartupStage::EnteringGame);
        SceneLoadProgress = std::max(SceneLoadProgress, std::clamp(progress, 0.f, 1.f));
    }
    /// The bar jumps to its end.
    static void ForceComplete() {
        ReportSceneLoad(1);
        IsForcedComplete = true;
    }
    static void Reset() {
        Stage = StartupStage::Connecting;
        SceneLoadProgress = DisplayedProgress = 0;
        IsForcedComplete = false;
    }
    static bool IsDisplayComplete() { return !HasView || DisplayedProgress >= 0.999f; }

    static inline StartupStage Stage = StartupStage::Connecting;
    static inline float SceneLoadProgress = 0;
    static inline bool IsForcedComplete = false;
    static inline float DisplayedProgress = 0;  // what the bar shows now
    static inline bool HasView = false;         // there is a bar
};

}  // namespace app
