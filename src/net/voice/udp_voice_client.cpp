/*
 * Runs one voice room at a time over a UDP port. Enter asks for a pass and opens the port with a
 * hello made from it; its result comes when the first member list arrives or the attempt fails.
 * Arriving packets are unsealed, checked by number and handled as sound, members or mimes, while
 * each loop update conceals late sound and sends microphone frames. Disconnect resets the room,
 * key and speakers these steps share, and runs before each new attempt and when a room is lost.
 */
#include "net/voice/udp_voice_client.h"

#include "engine/device/cipher.h"
#include "engine/kernel/strings.h"

namespace net {
namespace {

using End = engine::UdpPort::End;
using Outcome = std::optional<VoiceClient::Refusal>;
constexpr int kMaxPort = 65535;

/// The cause, as VoiceClient names it.
std::string CauseName(End end) {
    switch (end) {
    case End::Closed: return "Cancelled";
    case End::ClosedByServer: return "ClosedByServer";
    case End::Refused: return "NotAdmitted";
    case End::Lost: return "ClientTimeout";
    case End::TimedOut: return "ExceptionOnConnect";
    case End::HostNotFound: return "DnsExceptionOnConnect";
    }
    return "Exception";
}

}  // namespace

UdpVoiceClient::UdpVoiceClient(engine::Headset& headset, std::unique_ptr<engine::UdpPort> port)
    : headset_(headset), port_(std::move(port)) {
    port_->opened.Add(this, [this] { Connected.Raise(); });
    port_->received.Add(this, [this](const std::string& packet) { HandlePacket(packet); });
    port_->closed.Add(this, [this](End end) {
        if (end != End::Closed) HandleClosed(end);  // the next attempt may have begun when our own Close is reported
    });
    engine::Loop::Get().update.Add(this, [this](double) {
        UpdateSpeakers();
        UpdateMicrophone();
    });
}

// The room

engine::Task<Outcome> UdpVoiceClient::Enter(std::string userId, std::string roomName) {
    Disconnect();
    // Ports 1 to 65535 pass. The check comes before entering_ is set, so a bad address leaves no
    // attempt open.
    if (settings.server.empty() || settings.port <= 0 || settings.port > kMaxPort)
        co_return Refusal{.message = "ServerAddressInvalid"};
    entering_ = Entering{userId, roomName};
    // Taken before OpenLink starts, since a failure there empties entering_ through HandleClosed.
    auto result = entering_->result.Result();
    OpenLink(userId, roomName).StopWith(opening_);
    co_return co_await result;
}

engine::Task<> UdpVoiceClient::OpenLink(std::string userId, std::string roomName) {
    const auto pass = co_await settings.getPass(roomName, userId);
    // A missing pass and an unreadable key both become an empty string, which fails the size check
    // below.
    std::string key = pass.data ? engine::FromBase64(pass.data->sessionKey).value_or("") : "";
    if (key.size() != engine::kCipherKeySize) {
        HandleClosed(pass.status > 0 ? End::Refused : End::TimedOut);
        co_return;
    }
    key_ = std::move(key);
    // Numbers count from the start for each key; the first packet sent is number 1.
    lastSent_ = lastSound_ = lastList_ = 0;
    const double timeout = settings.disconnectTimeoutMs / 1000.0;
    port_->Open(settings.server, settings.port,
                {.hello = voicePacket::PackHello(pass.data->token, key_),
                 .connectTimeout = timeout,
                 .silenceTimeout = timeout});
}

void UdpVoiceClient::Disconnect() {
    VoiceClient::Disconnect();
    opening_.End();
    if (auto entering = std::exchange(entering_, {})) entering->result.Set(Outcome(Refusal{.message = "Cancelled"}));
    members_.clear();
    speakers_.clear();
    CloseMicrophone();
    port_->Close();
    key_.clear();  // what is still on its way belongs to no other room
}

void UdpVoiceClient::HandleClosed(End end) {
    if (auto entering = std::exchange(entering_, {})) {
        entering->result.Set(Outcome(Refusal{.message = CauseName(end)}));
    } else if (!room.empty()) {
        // Comes before Dropped, so that a listener finds the room empty and can call Enter again.
        Disconnect();
        Dropped.Raise(CauseName(end));
    }
}

void UdpVoiceClient::HandlePacket(const std::string& sealed) {
    if (key_.empty()) return;
    const auto counted = voicePacket::Counted::Unseal(key_, sealed);
    if (!counted) return;
    if (const auto sound = voicePacket::ReadSound(counted->packet)) {
        // Sound and lists are compared with separate numbers, so a newer list doesn't make a sound
        // look old.
        if (counted->IsNewerThan(lastSound_)) HandleSound(*sound);
    } else if (auto members = voicePacket::ReadUsers(voicePacket::kMembers, counted->packet)) {
        if (counted->IsNewerThan(lastList_)) HandleMembers(std::move(*members));
    } else if (auto mimes = voicePacket::ReadUsers(voicePacket::kMimes, counted->packet)) {
        if (counted->IsNewerThan(lastList_)) mimes_ = std::move(*mimes);
    }
}

void UdpVoiceClient::HandleMembers(std::set<std::string> members) {
    // The first member list is what completes Enter; user and room are set first, so its caller
    // finds them filled.
    if (auto entering = std::exchange(entering_, {})) {
        user = entering->user;
        room = entering->room;
        entering->result.Set(Outcome());
    }
    if (room.empty()) return;  // it was on its way when we left
    members_ = std::move(members);
    MembersChanged.Raise();
}

// Listening

void UdpVoiceClient::HandleSound(const voicePacket::Sound& sound) {
    if (!Plays(sound.user)) return;
    const auto [speaker, isNew] = speakers_.try_emplace(sound.user);
    auto& [decoder, budget] = speaker->second;
    if (isNew) headset_.Play(decoder.Stream());
    // Frames over the sender's budget are dropped before the cost of decoding and don't count as
    // heard.
    if (!budget.Take(engine::Loop::Get().real.now)) return;
    decoder.Decode(sound.frame);
    lastSounds_[sound.user] = engine::Loop::Get().real.now;
}

bool UdpVoiceClient::IsTalking(const std::string& member) const {
    constexpr double kPause = 0.5;
    if (member == user) return microphone_ != nullptr;
    const auto last = lastSounds_.find(member);
    // Sound heard at 10.0 still counts at 10.4 but not at 10.5.
    const bool isHeard = last != lastSounds_.end() && engine::Loop::Get().real.now - last->second < kPause;
    return isHeard || mimes_.contains(member);
}

void UdpVoiceClient::UpdateSpeakers() {
    std::erase_if(speakers_, [this](auto& speaker) { return !Plays(speaker.first); });
    for (auto& [member, speaker] : speakers_)
        speaker.decoder.ConcealOverdue();
}

// Speaking

void UdpVoiceClient::UpdateMicrophone() {
    if (!transmits || room.empty()) return CloseMicrophone();
    if (!microphone_) microphone_ = headset_.OpenMicrophone();
    if (!microphone_ || microphone_->IsUnplugged()) {
        CloseMicrophone();
        // Switched off so that the next update doesn't try again and raise the event once more.
        transmits = false;
        MicrophoneFailed.Raise();
        return;
    }
    for (auto& frame : encoder_.Encode(microphone_->Read())) {
        const std::string packet = voicePacket::kFrame + voicePacket::PackFrame(frame);
        // Sent without repeats, since speech that comes late is of no use; the receiver's decoder
        // fills gaps.
        port_->Send(voicePacket::Counted{++lastSent_, packet}.Sealed(key_), /*reliable=*/false);
    }
}

void UdpVoiceClient::CloseMicrophone() {
    // Runs at each update while the client is silent, so the encoder is reset only when a
    // microphone was open.
    if (std::exchange(microphone_, nullptr)) encoder_.Reset();
}

}  // namespace net
