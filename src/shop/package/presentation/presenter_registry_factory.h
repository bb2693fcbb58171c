#pragma once
#include "shop/package/presentation/card_services.h"
#include "shop/package/presentation/presenter_registry.h"

namespace shop {

class CardContext;
class PurchaseHandlerImplementation;

/// Wires the cards of the shop page, for both of its modes:
///
///     auto registries = Make<PresenterRegistryFactoryImplementation>(CardServices{.assetProvider = ..., ...});
///     orchestrator->SetPresenterRegistryFactory(*registries);
class PresenterRegistryFactoryImplementation : public engine::Object, public PresenterRegistryFactory {
public:
    explicit PresenterRegistryFactoryImplementation(CardServices services);
    /// Empty for a class of package that has no card.
    engine::Own<PresenterRegistry> Create(std::type_index modelType) override;
    /// For the cards that are made from now on.
    void UpdateTextProvider(TextProvider& textProvider) { services_.textProvider = &textProvider; }

    /// The presenters of a purchase preview. Its button reports on `previewBus`; the others follow `cardBus`.
    engine::Own<PresenterRegistry> CreatePreview(std::type_index modelType, EventPropagator& previewBus,
                                                 engine::Ref<EventPropagator> cardBus);
    /// Lets the player buy a daily package or a limited offer, and gives the outcome.
    engine::Task<PurchaseResultPtr> OpenPreview(PackagePtr model, engine::Ref<EventPropagator> cardBus);

protected:
    enum class Buttons { FollowTheMode, AlwaysGift };
    PresenterRegistryFactoryImplementation(CardServices services, Buttons buttons);

private:
    template <class T, class Port, class... A> void Supply(engine::Ref<Port>& port, A&&... arguments);
    void BindSmallCard(PresenterRegistry& registry, std::type_index modelType, CardContext& card);
    void BindLimitedCard(PresenterRegistry& registry, CardContext& card);
    template <class Button, class... A>
    void BindButton(PresenterRegistry& registry, std::type_index modelType, A&&... arguments);

    CardServices services_;
    Buttons buttons_;
    engine::Ref<PurchaseHandlerImplementation> purchaseHandler_;
    engine::Ref<PurchaseHandlerImplementation> giftingPurchaseHandler_;
    std::vector<engine::Own<engine::Object>> owned_;
};

/// Kept for others, for a shop that sells nothing but gifts: its buttons never ask for the mode.
class GiftingModePresenterRegistryFactoryImplementation final : public PresenterRegistryFactoryImplementation {
public:
    explicit GiftingModePresenterRegistryFactoryImplementation(CardServices services)
        : PresenterRegistryFactoryImplementation(std::move(services), Buttons::AlwaysGift) {}
};

/// For the shop in a match: all outcomes go to its own bus, and a purchase shows the match's loading overlay.
class InGameShopPresenterRegistryFactoryImplementation final : public PresenterRegistryFactoryImplementation {
public:
    InGameShopPresenterRegistryFactoryImplementation(CardServices services, LoadingPresenter& loadingPresenter);
};

/// Only backgrounds and badges, the same for all packages: cards that need nothing but pictures.
class MockedPresenterRegistryFactory final : public engine::Object, public PresenterRegistryFactory {
public:
    explicit MockedPresenterRegistryFactory(AssetProvider& assetProvider);
    engine::Own<PresenterRegistry> Create(std::type_index modelType) override;

private:
    engine::Ref<AssetProvider> assetProvider_;
};

}  // namespace shop
