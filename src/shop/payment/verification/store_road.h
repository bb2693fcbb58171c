#pragma once
#include <set>

#include "shop/payment/verification/purchase_record.h"

namespace shop::payment {

class UnfinishedPurchases;

/// For money in an app store. What was paid there stays with the store until it is consumed. So at each start, before
/// each purchase and after a failed one, all that it still holds is verified and consumed.
class StoreRoad final : public engine::Object {
public:
    explicit StoreRoad(UnfinishedPurchases& records);

    /// Verifies and consumes what the store still holds. False when the store could not be asked.
    engine::Task<bool> Settle();
    /// The same, but also false when the server could not be asked about a payment.
    engine::Task<bool> SettleAtStart();
    /// Call it after Settle. The code of what keeps the store from selling the product: it still holds an earlier
    /// purchase, perhaps of another account, or has only now delivered one. The player, who has yet to hear of that,
    /// may be trying to buy the same again. Empty when nothing does.
    std::string WhyNot(const std::string& productId);

    /// The store has taken this payment.
    void NotePaid(const billing::VerificationModel& payment);
    /// Asks both the store and the server until it is known.
    engine::Task<SaleOutcome> FindOut(PurchaseRecord& record);
    /// The player has been told that it was made, but the store could not consume it.
    void CloseUnconsumed(PurchaseRecord& record);
    /// Whether the store still had it at the last look.
    bool Holds(const PurchaseRecord& record) const { return held_.contains(record.GetNote().id); }
    void NoteClosed(const PurchaseRecord& record);
    void Resume();

private:
    engine::Task<bool> SettleAll();
    engine::Task<> SettleOne(PurchaseRecord& record);
    void EndUnheld(PurchaseRecord& record);

    engine::Ref<UnfinishedPurchases> records_;
    std::optional<engine::Task<bool>> settling_;
    std::set<std::string> held_;             // ids of records
    std::set<std::string> late_;             // of those that the last look has delivered, to the player's surprise
    std::set<std::string> heldForOthers_;    // products that other accounts have paid in this store
    std::set<std::string> closedSinceLook_;  // tokens that the store's answer to the last look may still have
};

}  // namespace shop::payment
