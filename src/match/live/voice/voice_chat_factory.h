#pragma once
#include "match/live/voice/photon_voice_chat.h"

namespace match {

enum class VoiceChatType { Photon = 1 };

/// Gives all features of the match the same voice room.
class VoiceChatVornFactory final : public engine::Object {
public:
    /// Null in a match without voice, and for a player who may have none.
    VoiceChat* GetVoiceChat();
    /// For the test panel: also when no match has switched voice on. Null for an unknown type.
    VoiceChat* GetVoicesChatByType(VoiceChatType type);
    /// A player needs the microphone, or hears nobody either. Spectators only listen.
    static bool IsPermitted();
    /// Replaces the voice client; call it before the first GetVoiceChat.
    void Use(engine::Own<net::VoiceClient> client) {
        voiceChat_ = engine::Make<PhotonVoiceChatImpl>(std::move(client));
    }

private:
    const bool permitted_ = IsPermitted();  // for the whole match
    engine::Own<VoiceChat> voiceChat_;
};

}  // namespace match
