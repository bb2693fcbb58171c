#include "hosted/scene/application_hooks.h"

#include "engine/app/app.h"
#include "foundation/application/scene_controller.h"
#include "hosted/ports/voice_chat_service.h"

namespace hosted {

using engine::App;
using foundation::ServiceLocator;

const engine::TypeOf<AutoSwitchAudioOutput> AutoSwitchAudioOutput::type{"Features.Hosted.AutoSwitchAudioOutput", {}};
const engine::TypeOf<PhotonGamePlayManager> PhotonGamePlayManager::type{"Features.Hosted.PhotonGamePlayManager", {}};

void AutoSwitchAudioOutput::OnCreate() {
    App::paused.Add(this, [](bool paused) {
        if (auto* voice = ServiceLocator::TryFind<IVoiceChatService>(); voice && paused) voice->ForceDisableMic();
    });
}

void PhotonGamePlayManager::OnCreate() {
    App::targetRate = 60;
    App::multiTouch = false;
    App::paused.Add(this, [](bool paused) {
        if (!paused) return;
        if (auto* voice = ServiceLocator::TryFind<IVoiceChatService>()) voice->KillSession();
        ChangeToMetaSceneAndWipeMatchId(false);
    });
}

void PhotonGamePlayManager::ChangeToMetaSceneAndWipeMatchId(bool wipe) {
    ServiceLocator::Find<foundation::SceneController>().ChangeSceneToMetaAfterGameplayPhoton(wipe);
}

}  // namespace hosted
