/*
 * Collects labelled times with the heap use at each, logs them as they come and writes them
 * together as a CSV table. A mutex guards the list of samples. Methods that call Mark release it
 * first, since Mark locks it again and a std::mutex can't be taken twice by one thread. Reset
 * restarts the clock, clears the list and sets the first mark.
 */
#include "foundation/diagnostics/startup_timeline.h"

#include <malloc.h>

#include <chrono>
#include <fstream>
#include <mutex>
#include <set>

#include "engine/app/app.h"
#include "engine/device/store.h"
#include "foundation/util/log.h"

namespace foundation {
namespace {

using Clock = std::chrono::steady_clock;

struct Timeline {
    std::mutex lock;
    Clock::time_point start = Clock::now();
    std::vector<StartupTimeline::Sample> samples;
    std::set<std::string> once;
    bool dumped = false;
} timeline;

void Emit(const std::string& line) { LogInfo("[BOOT] {}", line); }

// Wraps a label that holds a comma or a quote, and doubles its inner quotes: a"b becomes "a""b".
std::string Quoted(const std::string& label) {
    if (label.find_first_of(",\"") == std::string::npos) return label;
    std::string quoted = "\"";
    for (char c : label)
        quoted += c == '"' ? "\"\"" : std::string(1, c);
    return quoted + '"';
}

}  // namespace

void StartupTimeline::Reset() {
    {
        std::lock_guard lock(timeline.lock);
        timeline.start = Clock::now();
        timeline.samples.clear();
        timeline.once.clear();
        timeline.dumped = false;
    }
    static bool hooked = false;
    // The flag outlives a Reset, so the hook is added once and quitting doesn't dump several
    // times.
    if (!std::exchange(hooked, true)) engine::App::quitting.Add([] { Dump("ApplicationQuit"); });
    Mark("Process.SubsystemRegistration");
}

void StartupTimeline::Mark(const std::string& label) {
    const auto memory = std::int64_t(mallinfo2().uordblks);
    double seconds = 0;
    {
        std::lock_guard lock(timeline.lock);
        seconds = std::chrono::duration<double>(Clock::now() - timeline.start).count();
        timeline.samples.push_back({label, seconds, memory});
    }
    Emit(fmt::format("{} {:.4f}", label, seconds));
}

void StartupTimeline::MarkOnce(const std::string& label) {
    {
        std::lock_guard lock(timeline.lock);
        // For a label already in the set, insert gives false and nothing is marked until Reset
        // clears the set.
        if (!timeline.once.insert(label).second) return;
    }
    Mark(label);
}

std::vector<StartupTimeline::Sample> StartupTimeline::Entries() {
    std::lock_guard lock(timeline.lock);
    return timeline.samples;
}

std::filesystem::path StartupTimeline::OutputPath() { return engine::Folders::Persistent() / "startup-timeline.csv"; }

void StartupTimeline::DumpOnce(const std::string& reason) {
    // Dump itself neither checks nor sets this flag, so the one at quitting still runs and
    // overwrites the earlier file.
    if (!std::exchange(timeline.dumped, true)) Dump(reason);
}

void StartupTimeline::Dump(const std::string& reason) {
    if (Entries().empty()) return;
    // Marked before the table is built, so the dump shows up in its own output.
    Mark("Timeline.Dump:" + reason);
    const std::string csv = BuildCsv();
    // With an error code the call doesn't throw; a folder that couldn't be made shows as a failed
    // write below.
    std::error_code error;
    std::filesystem::create_directories(OutputPath().parent_path(), error);
    std::ofstream file(OutputPath());
    if (file << csv << std::flush)
        Emit(reason + " -> " + OutputPath().string() + "\n" + csv);
    else
        Emit("write failed: " + std::generic_category().message(errno));
}

std::string StartupTimeline::BuildCsv() {
    std::string csv = "index,label,t_seconds,delta_ms,managed_mb\n";
    double before = 0;
    int index = 0;
    for (auto& sample : Entries()) {
        // The delta counts from the previous row: 1.0 s followed by 1.2 s gives 200.0 ms. The
        // first row counts from zero.
        csv += fmt::format("{},{},{:.4f},{:.1f},{:.2f}\n", index++, Quoted(sample.Label), sample.Seconds,
                           (sample.Seconds - before) * 1000, double(sample.ManagedBytes) / 1048576);
        before = sample.Seconds;
    }
    return csv;
}

}  // namespace foundation
