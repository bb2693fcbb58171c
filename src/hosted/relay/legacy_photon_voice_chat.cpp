/*
 * Drives a match's voice through the older voice service and remembers which switches the player
 * has set. Initialize subscribes to game events, Join enters the room with the microphone off, and
 * a lost game connection silences both directions and disposes of the session. When the voice
 * server times out, the stored room is joined again and the remembered switches are put back.
 */
#include "hosted/relay/legacy_photon_voice_chat.h"

#include "engine/kernel/strings.h"
#include "foundation/util/log.h"
#include "match/core/entry/spectator_session.h"
#include "match/core/link/game_server_connection_service_implementation.h"
#include "match/transport/contract/guid.h"

namespace hosted {

void LegacyPhotonVoiceChat::Initialize() {
    foundation::ServiceLocator::Find<foundation::EventManager>().Register(this);
}

engine::Task<bool> LegacyPhotonVoiceChat::Join(int, std::string roomId) {
    roomId_ = roomId;
    // Set before joining, so a timeout during the join is handled too.
    service_->onTimeout = {this, &LegacyPhotonVoiceChat::HandleTimeout};
    const engine::Completion<> done;
    service_->JoinRoom(roomId, /*joinDeaf=*/false, {this, [done] { done.Set(); }});
    co_await done.Result();
    // The new GUID makes the id differ with each Join, even for the same room. A rejoin after a
    // timeout keeps the id.
    id_ = roomId + "_" + match::Guid::New().Text();
    DisableMicrophone();
    co_return true;
}

void LegacyPhotonVoiceChat::Dispose() {
    foundation::ServiceLocator::Find<foundation::EventManager>().UnRegister(this);
    service_->KillSession();
}

void LegacyPhotonVoiceChat::EnableMicrophone() {
    // Spectators stay muted: isMuted_ remains as it was, so a later rejoin doesn't open their
    // microphone either.
    if (match::SpectatorReadOnlyGuard::IsSpectatorSession()) return;
    isMuted_ = false;
    service_->ActivateUserTalkAbility();
}

void LegacyPhotonVoiceChat::DisableMicrophone() {
    isMuted_ = true;
    service_->DeactivateUserTalkAbility();
}

void LegacyPhotonVoiceChat::Deafen() {
    isDeaf_ = true;
    service_->Deafen();
}

void LegacyPhotonVoiceChat::UnDeafen() {
    isDeaf_ = false;
    service_->Undeafen();
}

void LegacyPhotonVoiceChat::OnEvent(const foundation::GameEvent& event, engine::Object*) {
    if (!event.As<match::DisconnectedFromGameCommand>()) return;
    DisableMicrophone();
    Deafen();
    Dispose();
}

void LegacyPhotonVoiceChat::HandleTimeout() {
    foundation::LogInfo("voice chat timeout so try to rejoin to {}", roomId_);
    Leave();
    if (engine::IsBlank(roomId_)) return foundation::LogWarning("{} is not valid", roomId_);
    service_->JoinRoom(roomId_, /*joinDeaf=*/false, {this, &LegacyPhotonVoiceChat::RestoreSwitches});
}

void LegacyPhotonVoiceChat::RestoreSwitches() {
    if (!isMuted_) EnableMicrophone();
    // The rejoin asks for joinDeaf=false, so deafness has to be applied again.
    if (isDeaf_) Deafen();
}

}  // namespace hosted
