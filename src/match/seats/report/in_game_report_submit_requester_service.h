#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace match {

struct SubmitReportDto {
    std::vector<int> Reasons;
    int Reported = 0;  // ids on the main server
    std::string Reporter, Description;
};

struct InGameReportSubmitRequesterService : foundation::Service {
    /// True when the server has accepted the report.
    virtual engine::Task<bool> SendRequest(SubmitReportDto reportDto, std::string matchId) = 0;
};

class InGameReportSubmitRequestImplementation final : public engine::Object, public InGameReportSubmitRequesterService {
public:
    engine::Task<bool> SendRequest(SubmitReportDto reportDto, std::string matchId) override;
};

}  // namespace match
