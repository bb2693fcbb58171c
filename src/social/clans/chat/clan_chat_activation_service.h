/*
 * Lets the sending and the history of the clan chat be switched off while the program runs. One
 * service holds both switches, and two providers look it up in the ServiceLocator at each
 * question, so a change shows in the next answer. A service that is not found counts as switched
 * on.
 */
#pragma once
#include "chat/runtime/chat_adapters.h"
#include "foundation/services/service_locator.h"

namespace social::clans {

/// The two switches of the clan chat in the server's configuration.
class ClanChatActivationService final : public engine::Object, public foundation::Service {
public:
    // Both switches are set together, and both are on until the first call.
    void SetActivationStates(bool isSendingActive, bool isHistoryActive) {
        isSendingActive_ = isSendingActive;
        isHistoryActive_ = isHistoryActive;
    }
    bool IsSendingMessageActive() const { return isSendingActive_; }
    // Answers from the history switch.
    bool IsReceivingMessageActive() const { return isHistoryActive_; }

private:
    bool isSendingActive_ = true, isHistoryActive_ = true;
};

/// The configured availability, unless the server has switched the clan chat's sending off.
struct ServiceBackedChatSendingAvailabilityProvider final : chat::ConfigurableChatSendingAvailabilityProvider {
    using ConfigurableChatSendingAvailabilityProvider::ConfigurableChatSendingAvailabilityProvider;
    chat::ChatSendingAvailability Availability() const override {
        auto* activation = foundation::ServiceLocator::TryFind<ClanChatActivationService>();
        // The switch can only take sending away: when it is on, the configured availability
        // stands, even if that is itself disabled.
        if (!activation || activation->IsSendingMessageActive()) return availability;
        return chat::ChatSendingAvailability::Disabled("Chat is temporarily disabled.");
    }
};

struct ServiceBackedChatHistoryAvailabilityProvider final : chat::ChatHistoryAvailabilityProvider {
    bool IsHistoryReceivingActive() const override {
        auto* activation = foundation::ServiceLocator::TryFind<ClanChatActivationService>();
        return !activation || activation->IsReceivingMessageActive();
    }
};

}  // namespace social::clans
