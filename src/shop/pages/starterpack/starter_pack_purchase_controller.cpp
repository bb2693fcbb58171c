#include "shop/pages/starterpack/starter_pack_purchase_controller.h"

#include "engine/kernel/world.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "inventory/loans/loan_item_initializer.h"
#include "rewards/result/popup_reward_result.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/pages/starterpack/popup_starter_pack.h"
#include "shop/payment/service/payment_system.h"
#include "ui/loading/loading_overlay.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/message_popup_texts.h"

namespace shop {

using engine::Task;
using foundation::ServiceLocator;

namespace {

payment::ShopPackageGoodsAttribute GoodsOf(const StarterPackPackage& package) {
    payment::ShopPackageGoodsAttribute goods;
    for (auto& item : package.items) {
        auto* currency = std::get_if<inventory::Currency>(&item);
        std::visit([&](auto& held) { goods.amounts[held.name] += currency ? currency->amount : 1; }, item);
    }
    return goods;
}

Task<payment::PurchaseResultPtr> PayForStarterPack(StarterPackPackage package) {
    const ui::Loading loading("");
    const auto askForTerms = [id = package.identity.Id] {
        return StarterPackDataGetterRequestService::AskForTerms(id);
    };
    auto purchase =
        ServiceLocator::Find<payment::PaymentSystem>().PurchaseAsync(std::make_shared<payment::ShopPackageModel>(
            payment::ShopPackageIdAttribute{.Id = package.identity.Id},
            payment::ShopPackageCostAttribute{.Cost =
                                                  std::make_shared<payment::CostWithRealCash>(package.pricing.price)},
            payment::StarterOfferPackageType(), payment::ShopPackageSkuAttribute{.Sku = package.identity.Sku},
            GoodsOf(package),
            payment::ShopPackageTermsAttribute{
                .AskServer = {&ServiceLocator::Find<StarterPackContainer>(), askForTerms}}));
    co_return co_await purchase;
}

Task<> RefreshAfterStarterPack() {
    auto starterPack = StarterPackDataGetterRequestService::SendStarterPackDataGetterRequest();
    auto wallet = rewards::RefreshWalletAndHud();
    ServiceLocator::Find<inventory::LoanItemInitializer>().NotifyInventoryChanged();
    if (co_await wallet)
        foundation::Raise(foundation::UserProfileWasUpdated());
    else
        foundation::LogWarning("[Starter Pack] Failed to refresh wallet data.");
    if (!co_await starterPack) foundation::LogWarning("[Starter Pack] Failed to refresh starter pack data.");
}

void CountStarterPackPurchase(const StarterPackPackage& package) {
    using namespace analytics;
    const StarterPackPackageIdentity& identity = package.identity;
    foundation::Raise(SpecialOfferPurchaseSuccess(package.pricing.price, identity.Sku, identity.AdjustEventID));
    for (auto& total : package.status.totalRewardCurrencies) {
        if (total.amount < 1) continue;
        const auto currency = total.name == "coin" ? ResourceCurrencyType::Coin : ResourceCurrencyType::Gem;
        foundation::Raise(
            ResourceChangedEvent(ResourceFlow::Source, currency, float(total.amount), "Starter Pack", identity.Name));
    }
}

std::vector<rewards::daily::RewardItem> RewardItemsOf(const StarterPackPackage& package) {
    using namespace rewards::daily;
    std::vector<RewardItem> items;
    for (auto& item : package.items) {
        if (auto* currency = std::get_if<inventory::Currency>(&item)) {
            if (rewards::RewardTileKindOf(currency->name) == rewards::RewardTileKind::Coupon)
                items.emplace_back(RewardCouponItemImplementation{currency->id, currency->name, currency->amount});
            else
                items.emplace_back(RewardCurrencyItemImplementation{currency->id, currency->name, currency->amount});
        }
        if (auto* asset = std::get_if<inventory::player_assets::Asset>(&item))
            items.emplace_back(RewardAssetItemImplementation{asset->id, asset->name, asset->assetType, asset->imageId});
    }
    return items;
}

}  // namespace

Task<> StarterPackPurchaseController::PurchaseStarterPackPackage(StarterPackPackage package) {
    using Messages = ui::MessagePopupTitleAndContentContainer;
    foundation::LogInfo("[Starter Pack] Initiating purchase for package: {} | SKU: {} | Price: {}",
                        package.identity.Name, package.identity.Sku, package.pricing.price);
    const payment::PurchaseResultPtr result = co_await PayForStarterPack(package);
    if (!result->Is<payment::PurchaseSuccessResult>()) {
        foundation::LogWarning("[Starter Pack] Purchase failed.");
        co_return payment::TellOfFailure(result);
    }
    foundation::LogInfo("[Starter Pack] Purchase successful for SKU: {}", package.identity.Sku);
    ServiceLocator::Find<StarterPackContainer>().MarkBought(package.identity.Id);
    RefreshAfterStarterPack().Forget();
    CountStarterPackPurchase(package);

    // The rewards follow however the dialog is left.
    auto dismissed = ui::Popup_Message::Show({.Title = Messages::title_ShopPurchase,
                                              .Content = Messages::message_ShopPurchaseSuccessful,
                                              .Kind = ui::DialogKind::GoodNews,
                                              .ConfirmButtonAction = [] {},
                                              .MustDisableBackgroundButton = true})
                         .Answer();
    const engine::Ref<engine::Node> scene = &engine::World::Get().Root();
    co_await dismissed;
    if (!scene) co_return;
    if (auto* packages = foundation::Popups().GetPopup<Popup_StarterPack>()) packages->Close();
    foundation::Popups().OpenPopup<rewards::Popup_RewardResult>()->Setup(RewardItemsOf(package));
}

}  // namespace shop
