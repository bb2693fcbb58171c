#pragma once
#include "app/config/common_config_dto.h"

namespace app {

/// Gets the server's configuration, from the copy on the device as long as that is the current one, and hands it to the
/// features.
class CommonConfigDataCollector final : public engine::Object, public StartupConfiguration {
public:
    engine::Task<net::RawReply> Load() override;
    engine::Task<> HandleForceUpdateIfItsNeccessary() override;  // force_update_gate.cpp
    void ProcessCommonData(const CommonConfigDto& config);       // common_config_steps.cpp

private:
    engine::Task<net::RawReply> GetCommonServerConfig();
    bool ProcessCachedCopy();
    std::optional<engine::Task<net::RawReply>> request_;
};

}  // namespace app
