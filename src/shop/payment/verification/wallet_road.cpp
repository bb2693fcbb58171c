#include "shop/payment/verification/wallet_road.h"

#include "engine/kernel/strings.h"
#include "foundation/services/game_events.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/send_once.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

using foundation::ServiceLocator;

namespace {

engine::Task<bool> RefreshHoldings() {
    const bool isRefreshed(co_await ServiceLocator::Find<inventory::WalletDataGetterRequestService>().Load());
    if (isRefreshed) foundation::Raise(foundation::WalletDataWasUpdated());
    co_return isRefreshed;
}

int AmountIn(const Holdings& holdings, const std::string& name) {
    const auto held = holdings.find(name);
    return held == holdings.end() ? 0 : held->second;
}

/// Other things may have changed the same amounts: a friend has joined, a match was paid. What needs fewer of them is
/// taken for true.
SaleOutcome OutcomeByHoldings(const PurchaseRecord& record) {
    const Holdings now = KnownHoldings();
    int othersIfMade = 0, othersIfNotMade = 0;
    for (auto& [name, change] : record.GetNote().exchange.changes) {
        const int gain = AmountIn(now, name) - AmountIn(record.GetNote().before, name);
        if (gain != change) ++othersIfMade;
        if (gain != 0) ++othersIfNotMade;
    }
    if (othersIfMade == othersIfNotMade) return SaleOutcome::Unclear;
    return othersIfMade < othersIfNotMade ? SaleOutcome::Made : SaleOutcome::NotMade;
}

}  // namespace

Holdings KnownHoldings() {
    Holdings holdings;
    for (auto& currency : ServiceLocator::Find<inventory::InventoryWalletContainer>().RetrieveAllCurrencies())
        holdings[engine::Lower(currency->name)] += currency->amount;
    return holdings;
}

engine::Task<std::optional<Holdings>> HoldingsBeforePurchase() {
    if (!co_await RefreshHoldings()) co_return std::nullopt;
    co_return KnownHoldings();
}

WalletRoad::WalletRoad(UnfinishedPurchases& records) : records_(&records) {}

engine::Task<SaleOutcome> WalletRoad::FindOut(PurchaseRecord& record) {
    constexpr int kQuestions = 2;
    for (int answers = 0;; co_await engine::RealSeconds(net::OpenCall::kQuestionPause)) {
        if (!co_await RefreshHoldings()) continue;
        const SaleOutcome outcome = OutcomeByHoldings(record);
        if (outcome == SaleOutcome::Made || ++answers == kQuestions) co_return outcome;
    }
}

engine::Task<bool> WalletRoad::IsMade(PurchaseRecord& record) {
    co_return co_await RefreshHoldings() && OutcomeByHoldings(record) == SaleOutcome::Made;
}

void WalletRoad::Resume() {
    for (auto& record : records_->On(PurchaseRecord::Road::Wallet)) {
        if (!record->IsLetGo() || record->GetNote().isTold) continue;
        if (record->GetNote().outcome != SaleOutcome::Open) {
            records_->Announce(*record);
            continue;
        }
        record->BeginCheck(FindOut(*record));
        records_->AnnounceWhenKnown(*record, *record->RunningCheck()).Forget();
    }
}

}  // namespace shop::payment
