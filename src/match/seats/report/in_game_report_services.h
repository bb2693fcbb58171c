#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace match {

/// A reason for a report.
struct InGameReportOption {
    int Id = 0, Index = 0;  // a report names the index
    std::string Uuid, Name, Description;
    FIELDS(kSnakeCase, kLenient, Id, Uuid, Name, Index, Description)
};
/// The server's names of the two reasons that fit only a player, and only a game master.
inline constexpr const char *kRoleClaimReason = "اطلاق نقش", *kUnfairReason = "رفتار نا عادلانه";

struct SubmitReportDto {
    std::vector<int> Reasons;
    int Reported = 0;  // ids on the main server
    std::string Reporter, Description;
};

struct InGameReportOptionsGetterRequestService : foundation::Service {
    /// The reasons to report a player, or a game master. Those that couldn't be fetched are missing.
    virtual engine::Task<std::vector<InGameReportOption>> GetOrSendRequest(bool isIncludeGod) = 0;
};

struct InGameReportSubmitRequesterService : foundation::Service {
    /// True when the server has accepted the report.
    virtual engine::Task<bool> SendRequest(SubmitReportDto reportDto, std::string matchId) = 0;
};

class InGameReportOptionsGetterRequesterImplementation final : public engine::Object,
                                                               public InGameReportOptionsGetterRequestService {
public:
    engine::Task<std::vector<InGameReportOption>> GetOrSendRequest(bool isIncludeGod) override;

private:
    std::map<std::string, std::vector<InGameReportOption>> cache_;  // by list; a failed request leaves no entry
};

class InGameReportSubmitRequestImplementation final : public engine::Object, public InGameReportSubmitRequesterService {
public:
    engine::Task<bool> SendRequest(SubmitReportDto reportDto, std::string matchId) override;
};

}  // namespace match
