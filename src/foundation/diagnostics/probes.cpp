/*
 * Turns frame times into two kinds of report: the moment when all four parts of the home screen
 * are there and it runs smoothly, and a summary of the frames after a page change. A component on
 * a lasting node passes the real time since its last frame to both probes. Their progress lives in
 * two state services, which the static methods share. Readiness is reported once until Reset,
 * while a timing window ends when it is full or the next transition begins.
 */
#include "foundation/diagnostics/probes.h"

#include <algorithm>

#include "engine/kernel/world.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

struct Readiness final : StateService<Readiness> {
    std::array<bool, 4> parts{};
    bool contentReported = false;
    bool reported = false;
    int smoothFrames = 0;
};

struct FrameTiming final : StateService<FrameTiming> {
    std::string current;
    std::size_t remaining = 0;
    std::vector<double> window;
};

class DiagnosticsDriver final : public engine::Component {
public:
    void OnFrame(double) override {
        // The exchange stores the new time and gives the old one, so seconds is the span since the
        // previous frame.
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

bool MetaReadinessProbe::IsContentReady() { return Readiness::Get().contentReported; }
bool MetaReadinessProbe::IsReady() { return Readiness::Get().reported; }

void MetaReadinessProbe::Notify(std::size_t part, const char* label) {
    // Marks the first notice of a part, and repeated ones do nothing until Reset. The index must
    // lie within 0 to 3.
    if (!std::exchange(Readiness::Get().parts[part], true)) StartupTimeline::Mark(label);
}

void MetaReadinessProbe::Tick(double unscaledDeltaTime) {
    auto& state = Readiness::Get();
    if (state.reported) return;
    const bool allReady = std::ranges::all_of(state.parts, std::identity());
    if (allReady && !std::exchange(state.contentReported, true)) StartupTimeline::Mark("Meta.ContentReady");
    // One slow frame sets the count back to 0: after 29 smooth frames, one of 0.040 s means that
    // thirty more are needed.
    state.smoothFrames = allReady && unscaledDeltaTime <= SmoothFrameSeconds ? state.smoothFrames + 1 : 0;
    if (state.smoothFrames < RequiredSmoothFrames) return;
    state.reported = true;
    StartupTimeline::Mark("Meta.Usable");
    StartupTimeline::DumpOnce("MetaUsable");
}

void MetaReadinessProbe::Reset() {
    auto& state = Readiness::Get();
    state.parts = {};
    state.contentReported = false;
    state.reported = false;
    state.smoothFrames = 0;
}

void FrameTimingProbe::BeginTransition(const std::string& label) {
    // Has to come before the new label is set, so that a window cut short is logged under its own
    // page.
    Flush();
    FrameTiming::Get().current = label;
    FrameTiming::Get().remaining = WindowFrames;
}

void FrameTimingProbe::Tick(double unscaledDeltaTime) {
    auto& state = FrameTiming::Get();
    if (state.remaining == 0) return;
    state.window.push_back(unscaledDeltaTime);
    if (--state.remaining == 0) Flush();
}

void FrameTimingProbe::Flush() {
    auto& state = FrameTiming::Get();
    state.remaining = 0;
    auto times = std::exchange(state.window, {});
    if (times.empty()) return;
    std::sort(times.begin(), times.end());
    // Ranks in the sorted times: 60 frames give index 57 here and 30 for the median, a single
    // frame gives 0 for both.
    const std::size_t count = times.size(), p95 = std::min(count * 95 / 100, count - 1);
    const auto janks = std::count_if(times.begin(), times.end(), [](double time) { return time > JankSeconds; });
    LogInfo("[FRAME] page={} frames={} median_ms={:.1f} p95_ms={:.1f} worst_ms={:.1f} over33={}", state.current, count,
            times[count / 2] * 1000, times[p95] * 1000, times.back() * 1000, janks);
}

}  // namespace foundation
