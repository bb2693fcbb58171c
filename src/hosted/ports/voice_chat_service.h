#pragma once
#include "engine/kernel/callback.h"
#include "foundation/services/service_locator.h"

namespace hosted {

/// The voice room of a hosted match. A match without this service is played without voice.
class IVoiceChatService : public foundation::Service {
public:
    virtual void JoinRoom(const std::string& roomId, bool joinDeaf, engine::Callback<void()> onJoinComplete) = 0;
    virtual void LeaveRoom() = 0;
    virtual void ActivateUserTalkAbility() = 0;
    virtual void DeactivateUserTalkAbility() = 0;
    virtual bool IsMicrophoneOn() const = 0;
    virtual bool HasMicrophone() const { return true; }
    /// Whether a voice comes from that seat at the moment. Practice players have none, and always seem to talk.
    virtual bool IsTalking(int) const { return true; }
    virtual void ForceDisableMic() { DeactivateUserTalkAbility(); }
    virtual void Deafen() = 0;
    virtual void Undeafen() = 0;
    /// Gives whether the seat is muted now.
    virtual bool SetMutePlayerLocally(int speakerId, bool muted) = 0;
    virtual void KillSession() = 0;

    /// Called when the connection to the voice server is lost.
    engine::Callback<void()> onTimeout;
};

}  // namespace hosted
