#pragma once
#include "foundation/services/event_manager.h"
#include "match/live/voice/voice_chat.h"
#include "net/voice/voice_client.h"

namespace match {

/// The voice room over a client of the voice service. It is left with the game, as when the window is minimised: nobody
/// means to be heard from there.
class PhotonVoiceChatImpl final : public VoiceChat, public foundation::EventListener {
public:
    explicit PhotonVoiceChatImpl(engine::Own<net::VoiceClient> client);

    void Initialize() override;
    std::string Id() const override { return id_; }
    bool IsConnected() const override { return !client_->user.empty(); }
    bool InRoom() const override { return !client_->room.empty(); }
    engine::Task<bool> Join(int logicalId, std::string roomId) override;
    void Leave() override;

    void EnableMicrophone() override;
    void DisableMicrophone() override { Transmit(false); }
    bool IsMicrophoneEnabled() const override { return client_->transmits; }
    bool HasMicrophone() const override { return client_->HasMicrophone(); }

    void Deafen() override { SetAllAudible(false); }
    void UnDeafen() override { SetAllAudible(true); }
    void UnDeafenSpecificPlayer(int logicalId) override;
    void SetMutePlayerLocally(int logicalId) override { SetMuted(logicalId, true); }
    void SetUnMutePlayerLocally(int logicalId) override { SetMuted(logicalId, false); }
    bool IsHeard(int logicalId) const override { return SpeakerOf(std::to_string(logicalId)).Sounds(); }
    bool IsTalking(int logicalId) const override { return client_->IsTalking(std::to_string(logicalId)); }

    std::optional<std::set<std::string>> TryGetVoiceRoomUserIds() const override;
    std::string LastError() const override { return lastError_; }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    /// The playback of one member's voice.
    struct Speaker {
        bool plays, muted;
        bool Sounds() const { return plays && !muted; }
    };
    Speaker SpeakerOf(const std::string& user) const;  // of one who isn't there: as it would begin
    void SetMuted(int logicalId, bool muted);
    void SetAllAudible(bool on);
    void OnMembersChanged();
    void UpdateAudibleUsers();
    void OnDisconnected(const std::string& cause);
    void Transmit(bool on);

    static constexpr int kTimeoutMs = 10000;
    engine::Own<net::VoiceClient> client_;
    std::optional<engine::Completion<>> joining_;  // set by a drop
    std::string id_, lastError_;
    std::map<std::string, Speaker> speakersByActor_;
    std::set<std::string> unmutedUserIds_;
    bool shouldKeepSpeakerActive_ = true;  // voices play as they come, until Deafen
};

}  // namespace match
