/*
 * Sends a report for a reason known only by its name, looking up the index first. It goes straight
 * to the requester, so InGameReports records no history and shows no toast for it.
 */
#include "match/seats/report/report_for.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/retry_pause.h"
#include "match/seats/report/in_game_report_options_getter_request_service.h"

using foundation::ServiceLocator;

namespace match {

engine::Task<bool> SendReportFor(std::string reason, SubmitReportDto report) {
    constexpr int kMostQuestions = 4;
    constexpr double kLongestPause = 4;
    const std::string match = foundation::Data<foundation::RiziMatchId>();
    foundation::RetryPause pause(kLongestPause);
    // An empty list and one without the reason are treated alike. There are at most four questions
    // with three pauses between them; the sending itself is tried once.
    for (int question = 1;; ++question) {
        const auto reasons = co_await ServiceLocator::Find<InGameReportOptionsGetterRequestService>().GetOrSendRequest(
            reason == kUnfairReason);
        const auto found = std::ranges::find(reasons, reason, &InGameReportOption::Name);
        if (found != reasons.end()) {
            report.Reasons = {found->Index};
            co_return co_await ServiceLocator::Find<InGameReportSubmitRequesterService>().SendRequest(report, match);
        }
        if (question == kMostQuestions) co_return false;
        co_await pause.Next();
    }
}

}  // namespace match
