#include "foundation/application/scene_controller.h"

#include "engine/device/store.h"
#include "foundation/application/application_meta_data.h"
#include "foundation/data/data_manager.h"

namespace foundation {

void WipeAllDataAndRestartTheGame() {
    engine::Preferences::Clear();
    engine::Secrets::Clear();
    ServiceLocator::Find<DataManager>().ResetAll();
    ServiceLocator::Find<ApplicationMetaDataContainer>().SaveIdentity();
    ServiceLocator::Find<SceneController>().RequestToChangeSceneToSignupSigninFlow();
}

}  // namespace foundation
