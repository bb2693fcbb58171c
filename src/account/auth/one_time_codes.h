#pragma once
#include "foundation/services/state_service.h"
#include "net/http/send_once.h"

namespace account {

/// A one-time code counts once. When the answer that accepted it got lost, the server calls it wrong from then on, and
/// only a new one helps. The contact is the number or address to which the code was sent.
class OneTimeCodes final : public foundation::StateService<OneTimeCodes> {
public:
    void NoteRequest(const std::string& contact, const net::RawReply& reply) {
        if (reply.success && contact == spent_) spent_.clear();
    }
    void NoteVerification(const std::string& contact, const net::RawReply& reply) {
        if (net::IsOutcomeUnknown(reply)) spent_ = contact;
    }
    bool MayBeSpent(const std::string& contact) const { return MayLastBeSpent() && contact == spent_; }
    bool MayLastBeSpent() const { return !spent_.empty(); }

private:
    std::string spent_;
};

}  // namespace account
