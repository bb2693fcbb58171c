#pragma once
#include <deque>

#include "inventory/loans/loan_item_expiration_registrar.h"

namespace inventory {

/// Takes an ended loan out of the stored lists at once, and tells the player when the inventory is open: one popup
/// for each, in turn.
class ExpiredInventoryLoanItemsPresenter final : public engine::Object {
public:
    ExpiredInventoryLoanItemsPresenter();

    static void SetInventoryVisible(bool visible);
    /// Opens the oldest one's popup, if this is the time for it.
    void PresentPendingItems();

private:
    template <class T> void Present(const LoanItemExpiredEvent<T>& expired);

    std::deque<std::variant<InventoryItem, foundation::LoanAvatarInventory>> pending_;
};

}  // namespace inventory
