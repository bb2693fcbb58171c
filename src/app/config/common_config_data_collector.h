#pragma once
#include "app/startup/startup_configuration.h"
#include "foundation/config/common_config_dto.h"

namespace app {

using foundation::CommonConfigDto;

/// Reads the server's document. What can't be read is logged and left out; a document that is none throws.
CommonConfigDto GetCommonConfigsResponseData(const engine::Json& document);

/// Gets the server's configuration, from the copy on the device as long as that is the current one, and hands it to the
/// features.
class CommonConfigDataCollector final : public engine::Object, public StartupConfiguration {
public:
    CommonConfigDataCollector();

    engine::Task<net::RawReply> Load() override;
    engine::Task<> HandleForceUpdateIfItsNeccessary() override;  // force_update_gate.cpp
    void ProcessCommonData(const CommonConfigDto& config);       // common_config_steps.cpp

private:
    engine::Task<net::RawReply> GetCommonServerConfig();
    bool ProcessCachedCopy();
    std::optional<engine::Task<net::RawReply>> request_;
    std::optional<CommonConfigDto> current_;
};

}  // namespace app
