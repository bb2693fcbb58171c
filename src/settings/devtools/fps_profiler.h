#pragma once
#include "engine/view/graphics.h"

namespace devtools {

/// Shows the frames per second, counted anew in each interval.
class FPSProfiler final : public engine::Component {
public:
    static const engine::TypeOf<FPSProfiler> type;

    void StartProfiling();
    /// Logs the mean, the least and the most since the start.
    void StopProfiling();

    void OnCreate() override;
    void OnFrame(double) override;

private:
    engine::Ref<engine::Label> text;
    double intervalDuration = 0.5;

    double lastFrameAt_ = 0;  // real time
    double intervalRemainingTime_ = 0;
    int intervalFrames_ = 0;
    int totalFrames_ = 0;
    bool isProfilingStarted_ = false;
    float fps_ = 0;
    float averageFPS_ = 0;
    float minFPS_ = 0;
    float maxFPS_ = 0;
};

}  // namespace devtools
