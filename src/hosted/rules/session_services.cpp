#include "hosted/rules/session_services.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/scene/game_play_manager.h"
#include "ui/toasts/toasts.h"

namespace hosted {

using namespace foundation;

bool MicrophoneManager::ChangeState() {
    auto* voice = ServiceLocator::TryFind<IVoiceChatService>();
    if (!voice) return false;
    if (!voice->HasMicrophone()) {
        ui::Toast(engine::Texts::Get("match_voice.no_microphone"));
        return false;
    }
    if (voice->IsMicrophoneOn())
        voice->DeactivateUserTalkAbility();
    else
        voice->ActivateUserTalkAbility();
    if (const auto* strategy = GamePlayManager::Strategy())
        SetData<ClosedMicrophoneTurn>(voice->IsMicrophoneOn() ? "" : strategy->GetCommandFlow().Turn());
    return voice->IsMicrophoneOn();
}

bool MicrophoneManager::MutePlayerState(int speakerId, bool isChange) {
    if (speakerId < 0) return false;
    if (isChange) SetData<MutePlayerLocally>(Utility::SaveAsBinary(speakerId, Data<MutePlayerLocally>(), true));
    const bool muted = Utility::HasInBinary(speakerId, Data<MutePlayerLocally>());
    auto* voice = ServiceLocator::TryFind<IVoiceChatService>();
    return voice ? voice->SetMutePlayerLocally(speakerId, muted) : muted;
}

}  // namespace hosted
