/*
 * Holds the steps that the clan actions share around their requests: starting a record, checking
 * the price and charging the wallet on the device. An action with a price calls CheckPrice before
 * its request and Pay only after the server has agreed.
 */
#include "social/clans/actions/clan_actor.h"

#include "engine/kernel/enums.h"
#include "foundation/util/log.h"
#include "inventory/wallet/inventory_wallet_container.h"
#include "rewards/result/wallet_refresh.h"
#include "social/clans/model/containers.h"
#include "social/clans/server/clan_data_getter_requester_service.h"
#include "ui/loading/loading_overlay.h"

namespace social::clans {

void ClanActionLogger::Log(const ClanAction& clanAction) {
    foundation::LogInfo("Clan action done: {}", engine::EnumName(clanAction.kind));
}

ClanActionFeasibilityCheckerResult ClanActor::CheckClanActionExecutionFeasibility() const {
    return ClanActionFeasibilityChecker::CanDoAction(action_.kind);
}

void ClanActor::OvertakeLoads() { ClanDataGetterRequesterService::Get().OvertakeLoads(); }

// Replaces the whole record except the kind, so a target from an earlier call doesn't linger. The
// actor is the membership as it was before the action.
void ClanActor::BeginRecord() {
    action_ = {.kind = action_.kind,
               .executionDateTime = ClanTimeNow(),
               .actor = Container<UserMembershipContainer>().Retrieve()};
}

// Nothing means that the price can be paid; a result is the reason to stop.
engine::Task<std::optional<ClanActionFailureResult>> ClanActor::CheckPrice(std::optional<Cost> cost) {
    if (!cost) co_return ClanActionFailureResult();
    // Looks up the wallet on every call, so the second check sees the refreshed amount.
    const auto canPay = [cost] {
        const auto& wallet = foundation::ServiceLocator::Find<inventory::WalletCurrencyAmountCheckerService>();
        return wallet.DoIHaveEnoughCurrency(cost->currencyName, cost->amount);
    };
    if (canPay()) co_return std::nullopt;
    // Shows until the coroutine ends, thus only when the first look at the wallet fell short.
    const ui::Loading loading;
    co_await rewards::RefreshWalletAndHud();  // a reward may have come since
    if (canPay()) co_return std::nullopt;
    co_return ClanActionFailureResult{FailureKind::NotEnoughCreditError};
}

void ClanActor::Pay(const Cost& cost) {
    auto& wallet = foundation::ServiceLocator::Find<inventory::WalletWithdrawerService>();
    // A wallet that was refreshed during the request has been charged already, and must not complain.
    if (wallet.DoIHaveEnoughCurrency(cost.currencyName, cost.amount)) wallet.Withdraw(cost.currencyName, cost.amount);
}

}  // namespace social::clans
