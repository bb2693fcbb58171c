/*
 * Registers the service that holds whether clan chat sending and history are active, and a reader
 * that hands it both switches from the configuration.
 */
#include "chat/install.h"

#include "chat/runtime/clan_chat_activation_service.h"
#include "foundation/application/feature_setup.h"

namespace chat {

using namespace foundation;

void Install() {
    AddServices<ClanChatActivationService>();
    AddConfigurationReader([](const CommonConfigDto& config) {
        auto& clanChat = ServiceLocator::Find<ClanChatActivationService>();
        clanChat.SetActivationStates(config.IsClanChatSendingActive, config.IsClanChatHistoryActive);
    });
}

}  // namespace chat
