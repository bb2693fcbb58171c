/*
 * Keeps the pinned table items as an ordered list and saves that list as numbered day slots on the
 * server. Initialize turns the loaded slots into `pins_`, the pin and unpin handlers edit it, and
 * Save sends just the difference to what the server holds. A pin is an index into `entries_`, so
 * that list must keep its order while pins exist. View indexes run through the pins first and the
 * items after them, and the handlers count on this numbering, so each change to `pins_` is
 * followed by RebuildViews.
 */
#include "inventory/screen/tabs/table_item_presenter.h"

#include "inventory/screen/model/pin_policies.h"
#include "inventory/screen/server/table_item_arranger.h"

using namespace engine;

namespace inventory {

TableItemPresenter::TableItemPresenter(TableItemPageVornView& page, PlayerRepository& repository, AssetProvider& assets)
    : ItemsPresenter(page, repository, assets) {
    foundation::Listen<LoanItemExpiredEvent<TableItem>>(this, &TableItemPresenter::UnpinEndedLoan);
}

Task<> TableItemPresenter::Initialize() {
    co_await LoadEntries();
    std::vector<TableItem> items;
    for (auto& entry : entries_)
        items.push_back(entry.item);
    slots_ = SlotsOf(items);
    // `items` was copied from `entries_` in order, so a place found here is valid there too. The
    // search can't miss, as the slots were built from these same items.
    for (auto& slot : *slots_)
        pins_.push_back(int(std::ranges::find(items, slot.item, &TableItem::Id) - items.begin()));
    savedPins_ = pins_;
    page_->Unpinned({this, &TableItemPresenter::HandleUnpin});
    page_->PinFilled({this, &TableItemPresenter::HandlePinFill});
    RebuildViews();
}

Task<> TableItemPresenter::Save() {
    // A failed save leaves `savedPins_` empty, which equals no list, so the next call goes through
    // even with unchanged pins.
    if (pins_ == savedPins_) co_return;
    // The player may go on editing `pins_` during the awaits below; the copy makes `savedPins_`
    // record what was really sent.
    const std::vector<int> pins = pins_;
    TableItemArranger::Change change;
    change.ToFree = co_await TakeServerSlots();
    // Kept over saves that free slots without filling any, so that the later save which fills them
    // still reports the state before the first removal.
    if (!beforeReplacing_) beforeReplacing_ = change.ToFree;
    change.Before = *beforeReplacing_;
    // Days count from 1. A slot that already holds the right item on its day drops out of
    // `ToFree`. With A, C, B on the server and pins A, B, day 1 matches, B is filled in on day 2,
    // and the old C on day 2 and B on day 3 are left to be freed.
    for (int day = 1; int pin : pins) {
        const TableItem& item = entries_[std::size_t(pin)].item;
        if (!std::erase_if(change.ToFree, [&](auto& slot) { return slot.index == day && slot.item == item.Id; })) {
            repository_->SendPinEvent(item);
            change.ToFill.push_back({item.Id, kNoSelection, day});
        }
        ++day;
    }
    // Cleared before the request, as an exception from Apply would skip the assignment after it.
    savedPins_.reset();
    const bool fillsDays = !change.ToFill.empty();
    co_await TableItemArranger::Get().Apply(std::move(change));
    savedPins_ = pins;
    if (fillsDays) beforeReplacing_.reset();
}

std::vector<SelectionEntry> TableItemPresenter::SlotsOf(const std::vector<TableItem>& items) const {
    const TableItemPinPolicy pinPolicy{config_.TableItemSelectionLimit};
    std::vector<SelectionEntry> slots;
    for (auto& item : items) {
        for (std::size_t i = 0; i < item.Indexes.size(); ++i) {
            // The two lists run in parallel, but the ids may be fewer; a slot without one gets
            // kNoSelection.
            const int selection = i < item.SelectionIds.size() ? item.SelectionIds[i] : kNoSelection;
            if (pinPolicy.IsSlot(item.Indexes[i])) slots.push_back({item.Id, selection, item.Indexes[i]});
        }
    }
    std::ranges::stable_sort(slots, {}, &SelectionEntry::index);
    return slots;
}

Task<std::vector<SelectionEntry>> TableItemPresenter::TakeServerSlots() {
    // The exchange empties `slots_`, so the loaded slots serve one save and later ones fetch
    // again.
    if (slots_) co_return *std::exchange(slots_, std::nullopt);
    repository_->InvalidateItemCache();
    co_return SlotsOf(co_await FetchItems());
}

void TableItemPresenter::HandlePinFill(const TableItemViewData& item) {
    if (!HasFreeSlot()) return;
    // The item views are numbered after the pins: with 2 pins, view index 5 is entry 3.
    pins_.push_back(item.ViewIndex - int(pins_.size()));
    RebuildViews();
    Changed.Raise();
}

void TableItemPresenter::HandleUnpin(const TableItemViewData& pin) {
    // A pin's view index is its place in `pins_`. Those behind it move up, which gives each of
    // them an earlier day at the next save.
    pins_.erase(pins_.begin() + pin.ViewIndex);
    RebuildViews();
    Changed.Raise();
}

void TableItemPresenter::UnpinEndedLoan(const LoanItemExpiredEvent<TableItem>& expired) {
    if (!page_) return;  // the panel has ended, and this only saves
    const auto hasEnded = [&](int pin) { return entries_[std::size_t(pin)].item.Slug == expired.item.Slug; };
    // Removes every pin of the loan, but leaves `entries_` alone, so the indexes in the remaining
    // pins still fit.
    if (std::erase_if(pins_, hasEnded)) RebuildViews();
}

void TableItemPresenter::RebuildViews() {
    page_->ClearAll();
    int viewIndex = 0;
    for (int pin : pins_) {
        // A copy, because the same entry is drawn again in the item list below with its own index
        // and without the pinned mark.
        TableItemViewData data = entries_[std::size_t(pin)].data;
        data.ViewIndex = viewIndex++;
        data.IsPinned = true;
        page_->CreatePin().Render(data);
    }
    page_->SetPlusSlotVisible(HasFreeSlot());
    for (auto& entry : entries_) {
        entry.data.ViewIndex = viewIndex++;
        page_->CreateItem().Render(entry.data);
    }
}

}  // namespace inventory
