#pragma once
#include <set>

#include "shop/payment/verification/purchase_record.h"

namespace shop::payment {

class UnfinishedPurchases;

/// For money on a web page. The servers give the goods there, and only the return link tells the game of it. It gets
/// lost when the player comes back by hand, and when the phone has closed the game meanwhile. Then the holdings are
/// looked at whenever the player comes back, for a day.
class PayPageRoad final : public engine::Object {
public:
    explicit PayPageRoad(UnfinishedPurchases& records);

    /// The player has come back by the link: with the purchase's id, and whether it was paid.
    engine::Event<std::string, bool> returned;

    /// What the player's holdings tell of it now.
    engine::Task<SaleOutcome> FindOut(PurchaseRecord& record);
    void LookAtPages();

private:
    void NoteReturn(const std::string& id, bool isPaid);
    void NoteHoldings();
    engine::Task<> LookAtEachPage();
    engine::Task<> LookAtPage(PurchaseRecord& record);

    engine::Ref<UnfinishedPurchases> records_;
    std::optional<engine::Task<>> looking_;
    // Ids of records
    std::set<std::string> returned_;   // by the link
    std::set<std::string> mayBePaid_;  // on its page, before the player came back to the game
};

}  // namespace shop::payment
