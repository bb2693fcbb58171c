#include "match/live/voice/voice_chat_factory.h"

#include "engine/device/device.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "match/core/entry/spectator_session.h"

namespace match {

bool VoiceChatVornFactory::IsPermitted() {
    return engine::Device::Get().HasPermission(engine::Device::Permission::Microphone) ||
           SpectatorReadOnlyGuard::IsSpectatorSession();
}

VoiceChat* VoiceChatVornFactory::GetVoiceChat() {
    if (!permitted_) return nullptr;
    if (!foundation::Data<foundation::PhotonVoiceActive>()) return voiceChat_.get();
    return GetVoicesChatByType(VoiceChatType::Photon);
}

VoiceChat* VoiceChatVornFactory::GetVoicesChatByType(VoiceChatType type) {
    if (!voiceChat_ && type == VoiceChatType::Photon) {
        Use(net::MakeVoiceClient());
        foundation::LogInfo("photon voice chat created");
    }
    return voiceChat_.get();
}

}  // namespace match
