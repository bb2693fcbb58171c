#include "hosted/rules/seat_voice.h"

#include "foundation/data/data_manager.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/rules/command_flow.h"
#include "hosted/rules/game_model.h"

namespace hosted {

IVoiceChatService* SeatVoice::Voice() const {
    return model_.isLocalPlayer ? foundation::ServiceLocator::TryFind<IVoiceChatService>() : nullptr;
}

void SeatVoice::SetupVoiceChat(const std::string& roomId) {
    model_.setup.roomId = roomId;
    if (auto* voice = Voice()) voice->JoinRoom(roomId, model_.isNight, {});
}

void SeatVoice::MakeEveryoneHear() {
    if (auto* voice = Voice()) voice->Undeafen();
}

void SeatVoice::MakeEveryoneDeaf() {
    if (auto* voice = Voice()) voice->Deafen();
}

void SeatVoice::SetTalkAbilityActive(bool state) {
    auto* voice = Voice();
    if (!voice) return;
    if (state)
        voice->ActivateUserTalkAbility();
    else
        voice->DeactivateUserTalkAbility();
}

bool SeatVoice::IsMicrophoneOn() const {
    const auto* voice = Voice();
    return voice && voice->IsMicrophoneOn();
}

std::string SeatVoice::Turn() const { return foundation::FormatDateTime(model_.Flow().waitForStartTime); }

bool SeatVoice::HasClosedMicrophone() const {
    return Voice() && foundation::Data<foundation::ClosedMicrophoneTurn>() == Turn();
}

void SeatVoice::ActivateNightVoice() {
    const auto& players = model_.playerController;
    const bool isVavuz = players.IsAlive(players.myId) && IsVavuz(players.GetMyRole());
    if (isVavuz || players.AmIGod())
        MakeEveryoneHear();
    else
        MakeEveryoneDeaf();
    SetTalkAbilityActive(isVavuz);
}

}  // namespace hosted
