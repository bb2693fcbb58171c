#pragma once
#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/model/visual_configs.h"
#include "shop/package/presentation/card_services.h"
#include "shop/package/presentation/presenter_registry.h"
#include "shop/package/views/attribute_views.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/package/views/vorn_asset_provider.h"

namespace shop {

/// What the presenters of one card share: the shop's services as they were when the card was made, and its own bus.
class CardContext final : public engine::Object, public CardServices {
public:
    CardContext(CardServices services, engine::Ref<EventPropagator> cardBus)
        : CardServices(std::move(services)), bus(cardBus) {}

    std::string Text(const std::string& identifier) const;
    /// "۵۰۰ سکه"; only the number for a currency that has no word.
    std::string AmountText(const Currency& currency) const;
    foundation::DateTime Now() const { return timeProvider->GetCurrenctTime(); }
    bool IsInGiftMode() const;

    engine::Ref<EventPropagator> bus;
};

/// The picture at an address; the container's default one without an address.
template <class Container> engine::Task<ImageAsset> LoadPicture(const AssetProvider& assets, const std::string& url) {
    return assets.GetAssetContainer<Container>()->GetAsset(url.empty() ? std::nullopt : std::optional(url));
}

/// A text of one of the package's visual configs; empty without that config.
template <class Config> std::string VisualText(const ShopPackageModel& package, std::string Config::* field) {
    auto* configs = package.GetAttribute<VisualConfigsAttribute>();
    auto* config = configs ? configs->GetAttribute<Config>() : nullptr;
    return config ? config->*field : std::string();
}

/// The package's goods; none without the attribute.
const std::vector<ShopPackageItem>& ItemsOf(const ShopPackageModel& package);

/// A presenter with access to its card's context. Its pictures, countdowns and listeners end with it.
class CardPresenter : public Presenter, public EventListener {
public:
    explicit CardPresenter(CardContext& card) : card_(&card) {}
    void OnEvent(const Event&) override {}

protected:
    void ListenTo(const engine::Ref<EventPropagator>& bus) {
        if (bus) bus->RegisterListener(*this);
    }
    template <class Container> engine::Task<ImageAsset> Load(const std::string& url) const {
        return LoadPicture<Container>(*card_->assetProvider, url);
    }
    /// Hands a picture to a setter of a view once it is there.
    template <class View>
    void SetWhenLoaded(engine::Task<ImageAsset> load, View& view, void (View::*setter)(const ImageAsset&)) {
        Deliver(std::move(load), {&view, setter}).Forget();
    }

    engine::Ref<CardContext> card_;

private:
    engine::Task<> Deliver(engine::Task<ImageAsset> load, engine::Callback<void(const ImageAsset&)> set);
};

/// Tells the time that remains once a second.
class Countdown final : public engine::Object {
public:
    using Tick = engine::Callback<void(foundation::TimeSpan)>;
    explicit Countdown(CardContext& card) : card_(&card) {}
    /// Replaces the running one. The first tick comes at once and the last with zero; `onEnd` may start the next.
    void Start(foundation::DateTime end, Tick onTick, engine::Callback<void()> onEnd);
    void Stop();

    enum class Days { Shown, Dropped };
    /// "۰۱:۰۲:۰۳:۰۴", or the last three fields. A part of a second is dropped.
    static std::string Format(foundation::TimeSpan remaining, Days days);

private:
    engine::Task<> Run(foundation::DateTime end, Tick onTick, engine::Callback<void()> onEnd);

    engine::Ref<CardContext> card_;
    std::optional<engine::Task<>> running_;
};

}  // namespace shop
