#include "foundation/diagnostics/probes.h"

#include <algorithm>

#include "engine/kernel/world.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

class DiagnosticsDriver final : public engine::Component {
public:
    void OnFrame(double) override {
        const double now = engine::Loop::Get().real.now, seconds = now - std::exchange(last_, now);
        MetaReadinessProbe::Tick(seconds);
        FrameTimingProbe::Tick(seconds);
    }

private:
    double last_ = engine::Loop::Get().real.now;
};

}  // namespace

void InstallDiagnosticsDriver() {
    engine::World::Get().Lasting().AddChild("DiagnosticsDriver").Add<DiagnosticsDriver>();
}

void MetaReadinessProbe::Notify(std::size_t part, const char* label) {
    if (!std::exchange(ready[part], true)) StartupTimeline::Mark(label);
}

void MetaReadinessProbe::Tick(double unscaledDeltaTime) {
    if (reported) return;
    const bool all = std::all_of(ready.begin(), ready.end(), [](bool part) { return part; });
    if (all && !std::exchange(content_reported, true)) StartupTimeline::Mark("Meta.ContentReady");
    smooth_frames = all && unscaledDeltaTime <= SmoothFrameSeconds ? smooth_frames + 1 : 0;
    if (smooth_frames < RequiredSmoothFrames) return;
    reported = true;
    StartupTimeline::Mark("Meta.Usable");
    StartupTimeline::DumpOnce("MetaUsable");
}

void MetaReadinessProbe::Reset() {
    ready = {};
    content_reported = reported = false;
    smooth_frames = 0;
}

void FrameTimingProbe::BeginTransition(const std::string& label) {
    Flush();
    current = label;
    remaining = WindowFrames;
}

void FrameTimingProbe::Tick(double unscaledDeltaTime) {
    if (remaining == 0) return;
    window.push_back(unscaledDeltaTime);
    if (--remaining == 0) Flush();
}

void FrameTimingProbe::Flush() {
    remaining = 0;
    auto times = std::exchange(window, {});
    if (times.empty()) return;
    std::sort(times.begin(), times.end());
    const std::size_t count = times.size(), p95 = std::min(count * 95 / 100, count - 1);
    const auto janks = std::count_if(times.begin(), times.end(), [](double time) { return time > JankSeconds; });
    char text[160];
    std::snprintf(text, sizeof text, " frames=%zu median_ms=%.1f p95_ms=%.1f worst_ms=%.1f over33=%td", count,
                  times[count / 2] * 1000, times[p95] * 1000, times.back() * 1000, janks);
    LogInfo("[FRAME] page=" + current + text);
}

}  // namespace foundation
