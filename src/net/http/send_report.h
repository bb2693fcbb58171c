#pragma once
#include "net/http/main_server_request.h"

namespace net {

/// No answer came to a report.
struct ReportIsUnconfirmed : foundation::GameEvent {};

/// Sends a report or an opinion. The server takes them and never shows them again, so when no answer comes, nobody can
/// ask whether one has arrived. Then it counts as sent, lest the player sends it twice. A toast tells so, and the reply
/// is marked as late, since nothing else needs to be told. One that never left this device has failed.
inline engine::Task<RawReply> SendReport(Request<> report) {
    constexpr int kGatewayTimeout = 504;
    RawReply reply = co_await report.Send();
    if (reply.status == 0 || reply.status == kGatewayTimeout) {
        reply.success = reply.isLate = true;
        foundation::Raise(ReportIsUnconfirmed());
    }
    co_return reply;
}

}  // namespace net
