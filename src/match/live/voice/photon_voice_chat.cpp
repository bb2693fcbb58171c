/*
 * Keeps one voice room over a client: joining with a time limit, the microphone, and who is heard.
 * Each member has a speaker entry with two switches, and whoever sounds is copied into the
 * client's audible set after a change. The entries are rebuilt when the membership changes, while
 * the unmute choices and the deafen state outlive them. Initialize must come before Join, as it
 * gives the client its server and port. Joins, drops and changes are told to listeners through
 * events.
 */
#include "match/live/voice/photon_voice_chat.h"

#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/game_server_connection_service_implementation.h"

using engine::Task;
using foundation::LogInfo, foundation::LogWarning;
using net::VoiceClient;

namespace match {

PhotonVoiceChatImpl::PhotonVoiceChatImpl(engine::Own<VoiceClient> client) : client_(std::move(client)) {
    client_->Dropped.Add(this, [this](const std::string& cause) { OnDisconnected(cause); });
    client_->MembersChanged.Add(this, [this] { OnMembersChanged(); });
    client_->Connected.Add(this, [this] {
        LogInfo("[PhotonVoiceChatImpl]: [IConnectionCallbacks]: OnConnected");
        OnConnectedToVoiceChat.Raise();
    });
    client_->MicrophoneFailed.Add(this, [this] {
        LogWarning("recorder is null");
        OnMicrophoneChanged.Raise();
        OnMicrophoneFailed.Raise();
    });
}

void PhotonVoiceChatImpl::Initialize() {
    using namespace foundation;
    client_->settings = {.server = Data<PhotonVoiceUrl>(), .port = Data<PhotonVoicePort>()};
    LogInfo("[PhotonVoiceChatImpl]: server: {}", client_->settings.server);
    LogInfo("[PhotonVoiceChatImpl]: port: {}", client_->settings.port);
    ServiceLocator::Find<EventManager>().Register(this);
}

Task<bool> PhotonVoiceChatImpl::Join(int logicalId, std::string roomId) {
    const std::string room = engine::Trimmed(roomId);
    // A blank room is refused before the client is touched, and without the failure event.
    if (room.empty()) {
        LogWarning("[PhotonVoiceChatImpl]: Room ID null or empty");
        co_return false;
    }
    // Already in this room: success at once, with no events raised.
    if (IsConnected() && client_->room == room) co_return true;

    auto entering = client_->Enter(std::to_string(logicalId), room);
    // Exists only while a join waits. OnDisconnected sets it, so a drop ends the wait at once
    // instead of after the full 10 seconds.
    joining_.emplace();
    auto dropped = joining_->Result();
    std::optional<VoiceClient::Refusal> refusal;
    // The names follow the order of the arguments to WhenAny, whose result is compared with them;
    // change both together.
    enum : std::size_t { Answered, Dropped, TimedOut };
    const auto outcome = co_await engine::WhenAny(entering, dropped, engine::RealSeconds(kTimeoutMs / 1000.0));
    // Cleared first, so a drop caused by the Disconnect below finds no join to wake.
    joining_.reset();
    if (outcome == Answered) {
        try {
            refusal = co_await entering;
        } catch (const std::exception& error) {
            // A thrown error becomes a refusal, so it takes the same way out as one from the
            // server.
            refusal = VoiceClient::Refusal{0, error.what()};
        }
    } else {
        // The attempt is stopped and the client disconnected, so that a late answer can't put us
        // in a room after the join was reported as failed.
        entering.Stop();
        client_->Disconnect();
        if (outcome == TimedOut)
            LogWarning("[PhotonVoiceChatImpl]: Join timeout after {} ms for room '{}'.", kTimeoutMs, room);
        refusal = outcome == Dropped ? VoiceClient::Refusal{-2, "Disconnected while joining"}
                                     : VoiceClient::Refusal{-1, "Timeout"};
    }
    if (refusal) {
        const std::string code = std::to_string(refusal->code);
        LogWarning("[PhotonVoiceChatImpl]: photon Join failed: {} | {}", code, refusal->message);
        // A refusal without words still gives a text: code 7 becomes "Join failed (7)".
        lastError_ = refusal->message.empty() ? "Join failed (" + code + ")" : refusal->message;
        OnJoinRoomFailedVoiceChat.Raise();
        co_return false;
    }
    // Set on success only and kept after leaving, so Id() gives the last user that joined.
    id_ = client_->user;
    LogInfo("[PhotonVoiceChatImpl]: photon Join succeed");
    OnUserJoinedRoom.Raise();
    OnMembersChanged();
    co_return true;
}

void PhotonVoiceChatImpl::OnDisconnected(const std::string& cause) {
    LogInfo("[PhotonVoiceChatImpl]: [IConnectionCallbacks]: OnDisconnected - {}", cause);
    // A drop without a cause keeps the earlier error.
    if (!cause.empty()) lastError_ = cause;
    if (joining_) joining_->Set();
    OnDisconnectedToVoiceChat.Raise();
    OnMembersChanged();
}

void PhotonVoiceChatImpl::Leave() {
    if (!InRoom()) return LogWarning("[PhotonVoiceChatImpl]: Not In Room");
    // The microphone goes off while still in the room, so the next room doesn't begin with it on.
    Transmit(false);
    LogInfo("[PhotonVoiceChatImpl]: Already In Room");
    client_->Disconnect();
    OnMembersChanged();
}

void PhotonVoiceChatImpl::OnEvent(const foundation::GameEvent& event, engine::Object*) {
    if (!event.As<DisconnectedFromGameCommand>()) return;
    // Leave returns early outside a room, so microphone and voices are switched off on their own
    // first. The deafening lasts into the next room until UnDeafen.
    DisableMicrophone();
    Deafen();
    Leave();
}

// Voices

PhotonVoiceChatImpl::Speaker PhotonVoiceChatImpl::SpeakerOf(const std::string& user) const {
    const auto linked = speakersByActor_.find(user);
    if (linked != speakersByActor_.end()) return linked->second;
    // A newcomer plays unless all are deafened, but is muted unless unmuted by id. With nothing
    // set yet that gives plays true and muted true: not heard.
    return {.plays = shouldKeepSpeakerActive_, .muted = !unmutedUserIds_.contains(user)};
}

void PhotonVoiceChatImpl::OnMembersChanged() {
    // Built beside the old map, which SpeakerOf still reads, so those who stay keep their
    // switches. Those who left are dropped and would start afresh on return. Outside a room the
    // map becomes empty.
    std::map<std::string, Speaker> speakers;
    for (auto& user : TryGetVoiceRoomUserIds().value_or(std::set<std::string>()))
        speakers[user] = SpeakerOf(user);
    speakersByActor_ = std::move(speakers);
    UpdateAudibleUsers();
    OnVoiceRoomMembersChanged.Raise();
}

void PhotonVoiceChatImpl::SetMuted(int logicalId, bool muted) {
    const std::string user = std::to_string(logicalId);
    // The choice is kept by id even when the player isn't in the room, and SpeakerOf applies it
    // when they arrive. The warning below comes only when the choice changed, so repeated calls
    // don't fill the log.
    const bool isChange = muted ? unmutedUserIds_.erase(user) > 0 : unmutedUserIds_.insert(user).second;
    const auto linked = speakersByActor_.find(user);
    if (linked == speakersByActor_.end()) {
        if (isChange)
            LogWarning("[PhotonVoiceChatImpl]: Speaker {} not found to {}", user, muted ? "mute." : "unmute.");
        return;
    }
    // Compared apart from the stored choice, because the two can differ: deafening all mutes the
    // speaker but leaves the id among the unmuted.
    if (std::exchange(linked->second.muted, muted) == muted) return;
    LogInfo("[PhotonVoiceChatImpl]: client {}{}", user, muted ? " has been muted" : " has been unmuted");
    UpdateAudibleUsers();
}

void PhotonVoiceChatImpl::UnDeafenSpecificPlayer(int logicalId) {
    const std::string user = std::to_string(logicalId);
    unmutedUserIds_.insert(user);
    const auto linked = speakersByActor_.find(user);
    if (linked == speakersByActor_.end())
        return LogWarning("[PhotonVoiceChatImpl]: UnDeafenSpecificPlayer: logicalId={} not found in map.", user);
    // Unlike SetMuted this also turns plays on, so one player can be heard while the rest stay
    // deafened.
    linked->second = {.plays = true, .muted = false};
    UpdateAudibleUsers();
}

void PhotonVoiceChatImpl::SetAllAudible(bool on) {
    LogInfo(on ? "[PhotonVoiceChatImpl]: try to undeafen all speakers"
               : "[PhotonVoiceChatImpl]: try to deafen all speakers");
    shouldKeepSpeakerActive_ = on;
    // Overrides the single mutes of those present. The stored choices stay as they are and still
    // decide how later arrivals begin.
    for (auto& [user, speaker] : speakersByActor_)
        speaker = {.plays = on, .muted = !on};
    UpdateAudibleUsers();
}

void PhotonVoiceChatImpl::UpdateAudibleUsers() {
    client_->audible.clear();
    // The own user is left out, so we don't hear ourselves.
    for (auto& [user, speaker] : speakersByActor_)
        if (speaker.Sounds() && user != client_->user) client_->audible.insert(user);
}

// The microphone

void PhotonVoiceChatImpl::EnableMicrophone() {
    if (SpectatorReadOnlyGuard::IsSpectatorSession())
        LogInfo("[PhotonVoiceChatImpl]: spectator session - mic stays off (listener-only)");
    else
        Transmit(true);
}

void PhotonVoiceChatImpl::Transmit(bool on) {
    // The new state is in place before the event, so a listener that asks IsMicrophoneEnabled gets
    // the right answer. A repeated value raises nothing.
    if (std::exchange(client_->transmits, on) == on) return;
    LogInfo(on ? "recorder is enabled" : "recorder is disabled");
    OnMicrophoneChanged.Raise();
}

std::optional<std::set<std::string>> PhotonVoiceChatImpl::TryGetVoiceRoomUserIds() const {
    // No value means not in a room, which differs from a room with no members.
    if (!InRoom()) return std::nullopt;
    auto members = client_->Members();
    members.erase("");
    return members;
}

}  // namespace match
