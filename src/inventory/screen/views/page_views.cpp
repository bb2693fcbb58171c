/*
 * Runs the inventory's tab pages: they create pins and grid cells, react to cells being selected
 * or used, and pass the player's choice to handlers set from outside. pins_ and items_ hold the
 * views in order of creation, and selection, delays and clearing all work from these lists.
 * Derived pages decide what using an item means: dragging a ghost onto a pin, swapping at once, or
 * filling a new day. SetSwapMode and SetAddMode switch everything that depends on their mode
 * together, and Hide and ClearAll leave that mode before the base version runs.
 */
#include "inventory/screen/views/page_views.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "foundation/util/utility.h"
#include "ui/toasts/toasts.h"

using namespace engine;

namespace inventory {

const TypeOf<PageView> PageView::type{
    "Features.Inventory.Framework.Views.Page.InventoryPageView",
    {Field("scrollRect", &PageView::scrollRect), Field("toggleGroup", &PageView::toggleGroup),
     Field("pinContent", &PageView::pinContent), Field("dimOverlay", &PageView::dimOverlay),
     Field("commingSoon", &PageView::commingSoon), Field("tipLabel", &PageView::tipLabel),
     Field("pinPrefab", &PageView::pinPrefab), Field("spawnDelayStep", &PageView::spawnDelayStep),
     Field("delayResetCount", &PageView::delayResetCount), Field("evenDelay", &PageView::evenDelay),
     Field("oddDelay", &PageView::oddDelay), Field("yThreshold", &PageView::yThreshold)}};

void PageView::OnCreate() {
    scrollRect->changed.Add(this, [this](Vec2 position) {
        // The last position moves only when the threshold is passed, so slow scrolling adds up:
        // from 0, steps to 0.04 and 0.08 change nothing, and 0.12 passes the default 0.1 and
        // clears the selection.
        if (std::abs(position.y - lastScrollY_) <= yThreshold) return;
        lastScrollY_ = position.y;
        toggleGroup->AllOff();
    });
}

void PageView::Hide() {
    if (!GetNode().ActiveSelf()) return;
    ClearSelection();
    GetNode().SetActive(false);
}

void PageView::ClearSelection() {
    for (auto& item : items_)
        item->ResetVisuals();
    // ResetVisuals raises no event, so OnSelectionChanged won't run and the overlay has to be
    // hidden here.
    dimOverlay->HideInstant();
}

// Delays start over after delayResetCount views, so a long list doesn't wait ever longer. With the
// defaults, position 3 waits 0.15 s, position 20 waits 0 and position 23 waits 0.15 s again. A
// count of 0 or less turns this off, which also avoids dividing by zero.
double PageView::SpawnDelay(std::size_t position) const {
    return spawnDelayStep * (delayResetCount > 0 ? int(position) % delayResetCount : int(position));
}

PinView& PageView::AddPin() {
    ViewLifetime::EnsureAlive(*this, pinContent);
    // pinPrefab must contain a pin of the page's own type: the result is used unchecked, and
    // CreatePin casts it to that type.
    PinView& pin = *Templates::Build(pinPrefab, *pinContent).Find<PinView>();
    // Taken before the push, while the list's size is still this pin's own position.
    pin.spawnDelay = SpawnDelay(pins_.size());
    pins_.push_back(&pin);
    return pin;
}

Node& PageView::AddCell() {
    ViewLifetime::EnsureAlive(*this, pinContent);
    return scrollRect->content->AddChild("Item");
}

void PageView::AddItem(ListItemVornView& item) {
    item.spawnDelay = SpawnDelay(items_.size());
    // The cell hands the group to its toggle when it builds its look, so the group must be set
    // before the cell is first shown.
    item.toggleGroup = toggleGroup;
    item.SelectionChanged.Add(this, &PageView::OnSelectionChanged);
    item.UseRequested.Add(this, &PageView::OnUseRequested);
    items_.push_back(&item);
    commingSoon->SetActive(false);
}

void PageView::Discard(Node& view) {
    view.SetActive(false);
    view.MoveTo(*scrollRect->content);  // pins are numbered by their place among their siblings
    view.Destroy();
}

void PageView::ClearAll() {
    // The list is emptied before its views are discarded, so pins_ holds no pin that is on its way
    // out; items_ is treated the same way below.
    for (auto& pin : std::exchange(pins_, {}))
        Discard(pin->GetNode());
    for (auto& item : std::exchange(items_, {}))
        Discard(item->GetNode());
    dimOverlay->HideInstant();
    commingSoon->SetActive(true);
}

void PageView::OnSelectionChanged(const ListItemVornView&, bool isOn) {
    if (isOn)
        dimOverlay->FadeIn();
    else
        dimOverlay->FadeOut();
}

// Coupons and stickers

const TypeOf<SwapPageVornView> SwapPageVornView::type{
    "Features.Inventory.Framework.Views.Page.SwapPageVornView",
    {Base<PageView>(), Field("ghostView", &SwapPageVornView::ghostView),
     Field("ghostTopPivot", &SwapPageVornView::ghostTopPivot),
     Field("ghostCenterPivot", &SwapPageVornView::ghostCenterPivot),
     Field("scrollToTopDuration", &SwapPageVornView::scrollToTopDuration)}};

const TypeOf<CouponPageVornView> CouponPageVornView::type{"Features.Inventory.Framework.Views.Page.CouponPageVornView",
                                                          {Base<SwapPageVornView>()}};

const TypeOf<StickerPageVornView> StickerPageVornView::type{
    "Features.Inventory.Framework.Views.Page.StickerPageVornView", {Base<SwapPageVornView>()}};

void SwapPageVornView::OnCreate() {
    PageView::OnCreate();
    ghostView->Dragged.Add(this, &SwapPageVornView::OnGhostDragged);
    ghostView->PointerUp.Add(this, &SwapPageVornView::OnGhostPointerUp);
}

void SwapPageVornView::Show() {
    commingSoon->SetActive(items_.empty());
    PageView::Show();
}

void SwapPageVornView::Hide() {
    // Leaving swap mode switches the grid back on; otherwise the page would return with its
    // content still hidden.
    SetSwapMode({});
    ghostView->Cancel();
    PageView::Hide();
}

void SwapPageVornView::ClearAll() {
    SetSwapMode({});
    ghostView->Cancel();
    PageView::ClearAll();
}

// A set index means swap mode and names the item being moved; 0 is a valid index, so the optional
// itself is the flag. Calling it with no index when the mode is already off is harmless, and Hide
// and ClearAll rely on that.
void SwapPageVornView::SetSwapMode(std::optional<int> sourceIndex) {
    const bool isOn = sourceIndex.has_value();
    sourceIndex_ = sourceIndex;
    targetPin_ = nullptr;
    scrollRect->content->SetActive(!isOn);
    scrollRect->vertical = !isOn;
    tipLabel->SetActive(isOn);
    std::size_t position = 0;
    for (auto* pin : Pins<SwapPinVornView>()) {
        // With the default delays, pins at even positions start moving at once and those at odd
        // positions a second later, so neighbours are out of step.
        pin->EditMode(isOn, EditDelay(position++));
        pin->SetHighlight(SwapPinVornView::Highlight::Off);
    }
}

void SwapPageVornView::OnUseRequested(const ListItemVornView& item) {
    // The cell has already deselected itself silently, so no SelectionChanged will come to fade
    // the overlay.
    dimOverlay->FadeOut();
    SetSwapMode(item.Shown()->ViewIndex);
    ghostView->GetNode().rect.SetWorldPosition(scrollRect->GetNode().rect.WorldBounds().Center());
    ghostView->Show(item);
    // Halts the scrolling before the tween starts, so the two don't both move the content.
    scrollRect->Stop();
    Node& content = *scrollRect->content;
    if (content.rect.position.y > 1) Tween::MoveY(content, 0, scrollToTopDuration).SetEase(Ease::OutCubic);
}

// The first loop finds the pins, the second sets highlights, because a target found late changes
// what earlier pins show. If the ghost's top overlaps pins 1 and 2 and its centre lies wholly in
// 2, pin 1 is noted as near first, yet ends Off while pin 2 gets Full. Near is used only when
// there is no target, and goes to the first pin overlapped.
void SwapPageVornView::OnGhostDragged() {
    using enum SwapPinVornView::Highlight;
    const auto pins = Pins<SwapPinVornView>();
    SwapPinVornView* near = nullptr;
    targetPin_ = nullptr;
    for (auto* pin : pins) {
        const Area slot = pin->GetNode().rect.WorldBounds();
        if (std::ranges::all_of(ghostCenterPivot->rect.WorldCorners(), [&](Vec2 at) { return slot.Contains(at); })) {
            targetPin_ = pin;
            break;
        }
        if (!near && slot.Overlaps(ghostTopPivot->rect.WorldBounds())) near = pin;
    }
    for (auto* pin : pins)
        pin->SetHighlight(pin == targetPin_.Get() ? Full : !targetPin_ && pin == near ? Near : Off);
    if (targetPin_)
        ghostView->SnapCenterTo(targetPin_->GetNode());
    else
        ghostView->SetPickUpScale();
}

void SwapPageVornView::OnGhostPointerUp() {
    // Must come before SetSwapMode, which clears both the source and the target. Item 7 dropped on
    // pin 2 calls the handler with (7, 2); a drop elsewhere just ends the mode.
    if (targetPin_ && targetPin_->Shown() && sourceIndex_) swapHandler_(*sourceIndex_, targetPin_->Shown()->ViewIndex);
    SetSwapMode({});
}

// Decorative items

const TypeOf<DecorativePageVornView> DecorativePageVornView::type{
    "Features.Inventory.Framework.Views.Page.DecorativePageVornView", {Base<PageView>()}};

void DecorativePageVornView::Show() {
    PageView::Show();
    if (!pins_.empty()) Focus(*Pins<DecorativePinItemVornView>().front());
}

void DecorativePageVornView::OnPinCreated(DecorativePinItemVornView& pin) {
    // The click is read later, when the caller has rendered the pin; Focus needs the pin's record.
    pin.focusButton->clicked.Add(&pin, [this, &pin] { Focus(pin); });
}

// Needs every pin and item to be rendered, as it reads their records unchecked. ClearSelection is
// silent and ends no preview, but SetFocused does so for each pin.
void DecorativePageVornView::Focus(const DecorativePinItemVornView& focused) {
    ClearSelection();
    for (auto* pin : Pins<DecorativePinItemVornView>())
        pin->SetFocused(pin == &focused);
    const auto now = foundation::Utility::GetDateTimeUtc();
    bool isEmpty = true;
    for (auto& item : items_) {
        const auto& end = item->Shown()->Expiry.EndTime;
        // An item without an end time stays listed, and one that ends exactly now is already left
        // out. This is checked when the focus changes, so an item that expires while listed stays
        // until the next Focus.
        const bool isListed = ModelOf(*item).SubTab == focused.Model()->SubTab && (!end || *end > now);
        item->GetNode().SetActive(isListed);
        isEmpty = isEmpty && !isListed;
    }
    commingSoon->SetActive(isEmpty);
}

// If several pins share a SubTab, the last one wins; null means that no pin takes this item, and
// callers then skip the preview or swap.
DecorativePinItemVornView* DecorativePageVornView::PinOf(const DecorativeViewData& item) const {
    DecorativePinItemVornView* last = nullptr;
    for (auto* pin : Pins<DecorativePinItemVornView>())
        if (pin->Model()->SubTab == item.SubTab) last = pin;
    return last;
}

void DecorativePageVornView::OnSelectionChanged(const ListItemVornView& item, bool isOn) {
    PageView::OnSelectionChanged(item, isOn);
    auto* pin = PinOf(ModelOf(item));
    if (!pin) return;
    if (isOn)
        pin->Preview(ModelOf(item).Art);
    else
        pin->EndPreview();
}

void DecorativePageVornView::OnUseRequested(const ListItemVornView& item) {
    dimOverlay->FadeOut();
    auto* pin = PinOf(ModelOf(item));
    if (!pin) return;
    // The used cell sends no deselect event, so the preview has to end here, before the handler is
    // told.
    pin->EndPreview();
    swapHandler_(ModelOf(item).ViewIndex, pin->Model()->ViewIndex);
}

// Table items

const TypeOf<TableItemPageVornView> TableItemPageVornView::type{
    "Features.Inventory.Framework.Views.Page.TableItemPageVornView", {Base<PageView>()}};

void TableItemPageVornView::OnPinCreated(TablePinItemVornView& pin) {
    pin.removeButton->clicked.Add(&pin, [this, &pin] { unpinHandler_(*pin.Model()); });
    // The new pin was appended after the plus slot. With two pins, it lands at index 3 and moves
    // to 2 here, before the caller renders it, so its label reads day 3.
    if (plusSlotView_) plusSlotView_->GetNode().MakeLast();
}

// The plus slot is not in pins_, so PageView::ClearAll wouldn't remove it and ClearAll below does
// so through this method. Asking for the state it is already in changes nothing.
void TableItemPageVornView::SetPlusSlotVisible(bool isVisible) {
    if (isVisible == bool(plusSlotView_)) return;
    if (!isVisible) {
        Discard(std::exchange(plusSlotView_, nullptr)->GetNode());
        return;
    }
    ViewLifetime::EnsureAlive(*this, pinContent);
    plusSlotView_ = Templates::Build(pinPrefab, *pinContent).Find<TablePinItemVornView>();
    plusSlotView_->Render({.IsPlusSlot = true});
    plusSlotView_->addToggle->changed.Add(this, &TableItemPageVornView::OnAddRequest);
}

void TableItemPageVornView::ClearAll() {
    // Comes first, while the plus slot and the items that it resets still exist.
    SetAddMode(false);
    SetPlusSlotVisible(false);
    PageView::ClearAll();
}

void TableItemPageVornView::Hide() {
    SetAddMode(false);
    PageView::Hide();
}

void TableItemPageVornView::OnAddRequest(bool isOn) {
    if (items_.empty()) ui::Toast(Texts::Get("inventory.no_table_items"));
    // With an empty grid this switches the mode off, which also flips the plus toggle back after
    // the player's tap.
    SetAddMode(isOn && !items_.empty());
}

void TableItemPageVornView::SetAddMode(bool isOn) {
    // Set silently, or the change would call OnAddRequest, which calls this again.
    if (plusSlotView_) plusSlotView_->addToggle->SetSilently(isOn);
    tipLabel->SetActive(isOn);
    for (std::size_t i = 0; i < items_.size(); ++i)
        static_cast<TableItemVornView&>(*items_[i]).EditMode(isOn, EditDelay(i));
    // EditMode(false) deselects the cells without an event, so the overlay is faded here.
    if (!isOn) dimOverlay->FadeOut();
}

void TableItemPageVornView::OnUseRequested(const ListItemVornView& item) {
    SetAddMode(false);
    // The handler gets a reference to the cell's own record, which is valid only as long as that
    // cell keeps it.
    pinFillHandler_(ModelOf(item));
}

}  // namespace inventory
