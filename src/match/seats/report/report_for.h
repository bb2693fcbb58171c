#pragma once
#include "match/seats/report/in_game_report_submit_requester_service.h"

namespace match {

/// Sends a report for the reason that the server names so. Its number is asked for again when that fails. False when
/// the report wasn't accepted, which the player has to be told.
engine::Task<bool> SendReportFor(std::string reason, SubmitReportDto report);

}  // namespace match
