#include "net/http/send_once.h"

#include "foundation/services/state_service.h"
#include "net/http/server_connection.h"

namespace net {
namespace {

struct OpenCalls final : foundation::StateService<OpenCalls> {
    foundation::PerAccount<std::vector<engine::Ref<OpenCall>>> calls;
};

/// The player whom a call is about stands in its body, in one of these members.
std::string PlayerNamedIn(const engine::Json& body) {
    for (auto member : {"player_id", "requesting_player_id", "member", "zolvane_id", "mobile_number"})
        if (body.Has(member)) return body[member].Text();
    return "";
}

}  // namespace

bool IsOutcomeUnknown(const RawReply& reply) {
    constexpr int kRequestTimeout = 408;
    if (reply.success || reply.status == kNeverSent) return false;
    return reply.status < 300 || reply.status == kRequestTimeout || reply.status >= 500;
}

engine::Own<OpenCall> OpenCall::Begin(BaseRequest request) {
    auto& calls = *OpenCalls::Get().calls;
    std::erase_if(calls, [](auto& call) { return !call; });
    const std::string address = request.Address() + " " + PlayerNamedIn(request.Body()), body = request.Body().Text();
    for (const auto& call : calls) {
        if (call->address_ != address || (call->body_ != body && !call->isSought_)) continue;
        if (call->isSought_) foundation::Raise(OutcomeIsSought(OutcomeIsSought::After::NextTap));
        throw engine::Cancelled();
    }
    auto call = engine::Make<OpenCall>(address, body);
    calls.emplace_back(call.get());
    return call;
}

void OpenCall::RemindPlayer() {
    if (std::ranges::any_of(*OpenCalls::Get().calls, [](auto& call) { return call && call->isSought_; }))
        foundation::Raise(OutcomeIsSought(OutcomeIsSought::After::NextTap));
}

void OpenCall::LoseReply() {
    isSought_ = true;
    LetPlayerGo().Forget();
}

engine::Task<> OpenCall::LetPlayerGo() {
    co_await engine::RealSeconds(kLongestHold);
    isLate_ = true;
    foundation::Raise(OutcomeIsSought(OutcomeIsSought::After::LongWait));
}

}  // namespace net
