/*
 * Checks the probes that measure the start, the readiness of the home page and the smoothness of
 * page changes. Frames are fed in with chosen lengths, and results are read from a written table,
 * from the probes' answers or from log lines caught by the fixture. The timeline is reached
 * through static functions, so the fixture resets it before each test.
 */
#include <fstream>

#include "foundation/diagnostics/probes.h"
#include "foundation/diagnostics/startup_timeline.h"
#include "foundation/util/log.h"
#include "test/support/game_test.h"

namespace foundation {
namespace {

struct Diagnostics : test::GameTest {
    Diagnostics() {
        logReader = [this](LogLevel, const std::string& line) { log.push_back(line); };
        StartupTimeline::Reset();
    }
    // The reader holds this, so it has to go before the fixture does.
    ~Diagnostics() override { logReader = nullptr; }
    std::vector<std::string> log;
};

TEST_F(Diagnostics, TheTimelineIsATable) {
    StartupTimeline::Mark("a,b");
    StartupTimeline::MarkOnce("say \"x\"");
    StartupTimeline::MarkOnce("say \"x\"");
    { StartupTimeline::Scope scope("Shop"); }
    StartupTimeline::DumpOnce("Test");
    StartupTimeline::DumpOnce("Test");
    std::ifstream file(StartupTimeline::OutputPath());
    std::vector<std::string> labels;
    // Three nested searches from the right cut off the last three columns. Commas inside a quoted
    // label, as in "a,b", are thereby left alone.
    for (std::string line; std::getline(file, line);)
        labels.push_back(line.substr(0, line.rfind(',', line.rfind(',', line.rfind(',') - 1) - 1)));
    // A repeated MarkOnce or DumpOnce adds no row, a Scope adds one at each end, and quotes within
    // a label are doubled.
    EXPECT_EQ(labels,
              (std::vector<std::string>{"index,label", "0,Process.SubsystemRegistration", "1,\"a,b\"",
                                        "2,\"say \"\"x\"\"\"", "3,Shop.in", "4,Shop.out", "5,Timeline.Dump:Test"}));
}

TEST_F(Diagnostics, HomeIsReadyWhenItRunsSmoothly) {
    auto tick = [](int frames, double seconds) {
        while (frames-- > 0)
            MetaReadinessProbe::Tick(seconds);
    };
    MetaReadinessProbe::NotifyMainMenuLoaded();
    MetaReadinessProbe::NotifyCtaInteractable();
    MetaReadinessProbe::NotifyTouchUnblocked();
    // Sixty smooth frames are of no use while the HUD is still missing.
    tick(60, 0.01);
    EXPECT_FALSE(MetaReadinessProbe::IsContentReady());
    MetaReadinessProbe::NotifyHudPopulated();
    tick(29, 0.01);
    // The 50 ms frame starts the count anew: 29 smooth frames before it and 29 after are not
    // enough, and the 30th in a row makes the page ready.
    tick(1, 0.05);
    tick(29, 0.01);
    EXPECT_TRUE(MetaReadinessProbe::IsContentReady() && !MetaReadinessProbe::IsReady());
    tick(1, 0.01);
    EXPECT_TRUE(MetaReadinessProbe::IsReady());
}

TEST_F(Diagnostics, APageChangeIsMeasured) {
    InstallDiagnosticsDriver();
    FrameTimingProbe::BeginTransition("Shop");
    log.clear();
    // Sorted, the frames last 10, 20 and 40 ms: the middle is 20, and 40 is both the worst and the
    // only one over 33. The next BeginTransition ends the page and writes its line.
    loop.Frame(0.02);
    loop.Frame(0.04);
    loop.Frame(0.01);
    FrameTimingProbe::BeginTransition("Home");
    EXPECT_EQ(log,
              std::vector<std::string>{"[FRAME] page=Shop frames=3 median_ms=20.0 p95_ms=40.0 worst_ms=40.0 over33=1"});
    // A page is also closed by itself after 60 frames, so the last 10 of these 70 add nothing.
    for (int i = 0; i < 70; ++i)
        loop.Frame(0.01);
    EXPECT_EQ(log.size(), 2u);
    EXPECT_EQ(log.back(), "[FRAME] page=Home frames=60 median_ms=10.0 p95_ms=10.0 worst_ms=10.0 over33=0");
}

}  // namespace
}  // namespace foundation
