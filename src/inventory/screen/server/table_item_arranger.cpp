/*
 * Changes which items lie on the table, first freeing days and then filling them, and repairs the
 * table when this breaks off in between. A change that fills days is stored on the device before
 * its first request and removed after its last one succeeds, so a record found later means
 * unfinished work. Restore compares the record with what the server holds and selects former items
 * again where their day is empty. Apply and Restore queue behind each other through last_, so
 * neither sees the other's work half done.
 */
#include "inventory/screen/server/table_item_arranger.h"

#include "engine/device/store.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/retry_pause.h"

using namespace engine;

namespace inventory {
namespace {

using Change = TableItemArranger::Change;

// Each account has its own, which outlives a sign-out.
std::string UnfinishedChangeKey() { return "unfinished_table_change_" + foundation::Data<foundation::ID>(); }

std::optional<Change> UnfinishedChange() {
    const auto stored = Json::TryParse(Preferences::Text(UnfinishedChangeKey()));
    if (!stored || !stored->IsMap()) return std::nullopt;
    Change change;
    ReadValue(*stored, change, /*lenient=*/true);
    return change;
}

void Remember(const Change& change) {
    Preferences::Set(UnfinishedChangeKey(), ToJson(change).Text());
    Preferences::Flush();
}

void Forget() { Preferences::Remove(UnfinishedChangeKey()); }

/// What has to be selected again, so that no day is left empty by the change.
std::vector<SelectionEntry> MissingSlots(const Change& change, const std::vector<TableItem>& held) {
    const auto lies = [](const TableItem& item, int day) { return std::ranges::count(item.Indexes, day) > 0; };
    const auto isFilled = [&](const SelectionEntry& slot) {
        return std::ranges::any_of(held, [&](auto& item) { return item.Id == slot.item && lies(item, slot.index); });
    };
    std::vector<SelectionEntry> missing;
    // One filled slot speaks for all, as ToFill goes out in a single request.
    if (std::ranges::any_of(change.ToFill, isFilled)) return missing;  // only the answer was lost
    for (const SelectionEntry& slot : change.Before) {
        const bool isHeld = std::ranges::count(held, slot.item, &TableItem::Id) > 0;
        const bool isTaken = std::ranges::any_of(held, [&](auto& item) { return lies(item, slot.index); });
        // If item 4 was on day 1 and the change stopped after freeing it, this selects item 4 for
        // day 1 anew, without the old selection's id. A day that has another item by now is left
        // alone.
        if (isHeld && !isTaken) missing.push_back({slot.item, kNoSelection, slot.index});
    }
    return missing;
}

}  // namespace

Task<> TableItemArranger::Apply(Change change) {
    last_ = ApplyAfter(last_, std::move(change));
    last_->StopWith(foundation::AccountLifetime());
    return *last_;
}

Task<> TableItemArranger::ApplyAfter(Previous previous, Change change) {
    if (previous) co_await previous->Finished();
    // The table may still have gaps from the earlier change, so its Before is the last complete
    // state.
    if (const auto earlier = UnfinishedChange()) change.Before = earlier->Before;
    // Written before days are freed, since the app may end between the two requests. A change that
    // only frees days leaves nothing to refill.
    if (!change.ToFill.empty()) Remember(change);

    std::vector<int> selectionIds;
    // Slots without a selection on the server, such as those with kNoSelection, have nothing to
    // free.
    for (auto& slot : change.ToFree)
        if (slot.selectionId >= 1) selectionIds.push_back(slot.selectionId);
    if (!selectionIds.empty()) {
        co_await PlayerInventoryItemSelector::DeselectSectionItems(ItemKind::TableItem, selectionIds);
    }
    if (!change.ToFill.empty()) {
        co_await PlayerInventoryItemSelector::SelectSectionItems(ItemKind::TableItem, change.ToFill);
    }
    // Not reached when a request throws; the record then stays for Restore.
    Forget();
}

Task<> TableItemArranger::Restore() {
    last_ = RestoreAfter(last_);
    last_->StopWith(foundation::AccountLifetime());
    return *last_;
}

Task<> TableItemArranger::RestoreAfter(Previous previous) {
    if (previous) co_await previous->Finished();
    // Read after the wait, because the previous task may have completed the change and removed the
    // record.
    const auto change = UnfinishedChange();
    if (!change) co_return;
    // A new repository has no cached response, so the comparison uses the server's present state.
    auto repository = Make<PlayerRepository>(InventorySources::OfServer());
    const auto items = co_await repository->GetSectionItems<TableItem>();
    if (!items.IsSuccess) throw std::runtime_error("the table's items are unknown: " + items.ErrorMessage);
    const std::vector<SelectionEntry> missing = MissingSlots(*change, items.Data);
    if (!missing.empty()) co_await PlayerInventoryItemSelector::SelectSectionItems(ItemKind::TableItem, missing);
    Forget();
}

void TableItemArranger::RestoreWhenPossible() {
    restoring_.End();
    KeepRestoring(restoring_).StopWith(foundation::AccountLifetime());
}

Task<> TableItemArranger::KeepRestoring(Lifetime&) {
    constexpr double kLongestPause = 15;
    // The record is the loop's condition: it ends once a restore or a later change has removed it.
    for (foundation::RetryPause pause(kLongestPause); UnfinishedChange(); co_await pause.Next()) {
        try {
            co_await Restore();
        } catch (const std::exception& error) {
            foundation::LogWarning("The table could not be restored: {}", error.what());
        }
    }
}

}  // namespace inventory
