#pragma once
#include "foundation/data/data_manager.h"
#include "match/live/voice/photon_voice_chat.h"

namespace match {

/// Gives all features of the match the same voice room.
class VoiceChatVornFactory final : public engine::Object {
public:
    /// Null in a match without voice.
    VoiceChat* GetVoiceChat() {
        if (!voiceChat_ && foundation::Data<foundation::PhotonVoiceActive>())
            voiceChat_ = engine::Make<PhotonVoiceChatImpl>(engine::Make<SilentVoiceClient>());
        return voiceChat_.get();
    }
    /// Over another client of the service, as long as nobody has asked for the room.
    void Use(engine::Own<VoiceClient> client) { voiceChat_ = engine::Make<PhotonVoiceChatImpl>(std::move(client)); }

private:
    engine::Own<VoiceChat> voiceChat_;
};

}  // namespace match
