#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "foundation/util/log.h"
#include "matchside/reports/report_request.h"

namespace match {

engine::Task<bool> InGameReportSubmitRequestImplementation::SendRequest(SubmitReportDto reportDto,
                                                                        std::string matchId) {
    auto request =
        matchside::ReportRequest(reportDto.Description, reportDto.Reported, reportDto.Reasons, matchId).Send();
    const auto response = co_await request;
    if (!response) foundation::LogWarning("Failed to send report {}", response.text);
    co_return bool(response);
}

}  // namespace match
