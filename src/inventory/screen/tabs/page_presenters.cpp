#include "inventory/screen/tabs/page_presenters.h"

#include <climits>
#include <set>

#include "engine/kernel/frame_budget.h"
#include "foundation/services/state_service.h"
#include "inventory/loans/loan_item_expiration_registrar.h"
#include "inventory/screen/model/pin_policies.h"

using namespace engine;

namespace inventory {
namespace {

template <class Data, class PageView> struct TabParts {
    using ViewData = Data;
    using Page = PageView;
};
/// The view data and the page of a kind of items.
template <class T> struct TabOf;
template <> struct TabOf<Coupon> : TabParts<CouponViewData, CouponPageVornView> {};
template <> struct TabOf<Sticker> : TabParts<StickerViewData, StickerPageVornView> {};
template <> struct TabOf<Decorative> : TabParts<DecorativeViewData, DecorativePageVornView> {};
template <> struct TabOf<TableItem> : TabParts<TableItemViewData, TableItemPageVornView> {};

/// What all tabs do: load the items of a kind with their pictures.
template <class T> class ItemsPresenter : public PagePresenter {
public:
    using ViewData = typename TabOf<T>::ViewData;
    using Page = typename TabOf<T>::Page;

    ItemsPresenter(Page& page, PlayerRepository& repository, AssetProvider& assets)
        : page_(&page), repository_(&repository), assets_(&assets) {}

    std::string Name() const override { return std::string(T::kName) + "Presenter"; }
    void Deactivate() override { page_->Hide(); }

protected:
    static constexpr std::size_t kLoadsPerFrame = 40;

    struct Entry {
        T item;
        ViewData data;
    };

    Task<std::vector<T>> FetchItems() {
        auto result = co_await repository_->template GetSectionItems<T>();
        if (!result.IsSuccess) throw PageLoadFailed(result.ErrorMessage);
        co_return std::move(result.Data);
    }

    /// Sets `config_` and `entries_`, the latter in the server's order.
    Task<> LoadEntries() {
        auto config = repository_->GetConfig();
        const std::vector<T> items = co_await FetchItems();
        config_ = co_await config;
        auto banner = TryLoadSprite(*assets_, config_.LoanTimerBannerSlug);
        auto icon = TryLoadSprite(*assets_, config_.LoanTimerIconSlug);
        std::vector<Task<ItemArt>> loads;
        for (auto& item : items) {
            loads.push_back(ItemArt::Load(*assets_, item));
            if (loads.size() % kLoadsPerFrame == 0) co_await NextFrame();
        }
        const std::vector<ItemArt> arts = co_await WhenAll(std::move(loads));
        TimerVisual timer;
        timer.Banner = co_await banner;
        timer.Icon = co_await icon;
        for (std::size_t i = 0; i < items.size(); ++i) {
            const T& item = items[i];
            const auto expiry = item.Expiry.CreateItemExpiry();
            entries_.push_back({item, {{.Slug = item.Slug, .Art = arts[i], .Expiry = expiry, .Timer = timer}}});
        }
    }

    Ref<Page> page_;
    Ref<PlayerRepository> repository_;
    Ref<AssetProvider> assets_;
    RepositoryConfig config_;
    std::vector<Entry> entries_;
};

/// A tab with one view for each item. A swap leaves the views where they are and exchanges what they show.
template <class T> class SwappingPresenter : public ItemsPresenter<T> {
public:
    using Base = ItemsPresenter<T>;
    using Base::Base;

    void Activate() override {
        for (std::size_t i = 0; i < views_.size(); ++i)
            RenderGuarded(i);
        this->page_->Show();
    }

protected:
    using Base::entries_;
    using View = ItemView<typename Base::ViewData>;

    void BuildAndMapViews() {
        auto& page = *this->page_;
        page.ClearAll();
        page.Swapped({this, &SwappingPresenter::Swap});
        views_.clear();
        for (auto& entry : entries_)
            views_.push_back(entry.data.IsPinned ? static_cast<View*>(&page.CreatePin()) : &page.CreateItem());
    }

    void Render(std::size_t index) {
        entries_[index].data.ViewIndex = int(index);
        views_[index]->Render(entries_[index].data);
    }

    virtual void RenderGuarded(std::size_t index) {
        try {
            Render(index);
        } catch (const std::exception& error) {
            const std::string item = std::is_same_v<T, Coupon> ? "coupon" : "decorative item";
            error_log("Failed to render " + item + " '" + entries_[index].item.Slug + "': " + error.what());
        }
    }

    std::vector<Ref<View>> views_;  // one for each entry

private:
    void Swap(int indexA, int indexB) {
        if (indexA == indexB || std::min(indexA, indexB) < 0 || std::max(indexA, indexB) >= int(views_.size())) return;
        const auto a = std::size_t(indexA), b = std::size_t(indexB);
        std::swap(entries_[a], entries_[b]);
        std::swap(entries_[a].data.IsPinned, entries_[b].data.IsPinned);  // that belongs to the place
        RenderGuarded(a);
        RenderGuarded(b);
    }
};

/// Coupons and stickers: the first places of the order are the pins.
template <class T> class OrderedPresenter : public SwappingPresenter<T> {
public:
    using SwappingPresenter<T>::SwappingPresenter;

    Task<> Initialize() override {
        co_await this->LoadEntries();
        std::ranges::stable_sort(entries_, {}, [](auto& e) { return e.item.Priority ? e.item.Priority : INT_MAX; });
        StandardPinPolicy pinPolicy(this->config_.PinItemLimit);
        for (auto& [item, data] : entries_) {
            data.IsPinned = pinPolicy.ShouldPin(item.Priority);
            if constexpr (std::is_same_v<T, Coupon>) data.Quantity = item.Quantity;
        }
        savedOrder_ = Order();
        this->BuildAndMapViews();
    }

    Task<> Save() override {
        const auto order = Order();
        if (order == savedOrder_) co_return;
        const int pinCount = this->config_.PinItemLimit;
        std::conditional_t<std::is_same_v<T, Coupon>, PriorityMap, PriorityByWalletItemId> priorities;
        int place = 0;
        for (auto& [item, data] : entries_) {
            const bool isPinned = ++place <= pinCount;
            if (isPinned) this->repository_->SendPinEvent(item);
            if constexpr (std::is_same_v<T, Sticker>)
                priorities[item.Id] = std::min(place, pinCount + 1);
            else if (isPinned)
                priorities[item.Slug] = place;
        }
        co_await this->repository_->template SortSectionItems<T>(priorities);
        savedOrder_ = order;
    }

protected:
    using SwappingPresenter<T>::entries_;

private:
    /// With the slugs, because all coupons that the player doesn't hold have one id.
    using Keys = std::vector<std::pair<int, std::string>>;
    Keys Order() const {
        Keys order;
        for (auto& entry : entries_)
            order.emplace_back(entry.item.Id, entry.item.Slug);
        return order;
    }
    Keys savedOrder_;
};

using CouponPresenter = OrderedPresenter<Coupon>;

struct ReportedBrokenStickers final : foundation::StateService<ReportedBrokenStickers> {
    std::set<std::string> slugs;
};

/// Renders a few stickers in each frame, and takes out those whose loan ends.
class StickerPresenter final : public OrderedPresenter<Sticker> {
public:
    StickerPresenter(StickerPageVornView& page, PlayerRepository& repository, AssetProvider& assets)
        : OrderedPresenter(page, repository, assets) {
        foundation::Listen<LoanItemExpiredEvent<Sticker>>(this,
                                                          &StickerPresenter::UpdateStickerInventoryAfterExpiration);
    }

    void Activate() override {
        page_->Show();
        StartRenderPass();
    }

    void Deactivate() override {
        renderPass_.End();
        page_->Hide();
    }

private:
    void StartRenderPass() {
        renderPass_.End();
        RenderPendingViews(renderPass_).Forget();
    }

    Task<> RenderPendingViews(Lifetime&) {
        constexpr double kRenderMillisecondsPerFrame = 4;
        engine::FrameBudget budget(kRenderMillisecondsPerFrame);
        for (bool pinned : {true, false}) {
            for (std::size_t i = 0; i < views_.size(); ++i) {
                if (entries_[i].data.IsPinned != pinned || views_[i]->Model()) continue;
                if (budget.IsSpent()) {
                    co_await NextFrame();
                    if (!page_) co_return;  // the screen was destroyed meanwhile
                    budget.Restart();
                }
                RenderGuarded(i);
            }
        }
    }

    void RenderGuarded(std::size_t index) override {
        auto& view = dynamic_cast<Breakable&>(*views_[index]);
        try {
            Render(index);
        } catch (const std::exception& error) {
            view.ShowBroken(error.what());
        }
        if (view.IsBroken()) ReportBroken(entries_[index].data, view.BrokenReason());
    }

    static void ReportBroken(const StickerViewData& sticker, const std::string& reason) {
        if (!ReportedBrokenStickers::Get().slugs.insert(sticker.Slug).second) return;
        auto* asset = std::get_if<assets::BaseAsset>(&sticker.Art.Visual);
        error_log("Broken sticker in inventory: identifier '" + sticker.Slug + "', asset '" +
                  (asset ? asset->AssetId : "<missing asset>") + "'. " + reason);
    }

    void UpdateStickerInventoryAfterExpiration(const LoanItemExpiredEvent<Sticker>& expired) {
        const auto found = std::ranges::find(entries_, expired.item.Slug, [](auto& entry) { return entry.item.Slug; });
        if (found == entries_.end()) return;
        const bool wasPinned = found->data.IsPinned;
        entries_.erase(found);
        if (wasPinned) PromoteFirstUnpinnedSticker();
        BuildAndMapViews();
        StartRenderPass();
    }

    void PromoteFirstUnpinnedSticker() {
        const auto first = std::ranges::find(entries_, false, [](auto& entry) { return entry.data.IsPinned; });
        if (first != entries_.end()) first->data.IsPinned = true;
    }

    Lifetime renderPass_{this};
};

/// One pin for each sort of decorative items.
class DecorativePresenter final : public SwappingPresenter<Decorative> {
public:
    using SwappingPresenter::SwappingPresenter;

    Task<> Initialize() override {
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

    Task<> Save() override {
        std::vector<SelectionEntry> changes;
        for (auto& saved : saved_) {
            const Decorative& worn = entries_[std::size_t(saved.index)].item;
            if (worn.Id == saved.item) continue;
            repository_->SendPinEvent(worn);
            changes.push_back({worn.Id, saved.selectionId, saved.index});
        }
        if (changes.empty()) co_return;
        co_await repository_->SelectSectionItems(ItemKind::Decorative, changes);
        for (auto& change : changes)
            *std::ranges::find(saved_, change.index, &SelectionEntry::index) = change;
    }

private:
    void RememberPins() {
        for (int index = 0; auto& [item, data] : entries_) {
            if (data.IsPinned) saved_.push_back({item.Id, item.SelectionId, index});
            ++index;
        }
    }

    std::vector<SelectionEntry> saved_;  // what the server has for each pin; a selection stays with its place
};

/// The pins are a list that closes up; one item may stand in it several times.
class TableItemPresenter final : public ItemsPresenter<TableItem> {
public:
    TableItemPresenter(TableItemPageVornView& page, PlayerRepository& repository, AssetProvider& assets)
        : ItemsPresenter(page, repository, assets) {
        foundation::Listen<LoanItemExpiredEvent<TableItem>>(this, &TableItemPresenter::UnpinEndedLoan);
    }

    Task<> Initialize() override {
        co_await LoadEntries();
        std::vector<TableItem> items;
        for (auto& entry : entries_)
            items.push_back(entry.item);
        slots_ = SlotsOf(items);
        for (auto& slot : *slots_)
            pins_.push_back(int(std::ranges::find(items, slot.item, &TableItem::Id) - items.begin()));
        savedPins_ = pins_;
        page_->Unpinned({this, &TableItemPresenter::HandleUnpin});
        page_->PinFilled({this, &TableItemPresenter::HandlePinFill});
        RebuildViews();
    }

    void Activate() override { page_->Show(); }

    Task<> Save() override {
        if (pins_ == savedPins_) co_return;
        const std::vector<int> pins = pins_;
        std::vector<SelectionEntry> stale = co_await TakeServerSlots();
        std::vector<SelectionEntry> toFill;
        for (int day = 1; int pin : pins) {
            const TableItem& item = entries_[std::size_t(pin)].item;
            if (!std::erase_if(stale, [&](auto& slot) { return slot.index == day && slot.item == item.Id; })) {
                repository_->SendPinEvent(item);
                toFill.push_back({item.Id, kNoSelection, day});
            }
            ++day;
        }
        savedPins_.reset();
        co_await Send(std::move(stale), std::move(toFill));
        savedPins_ = pins;
    }

private:
    /// The occupied slots, by their day.
    std::vector<SelectionEntry> SlotsOf(const std::vector<TableItem>& items) const {
        const TableItemPinPolicy pinPolicy{config_.TableItemSelectionLimit};
        std::vector<SelectionEntry> slots;
        for (auto& item : items) {
            for (std::size_t i = 0; i < item.Indexes.size(); ++i) {
                const int selection = i < item.SelectionIds.size() ? item.SelectionIds[i] : kNoSelection;
                if (pinPolicy.IsSlot(item.Indexes[i])) slots.push_back({item.Id, selection, item.Indexes[i]});
            }
        }
        std::ranges::stable_sort(slots, {}, &SelectionEntry::index);
        return slots;
    }

    /// A save makes selections whose ids only the server knows, so each later one has to ask first.
    Task<std::vector<SelectionEntry>> TakeServerSlots() {
        if (slots_) co_return *std::exchange(slots_, std::nullopt);
        repository_->InvalidateItemCache();
        co_return SlotsOf(co_await FetchItems());
    }

    Task<> Send(std::vector<SelectionEntry> toFree, std::vector<SelectionEntry> toFill) {
        std::vector<int> selectionIds;
        for (auto& slot : toFree)
            if (slot.selectionId >= 1) selectionIds.push_back(slot.selectionId);
        if (!selectionIds.empty()) {
            co_await repository_->DeselectSectionItems(ItemKind::TableItem, selectionIds);
        }
        if (toFill.empty()) co_return;
        co_await repository_->SelectSectionItems(ItemKind::TableItem, toFill);
    }

    bool HasFreeSlot() const { return int(pins_.size()) < config_.TableItemSelectionLimit; }

    void HandlePinFill(const TableItemViewData& item) {
        if (!HasFreeSlot()) return;
        pins_.push_back(item.ViewIndex - int(pins_.size()));
        RebuildViews();
    }

    void HandleUnpin(const TableItemViewData& pin) {
        pins_.erase(pins_.begin() + pin.ViewIndex);
        RebuildViews();
    }

    /// The server would refuse a save that names it, after the old slots have been freed.
    void UnpinEndedLoan(const LoanItemExpiredEvent<TableItem>& expired) {
        const auto hasEnded = [&](int pin) { return entries_[std::size_t(pin)].item.Slug == expired.item.Slug; };
        if (std::erase_if(pins_, hasEnded)) RebuildViews();
    }

    void RebuildViews() {
        page_->ClearAll();
        int viewIndex = 0;
        for (int pin : pins_) {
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

    std::vector<int> pins_;                             // places in `entries_`, by day
    std::optional<std::vector<int>> savedPins_;         // unknown after a failed save
    std::optional<std::vector<SelectionEntry>> slots_;  // the server's, until the first save
};

}  // namespace

Own<PagePresenter> PagePresenter::For(ItemKind kind, InventoryPanelVornView& panel, PlayerRepository& repository,
                                      AssetProvider& assets) {
    if (kind == ItemKind::Coupon) return Make<CouponPresenter>(*panel.couponPage, repository, assets);
    if (kind == ItemKind::Sticker) return Make<StickerPresenter>(*panel.stickerPage, repository, assets);
    if (kind == ItemKind::Decorative) return Make<DecorativePresenter>(*panel.decorativePage, repository, assets);
    return Make<TableItemPresenter>(*panel.tableItemPage, repository, assets);
}

}  // namespace inventory
