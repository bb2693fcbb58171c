#include "account/progress/xp_system_manager.h"
#include "account/signin/email_authentication_service.h"
#include "account/user/user_model_container.h"
#include "app/root/stand_ins.h"
#include "app/startup/game_startup_sequential_task_executor.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"

namespace app {

using engine::Task;
using foundation::ServiceLocator;

const std::vector<StartupTask>& StartupTasks() {
    static const std::vector<StartupTask> tasks{
        {"GetUserModelData", [] { return ServiceLocator::Find<account::UserModelContainer>().SendUserDataGetterRequest(); }},
        {"GetInventoryData", [] { return ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Refresh(); }},
        {"GetXpLevelData", [] { return ServiceLocator::Find<account::XpSystemManager>().GetXpLevelDataFromServer(); }},
        {"GetLoginReward", [] { return ServiceLocator::Find<account::EmailAuthentication_Service>().SendGettingRewardRequest(); }},
        {"NothingToLoadYet", NothingToLoadYet},
    };
    return tasks;
}

}  // namespace app
