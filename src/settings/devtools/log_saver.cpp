/*
 * Collects the lines of LogStream in a list and hands them as one JSON text to the processor that
 * the mode selects. A full batch, a pause and quitting all go through SaveLogs, which empties the
 * list and raises the batch number. Once isActive is false, nothing more is collected or saved.
 */
#include "settings/devtools/log_saver.h"

#include <execinfo.h>

#include "engine/app/app.h"
#include "engine/kernel/clock.h"
#include "foundation/data/data_manager.h"

using namespace engine;

namespace devtools {

const TypeOf<LogSaver> LogSaver::type{"Zolvane.Dev.LogSaver",
                                      {Field("isActive", &LogSaver::isActive), Field("logLength", &LogSaver::logLength),
                                       Field("batchSize", &LogSaver::batchSize)}};

namespace {

/// One line for each caller: its program and the offset in it, which addr2line turns into a line of source.
std::string StackTrace() {
    constexpr int kMostFrames = 24;
    void* frames[kMostFrames];
    const int count = backtrace(frames, kMostFrames);
    // backtrace_symbols allocates the pointers and their texts as one block, so a single free
    // releases both. It gives null on failure, and the trace then stays empty.
    const std::unique_ptr<char*, decltype(&std::free)> symbols(backtrace_symbols(frames, count), std::free);
    std::string trace;
    for (int i = 0; symbols && i < count; ++i)
        trace += std::string(symbols.get()[i]) + "\n";
    return trace;
}

std::unique_ptr<BaseLogProcessor> MakeProcessor(LogSaverMode mode) {
    if (mode == LogSaverMode::Online) return std::make_unique<OnlineLogProcessor>();
    if (mode == LogSaverMode::Hybrid) return std::make_unique<HybridLogProcessor>();
    return std::make_unique<OfflineLogProcessor>();
}

}  // namespace

void LogSaver::OnCreate() {
    // An inactive saver subscribes to nothing, so setting isActive later does not start it.
    if (!isActive) return GetNode().SetActive(false);
    LogStream::Get().received.Add(this, &LogSaver::Collect);
    App::quitting.Add(this, &LogSaver::SaveLogs);
    App::paused.Add(this, [this](bool paused) {
        if (paused) SaveLogs();
    });
}

void LogSaver::SetMode(LogSaverMode mode) {
    logSavingMode_ = mode;
    logProcessor_ = MakeProcessor(mode);
    // A new processor is inactive, and an online one would drop its batches. The check on the next
    // line may still replace it or switch the saver off.
    logProcessor_->SetIsActive(true);
    CheckIfShouldDeactivateAndHandleLogProcessorActiavtions();
}

// Offline passes without the flag, and the other modes pass when it is 1. Otherwise Hybrid gets a
// file processor and goes on, while Online clears isActive, the one case that returns true.
bool LogSaver::CheckIfShouldDeactivateAndHandleLogProcessorActiavtions() {
    if (logSavingMode_ == LogSaverMode::Offline || foundation::Data<foundation::IsLiveLoggingActive>() == 1)
        return false;
    if (logSavingMode_ == LogSaverMode::Hybrid) {
        logProcessor_ = MakeProcessor(LogSaverMode::Offline);
        return false;
    }
    isActive = false;
    return true;
}

void LogSaver::SetLogCategory(LogCategory category, std::string targetId, std::string secondaryId) {
    logCategory_ = category;
    matchID_ = std::move(targetId);
    playerID_ = std::move(secondaryId);
}

void LogSaver::Collect(const LogMessage& message) {
    // The flag check only clears isActive, so the subscription ends here, with the next message.
    if (!isActive) return LogStream::Get().received.Remove(this);
    if (saving_) return;  // or a write that fails would cause the next one
    std::string line = EnumName(message.type) + " :: " + message.text;
    if (logLength == LogLength::WithStackTrace) line += " :: " + StackTrace();
    logs_.emplace_back(std::move(line));
    if (++logCounter_ < batchSize) return;
    SaveLogs();
    // Only a full batch resets the count. With a batchSize of 1000 and a pause after 400 messages,
    // the pause saves 400 and the next full batch holds 600.
    logCounter_ = 0;
}

std::string LogSaver::GetThisBatchName() const {
    const char* length = logLength == LogLength::Normal ? "_short_" : "_long_";
    // The counter at the end keeps apart two batches that are saved within the same second.
    return fmt::format("LOG_{}{}{}", UnixSeconds(), length, pauseCounter_);
}

void LogSaver::SaveLogs() {
    if (!isActive) return;
    saving_ = true;
    Guarded("saving the log", [&] {
        // The exchange empties logs_ before Save runs, so a batch whose save throws is not kept
        // for the next one.
        logProcessor_->Save(
            {GetThisBatchName(), Json(std::exchange(logs_, {})).Text(), logCategory_, matchID_, playerID_});
    });
    saving_ = false;
    ++pauseCounter_;
}

}  // namespace devtools
