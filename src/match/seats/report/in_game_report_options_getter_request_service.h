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

struct InGameReportOptionsGetterRequestService : foundation::Service {
    /// The reasons to report a player, or a game master. Those that couldn't be fetched are missing.
    virtual engine::Task<std::vector<InGameReportOption>> GetOrSendRequest(bool isIncludeGod) = 0;
};

class InGameReportOptionsGetterRequesterImplementation final : public engine::Object,
                                                               public InGameReportOptionsGetterRequestService {
public:
    engine::Task<std::vector<InGameReportOption>> GetOrSendRequest(bool isIncludeGod) override;

private:
    std::map<std::string, std::vector<InGameReportOption>> cache_;  // by list; a failed request leaves no entry
};

}  // namespace match
