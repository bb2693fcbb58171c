#pragma once
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

namespace foundation {

/// How long each step of the start takes, counted from the launch. Marks may come from any thread. They stand in the
/// game's log, and in startup-timeline.csv among its data.
class StartupTimeline {
public:
    struct Sample {
        std::string Label;
        double Seconds;
        std::int64_t ManagedBytes;  // of memory in use
    };
    static void Reset();  // the launch
    static void Mark(const std::string& label);
    static void MarkOnce(const std::string& label);

    /// Marks a beginning and an end: `StartupTimeline::Scope shop("Shop");` or by hand, with the two below.
    class Scope {
    public:
        explicit Scope(std::string label) : label_(std::move(label)) { Begin(label_); }
        ~Scope() { End(label_); }
        Scope(const Scope&) = delete;

    private:
        std::string label_;
    };
    static void Begin(const std::string& label) { Mark(label + ".in"); }
    static void End(const std::string& label) { Mark(label + ".out"); }

    static std::vector<Sample> Entries();
    static std::filesystem::path OutputPath();
    static void Dump(const std::string& reason);
    static void DumpOnce(const std::string& reason);
    static std::string BuildCsv();
};

}  // namespace foundation
