#include "foundation/application/scene_controller.h"

#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/application_meta_data_container.h"

namespace foundation {

/// The default: without a transition.
engine::Task<> SceneController::LoadSceneAsync(const std::string& sceneName) {
    return [](std::shared_ptr<engine::SceneLoad> load) -> engine::Task<> {
        while (!load->Done())
            co_await engine::NextFrame();
    }(engine::World::Get().Load(sceneName));
}

void WipeAllDataAndRestartTheGame() {
    EndAccount(Erase::AllData);
    ServiceLocator::Find<ApplicationMetaDataContainer>().SaveIdentity();
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToSignupSigninFlow();
}

}  // namespace foundation
