/*
 * Draws the text, picture and discount of a purchase button, decides whether a package shows as
 * bought, and passes purchase results to the buses. Every main text goes through ApplyPlainText,
 * which clears the currency marks and ends the picture load of the text before; the price methods
 * then add their own mark. Taps are switched off here but never on, which is left to the
 * presenter.
 */
#include "shop/package/presenters/purchase_button_visuals.h"

#include "ui/util/number_text.h"

using engine::Task;

namespace shop {

Task<> PurchaseButtonVisualApplier::ApplyBackgroundImageAsync() {
    auto* config = GetVisualConfig<PurchaseButtonBackgroundImageVisualAttribute>(*package_);
    // Without a configured picture the view keeps the background it has.
    if (!config) co_return;
    const ImageAsset picture =
        co_await LoadPicture<PurchaseButtonBackgroundAssetContainer>(*card_->assetProvider, config->BackgroundImageUrl);
    view_->SetBackgroundAsset(picture);
}

void PurchaseButtonVisualApplier::ApplyCost() {
    const Cost* listed = package_->GetAttribute<ShopPackagePurchaseButtonAttribute>()->Cost.get();
    auto* discounted = package_->GetAttribute<ShopPackageDiscountedCostAttribute>();
    if (!discounted) {
        view_->HideDiscountPrice();
        ApplyCostVisuals(listed);
        return;
    }

    // The discounted price takes the main text and the list price goes to the discount text,
    // despite that setter's name: listed at 200 and sold at 150, the button's main amount is 150
    // and 200 stands beside it.
    ApplyCostVisuals(discounted->Cost.get());
    auto* former = listed ? listed->As<NormalCost>() : nullptr;
    if (!former) throw std::invalid_argument("only a price with an amount can be discounted");
    view_->SetDiscountedCostAmountText(ui::NumberText(former->Currency->Amount));
    view_->ShowDiscountPrice();
}

void PurchaseButtonVisualApplier::ApplyCostVisuals(const Cost* cost) {
    // No cost, or one of a kind not handled below, leaves the text as it was.
    if (!cost) return;
    if (auto* normal = cost->As<NormalCost>())
        ApplyNormalCostVisuals(*normal->Currency);
    else if (auto* video = cost->As<WatchAdCost>())
        ApplyWatchAdVisuals(video->Amount);
    else if (cost->Is<FreeCost>())
        ApplyPlainText(card_->Text("free_currency_text"));
}

void PurchaseButtonVisualApplier::ApplyNormalCostVisuals(const Currency& currency) {
    // Must precede the picture load, because it ends drawing_, on which the new load depends.
    ApplyPlainText(ui::NumberText(currency.Amount));
    if (currency.Is<NormalCurrency<VirtualCurrency>>()) {
        ShowCurrencyImage(LoadCurrencyImage(currency), drawing_).Forget();
    } else if (currency.Is<NormalCurrency<RealCurrency>>()) {
        view_->SetCurrencyText(card_->Text("tooman_currency_type_text"));
        view_->ShowCurrencyText();
    }
}

void PurchaseButtonVisualApplier::ApplyWatchAdVisuals(int adsCount) {
    ApplyPlainText(card_->Text("watch_ads_currency_text") + ui::NumberText(adsCount));
    const std::string url = VisualText(*package_, &AdsImageVisualAttribute::AdsImageAsset);
    ShowCurrencyImage(LoadPicture<AdsRemoteAssetContainer>(*card_->assetProvider, url), drawing_).Forget();
}

void PurchaseButtonVisualApplier::ApplyPlainText(const std::string& text) {
    // Ends a load still under way; hiding the picture below also keeps the former currency from
    // standing beside the new text while the next one loads.
    drawing_.End();
    view_->SetMainPurchaseButtonText(text);
    view_->HideCurrencyImage();
    view_->HideCurrencyText();
}

void PurchaseButtonVisualApplier::ApplyUnavailable(const std::string& text) {
    ApplyPlainText(text);
    // ApplyPlainText leaves the discount price alone, so it has to be hidden separately.
    view_->HideDiscountPrice();
    view_->SetPurchaseButtonInteractable(false);
}

void PurchaseButtonVisualApplier::ApplyBoughtButtonVisuals() {
    ApplyUnavailable(card_->Text("bought_package_text"));
    view_->StopAllAnimations();
}

Task<ImageAsset> PurchaseButtonVisualApplier::LoadCurrencyImage(const Currency& currency) const {
    const AssetProvider& assets = *card_->assetProvider;
    // A picture set for the package wins over the local one, which is found by the currency's
    // identifier.
    if (auto* remote = GetVisualConfig<CurrencyImageVisualAttribute>(*package_))
        return LoadPicture<CurrencyRemoteAssetContainer>(assets, remote->CurrencyImageUrl);
    return assets.GetAssetContainer<CurrencyLocalAssetContainer>()->GetAsset(currency.Identifier);
}

// The unnamed lifetime ties this wait to drawing_. The image is shown only once its picture is
// set, so no empty or old one appears.
Task<> PurchaseButtonVisualApplier::ShowCurrencyImage(Task<ImageAsset> load, engine::Lifetime&) {
    const ImageAsset picture = co_await load;
    view_->SetCurrencyImage(picture);
    view_->ShowCurrencyImage();
}

// Bought states

bool WalletBoughtStateStrategy::IsBought(const ShopPackageModel& package, const Wallet& wallet) const {
    const auto& items = ItemsOf(package);
    if (items.empty()) throw std::logic_error("a daily package has no items");
    // Only the first item counts; owning or lacking the others changes nothing.
    return wallet.IsItemInWallet(items.front());
}

bool PurchaseLimitBoughtStateStrategy::IsBought(const ShopPackageModel& package, const Wallet& wallet) const {
    auto* purchases = package.GetAttribute<PlayerPurchasesAttribute>();
    // A used-up limit decides alone, whatever the player owns. Without the attribute, only
    // ownership counts.
    if (purchases && purchases->PlayerPurchasedLimitCount <= 0) return true;

    return std::ranges::all_of(ItemsOf(package), [&](const ShopPackageItem& entry) {
        const Item* item = entry.Item.get();
        // One such currency among the items is enough to keep the package on sale: an owned item
        // plus 100 coins never counts as owned.
        const bool isUsedUp =
            item && (item->Is<NormalCurrency<VirtualCurrency>>() || item->Is<NormalCurrency<CouponCurrency>>());
        return !isUsedUp && wallet.IsItemInWallet(entry);
    });
}

// Outcomes

void PurchaseEventPropagator::PropagateFailed(const PackagePtr& package, const PurchaseResultPtr& result) const {
    // The cast gives null for a null result as well as for other kinds, so neither raises an
    // event.
    if (auto failure = std::dynamic_pointer_cast<const PurchaseFailedResult>(result))
        Propagate(FailedPurchaseEvent(package, failure));
}

void PurchaseEventPropagator::Propagate(const Event& event) const {
    if (cardBus) cardBus->Propagate(event);
    // Only one of the two hears the event, so a purchase isn't reported twice to the shop; if both
    // are gone, only the card can hear it.
    if (const auto& shopBus = outcomes ? outcomes : lateOutcomes) shopBus->Propagate(event);
}

}  // namespace shop
