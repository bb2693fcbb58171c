#pragma once
#include "foundation/services/service_locator.h"
#include "shop/payment/verification/purchase_record.h"

namespace shop::payment {

class PayPageRoad;
class StoreRoad;
class WalletRoad;

SaleOutcome OutcomeOf(bool isMade);

/// The records of all purchases of which the player doesn't know yet how they ended. Whoever sells begins one before
/// the payment, and closes it with the outcome that the screen tells. When no answer comes, the record takes over: its
/// road asks for the outcome until that is known, also after a restart, and the record tells it by its own message.
///
///     const engine::Ref<PurchaseRecord> record = &unfinished.Begin({.road = ..., .order = ...});
///     ...
///     const SaleOutcome outcome = co_await unfinished.Await(*record, unfinished.wallet->FindOut(*record));
///     if (outcome == SaleOutcome::Open) co_return ...;  // the record tells the player
///     unfinished.Close(*record, outcome);               // the caller does
class UnfinishedPurchases final : public engine::Object, public foundation::Service {
public:
    UnfinishedPurchases();
    ~UnfinishedPurchases() override;

    // The ways to pay
    const engine::Own<WalletRoad> wallet;
    const engine::Own<StoreRoad> store;
    const engine::Own<PayPageRoad> pages;

    /// Waits for the earlier purchases that are in this one's way while they are being asked for, and returns the code
    /// of what then keeps it from being made: kEarlierOpen while one isn't known, and kAlreadyBuying when the wait has
    /// shown that the same order was carried out, or may have been. Empty when nothing is in the way.
    engine::Task<std::string> WhyNotNow(PurchaseRecord::Note next);
    /// Of earlier attempts at the same that have failed, nobody needs to hear any more.
    PurchaseRecord& Begin(PurchaseRecord::Note note);
    /// Waits for the outcome behind an overlay that says so. Open when that takes too long, and while its pay page may
    /// still be open: then the record tells the player.
    engine::Task<SaleOutcome> Await(PurchaseRecord& record, engine::Task<SaleOutcome> outcome);
    /// The player has been told this.
    void Close(PurchaseRecord& record, SaleOutcome outcome);
    /// Goes on with what a restart has interrupted.
    engine::Task<bool> Resume();

    // For the roads
    std::vector<engine::Ref<PurchaseRecord>> On(PurchaseRecord::Road road);
    /// The device has it from its first step on.
    PurchaseRecord& Add(PurchaseRecord::Note note);
    void Remove(PurchaseRecord& record);
    /// True for news.
    bool Update(PurchaseRecord& record, SaleOutcome outcome);
    /// Tells the player when there is a moment for it, and closes the record.
    void Announce(PurchaseRecord& record);
    engine::Task<> AnnounceWhenKnown(PurchaseRecord& record, engine::Task<SaleOutcome> outcome);

    static constexpr double kLongestCheck = 6;  // seconds that the player waits

private:
    using Records = std::vector<engine::Own<PurchaseRecord>>;
    Records& All();
    engine::Task<> TellAndClose(PurchaseRecord& record);

    Records records_;
    std::string owner_;  // the account that they are of
};

}  // namespace shop::payment
