#pragma once
#include "engine/link/udp.h"
#include "engine/sound/headset.h"
#include "net/voice/voice_client.h"
#include "net/voice/voice_codec.h"

namespace net {

/// Carries speech between a headset and a room of the voice server. The microphone is open only while the client
/// transmits in a room, and only the audible members are decoded.
class UdpVoiceClient final : public VoiceClient {
public:
    explicit UdpVoiceClient(engine::Headset& headset = engine::Headset::Get(),
                            std::unique_ptr<engine::UdpPort> port = engine::UdpPort::Make());

    /// A failed connection is a refusal whose message names the cause, as `Dropped` does later.
    engine::Task<std::optional<Refusal>> Enter(std::string userId, std::string roomName) override;
    std::set<std::string> Members() const override { return members_; }
    bool HasMicrophone() const override { return headset_.HasMicrophone(); }
    bool IsTalking(const std::string& member) const override;
    void Disconnect() override;

private:
    struct Entering {
        std::string user, room;
        engine::Completion<std::optional<Refusal>> result;
    };
    void OnRetire() override { Disconnect(); }
    engine::Task<> OpenLink(std::string userId, std::string roomName);
    void HandlePacket(const std::string& sealed);
    void HandleMembers(std::set<std::string> members);
    void HandleSound(const voicePacket::Sound& sound);
    void HandleClosed(engine::UdpPort::End end);
    void UpdateMicrophone();
    void UpdateSpeakers();
    void CloseMicrophone();
    bool Plays(const std::string& member) const { return audible.contains(member) && members_.contains(member); }

    engine::Headset& headset_;
    std::unique_ptr<engine::UdpPort> port_;
    std::optional<Entering> entering_;  // until the first member list
    engine::Lifetime opening_{this};
    std::string key_;
    std::set<std::string> members_, mimes_;
    std::unique_ptr<engine::Microphone> microphone_;
    VoiceEncoder encoder_;
    struct Speaker {
        VoiceDecoder decoder;
        engine::SenderBudget budget{voicePacket::kSpeakersFrames};
    };
    std::map<std::string, Speaker> speakers_;
    std::map<std::string, double> lastSounds_;                   // when each was heard last
    std::uint64_t lastSent_ = 0, lastSound_ = 0, lastList_ = 0;  // numbers of packets in this room
};

}  // namespace net
