#pragma once
#include <set>

#include "hosted/ports/voice_chat_service.h"
#include "net/voice/voice_client.h"

namespace hosted {

/// The voice room of a relayed match or lobby. Everybody is in it under the number of their seat.
class PhotonVoiceCoreService final : public engine::Object, public IVoiceChatService {
public:
    /// Its server is the one that the way into the match has stored.
    explicit PhotonVoiceCoreService(engine::Callback<int()> mySeat);

    /// Calls back after the first attempt, so that a match goes on without the voice server. It keeps trying, also
    /// after a drop, until the room is left.
    void JoinRoom(const std::string& roomId, bool joinDeaf, engine::Callback<void()> onJoinComplete) override;
    void LeaveRoom() override;
    void ActivateUserTalkAbility() override { SetMicrophone(true); }
    void DeactivateUserTalkAbility() override { SetMicrophone(false); }
    bool IsMicrophoneOn() const override { return client_->transmits; }
    bool HasMicrophone() const override { return client_->HasMicrophone(); }
    bool IsTalking(int seat) const override { return client_->IsTalking(std::to_string(seat)); }
    void Deafen() override { SetDeaf(true); }
    void Undeafen() override { SetDeaf(false); }
    bool SetMutePlayerLocally(int speakerId, bool muted) override;
    void KillSession() override { LeaveRoom(); }

    const net::VoiceClient& Client() const { return *client_; }

private:
    engine::Task<> StayInRoom(std::string roomId, engine::Callback<void()> onFirstAttempt);
    void SetMicrophone(bool on);
    void UpdateMicrophone();
    void SetDeaf(bool deaf);
    void UpdateAudible();

    engine::Own<net::VoiceClient> client_;
    engine::Callback<int()> mySeat_;
    engine::Lifetime stay_{this};
    std::set<std::string> muted_;
    bool isDeaf_ = false, wantsMicrophone_ = false;
};

}  // namespace hosted
