#pragma once
#include "engine/kernel/type.h"
#include "settings/devtools/log_processors.h"
#include "settings/devtools/log_stream.h"

namespace devtools {

enum class LogSaverMode { Offline, Online, Hybrid };
enum class LogLength { Normal, WithStackTrace };

/// Collects the log into batches, and saves one when it is full, when the game is paused and when it quits. It begins
/// in the mode Offline.
class LogSaver final : public engine::Component {
public:
    static const engine::TypeOf<LogSaver> type;

    bool isActive = true;
    LogLength logLength = LogLength::Normal;
    int batchSize = 1000;

    /// Uploads need the live-logging flag of the player's profile. Without it, Hybrid only writes files, and Online
    /// switches the saver off.
    void SetMode(LogSaverMode mode);
    /// For the batches that are saved from now on.
    void SetLogCategory(LogCategory category, std::string targetId, std::string secondaryId);
    void SaveLogs();
    std::string GetThisBatchName() const;
    /// The check of the live-logging flag. True when it has switched the saver off.
    bool CheckIfShouldDeactivateAndHandleLogProcessorActiavtions();

    void OnCreate() override;

private:
    void Collect(const LogMessage& message);

    LogSaverMode logSavingMode_ = LogSaverMode::Offline;
    LogCategory logCategory_ = LogCategory::Default;
    std::string matchID_, playerID_;
    engine::Json::List logs_;
    int pauseCounter_ = 0;  // batches saved
    int logCounter_ = 0;    // messages since the last full batch
    bool saving_ = false;
    std::unique_ptr<BaseLogProcessor> logProcessor_ = std::make_unique<OfflineLogProcessor>();
};

}  // namespace devtools
