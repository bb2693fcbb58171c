// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "foundation/services/event_manager.h"
#include "hosted/ports/voice_chat_service.h"
#include "match/live/voice/voice_chat.h"

namespace hosted {

/// The voice port of the server-run match over the older voice service, which hears all voices or none and tells
/// nothing about its room.
class LegacyPhotonVoiceChat final : public match::VoiceChat, public foundation::EventListener {
public:
    explicit LegacyPhotonVoiceChat(engine::Ref<IVoiceChatService> service) : service_(service) {}

    void Initialize() override;
    std::string Id() const override { return id_; }
    bool IsConnected() const override { return false; }
    bool InRoom() const override { return false; }
    engine::Task<bool> Join(int logicalId, std::string roomId) override;
    // Keeps roomId_ and both switches, which HandleTimeout needs after leaving.
    void Leave() override { service_->LeaveRoom(); }
    // Ends the subscription that Initialize made and kills the voice session. OnEvent calls it
    // when the game connection is lost.
    void Dispose();

    void EnableMicrophone() override;
    void DisableMicrophone() override;
    bool IsMicrophoneEnabled() const override { return false; }
    bool HasMicrophone() const override { return true; }

    void Deafen() override;
    void UnDeafen() override;
    void UnDeafenSpecificPlayer(int) override { service_->Undeafen(); }
    void SetMutePlayerLocally(int) override { service_->Deafen(); }
    void SetUnMutePlayerLocally(int) override { service_->Undeafen(); }
    // The same answer for each seat, taken from the last Deafen or UnDeafen.
    bool IsHeard(int) const override { return !isDeaf_; }
    bool IsTalking(int logicalId) const override { return service_->IsTalking(logicalId); }

    // Says that the members are unknown, which an empty set would not.
    std::optional<std::set<std::string>> TryGetVoiceRoomUserIds() const override { return std::nullopt; }
    std::string LastError() const override { return ""; }
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    void HandleTimeout();
    // Runs when the rejoin completes, not when it is requested.
    void RestoreSwitches();

    engine::Ref<IVoiceChatService> service_;
    // id_ stays empty until Join has entered the room, while roomId_ is stored at the start of
    // Join for use after a timeout.
    std::string id_, roomId_;
    // What the player wants, kept apart from the service so that it outlives a lost room. It
    // starts out muted and hearing.
    bool isMuted_ = true, isDeaf_ = false;
};

}  // namespace hosted
