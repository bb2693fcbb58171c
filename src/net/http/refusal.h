#pragma once
#include "foundation/application/load_outcome.h"
#include "net/http/main_server_request.h"

namespace net {

/// Whether the server has understood the request and said no. Trouble with the token or the server's load is no answer.
inline bool IsRefusal(const RawReply& reply) {
    constexpr int kUnauthorized = 401, kRequestTimeout = 408, kTooManyRequests = 429;
    if (reply.status == kUnauthorized || reply.status == kRequestTimeout || reply.status == kTooManyRequests)
        return false;
    return reply.status >= 400 && reply.status < 500;
}

/// The same with a reason, which only the game's own server gives. A proxy, or a server that is still starting, may
/// refuse anything at all.
inline bool IsReasonedRefusal(const RawReply& reply) {
    return IsRefusal(reply) && !(reply.code.empty() && reply.detail.empty());
}

/// For the end of a load.
template <class T> foundation::LoadOutcome OutcomeOf(const Reply<T>& reply) {
    foundation::LoadOutcome outcome = bool(reply);
    outcome.isRefused = !reply && IsRefusal(reply);
    return outcome;
}

}  // namespace net
