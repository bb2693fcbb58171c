/*
 * Counts frames over an interval of real time and shows the rate in a label. While profiling is
 * on, each frame also feeds the latest rate into a running minimum, maximum and mean, which
 * StopProfiling logs.
 */
#include "settings/devtools/fps_profiler.h"

#include <limits>

#include "foundation/util/log.h"

using namespace engine;

namespace devtools {

const TypeOf<FPSProfiler> FPSProfiler::type{
    "Ostrel.DevelopmentConsole.Development.Panel.FPSProfiler",
    {Field("text", &FPSProfiler::text), Field("intervalDuration", &FPSProfiler::intervalDuration)}};

void FPSProfiler::OnCreate() {
    intervalRemainingTime_ = intervalDuration;
    lastFrameAt_ = Loop::Get().real.now;
}

void FPSProfiler::OnFrame(double) {
    const double now = Loop::Get().real.now;
    ++intervalFrames_;
    intervalRemainingTime_ -= now - std::exchange(lastFrameAt_, now);
    if (intervalRemainingTime_ <= 0) {
        // 30 frames counted with a duration of 0.5 give 60.
        fps_ = float(std::exchange(intervalFrames_, 0) / intervalDuration);
        intervalRemainingTime_ = intervalDuration;
        text->SetText(fmt::format("{:g}", fps_));
    }
    if (!isProfilingStarted_) return;
    ++totalFrames_;
    minFPS_ = std::min(minFPS_, fps_);
    maxFPS_ = std::max(maxFPS_, fps_);
    // A running mean needs no stored sum: 60 in the first frame and 30 in the second give 60 + (30
    // - 60) / 2 = 45.
    averageFPS_ += (fps_ - averageFPS_) / float(totalFrames_);
}

void FPSProfiler::StartProfiling() {
    totalFrames_ = 0;
    // The largest float, so that the first profiled frame replaces it.
    minFPS_ = std::numeric_limits<float>::max();
    averageFPS_ = 0;
    maxFPS_ = 0;
    isProfilingStarted_ = true;
}

void FPSProfiler::StopProfiling() {
    isProfilingStarted_ = false;
    foundation::LogInfo("Average: {:g} | Min: {:g} | Max: {:g}", averageFPS_, minFPS_, maxFPS_);
}

}  // namespace devtools
