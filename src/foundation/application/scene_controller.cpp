#include "foundation/application/scene_controller.h"

#include "engine/device/store.h"
#include "engine/kernel/world.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"

namespace foundation {

/// Without any show, where nobody has a better way.
engine::Task<> SceneController::LoadSceneAsync(const std::string& sceneName) {
    return [](std::shared_ptr<engine::SceneLoad> load) -> engine::Task<> {
        while (!load->Done())
            co_await engine::NextFrame();
    }(engine::World::Get().Load(sceneName));
}

void WipeAllDataAndRestartTheGame() {
    EndAccount();
    engine::Preferences::Clear();
    engine::Secrets::Clear();
    ServiceLocator::Find<DataManager>().ResetAll();
    ServiceLocator::Find<ApplicationMetaDataContainer>().SaveIdentity();
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToSignupSigninFlow();
}

}  // namespace foundation
