/*
 * Turns a report into the server's request and waits for the reply. There is no second try here: a
 * failed reply is logged with its text and returned as false, and the caller decides what follows.
 */
#include "match/seats/report/in_game_report_submit_requester_service.h"
#include "foundation/util/log.h"
#include "matchside/reports/report_request.h"
#include "net/http/send_report.h"

namespace match {

engine::Task<bool> InGameReportSubmitRequestImplementation::SendRequest(SubmitReportDto reportDto,
                                                                        std::string matchId) {
    const matchside::ReportRequest report(reportDto.Description, reportDto.Reported, reportDto.Reasons, matchId);
    const net::RawReply reply = co_await net::SendReport(report);
    if (!reply.success) foundation::LogWarning("Failed to send report {}", reply.text);
    co_return reply.success;
}

}  // namespace match
