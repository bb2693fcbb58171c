#include "account/progress/xp_system_manager.h"
#include "account/signin/email_authentication_service.h"
#include "account/user/user_model_container.h"
#include "app/root/stand_ins.h"
#include "app/startup/game_startup_sequential_task_executor.h"
#include "foundation/application/feature_init_buffer.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "lobby/join/match_types.h"
#include "match/transport/link/game_server.h"

namespace app {

using engine::Task;
using foundation::ServiceLocator;

namespace {

/// Without the list the home page shows no discounts; a search for a match asks for it again.
Task<bool> GetMatchTypeData() {
    auto list = ServiceLocator::Find<lobby::MatchTypeDataProviderService>().RequestAndCache();
    co_await list;
    ServiceLocator::Find<foundation::FeatureInitBufferService>().MarkReady("matchTypeDiscountData");
    co_return true;
}

/// The link stays open for the matches to come. They try again if there is none.
Task<bool> ConnectToGameServer() {
    auto link = ServiceLocator::Find<match::GameServer>().ConnectAsync();
    co_await link.Finished();
    co_return true;
}

}  // namespace

const std::vector<StartupTask>& StartupTasks() {
    static const std::vector<StartupTask> tasks{
        {"GetUserModelData",
         [] { return ServiceLocator::Find<account::UserModelContainer>().SendUserDataGetterRequest(); }},
        {"ConnectToGameServer", ConnectToGameServer},
        {"GetInventoryData",
         [] { return ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Refresh(); }},
        {"GetXpLevelData", [] { return ServiceLocator::Find<account::XpSystemManager>().GetXpLevelDataFromServer(); }},
        {"GetLoginReward",
         [] { return ServiceLocator::Find<account::EmailAuthentication_Service>().SendGettingRewardRequest(); }},
        {"GetMatchTypeData", GetMatchTypeData},
        {"NothingToLoadYet", NothingToLoadYet},
    };
    return tasks;
}

}  // namespace app
