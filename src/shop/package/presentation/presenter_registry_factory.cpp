/*
 * Chooses the presenters of a card or a purchase preview by the exact class of the package, and
 * wires them to the services they share. The constructor first fills empty services with defaults
 * that the factory owns. Create then builds one registry per card, with its own event bus and
 * context. Daily and limited cards give their button a CardPreviewOpener, which leads back to
 * OpenPreview; currency cards give theirs the purchase handlers directly. A preview gets a
 * registry and a bus of its own, but its context keeps the card's bus.
 */
#include "shop/package/presentation/presenter_registry_factory.h"

#include "foundation/services/service_locator.h"
#include "shop/package/items/package_item_presenters.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/package/presenters/detail_presenters.h"
#include "shop/package/presenters/offer_presenters.h"
#include "shop/package/presenters/purchase_button_presenters.h"
#include "shop/package/preview/preview_presenters.h"
#include "shop/package/preview/purchase_preview_popups.h"
#include "shop/payment/contract/purchase_service.h"

using engine::Make;
using engine::Own;
using engine::Ref;

namespace shop {
namespace {

/// Lets a card's button open a preview. The preview belongs to the factory, so it outlives the card.
class CardPreviewOpener final : public engine::Object, public PurchasePreviewPopupOpener {
public:
    // Holds references only. The card's registry owns this opener and the bus, while the factory
    // has to be there still when the preview is opened.
    CardPreviewOpener(PresenterRegistryFactoryImplementation& factory, Ref<EventPropagator> cardBus)
        : factory_(&factory), cardBus_(cardBus) {}
    engine::Task<PurchaseResultPtr> OpenPurchasePreviewPopup(PackagePtr model) override {
        return factory_->OpenPreview(std::move(model), cardBus_);
    }

private:
    Ref<PresenterRegistryFactoryImplementation> factory_;
    Ref<EventPropagator> cardBus_;
};

// Works on its own copy of the services, so the caller's stay as they were. Since the loading
// presenter is set before the base constructor runs, Supply finds that port taken and makes no
// MetaLoadingPresenter.
CardServices ForMatch(CardServices services, LoadingPresenter& loadingPresenter) {
    // Purchase outcomes go to the shop's own bus here, in place of whatever bus the caller had set
    // for them.
    services.purchaseOutcomes = services.globalEventPropagator;
    services.loadingPresenter = &loadingPresenter;
    return services;
}

}  // namespace

/// Fills an empty port with a T of the factory's own.
template <class T, class Port, class... A>
void PresenterRegistryFactoryImplementation::Supply(Ref<Port>& port, A&&... arguments) {
    // A service that the caller gave is kept, and then no T is made at all.
    if (port) return;
    Own<T> made = Make<T>(std::forward<A>(arguments)...);
    // The port only refers to the object; owned_ keeps it alive. The reference is taken first
    // because made is empty after the move.
    port = made.get();
    owned_.push_back(std::move(made));
}

template <class Button, class... A>
void PresenterRegistryFactoryImplementation::BindButton(PresenterRegistry& registry, std::type_index modelType,
                                                        A&&... arguments) {
    // Cards and previews both bind their purchase button through here, so a factory for gifts
    // wraps the button in either place.
    if (buttons_ == Buttons::AlwaysGift)
        registry.Add<AlwaysGifting<Button>>(modelType, std::forward<A>(arguments)...);
    else
        registry.Add<Button>(modelType, std::forward<A>(arguments)...);
}

PresenterRegistryFactoryImplementation::PresenterRegistryFactoryImplementation(CardServices services)
    : PresenterRegistryFactoryImplementation(std::move(services), Buttons::FollowTheMode) {}

PresenterRegistryFactoryImplementation::PresenterRegistryFactoryImplementation(CardServices services, Buttons buttons)
    : services_(std::move(services)), buttons_(buttons) {
    // This has to come before the two purchase handlers, which are built with the loading
    // presenter and would otherwise dereference an empty reference.
    Supply<MetaLoadingPresenter>(services_.loadingPresenter);
    Supply<WalletImplementation>(services_.wallet);
    Supply<WatchAdsAvailabilityCheckerImplementation>(services_.watchAdAvailablityChecker);
    Supply<PurchaseHandlerImplementation>(purchaseHandler_, *services_.loadingPresenter);
    Supply<GiftingPurchaseHandlerImplementation>(giftingPurchaseHandler_, *services_.loadingPresenter);
    // The shelf may be empty, and is passed on as it is; the handlers then ask nothing before a
    // purchase.
    purchaseHandler_->SetShelf(services_.shelf);
    giftingPurchaseHandler_->SetShelf(services_.shelf);
    // Unlike the shelf, the purchase service is passed by reference, so an empty one can't be
    // handed on.
    if (!services_.purchaseService) return;
    purchaseHandler_->SetPurchaseService(*services_.purchaseService);
    giftingPurchaseHandler_->SetPurchaseService(*services_.purchaseService);
}

Own<PresenterRegistry> PresenterRegistryFactoryImplementation::Create(std::type_index modelType) {
    auto registry = Make<PresenterRegistry>();
    // The registry keeps the bus and the context along with the presenters that use them, so they
    // all end together. Each card has a bus of its own, and its events don't reach other cards by
    // it.
    auto& bus = registry->Keep(Make<EventPropagatorImplementation>());
    auto& card = registry->Keep(Make<CardContext>(services_, &bus));
    // Only exact classes match. For any other class, even one derived from these, the registry
    // comes back without presenters, and GetPresenters returns an empty list.
    if (modelType == typeid(CurrencyShopPackageModel) || modelType == typeid(DailyShopPackageModel))
        BindSmallCard(*registry, modelType, card);
    else if (modelType == typeid(LimitedShopPackageModel))
        BindLimitedCard(*registry, card);
    return registry;
}

void PresenterRegistryFactoryImplementation::BindSmallCard(PresenterRegistry& registry, std::type_index type,
                                                           CardContext& card) {
    registry.Add<BadgePresenter>(type, card);
    registry.Add<ShopPackageNotificationPresenter>(type);
    if (type == typeid(CurrencyShopPackageModel)) {
        registry.Add<CurrencyPackageBackgroundPresenter>(type, card);
        // The purchase starts from the card itself, so its outcome goes to the card's bus, with
        // the shop-wide bus as the second one for outcomes that come late.
        BindButton<GemAndCoinPurchaseButtonPresenter>(registry, type, card,
                                                      PurchaseEventPropagator{card.bus, card.purchaseOutcomes},
                                                      *purchaseHandler_, *giftingPurchaseHandler_);
    } else {
        registry.Add<DailyPackageBackgroundPresenter>(type, card);
        // The opener is kept in the registry because the button presenter only refers to it. It
        // carries this card's bus, which the preview will need.
        auto& opener = registry.Keep(Make<CardPreviewOpener>(*this, card.bus));
        BindButton<RotationalPurchaseButtonPresenter>(registry, type, card, opener);
    }
    registry.Add<DiscountBadgePresenter>(type, card);
    registry.Add<SupportPresenter>(type, card);
    registry.Add<CurrencyItemAmountPresenter>(type, card);
    registry.Add<ItemWithoutFramePresenter>(type, card);
}

void PresenterRegistryFactoryImplementation::BindLimitedCard(PresenterRegistry& registry, CardContext& card) {
    // The registry finds presenters by class, so each Add below must use this same type.
    const std::type_index type = typeid(LimitedShopPackageModel);
    auto& opener = registry.Keep(Make<CardPreviewOpener>(*this, card.bus));
    registry.Add<SoldOutBannerPresenter>(type, card);
    registry.Add<LimitedPackageBadgePresenter>(type, card);
    registry.Add<ShopPackageNotificationPresenter>(type);
    registry.Add<LimitedPackageBackgroundPresenter>(type, card);
    BindButton<LimitedPurchaseButtonPresenter>(registry, type, card, opener);
    registry.Add<DiscountBadgePresenter>(type, card);
    registry.Add<SupportPresenter>(type, card);
    registry.Add<ShopPackageInfoPresenter>(type, card);
    registry.Add<PackageItemWithFramePresenter>(type, card);
    registry.Add<ShopPackageNamePresenter>(type);
    registry.Add<RotationCountPresenter>(type, card);
    registry.Add<ShopPackageTimerPresenter>(type, card);
}

// Previews

Own<PresenterRegistry> PresenterRegistryFactoryImplementation::CreatePreview(std::type_index type,
                                                                             EventPropagator& previewBus,
                                                                             Ref<EventPropagator> cardBus) {
    auto registry = Make<PresenterRegistry>();
    // The context gets the card's bus, not the preview's, so what the preview's presenters send or
    // hear through it is shared with the card behind.
    auto& card = registry->Keep(Make<CardContext>(services_, cardBus));
    // Outcomes go to the preview's bus, which is also the one given to the popup's opener in
    // OpenPreview. The late ones go to the shop-wide bus, which doesn't end with the preview.
    const PurchaseEventPropagator events{.outcomes = &previewBus, .lateOutcomes = card.purchaseOutcomes};
    BindButton<GemAndCoinPurchaseButtonPresenter>(*registry, type, card, events, *purchaseHandler_,
                                                  *giftingPurchaseHandler_);
    registry->Add<DiscountBadgePresenter>(type, card);
    // Every class but the limited one gets this short preview, with no background, badge, name or
    // timer presenters.
    if (type != typeid(LimitedShopPackageModel)) {
        registry->Add<DailyPurchasePreviewItemPresenter>(type, card);
        registry->Add<CurrencyItemAmountPresenter>(type, card);  // coupons
        return registry;
    }
    registry->Add<LimitedPackagePreviewPopupBackgroundPresenter>(type, card);
    registry->Add<LimitedPackageBadgePresenter>(type, card);
    registry->Add<PreviewPopupSupportPresenter>(type, card);
    registry->Add<PreviewItemWithFramePresenter>(type, card);
    registry->Add<ShopPackageNamePresenter>(type);
    registry->Add<PreviewRotationCountPresenter>(type, card);
    registry->Add<PreviewLimitedShopPackageTimerPresenter>(type, card);
    return registry;
}

engine::Task<PurchaseResultPtr> PresenterRegistryFactoryImplementation::OpenPreview(PackagePtr model,
                                                                                    Ref<EventPropagator> cardBus) {
    // An opener supplied from outside replaces the built-in preview entirely; neither a registry
    // nor the card's bus is used then.
    if (services_.previewOpener) return services_.previewOpener->OpenPurchasePreviewPopup(std::move(model));
    // The model must not be null. Because the class is polymorphic, typeid on this reference gives
    // the package's real class, such as LimitedShopPackageModel, and not the base.
    const ShopPackageModel& package = *model;
    auto bus = Make<EventPropagatorImplementation>();
    auto presenters = CreatePreview(typeid(package), *bus, cardBus);
    // The presenters already refer to this bus. Moving its owner into the registry doesn't move
    // the bus itself, so those references hold, and the bus lives as long as the preview's
    // presenters.
    auto& previewBus = presenters->Keep(std::move(bus));
    return ShopPackagePurchasePreviewPopupOpener::OpenPurchasePreviewPopup(model, std::move(presenters), previewBus);
}

InGameShopPresenterRegistryFactoryImplementation::InGameShopPresenterRegistryFactoryImplementation(
    CardServices services, LoadingPresenter& loadingPresenter)
    : PresenterRegistryFactoryImplementation(ForMatch(std::move(services), loadingPresenter)) {}

MockedPresenterRegistryFactory::MockedPresenterRegistryFactory(AssetProvider& assetProvider)
    : assetProvider_(&assetProvider) {}

// The class of the package only serves as the key for binding; every class gets the same five
// presenters, and none of them is a purchase button.
Own<PresenterRegistry> MockedPresenterRegistryFactory::Create(std::type_index type) {
    auto registry = Make<PresenterRegistry>();
    auto& wallet = registry->Keep(Make<MockedWallet>());
    // Only the assets and the wallet are set, and there is no card bus. A presenter added here has
    // to manage without the other services, such as texts and time.
    auto& card =
        registry->Keep(Make<CardContext>(CardServices{.assetProvider = assetProvider_, .wallet = &wallet}, nullptr));
    registry->Add<BadgePresenter>(type, card);
    registry->Add<ShopPackageNotificationPresenter>(type);
    registry->Add<CurrencyPackageBackgroundPresenter>(type, card);
    registry->Add<DiscountBadgePresenter>(type, card);
    registry->Add<ShopPackageInfoPresenter>(type, card);
    return registry;
}

}  // namespace shop
