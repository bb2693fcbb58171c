#include "inventory/install.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_setup.h"
#include "foundation/application/look_again.h"
#include "foundation/settings/feature_switches.h"
#include "inventory/assets/inventory_data_sorter_service.h"
#include "inventory/cosmetics/owned_cosmetics_prefetcher.h"
#include "inventory/loans/loan_item_initializer.h"
#include "inventory/screen/server/table_item_arranger.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "inventory/wallet/wallet_feature_initializer.h"

namespace inventory {

using namespace foundation;

namespace {

/// One question at a time, which is asked until it is answered.
class InventoryOrderQuestion final : public StateService<InventoryOrderQuestion> {
public:
    InventoryOrderQuestion() {
        Listen<LookAgain>(this, [this] {  // it may have been changed on another device
            if (*asking_) Ask();
        });
    }
    void Ask() {
        if (*asking_ && !(*asking_)->Done()) return;
        *asking_ = ServiceLocator::Find<InventoryDataSorterService>().InitializeAsync();
        (*asking_)->StopWith(AccountLifetime());
    }

private:
    PerAccount<std::optional<engine::Task<>>> asking_;
};

/// It begins once and not with each attempt at the wallet.
engine::Task<bool> GetInventoryOrder() {
    InventoryOrderQuestion::Get().Ask();
    co_return true;
}

/// The game may have ended in the middle of a change.
engine::Task<bool> RestoreTableItems() {
    TableItemArranger::Get().RestoreWhenPossible();
    co_return true;
}

}  // namespace

void Install() {
    WalletFeatureInitializer::Install();
    AddServices<InventoryDataSorterService>();
    AddServices<OwnedCosmeticsPrefetcher, InventoryLoanItemInitializer>();
    AddSwitch<InventoryFeatureActivationService>(&CommonConfigDto::IsInventoryFeatureActive);
    AddStartupTask({.name = "GetInventoryData", .run = Run<&WalletDataGetterRequestService::Load>});
    AddStartupTask({.name = "GetInventoryOrder", .run = Run<GetInventoryOrder>});
    AddStartupTask({.name = "RestoreTableItems", .run = Run<RestoreTableItems>});
}

}  // namespace inventory
