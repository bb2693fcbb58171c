/*
 * Loads the decorative items and their sub-tabs, lets SelectionPinPolicy choose the pins, and
 * saves only the pins whose item has changed. Initialize records in saved_ what each pin holds;
 * Save compares the entries with that record and updates it once the server has answered.
 */
#include "inventory/screen/tabs/decorative_presenter.h"

#include "inventory/screen/model/pin_policies.h"

using namespace engine;

namespace inventory {

constexpr int kUnknownItem = 0;  // no item has this id

Task<> DecorativePresenter::Initialize() {
    auto subTabs = repository_->GetSubSections();
    co_await LoadEntries();
    const SelectionPinPolicy pinPolicy{co_await subTabs};
    if (pinPolicy.subTabs.empty() && !entries_.empty()) throw PageLoadFailed("there are no sub-sections");
    for (auto& [item, data] : entries_) {
        const auto subTab = std::ranges::find(pinPolicy.subTabs, item.SubType, &SubTab::Slug);
        data.SubTab = item.SubType;
        data.Category = subTab == pinPolicy.subTabs.end() ? item.SubType : subTab->DisplayName;
        data.IsPinned = pinPolicy.ShouldPin(item);
    }
    RememberPins();
    BuildAndMapViews();
}

Task<> DecorativePresenter::Save() {
    std::vector<SelectionEntry> changes;
    for (auto& saved : saved_) {
        const Decorative& worn = entries_[std::size_t(saved.index)].item;
        if (worn.Id == saved.item) continue;
        repository_->SendPinEvent(worn);
        changes.push_back({worn.Id, saved.selectionId, saved.index});
    }
    if (changes.empty()) co_return;
    const auto savedPinOf = [this](const SelectionEntry& change) -> SelectionEntry& {
        return *std::ranges::find(saved_, change.index, &SelectionEntry::index);
    };
    // If the request throws, the 0 stays, so the next Save sends the pin even when the player has
    // gone back. A pin saved with item 7 and changed to 9 holds 0 after a failure; with 7 worn
    // again, 7 differs from 0 and is sent.
    for (auto& change : changes)
        savedPinOf(change).item = kUnknownItem;  // until the server answers
    co_await repository_->SelectSectionItems(ItemKind::Decorative, changes);
    for (auto& change : changes)
        savedPinOf(change) = change;
}

// Appends to saved_, so it must run once for a presenter, before any swap.
void DecorativePresenter::RememberPins() {
    for (int index = 0; auto& [item, data] : entries_) {
        if (data.IsPinned) saved_.push_back({item.Id, item.SelectionId, index});
        ++index;
    }
}

}  // namespace inventory
