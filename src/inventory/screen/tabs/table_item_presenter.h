#pragma once
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "inventory/screen/tabs/items_presenter.h"

namespace inventory {

/// The pins are a list that closes up; one item may stand in it several times.
class TableItemPresenter final : public ItemsPresenter<TableItem> {
public:
    TableItemPresenter(TableItemPageVornView& page, PlayerRepository& repository, AssetProvider& assets);
    engine::Task<> Initialize() override;
    void Activate() override { page_->Show(); }
    engine::Task<> Save() override;

private:
    /// The occupied slots, by their day.
    std::vector<SelectionEntry> SlotsOf(const std::vector<TableItem>& items) const;

    /// A save makes selections whose ids only the server knows, so each later one has to ask first.
    engine::Task<std::vector<SelectionEntry>> TakeServerSlots();
    bool HasFreeSlot() const { return int(pins_.size()) < config_.TableItemSelectionLimit; }
    void HandlePinFill(const TableItemViewData& item);
    void HandleUnpin(const TableItemViewData& pin);

    /// The server would refuse a save that names it, after the old slots have been freed.
    void UnpinEndedLoan(const LoanItemExpiredEvent<TableItem>& expired);
    void RebuildViews();

    std::vector<int> pins_;                             // places in `entries_`, by day
    std::optional<std::vector<int>> savedPins_;         // unknown after a failed save
    std::optional<std::vector<SelectionEntry>> slots_;  // the server's, until the first save
    /// A removal may be saved before its successor is chosen.
    std::optional<std::vector<SelectionEntry>> beforeReplacing_;
};

}  // namespace inventory
