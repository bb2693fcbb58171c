#pragma once
#include <set>

#include "foundation/application/account_lifetime.h"
#include "foundation/services/service_locator.h"
#include "shop/payment/billing/payment_model.h"

namespace shop::payment {

/// Purchases of which it isn't known yet how they ended, because the game was closed or an answer was lost.
///
/// What was paid in a store stays there until it is consumed. So at each start, before each purchase and after a failed
/// one, all that the store still holds is verified and consumed. The store keeps product, token and marker; the device
/// keeps only whom a gift is for.
class UnfinishedPurchases final : public engine::Object, public foundation::Service {
public:
    /// Verifies and consumes what the store still holds. False when the store could not be asked.
    engine::Task<bool> Settle();
    /// Call it after Settle and before the store is opened. False while an earlier gift of this product is open.
    bool Begin(const std::string& sku, std::optional<std::string> recipient);
    /// Whether a product that may have been paid was delivered. Asks until both the store and the server have answered.
    engine::Task<bool> WasDelivered(std::string productId);
    /// Consumes a product that the player knows to be delivered.
    void CloseDelivered(const std::string& productId);

    /// Waits for the answer whether a purchase was made, behind an overlay that says so. Empty when that takes too
    /// long: then the player is told as soon as it is known, and nothing else can be bought until then.
    engine::Task<std::optional<bool>> Await(engine::Task<bool> isMade);
    /// False while an earlier purchase is open, after having waited for it in the same way.
    engine::Task<bool> IsNothingOpen();

    // Seconds. A new attempt to buy waits for at least one more question.
    static constexpr double kLongestCheck = 6, kLongestPause = 5;

private:
    engine::Task<bool> SettleAll();
    /// True when the purchase is closed.
    engine::Task<bool> SettleOne(billing::VerificationModel purchase, std::optional<std::string> recipient);
    void NoteDelivered(const std::string& productId);

    struct Products {
        std::set<std::string> unanswered;  // the server could not be asked about them
        std::set<std::string> delivered;   // since somebody began to wait for them
        std::set<std::string> told;        // the player knows of their delivery, or whoever waits for it will tell
    };
    foundation::PerAccount<Products> products_;
    std::optional<engine::Task<bool>> settling_, open_;
};

}  // namespace shop::payment
