#pragma once
#include "shop/payment/verification/purchase_record.h"

namespace shop::payment {

class UnfinishedPurchases;

/// As the wallet shows it.
Holdings KnownHoldings();
/// What to compare with later, as the server has it now. Empty when it doesn't answer.
engine::Task<std::optional<Holdings>> HoldingsBeforePurchase();

/// For coins, gems or nothing. When the answer to such a purchase is lost, the player's holdings tell its outcome.
class WalletRoad final : public engine::Object {
public:
    explicit WalletRoad(UnfinishedPurchases& records);

    /// Asks until the server answers, and twice unless it was made: the purchase may reach the server after the first
    /// question.
    engine::Task<SaleOutcome> FindOut(PurchaseRecord& record);
    /// Whether the holdings show that now.
    engine::Task<bool> IsMade(PurchaseRecord& record);
    void Resume();

private:
    engine::Ref<UnfinishedPurchases> records_;
};

}  // namespace shop::payment
