#pragma once
#include <set>

#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"
#include "shop/payment/billing/payment_model.h"

namespace shop::payment {

/// The purchase of one product, from the opening of the store until it has answered.
struct StoreSale final : engine::Object {
    explicit StoreSale(std::string productId) : productId(std::move(productId)) {}
    const std::string productId;
    std::string verifiedToken;  // empty until the server has given the goods
};

/// A service that says something at the table of a running match, where no popup may open by itself.
struct MatchTable {
    virtual ~MatchTable() = default;
    /// False without a match.
    virtual bool Tell(const std::string& text) = 0;
};

/// What is known of a purchase whose answer didn't arrive.
enum class SaleOutcome {
    Open,  // it is being asked for
    NotMade,
    Made,
    Unclear  // nothing tells it
};
SaleOutcome OutcomeOf(bool isMade);
engine::Task<SaleOutcome> OutcomeOf(engine::Task<bool> isMade);

/// Purchases of which it isn't known yet how they ended, because the game was closed or an answer was lost.
///
/// What was paid in a store stays there until it is consumed. So at each start, before each purchase and after a failed
/// one, all that the store still holds is verified and consumed. The store keeps product, token and marker; the device
/// keeps only whom a gift is for, and which purchases the player knows of.
class UnfinishedPurchases final : public engine::Object, public foundation::Service {
public:
    /// Verifies and consumes what the store still holds. False when the store could not be asked.
    engine::Task<bool> Settle();
    /// The same, but also false when the server could not be asked about a payment.
    engine::Task<bool> SettleAtStart();
    /// Call it after Settle and before the store is opened. As long as the sale lives, Settle leaves its purchase to
    /// whoever makes it. Null while the store still holds an earlier purchase of the product, and when Settle has only
    /// now delivered one: the player, who has yet to hear of it, may be trying to buy the same again.
    engine::Own<StoreSale> Begin(const std::string& productId, std::optional<std::string> recipient);
    /// Tells the running sale that the server has given its goods.
    void NoteVerified(const billing::VerificationModel& purchase);
    /// Whether a product that may have been paid was delivered. Asks until both the store and the server have answered.
    /// Call it after the end of the sale.
    engine::Task<bool> WasDelivered(std::string productId);
    /// Consumes a purchase that the player knows to be delivered.
    void CloseDelivered(const std::string& purchaseToken);

    /// Waits for the answer whether a purchase was made, behind an overlay that says so. Open when that takes too long:
    /// then the player is told as soon as it is known, and nothing else can be bought until then. An order is any text
    /// that tells what is bought, and for whom.
    engine::Task<SaleOutcome> Await(std::string order, engine::Task<SaleOutcome> outcome);
    /// The same without the wait, for a purchase that began before a restart.
    void TellLater(std::string order, engine::Task<SaleOutcome> outcome);
    /// Waits for an earlier purchase in the same way, and returns the code of what then keeps this one from being made:
    /// kUnsettled while the earlier one is open, and kAlreadyBuying when the wait has shown that the same order was
    /// carried out, or may have been. Empty when nothing is in the way.
    engine::Task<std::string> WhyNotNow(std::string order);

    // Seconds. A new attempt to buy waits for at least one more question.
    static constexpr double kLongestCheck = 6, kLongestPause = 5;

private:
    engine::Task<bool> SettleAll();
    /// True when the store no longer holds the purchase.
    engine::Task<bool> SettleOne(billing::VerificationModel purchase);
    void NoteDelivered(const billing::VerificationModel& purchase);

    struct Products {
        std::set<std::string> held;                    // by the store, after the last look into it
        std::set<std::string> unanswered;              // the server could not be asked about them
        std::set<std::string> late;                    // delivered at the last look, to the player's surprise
        std::map<std::string, std::string> delivered;  // the token of the purchase that brought them last
        std::set<std::string> awaited;                 // whoever waits for their delivery will tell the player
    };
    struct OpenPurchase {
        std::string order;
        engine::Task<SaleOutcome> outcome;
    };
    foundation::PerAccount<Products> products_;
    engine::Ref<StoreSale> sale_;
    std::optional<engine::Task<bool>> settling_;
    std::optional<OpenPurchase> open_;
};

}  // namespace shop::payment
