/*
 * Ties each kind of item to its view data and page, and loads the entries for the presenters built
 * on it. LoadEntries asks for limits and items together, then loads the pictures, and fills
 * entries_ only when the whole set has arrived. A derived class orders and pins those entries
 * afterwards.
 */
#pragma once
#include "inventory/screen/tabs/page_presenters.h"

namespace inventory {

template <class Data, class PageView> struct TabParts {
    using ViewData = Data;
    using Page = PageView;
};
/// The view data and the page of a kind of items.
template <class T> struct TabOf;
// For other types TabOf is only declared, so a presenter for a kind without its line here doesn't
// compile.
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
    // With 100 items, loading pauses for a frame after the 40th and the 80th start.
    static constexpr std::size_t kLoadsPerFrame = 40;

    struct Entry {
        T item;
        ViewData data;
    };

    // Turns an unsuccessful answer into PageLoadFailed, which marks the tab as failed.
    engine::Task<std::vector<T>> FetchItems() {
        auto result = co_await repository_->template GetSectionItems<T>();
        if (!result.IsSuccess) throw PageLoadFailed(result.ErrorMessage);
        co_return std::move(result.Data);
    }

    /// Sets `config_` and `entries_`, the latter in the server's order.
    engine::Task<> LoadEntries() {
        // Begun before the items are awaited, so the two requests overlap.
        auto config = repository_->GetConfig();
        const std::vector<T> items = co_await FetchItems();
        const std::optional<RepositoryConfig> limits = co_await config;
        if (!limits) throw PageLoadFailed("the limits are unknown");  // by others, a save would cut the player's order
        config_ = *limits;
        auto banner = TryLoadSprite(*assets_, config_.LoanTimerBannerSlug);
        auto icon = TryLoadSprite(*assets_, config_.LoanTimerIconSlug);
        std::vector<engine::Task<ItemArt>> loads;
        for (auto& item : items) {
            loads.push_back(ItemArt::Load(*assets_, item));
            if (loads.size() % kLoadsPerFrame == 0) co_await engine::NextFrame();
        }
        const std::vector<ItemArt> arts = co_await engine::WhenAll(std::move(loads));
        TimerVisual timer;
        timer.Banner = co_await banner;
        timer.Icon = co_await icon;
        // WhenAll keeps the order, so arts[i] is the picture of items[i]. Nothing is awaited in
        // this loop, so others see entries_ either empty or complete. It appends, so LoadEntries
        // is meant for one run.
        for (std::size_t i = 0; i < items.size(); ++i) {
            const T& item = items[i];
            const auto expiry = item.Expiry.CreateItemExpiry();
            entries_.push_back({item, {{.Slug = item.Slug, .Art = arts[i], .Expiry = expiry, .Timer = timer}}});
        }
    }

    engine::Ref<Page> page_;
    engine::Ref<PlayerRepository> repository_;
    engine::Ref<AssetProvider> assets_;
    RepositoryConfig config_;
    std::vector<Entry> entries_;
};

}  // namespace inventory
