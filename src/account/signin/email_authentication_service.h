#pragma once
#include "account/signin/linking/reward_dto.h"
#include "account/signin/login_message_total_dto.h"
#include "engine/kernel/task.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/event_manager.h"

namespace account {

/// E-mail addresses: linking one to this account, and switching to the account that has one.
class EmailAuthentication_Service final : public engine::Object, public foundation::Service {
public:
    /// For linking an address or a number; the start-up requests them.
    RewardDto EmailRewardDto{RewardType::Coin, 500}, MobileRewardDto{RewardType::Gem, 300};
    engine::Task<foundation::LoadOutcome> SendGettingRewardRequest();

    /// Optional texts for the two flows; the game's own flows take theirs from the text tables.
    std::optional<account::LoginMessageTotalDto> LoginMessageTotalDto;
    const LoginFlowMessage* GetMessageDtoForSync() const {
        return LoginMessageTotalDto ? &LoginMessageTotalDto->syncFlowMessage : nullptr;
    }
    const LoginFlowMessage* GetMessageDtoForChange() const {
        return LoginMessageTotalDto ? &LoginMessageTotalDto->changeFlowMessage : nullptr;
    }

    /// Whether an account has it.
    engine::Task<bool> DoesThisEmailExist(std::string emailAddress);

    // These give what to tell the player: nothing when it went well.
    engine::Task<std::string> SendSyncEmailRequest(std::string emailAddress);
    engine::Task<std::string> SendVerifyOtpRequest(std::string emailAddress, std::string otpCode);
    /// Sends a code to the address of another account.
    engine::Task<std::string> SendChangeEmailRequest(std::string emailAddress);
    /// Switches to that account and starts the game anew.
    engine::Task<std::string> SendVerifyOtpChangeEmailRequest(std::string emailAddress, std::string otpCode);
};

}  // namespace account
