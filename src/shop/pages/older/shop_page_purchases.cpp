/*
 * Carries out the page's purchases. Packages for money are checked against the server and go to
 * the market's purchase handler; cosmetics for coins or gems pass a preview, the same check and
 * ShopManager; advanced offers take one of these two roads, depending on price and currency,
 * without that check. The callbacks and coroutines carry their own copies of the package or offer,
 * because the page's lists can be rebuilt while a purchase is running. After a success the events
 * are raised first, and then the result is shown or the page is redrawn.
 */
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "rewards/result/popup_reward_result.h"
#include "shop/pages/advanced_offer/advanced_limited_offer_manager.h"
#include "shop/pages/advanced_offer/alo_presenter.h"
#include "shop/pages/older/popup_cosmetic_purchase_preview.h"
#include "shop/pages/older/shop_page.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/service/payment_system.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace shop::older {

using analytics::ResourceCurrencyType;
using analytics::ResourceFlow;
using engine::Task;
using foundation::Popups;
using foundation::Raise;
using foundation::ServiceLocator;

namespace {

/// So long a running purchase ignores further taps. A pay page that is never left gives no outcome at all.
constexpr std::int64_t kSecondsToOpenTheMarket = 15;

void CountResource(ResourceFlow flow, ResourceCurrencyType currency, float amount, const ShopPackage& package) {
    Raise(analytics::ResourceChangedEvent(flow, currency, amount, "Shop", package.packageType));
}

void CountCurrencyItems(const ShopPackage& package) {
    for (auto& item : package.items) {
        if (item.Kind() == ItemKind::Coin)
            CountResource(ResourceFlow::Source, ResourceCurrencyType::Coin, item.amount, package);
        if (item.Kind() == ItemKind::Gem)
            CountResource(ResourceFlow::Source, ResourceCurrencyType::Gem, item.amount, package);
    }
}

// One event for each cosmetic, with the sku of the package: a package with two avatars raises two
// events with the same sku.
void CountCosmeticItems(const ShopPackage& package) {
    for (auto& item : package.items) {
        if (item.Kind() == ItemKind::Avatar) Raise(analytics::AvatarPurchaseSuccess(package.sku));
        if (item.Kind() == ItemKind::Sticker) Raise(analytics::StickerPurchaseSuccess(package.sku));
    }
}

// The price enters as a negative change: 50 gems become "gem" -50. A currency other than coin or
// gem leaves the exchange empty.
payment::Exchange ExchangeFor(int price, CurrencyType currency) {
    payment::Exchange exchange;
    if (currency == CurrencyType::Coin) exchange.Add("coin", -price);
    if (currency == CurrencyType::Gem) exchange.Add("gem", -price);
    return exchange;
}

// The first item's currency is taken for the whole price. An avatar sold for 50 gems gives "gem"
// -50 and the avatar's name +1.
payment::Exchange ExchangeIn(const ShopPackage& package) {
    const CurrencyType currency = package.items.empty() ? CurrencyType::Other : package.items.front().currencyType;
    payment::Exchange exchange = ExchangeFor(package.price, currency);
    // An amount of 0 counts as one piece, so that the item doesn't vanish from the exchange.
    for (auto& item : package.items)
        exchange.Add(item.itemName, std::max(1, int(item.amount)));
    return exchange;
}

payment::Exchange ExchangeIn(const AdvancedOfferResponse& offer, CurrencyType currency) {
    payment::Exchange exchange = ExchangeFor(int(offer.Package.DisplayPrice), currency);
    for (auto& item : offer.Package.Items)
        exchange.Add(item.CurrencyName, std::max(1, item.Amount));
    return exchange;
}

void ShowRewardResult(const ShopPackage& package) {
    rewards::RewardResultPackage reward{.support_type = package.support_type, .imageId = package.imageId};
    for (auto& item : package.items)
        reward.items.push_back({item.itemName, item.amount});
    if (auto* popup = Popups().OpenPopup<rewards::Popup_RewardResult>()) popup->Setup(reward);
}

}  // namespace

/// The page may have been drawn hours ago. False when the player was told why it isn't.
Task<bool> Shop_Page::IsSoldAsShown(ShopPackage shown) {
    auto& packages = ServiceLocator::Find<ShopManager>();
    auto& offers = ServiceLocator::Find<LimitedOfferManager>();
    // The id decides which of the two lists is fetched and searched. One that is among the shown
    // offers counts as an offer.
    const bool isOffer = std::ranges::count(limitedOffersData_, shown.id, &ShopPackage::id) > 0;
    // GetPackagesForSale goes past the cache, whose list could be as old as the one on the page.
    if (!co_await (isOffer ? offers.GetAllLimitedOffersFromServer(Overlay::Shown)
                           : packages.GetPackagesForSale(Overlay::Shown))) {
        payment::TellOfFailure(payment::PurchaseResultFactory::CreateExplainedResult(payment::kNoConnection));
        co_return false;
    }
    const ShopPackages& sold = isOffer ? offers.GetLimitedOffers() : packages.GetShopPackagesList();
    const auto now = std::ranges::find(sold, shown.id, &ShopPackage::id);
    // The price must be the very one shown, so a cheaper one also ends the purchase: shown at 100
    // and now at 80 gives "price_changed".
    if (now != sold.end() && now->price == shown.price) co_return true;
    payment::TellOfFailure(now == sold.end() ? std::make_shared<payment::PackageExpiredPurchaseFailureResult>()
                                             : payment::PurchaseResultFactory::CreateExplainedResult("price_changed"));
    // The manager has just loaded the current list, so the redrawn page shows the new price or no
    // longer shows the package.
    RefreshPackagesStatus();
    co_return false;
}

// For money

void Shop_Page::PreparePurchaseFlowHandler() {
    if (payingSince_) return;  // only the flow that began a purchase can finish it
    // The three lists run in parallel: the same index means the same package in each.
    std::vector<std::string> skus;
    std::vector<int> prices, ids;
    for (auto& package : packagesData_) {
        skus.push_back(package.sku);
        prices.push_back(package.price);
        ids.push_back(package.id);
    }
    // Released before the new one is made. If making it throws, the pointer stays null and
    // Purchase can turn to the fallback market.
    purchaseFlowHandler_ = nullptr;
    engine::Guarded("purchase flow", [&] {
        const auto market = payment::billing::PaymentConfigs::Get().Market();
        purchaseFlowHandler_ = engine::Make<payment::older::ShopPurchaseFlowHandler>(skus, prices, market, ids);
    });
}

void Shop_Page::OverrideFallbackMarketPurchaseFlow() {
    auto& fallback = ServiceLocator::Find<payment::FallbackMarketService>();
    if (!fallback.IsOverrideActiveOnError()) return;
    fallback.OverrideFallbackMarket();
    // The present handler was made for the market as it was before the override, so a new one is
    // needed.
    PreparePurchaseFlowHandler();
}

// Tries the present handler, then once more after the switch to the fallback market, and reports a
// failure if neither could begin. A true from tryToBegin means only that the purchase has started;
// its outcome comes later through the callbacks.
void Shop_Page::Purchase(const ShopPackage& package, const payment::PurchaseVerifierRequest& verifier,
                         engine::Callback<void()> onSucceed, engine::Callback<void()> onFailed) {
    const std::int64_t now = foundation::Utility::GetCurrentUnixTime();
    // A purchase begun at second 1000 swallows a tap at 1014; a tap at 1015 starts anew. An
    // ignored tap calls neither callback.
    if (payingSince_ && now - *payingSince_ < kSecondsToOpenTheMarket) return;
    auto succeed = [this, onSucceed](std::string) {
        // Cleared before the callback, so that whatever it starts finds the page free to make a
        // new handler or begin another purchase.
        payingSince_.reset();
        onSucceed();
    };
    auto fail = [this, onFailed] {
        payingSince_.reset();
        onFailed();
    };
    auto tryToBegin = [&] {
        if (!purchaseFlowHandler_) return false;
        try {
            // Set before the call, not after it: if the handler reports an outcome while still
            // inside Purchase, a later assignment would mark a finished purchase as running.
            payingSince_ = now;
            purchaseFlowHandler_->Purchase(verifier, package.sku, package.price, {this, succeed}, {this, fail},
                                           package.id);
            return true;
        } catch (...) {
            engine::LogException("[Shop_Page] purchase");
            // Without this, PreparePurchaseFlowHandler would refuse to make the handler for the
            // second attempt.
            payingSince_.reset();
            return false;
        }
    };
    // An earlier attempt to make the handler may have failed, so it gets another chance before the
    // fallback is considered.
    if (!purchaseFlowHandler_) PreparePurchaseFlowHandler();
    if (tryToBegin()) return;
    OverrideFallbackMarketPurchaseFlow();
    if (!tryToBegin()) fail();
}

void Shop_Page::RequestToPurchaseAPackage(const std::string& sku) {
    const auto found = std::ranges::find(packagesData_, sku, &ShopPackage::sku);
    // A sku that is no longer in the list is ignored. The package is passed by value, since the
    // check that follows may rebuild the list that found points into.
    if (found != packagesData_.end()) PurchasePackage(*found).Forget();
}

Task<> Shop_Page::PurchasePackage(ShopPackage package) {
    if (!co_await IsSoldAsShown(package)) co_return;
    auto onSuccess = [this, package] {
        HandlePackageAnalyticsEvents(package);
        ShowRewardResult(package);
    };
    Purchase(package, payment::DefaultPurchaseVerifierRequest(), {this, onSuccess}, {this, &Shop_Page::OnPurchaseFail});
}

void Shop_Page::OnPurchaseFail() {
    foundation::LogInfo("[Shop_Page]: Purchase Failed");
    Raise(analytics::ShopPurchaseFailEvent(), this);
    TellOfFailedPayment();
}

void Shop_Page::TellOfFailedPayment() {
    // The reason is kept by the handler; if there is none, a null is passed on in its place.
    payment::TellOfFailure(purchaseFlowHandler_ ? purchaseFlowHandler_->LastFailure() : nullptr);
}

void Shop_Page::HandlePackageAnalyticsEvents(const ShopPackage& package) {
    Raise(analytics::ShopPurchaseSuccessEvent(package.price, package.sku, package.adjustEventId), this);
    // The stored flag makes the first-purchase event a single one: it is read before it is set,
    // and later purchases find it true.
    if (!foundation::Data<foundation::HasUserEverPurchased>()) {
        Raise(analytics::ShopFirstPurchaseHappened(), this);
        foundation::SetData<foundation::HasUserEverPurchased>(true);
    }
    CountCurrencyItems(package);
}

// For coins and gems

ShopPackages Shop_Page::Candidates() const {
    // The shop's packages come first, so they win if an id is in both lists.
    ShopPackages candidates = packagesData_;
    candidates.insert(candidates.end(), limitedOffersData_.begin(), limitedOffersData_.end());
    return candidates;
}

void Shop_Page::RequestToPurchaseAStickerOrShopPackage(const std::string& id) {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    // found points into this local copy, so what outlives the call, such as the purchase callback,
    // has to copy the package.
    const ShopPackages candidates = Candidates();
    const auto found = std::ranges::find(candidates, id, [](auto& package) { return std::to_string(package.id); });
    // An open preview blocks a second one, so a double tap can't start two purchases.
    if (found == candidates.end() || Popups().GetPopup<Popup_CosmeticPurchasePreview>()) return;
    // Asked again at the tap, because the inventory may have changed since the tile was drawn.
    if (IsExistsInInventory(*found)) {
        ui::Popup_Message::Show(
            {Texts::title_AlreadyHaveThisAvatarOrSticker, Texts::message_AlreadyHaveThisAvatarOrSticker});
    } else if (auto* preview = Popups().OpenPopup<Popup_CosmeticPurchasePreview>()) {
        auto purchase = [this, package = *found] { PurchaseCosmetic(package).Forget(); };
        preview->Setup(*found, {this, purchase}, found->Kind() == ItemKind::Avatar ? "avatar" : "sticker");
    }
}

Task<> Shop_Page::PurchaseCosmetic(ShopPackage package) {
    // The popup can be closed during the waits below, so it is held as a reference that is tested
    // before each use.
    const engine::Ref<Popup_CosmeticPurchasePreview> preview = Popups().GetPopup<Popup_CosmeticPurchasePreview>();
    // IsSoldAsShown has already told the player why; only the preview is left to be informed.
    if (!co_await IsSoldAsShown(package)) {
        if (preview) preview->PurchaseFailed();
        co_return;
    }
    const PurchaseOutcome outcome = co_await ServiceLocator::Find<ShopManager>().PurchaseWithoutCash(
        payment::ShopPackagePurchaseWithoutCashRequest(), package.id, ExchangeIn(package), Overlay::Shown);
    if (outcome != PurchaseOutcome::Bought) {
        if (preview) preview->PurchaseFailed();
        // Refused means that a popup was shown, so only Failed needs the general one.
        if (outcome == PurchaseOutcome::Failed) ShowPurchaseFailed();
        co_return;
    }
    // The statistics count these as gems, whatever was paid.
    CountResource(ResourceFlow::Sink, ResourceCurrencyType::Gem, float(package.price), package);
    CountCosmeticItems(package);
    if (preview) preview->PurchaseSuccessful();
    // PurchaseWithoutCash has waited for the wallet, so the redrawn tiles can already show the
    // cosmetic as owned.
    RefreshPackagesStatus();
}

// Advanced offers

void Shop_Page::OnAdvancedLimitedOfferButtonPressed(const AdvancedOfferResponse& offer, const ALOModel& model) {
    const CurrencyType currency = model.PaymentInfo.CurrencyType;
    // Tested before the currency, so a free offer goes neither to the market nor through a
    // preview, whatever currency it names.
    if (model.PaymentInfo.NormalPrice == 0) {
        PurchaseOfferWithoutCash(offer, currency).Forget();
    } else if (currency == CurrencyType::HardCurrency) {
        // Converted so that offers for money can use the same Purchase and the same events as
        // ordinary packages.
        const ShopPackage package = AdvancedOfferShopPackageAdapter::ToShopPackage(offer.Package);
        auto onSuccess = [this, offer, package] {
            HandlePackageAnalyticsEvents(package);
            OnOfferBought(offer);
        };
        Purchase(package, payment::AdvancedLimitedOfferPurchaseVerifierVerifierRequest(), {this, onSuccess},
                 {this, &Shop_Page::TellOfFailedPayment});
    } else if (auto* preview = Popups().OpenPopup<Popup_CosmeticPurchasePreview>()) {
        auto purchase = [this, offer, currency, preview] {
            // Closed before the purchase starts, so unlike a cosmetic's preview it isn't told the
            // outcome.
            preview->ClosePopup();
            PurchaseOfferWithoutCash(offer, currency).Forget();
        };
        preview->SetupAdvancedLimitedOffer(offer.Package, {this, purchase}, model.RewardInfo);
    }
}

Task<> Shop_Page::PurchaseOfferWithoutCash(AdvancedOfferResponse offer, CurrencyType currency) {
    // Sets the flag and reads its old value in one step: a second tap during the purchase finds
    // true and leaves.
    if (std::exchange(isBuyingOffer_, true)) co_return;
    auto purchase = ServiceLocator::Find<ShopManager>().PurchaseWithoutCash(
        payment::AdvancedLimitedOfferPurchaseWithoutCashRequest(), offer.Package.Id, ExchangeIn(offer, currency),
        Overlay::Shown);
    co_await purchase.Finished();
    // Cleared after the purchase has ended but before its outcome is taken, so an error that
    // surfaces on the next line can't leave the flag set and block later offers.
    isBuyingOffer_ = false;
    const PurchaseOutcome outcome = co_await purchase;
    if (outcome == PurchaseOutcome::Failed) ShowPurchaseFailed();
    if (outcome != PurchaseOutcome::Bought) co_return;

    const ShopPackage package = AdvancedOfferShopPackageAdapter::ToShopPackage(offer.Package);
    // What was paid is counted in the currency that was used; a currency other than coin or gem
    // isn't counted as spent. The coins and gems contained in the offer are counted separately
    // below.
    if (currency == CurrencyType::Coin)
        CountResource(ResourceFlow::Sink, ResourceCurrencyType::Coin, float(package.price), package);
    if (currency == CurrencyType::Gem)
        CountResource(ResourceFlow::Sink, ResourceCurrencyType::Gem, float(package.price), package);
    CountCurrencyItems(package);
    CountCosmeticItems(package);
    // Must come before the refresh: the cards are built anew there, and
    // CanUserBuyAdvancedLimitedOffer asks the manager whether the offer was bought.
    OnOfferBought(offer);
    RefreshPackagesStatus();
}

void Shop_Page::OnOfferBought(const AdvancedOfferResponse& offer) {
    ServiceLocator::Find<AdvancedLimitedOfferManager>().SaveToBoughtOfferId(offer);
    // Marks the cards on screen at once, without waiting for a reload. Cards that have been
    // removed are skipped.
    for (auto& card : offerCards_)
        if (card.presenter && card.offer.Id == offer.Id) card.presenter->SetBoughtMode();
    const auto& items = offer.Package.Items;
    // The size is tested first, so front() isn't reached for an offer without items. A single
    // avatar opens the reward popup; a coupon or a bundle of three items gets the general message.
    if (items.size() == 1 && !NameContains(items.front().CurrencyName, "coupon"))
        ShowRewardResult(AdvancedOfferShopPackageAdapter::ToShopPackage(offer.Package));
    else
        ShowPurchaseSuccessful();
}

}  // namespace shop::older
