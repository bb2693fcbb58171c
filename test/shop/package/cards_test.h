/*
 * Puts real cards on a shelf and surrounds them with one scripted object that plays payment,
 * wallet, popups and mode. A test builds a package, `Show` presents it through the orchestrator,
 * and the presenters reach the fake through `CardServices`. Purchase outcomes come back as events
 * on `outcomes`, where the fake turns them into words in `heard`, while `bus` carries resets and
 * mode switches. `Use` changes the set of presenters and has to come before the `Show` that should
 * see it.
 */
#pragma once
#include "engine/view/button.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/model/visual_configs.h"
#include "shop/package/presentation/presenter_registry_factory.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/package/presentation/shop_presenters_orchestrator.h"
#include "shop/package/views/attribute_views.h"
#include "shop/package/views/vorn_asset_provider.h"
#include "shop/payment/contract/purchase_service.h"
#include "test/assets/assets_test.h"

namespace shop {

/// All that surrounds the cards, as the test scripts it.
struct FakeShop final : engine::Object,
                        payment::PurchaseService,
                        LoadingPresenter,
                        Wallet,
                        WatchAdAvailablityChecker,
                        ShopModeChecker,
                        GiftingPurchaseConfirmer,
                        PurchasePreviewPopupOpener,
                        PopupMessageViewOpener,
                        SupporterPanelOpener,
                        EventListener {
    // The fake settles payments by itself, so the registry is dropped.
    void SetPurchaseHandlerRegistry(engine::Own<payment::PurchaseHandlerRegistry>) override {}
    // The package is recorded before the wait and the result is read after it. A tap therefore
    // shows in `paid` at once, and a `paymentResult` changed within the two seconds is the one
    // returned.
    engine::Task<payment::PurchaseResultPtr> PurchaseAsync(payment::PackagePtr package) override {
        paid.push_back(package);
        co_await engine::Seconds(2);
        co_return paymentResult;
    }
    void ShowLoading() override { loading = true; }
    void StopLoading() override { loading = false; }
    // Compares the identifier and ignores the visual slug; `Thing` sets both to the same text.
    bool IsItemInWallet(const ShopPackageItem& item) const override { return item.Item->Identifier == owned; }
    // An empty optional plays a server that gave no answer, which differs from an answer that says
    // no.
    engine::Task<std::optional<CanWatchVideoDto>> GetCanWatchVideoAvailablity() override { co_return videos; }
    bool IsInGiftMode() const override { return gifting; }
    engine::Task<bool> ConfirmGiftingPurchase() override { co_return confirms; }
    engine::Task<PurchaseResultPtr> OpenPurchasePreviewPopup(PackagePtr) override { co_return previewResult; }
    // Popups land in the same list as the outcomes, so a test that compares the whole of `heard`
    // also proves that no message was opened.
    void OpenPopup(const std::string& header, const std::string&) override { heard.push_back("info " + header); }
    void OpenSupporterPanel() override { heard.push_back("supporter"); }
    // A gift is not a `SucceedPurchaseEvent`, so one outcome adds one word. Other events pass
    // without a trace.
    void OnEvent(const Event& event) override {
        if (event.Is<SucceedPurchaseEvent>()) heard.push_back("bought");
        if (event.Is<SucceedGiftingPurchaseEvent>()) heard.push_back("gifted");
        if (auto* failed = event.As<FailedPurchaseEvent>()) {
            heard.push_back("failed");
            // Holds the latest failure; an earlier one is overwritten.
            failure = failed->PurchaseFailedResult;
        }
    }

    // From here to `confirms` are the answers a test may script. The defaults let a purchase
    // succeed and a gift be confirmed.
    payment::PurchaseResultPtr paymentResult = std::make_shared<payment::PurchaseSuccessResult>();
    PurchaseResultPtr previewResult = std::make_shared<PurchaseSuccessResult>();
    std::optional<CanWatchVideoDto> videos;
    std::string owned;
    bool gifting = false;
    bool confirms = true;

    // From here on is what the cards did to the fake, for the test to read.
    bool loading = false;
    std::vector<payment::PackagePtr> paid;
    std::vector<std::string> heard;
    PurchaseResultPtr failure;
};

/// Real cards on a screen.
class CardsTest : public test::AssetsTest {
protected:
    using Heard = std::vector<std::string>;
    using Card = ShopPackageVornView;

    // The members below are already built when this body runs, so the buses, the fake and the
    // orchestrator can be wired here. The shelf must exist before the first `Show`.
    CardsTest() {
        foundation::ServiceLocator::Register(engine::Make<foundation::BasicEventManager>());
        engine::Templates::Build("Background", *canvas);
        shelf = &canvas->AddChild("Shelf");
        // The fake listens to `outcomes` alone; a test about the other bus has to move it.
        outcomes->RegisterListener(*fake);
        Use(engine::Make<PresenterRegistryFactoryImplementation>(Services()));
    }
    // Passes plain pointers into the fixture's members, so whatever receives them must not use
    // them after the fixture. The names have to keep the order in which `CardServices` declares
    // them.
    CardServices Services() {
        return {.assetProvider = assets.get(),
                .globalEventPropagator = bus.get(),
                .purchaseOutcomes = outcomes.get(),
                .textProvider = texts.get(),
                .timeProvider = clock.get(),
                .purchaseService = fake.get(),
                .loadingPresenter = fake.get(),
                .shopModeChecker = fake.get(),
                .giftingPurchaseConfirmer = fake.get(),
                .previewOpener = fake.get(),
                .popupMessageViewOpener = fake.get(),
                .supporterPanelOpener = fake.get(),
                .wallet = fake.get(),
                .watchAdAvailablityChecker = fake.get()};
    }
    void Use(engine::Own<PresenterRegistryFactory> factory) {
        // The fixture owns the factory and the orchestrator gets a reference. The assignment ends
        // the previous factory, so the new one has to be set right after it, before anything is
        // presented.
        registries = std::move(factory);
        orchestrator->SetPresenterRegistryFactory(*registries);
    }

    // Waits until the package is presented, then lets the showing animation play. The reference is
    // to a card that can be reused: after `TakeCardsBack` it may show another package.
    Card& Show(const PackagePtr& package, engine::Vec2 at = {}) {
        Result(orchestrator->Present(package, {shelf}));
        // Relies on the new card being the last child of the shelf.
        Card& card = *shelf->Children().back()->Find<Card>();
        card.GetNode().rect.position = at;
        card.PlayShowingAnimation().Forget();
        Settle();
        return card;
    }
    void TakeCardsBack() { bus->Propagate(ResetShopPackageViewEvent::Below(*shelf)); }
    template <class Mode> void SwitchTo() {
        // Set before the event goes out, because listeners run inside `Propagate` and may ask for
        // the mode there.
        fake->gifting = std::is_same_v<Mode, GiftingShopMode>;
        bus->Propagate(OnShopModeSwitchEvent(typeid(Mode)));
    }
    static bool CanBuy(Card& card) {
        return card.GetNode().Named("PurchaseButton")->Find<engine::Button>()->interactable;
    }
    // A fixed moment counted from the call, not from the later `Show`. Negative seconds lie in the
    // past.
    foundation::DateTime In(int seconds) const { return clock->GetCurrenctTime() + std::chrono::seconds(seconds); }

    template <class Kind = VirtualCurrency> static std::shared_ptr<Cost> Price(int amount, const char* name = "gem") {
        return std::make_shared<NormalCost>(std::make_shared<NormalCurrency<Kind>>(name, amount));
    }
    static ShopPackageItem Coins(int amount) {
        return ShopPackageItem(std::make_shared<NormalCurrency<VirtualCurrency>>("coin", amount));
    }
    // The slug also serves as the identifier, which is what the fake's `owned` is compared with.
    template <class Kind> static ShopPackageItem Thing(const char* slug) {
        return ShopPackageItem(std::make_shared<NormalAsset<Kind>>(slug, ItemVisualSlugAttribute{.Slug = slug}));
    }
    template <class Model = CurrencyShopPackageModel, class... A>
    static PackagePtr Package(std::shared_ptr<Cost> cost, std::vector<ShopPackageItem> items, A... more) {
        // `more` goes in first because a lookup returns the first match: an added id of 8 hides
        // the default 7. An attribute of another type, such as a discounted cost, stands beside
        // the defaults.
        return std::make_shared<Model>(std::move(more)..., ShopPackageIdAttribute{.Id = 7},
                                       ShopPackagePurchaseButtonAttribute{.Cost = std::move(cost)},
                                       ShopPackageItemsAttribute{.Items = std::move(items)});
    }
    /// On sale between two moments, in its only turn. Attributes in `more` win over these.
    template <class... A> PackagePtr Offer(int startsIn, int endsIn, int remaining, A... more) {
        // `Offer(-5, 500, 9)` opened five seconds ago, closes in 500 and has nine left. Visual
        // configs are replaced as a whole, so a caller that passes its own loses these titles.
        return Package<LimitedShopPackageModel>(
            Price(90), {Coins(500)}, std::move(more)...,
            OfferTimeWindowAttribute{.StartTime = In(startsIn), .EndTime = In(endsIn)},
            RemainingOfferCountAttribute{.RemainingCount = remaining},
            OfferTurnAttribute{.CurrentTurn = 1, .TotalTurn = 1},
            VisualConfigsAttribute(TimerTitlesAttribute{.VisibleUntilNextStateText = "به پایان رسید",
                                                        .OfferStartTimerTitle = "تا پایان",
                                                        .RemainingTimeTillNextOfferTitle = "تا نوبت بعد",
                                                        .OfferPreviewTimerText = "تا شروع"}));
    }

    engine::Ref<engine::Node> shelf;
    engine::Own<FakeShop> fake = engine::Make<FakeShop>();
    engine::Own<VornAssetProvider> assets = engine::Make<VornAssetProvider>();
    // Two buses of the same class, kept apart so that a test can tell on which one an event was
    // sent.
    engine::Own<EventPropagator> bus = engine::Make<EventPropagatorImplementation>();
    engine::Own<EventPropagator> outcomes = engine::Make<EventPropagatorImplementation>();
    engine::Own<TextProvider> texts = engine::Make<MockedTextProvider>();
    engine::Own<TimeProvider> clock = engine::Make<MockedTimerProvider>();
    engine::Own<Logger> logger = engine::Make<ShopLoggerImplementation>();
    // Members are built in the order of declaration: the view factory needs `bus`, and the
    // orchestrator needs `cards` and `logger`, so they have to stand above it.
    engine::Own<ShopPackageVornViewFactory> cards = engine::Make<ShopPackageVornViewFactory>(bus.get());
    engine::Own<ShopPresentersOrchestrator> orchestrator = engine::Make<ShopPresentersOrchestrator>(*cards, *logger);
    engine::Own<PresenterRegistryFactory> registries;
};

}  // namespace shop
