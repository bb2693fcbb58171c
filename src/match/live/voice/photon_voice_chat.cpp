#include "match/live/voice/photon_voice_chat.h"

#include "foundation/util/log.h"
#include "match/core/entry/spectator_session.h"

using engine::Task;
using foundation::LogInfo, foundation::LogWarning;

namespace match {

PhotonVoiceChatImpl::PhotonVoiceChatImpl(engine::Own<VoiceClient> client) : client_(std::move(client)) {
    client_->Dropped.Add(this, [this](const std::string& cause) { OnDisconnected(cause); });
    client_->MembersChanged.Add(this, [this] { OnVoiceRoomMembersChanged.Raise(); });
}

Task<bool> PhotonVoiceChatImpl::Join(int logicalId, std::string roomId) {
    const auto first = roomId.find_first_not_of(" \t\r\n");
    if (first == std::string::npos) {
        LogWarning("[PhotonVoiceChatImpl]: Room ID null or empty");
        co_return false;
    }
    const std::string room = roomId.substr(first, roomId.find_last_not_of(" \t\r\n") + 1 - first);
    if (IsConnected() && client_->room == room) co_return true;

    auto entering = client_->Enter(std::to_string(logicalId), room);
    joining_.emplace();
    auto dropped = joining_->Result();
    std::optional<VoiceClient::Refusal> refusal;
    const auto first_done = co_await engine::WhenAny(entering, dropped, engine::RealSeconds(kTimeout));
    joining_.reset();
    if (first_done == 0) {
        try {
            refusal = co_await entering;
        } catch (const std::exception& error) {
            refusal = VoiceClient::Refusal{0, error.what()};
        }
    } else {
        entering.Stop();
        client_->Disconnect();
        refusal = first_done == 1 ? VoiceClient::Refusal{-2, "Disconnected while joining"} : VoiceClient::Refusal{-1, "Timeout"};
    }
    if (refusal) {
        const std::string code = std::to_string(refusal->code);
        LogWarning("[PhotonVoiceChatImpl]: photon Join failed: " + code + " | " + refusal->message);
        last_error_ = refusal->message.empty() ? "Join failed (" + code + ")" : refusal->message;
        OnJoinRoomFailedVoiceChat.Raise();
        co_return false;
    }
    id_ = client_->user;
    LogInfo("[PhotonVoiceChatImpl]: photon Join succeed");
    OnUserJoinedRoom.Raise();
    OnVoiceRoomMembersChanged.Raise();
    co_return true;
}

void PhotonVoiceChatImpl::OnDisconnected(const std::string& cause) {
    LogInfo("[PhotonVoiceChatImpl]: [IConnectionCallbacks]: OnDisconnected - " + cause);
    if (!cause.empty()) last_error_ = cause;
    if (joining_) joining_->Set();
    OnDisconnectedToVoiceChat.Raise();
    OnVoiceRoomMembersChanged.Raise();
}

void PhotonVoiceChatImpl::Leave() {
    if (!InRoom()) return;
    Transmit(false);
    client_->Disconnect();
}

void PhotonVoiceChatImpl::EnableMicrophone() {
    if (SpectatorReadOnlyGuard::IsSpectatorSession()) LogInfo("[PhotonVoiceChatImpl]: spectator session - mic stays off (listener-only)");
    else Transmit(true);
}

void PhotonVoiceChatImpl::Transmit(bool on) {
    if (std::exchange(client_->transmits, on) != on) OnMicrophoneChanged.Raise();
}

std::optional<std::set<std::string>> PhotonVoiceChatImpl::TryGetVoiceRoomUserIds() const {
    if (!InRoom()) return std::nullopt;
    auto members = client_->Members();
    members.erase("");
    return members;
}

}  // namespace match
