#include "chat/install.h"

#include "chat/stand_ins.h"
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
