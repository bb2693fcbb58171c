/*
 * Fetches the reasons for a report from the server, list by list, and keeps them for later calls.
 */
#include "match/seats/report/in_game_report_options_getter_request_service.h"

#include "net/http/main_server_request.h"

using engine::Task;

namespace match {
namespace {

struct InGameReportOptionsGetterRequest : net::Request<std::vector<InGameReportOption>> {
    explicit InGameReportOptionsGetterRequest(const std::string& list) : Request(GET, Path("/api/reason/?t={}", list)) {
        SetHandleError(false);
    }
};

}  // namespace

Task<std::vector<InGameReportOption>> InGameReportOptionsGetterRequesterImplementation::GetOrSendRequest(
    bool isIncludeGod) {
    std::vector<InGameReportOption> options;
    // Both lists are used whatever the flag says; it only decides which reason is removed at the
    // end.
    for (const char* list : {"player", "god"}) {
        if (!cache_.contains(list)) {
            auto response = co_await InGameReportOptionsGetterRequest(list).Send();
            // Skips just this list and caches nothing, so the next call asks for it again.
            if (!response) continue;
            cache_[list] = *response;
        }
        options.insert(options.end(), cache_[list].begin(), cache_[list].end());
    }
    // Filters the joined copy, which leaves the cache complete for a call with the other flag.
    const std::string unfit = isIncludeGod ? kRoleClaimReason : kUnfairReason;
    std::erase_if(options, [&](auto& option) { return option.Name == unfit; });
    co_return options;
}

}  // namespace match
