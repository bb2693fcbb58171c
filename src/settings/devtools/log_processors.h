#pragma once
#include <filesystem>
#include <string>

namespace devtools {

enum class LogCategory { Default, Meta, Gameplay };

struct LogBatch {
    std::string name;
    std::string content;  // a JSON array of lines
    LogCategory category = LogCategory::Default;
    std::string matchId, playerId;
};

/// Where the log saver puts a full batch.
class BaseLogProcessor {
public:
    virtual ~BaseLogProcessor() = default;
    bool IsActive() const { return isActive_; }
    void SetIsActive(bool isActive) { isActive_ = isActive; }
    virtual void Save(const LogBatch& batch) = 0;

private:
    bool isActive_ = false;
};

/// Writes one file for each batch into the data folder, active or not.
class OfflineLogProcessor final : public BaseLogProcessor {
public:
    void Save(const LogBatch& batch) override;
    static std::filesystem::path GetLogTargetPath(const std::string& name);
};

/// Uploads each batch while it is active. One that fails is dropped.
class OnlineLogProcessor final : public BaseLogProcessor {
public:
    void Save(const LogBatch& batch) override;
};

/// Both. It uploads only while it is active.
class HybridLogProcessor final : public BaseLogProcessor {
public:
    void Save(const LogBatch& batch) override;

private:
    OnlineLogProcessor onlineLogProcessor_;
    OfflineLogProcessor offlineLogProcessor_;
};

}  // namespace devtools
