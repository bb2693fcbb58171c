#pragma once
#include "foundation/services/service_locator.h"

namespace chat {

/// The two switches of the clan chat in the server's configuration.
class ClanChatActivationService final : public engine::Object, public foundation::Service {
public:
    void SetActivationStates(bool isSendingActive, bool isHistoryActive) {
        isSendingActive_ = isSendingActive;
        isHistoryActive_ = isHistoryActive;
    }
    bool IsSendingMessageActive() const { return isSendingActive_; }
    bool IsReceivingMessageActive() const { return isHistoryActive_; }

private:
    bool isSendingActive_ = true, isHistoryActive_ = true;
};

}  // namespace chat
