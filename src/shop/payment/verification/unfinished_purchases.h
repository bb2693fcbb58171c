#pragma once
#include <set>

#include "foundation/services/service_locator.h"
#include "shop/payment/verification/purchase_record.h"

namespace shop::payment {

SaleOutcome OutcomeOf(bool isMade);

/// The records of all purchases of which the player doesn't know yet how they ended. Whoever sells begins one before
/// the payment, and closes it with the outcome that the screen tells. When no answer comes, the record takes over: it
/// is asked for the outcome until that is known, also after a restart, and tells it by its own message.
///
///     const engine::Ref<PurchaseRecord> record = &unfinished.Begin({.road = ..., .order = ...});
///     ...
///     const SaleOutcome outcome = co_await unfinished.Await(*record, FindInHoldings(*record));
///     if (outcome == SaleOutcome::Open) co_return ...;  // the record tells the player
///     unfinished.Close(*record, outcome);               // the caller does
///
/// What was paid in a store stays there until it is consumed. So at each start, before each purchase and after a failed
/// one, all that the store still holds is verified and consumed.
class UnfinishedPurchases final : public engine::Object, public foundation::Service {
public:
    UnfinishedPurchases();

    /// Waits for the earlier purchases that are in this one's way while they are being asked for, and returns the code
    /// of what then keeps it from being made: kEarlierOpen while one isn't known, and kAlreadyBuying when the wait has
    /// shown that the same order was carried out, or may have been. Empty when nothing is in the way.
    engine::Task<std::string> WhyNotNow(PurchaseRecord::Note next);
    /// Call it after Settle. The code of what keeps the store from selling the product: it still holds an earlier
    /// purchase, perhaps of another account, or has only now delivered one. The player, who has yet to hear of that,
    /// may be trying to buy the same again. Empty when nothing does.
    std::string WhyNotInStore(const std::string& productId);
    PurchaseRecord& Begin(PurchaseRecord::Note note);
    /// Waits for the outcome behind an overlay that says so. Open when that takes too long, and while its pay page may
    /// still be open: then the record tells the player.
    engine::Task<SaleOutcome> Await(PurchaseRecord& record, engine::Task<SaleOutcome> outcome);
    /// The player has been told this.
    void Close(PurchaseRecord& record, SaleOutcome outcome);

    /// Verifies and consumes what the store still holds. False when the store could not be asked.
    engine::Task<bool> Settle();
    /// The same, but also false when the server could not be asked about a payment.
    engine::Task<bool> SettleAtStart();
    /// Goes on asking for what a restart has interrupted.
    engine::Task<bool> Resume();
    /// Asks both the store and the server until it is known.
    engine::Task<SaleOutcome> FindInStore(PurchaseRecord& record);
    /// The same for the pay page, of which only the player's holdings tell.
    engine::Task<SaleOutcome> FindOnPage(PurchaseRecord& record);

    /// The store has taken this payment.
    void NotePaid(const billing::VerificationModel& payment);
    /// The player has come back from a pay page by its link.
    void NoteReturn(const std::string& id, bool isPaid);

    // Seconds. A new attempt to buy waits for at least one more question.
    static constexpr double kLongestCheck = 6, kLongestPause = 5;

private:
    using Records = std::vector<engine::Own<PurchaseRecord>>;
    Records& All();
    std::vector<engine::Ref<PurchaseRecord>> On(PurchaseRecord::Road road);
    PurchaseRecord& Add(PurchaseRecord::Note note);
    void Remove(PurchaseRecord& record);
    /// True for news.
    bool Update(PurchaseRecord& record, SaleOutcome outcome);
    void Announce(PurchaseRecord& record);
    engine::Task<> TellAndClose(PurchaseRecord& record);
    engine::Task<> AnnounceWhenKnown(PurchaseRecord& record, engine::Task<SaleOutcome> outcome);
    engine::Task<bool> SettleAll();
    engine::Task<> SettleOne(PurchaseRecord& record);
    void NoteHoldings();
    void LookAtPages();
    engine::Task<> LookAtEachPage();
    engine::Task<> LookAtPage(PurchaseRecord& record);

    Records records_;
    std::string owner_;  // the account that they are of
    std::optional<engine::Task<bool>> settling_;
    std::optional<engine::Task<>> looking_;
    std::set<std::string> heldForOthers_;    // products that other accounts have paid in this store
    std::set<std::string> closedSinceLook_;  // tokens that the store's answer to the last look may still have
};

}  // namespace shop::payment
