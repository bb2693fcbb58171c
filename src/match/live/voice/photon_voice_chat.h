#pragma once
#include "match/live/voice/voice_chat.h"
#include "match/live/voice/voice_client.h"

namespace match {

/// The voice room over a client of the voice service.
class PhotonVoiceChatImpl final : public VoiceChat {
public:
    explicit PhotonVoiceChatImpl(engine::Own<VoiceClient> client);

    std::string Id() const override { return id_; }
    bool IsConnected() const override { return !client_->user.empty(); }
    bool InRoom() const override { return !client_->room.empty(); }
    engine::Task<bool> Join(int logicalId, std::string roomId) override;
    void Leave() override;

    void EnableMicrophone() override;
    void DisableMicrophone() override { Transmit(false); }
    bool IsMicrophoneEnabled() const override { return client_->transmits; }

    void Deafen() override { playing_ = Playing::Chosen, chosen_.clear(); }
    void UnDeafen() override { playing_ = Playing::All; }
    void UnDeafenSpecificPlayer(int logicalId) override { chosen_.insert(logicalId), unmuted_.insert(logicalId); }
    void SetMutePlayerLocally(int logicalId) override { unmuted_.erase(logicalId); }
    void SetUnMutePlayerLocally(int logicalId) override { unmuted_.insert(logicalId); }
    bool IsHeard(int logicalId) const override {
        return unmuted_.contains(logicalId) && (playing_ == Playing::All || chosen_.contains(logicalId));
    }

    std::optional<std::set<std::string>> TryGetVoiceRoomUserIds() const override;
    std::string LastError() const override { return last_error_; }

private:
    void OnDisconnected(const std::string& cause);
    void Transmit(bool on);

    static constexpr double kTimeout = 10;
    engine::Own<VoiceClient> client_;
    std::optional<engine::Completion<>> joining_;  // set by a drop
    std::string id_, last_error_;
    enum class Playing { All, Chosen } playing_ = Playing::All;
    std::set<int> unmuted_, chosen_;
};

}  // namespace match
