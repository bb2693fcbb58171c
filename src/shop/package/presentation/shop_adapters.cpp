#include "shop/package/presentation/shop_adapters.h"

#include "engine/kernel/clock.h"
#include "engine/kernel/strings.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/refusal.h"
#include "rewards/ads/ad_manager.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/presenters/card_presenter.h"
#include "shop/payment/contract/purchase_service.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "ui/loading/loading_overlay.h"

using engine::Json;
using engine::Ref;
using engine::Task;
using foundation::Data;
using foundation::ServiceLocator;

namespace shop {
namespace {

constexpr const char* kShopLogPrefix = "<color=yellow>[Shop Feature]</color> ";

struct CanGiftResponse {
    bool CanGift = true;
    FIELDS(kSnakeCase, CanGift)
};

struct CanGiftRequest : net::Request<CanGiftResponse> {
    CanGiftRequest(const std::string& zolvaneId, int packageId)
        : Request(GET, Path("/api/player/gift-purchase/can-gift/?zolvane_id={}&package_id={}", zolvaneId, packageId)) {}
};

PurchaseResultPtr MapExplained(const payment::PurchaseResult& result) {
    auto* explained = result.As<payment::ExplainedPurchaseFailureResult>();
    if (!explained) return nullptr;
    auto mapped = std::make_shared<ExplainedPurchaseFailureResult>();
    mapped->title = explained->title;
    mapped->message = explained->message;
    return mapped;
}

/// Null when the chosen recipient may receive the package.
Task<PurchaseResultPtr> WhyCannotGift(int packageId) {
    auto response = co_await CanGiftRequest(Data<foundation::GiftedPlayerZolvaneId>(), packageId).Send();
    if (response && response->CanGift) co_return nullptr;
    if (response || net::IsRefusal(response)) co_return std::make_shared<GiftedPlayerAlreadyHaveItem>();
    co_return MapExplained(*payment::PurchaseResultFactory::CreateExplainedResult(payment::kNoConnection));
}

std::shared_ptr<const payment::Cost> PaymentCostOf(const ShopPackageModel& package) {
    auto* button = package.GetAttribute<ShopPackagePurchaseButtonAttribute>();
    const Cost* cost = button ? button->Cost.get() : nullptr;
    if (cost && cost->Is<FreeCost>()) return std::make_shared<payment::FreeCost>();
    if (cost && cost->Is<WatchAdCost>()) return std::make_shared<payment::WatchAdCost>(cost->As<WatchAdCost>()->Amount);
    if (!cost || !cost->Is<NormalCost>()) throw std::runtime_error("Cost not supported");

    const Currency& price = *cost->As<NormalCost>()->Currency;
    if (price.Is<NormalCurrency<RealCurrency>>()) return std::make_shared<payment::CostWithRealCash>(price.Amount);
    const std::string name = price.Is<NormalCurrency<VirtualCurrency>>() ? engine::Lower(price.Identifier) : "";
    if (name == "coin")
        return std::make_shared<payment::CostWithInGameCurrency>(price.Amount, std::make_shared<payment::Coin>());
    if (name == "gem")
        return std::make_shared<payment::CostWithInGameCurrency>(price.Amount, std::make_shared<payment::Gem>());
    throw std::runtime_error("Unknown currency type");
}

template <class Own, class Gift> void AddPackageType(payment::ShopPackageModel& package, bool isGift) {
    if (isGift)
        package.Add(Gift());
    else
        package.Add(Own());
}

int AmountOf(const Item& item) {
    auto* currency = item.As<Currency>();
    return currency ? currency->Amount : 1;
}

/// The wallet doesn't show it when a loan gets longer.
payment::ShopPackageGoodsAttribute GoodsOf(const ShopPackageModel& package) {
    payment::ShopPackageGoodsAttribute goods;
    for (auto& entry : ItemsOf(package))
        if (entry.Item && !entry.Item->HasAttribute<LoanItemAttribute>())
            goods.amounts[entry.Item->Identifier] += AmountOf(*entry.Item);
    return goods;
}

std::shared_ptr<payment::ShopPackageModel> PaymentPackageOf(const ShopPackageModel& package, bool isGift) {
    auto* id = package.GetAttribute<ShopPackageIdAttribute>();
    if (!id) throw std::runtime_error("a package without an id can't be bought");
    auto made = std::make_shared<payment::ShopPackageModel>(
        payment::ShopPackageIdAttribute{.Id = id->Id},
        payment::ShopPackageCostAttribute{.Cost = PaymentCostOf(package)}, GoodsOf(package));
    if (package.Is<DailyShopPackageModel>())
        AddPackageType<payment::DailyPackageType, payment::DailyGiftPackageType>(*made, isGift);
    else if (package.Is<LimitedShopPackageModel>())
        AddPackageType<payment::LimitedOfferPackageType, payment::LimitedOfferGiftPackageType>(*made, isGift);
    else
        AddPackageType<payment::CurrencyPackageType, payment::CurrencyGiftPackageType>(*made, isGift);
    if (auto* discounted = package.GetAttribute<ShopPackageDiscountedCostAttribute>()) {
        auto* price = discounted->Cost->As<NormalCost>();  // it may be free
        made->Add(payment::ShopPackageDiscountedPriceAttribute{.Amount = price ? price->Currency->Amount : 0});
    }
    if (auto* sku = package.GetAttribute<ShopPackageSkuAttribute>())
        made->Add(payment::ShopPackageSkuAttribute{.Sku = sku->Sku});
    return made;
}

template <class From, class To> PurchaseResultPtr MapResult(const payment::PurchaseResult& result) {
    return result.Is<From>() ? std::make_shared<To>() : nullptr;
}

PurchaseResultPtr ShopResultOf(const payment::PurchaseResultPtr& result) {
    constexpr std::array kMappings{
        MapExplained,
        MapResult<payment::PurchaseSuccessResult, PurchaseSuccessResult>,
        MapResult<payment::InsufficientCoinPurchaseFailureResult, InsufficientCoinPurchaseFailureResult>,
        MapResult<payment::InsufficientGemPurchaseFailureResult, InsufficientGemPurchaseFailureResult>,
        MapResult<payment::OutOfStockPurchaseFailureResult, OutOfStockPurchaseFailureResult>,
        MapResult<payment::PackageExpiredPurchaseFailureResult, PackageExpiredPurchaseFailureResult>,
        MapResult<payment::PackageWillComingSoonPurchaseFailureResult, PackageWillComingSoonPurchaseFailureResult>,
        MapResult<payment::PlayerUsageLimitPurchaseFailureResult, PlayerUsageLimitPurchaseFailureResult>,
    };
    for (auto map : kMappings)
        if (auto mapped = result ? map(*result) : nullptr) return mapped;
    return std::make_shared<PurchaseFailedResult>();
}

bool IsLent(const std::string& name, const Json& loans, const char* loanKey) {
    auto isThisItem = [&](const Json& loan) { return loan[loanKey] == Json(name); };
    return loans.IsList() && std::ranges::any_of(loans.Items(), isThisItem);
}

bool IsOwnedForGood(const Item& item, const std::vector<std::string>& held, const Json& loans, const char* loanKey) {
    auto* visual = item.GetAttribute<ItemVisualSlugAttribute>();
    return visual && !IsLent(visual->Slug, loans, loanKey) && std::ranges::count(held, visual->Slug) > 0;
}

bool IsHeld(const Item& item) {
    return ServiceLocator::Find<inventory::WalletCurrencyAmountCheckerService>().DoIHaveEnoughCurrency(item.Identifier,
                                                                                                       1);
}

bool IsOwned(const Item& item) {
    using namespace foundation;
    if (item.Is<NormalAsset<Avatar>>())
        return IsOwnedForGood(item, Data<AvatarInventory>(), Data<AvatarWithExpirationInventory>(), "avatarId");
    if (item.Is<NormalAsset<Sticker>>())
        return IsOwnedForGood(item, Data<StickerInventory>(), Data<LoanInventoryItems<Loaned::Sticker>>(), "Slug");
    if (item.Is<NormalAsset<DecorativeChair>>())
        return IsHeld(item) && !IsLent(item.Identifier, Data<LoanInventoryItems<Loaned::Decorative>>(), "Slug");
    if (item.Is<NormalAsset<TableItem>>())
        return IsHeld(item) && !IsLent(item.Identifier, Data<LoanInventoryItems<Loaned::TableItem>>(), "Slug");
    return item.Is<NormalCurrency<CouponCurrency>>() && IsHeld(item);
}

/// Whether it holds only things of which one is enough, and the player has them all.
bool OwnsAllOf(const ShopPackageModel& package) {
    const auto isOwned = [](const ShopPackageItem& entry) {
        return entry.Item && !entry.Item->Is<Currency>() && IsOwned(*entry.Item);
    };
    return !ItemsOf(package).empty() && std::ranges::all_of(ItemsOf(package), isOwned);
}

/// What is paid for with money may have been bought on another device.
Task<> LookIntoWallet(PackagePtr package) {
    auto* wallet = ServiceLocator::TryFind<inventory::WalletDataGetterRequestService>();
    if (!wallet || !package->HasAttribute<ShopPackageSkuAttribute>()) co_return;
    if (co_await wallet->Refresh()) foundation::Raise(foundation::WalletDataWasUpdated());
}

Task<std::optional<payment::SaleTerms>> TermsNow(PackagePtr shown, Ref<Shelf> shelf, bool isGift) {
    const Task<> wallet = LookIntoWallet(shown);
    const std::optional<PackagePtr> sold = co_await shelf->Find(shown);
    co_await wallet;
    if (!sold) co_return std::nullopt;
    if (!*sold) co_return payment::SaleTerms::Ended();
    payment::SaleTerms terms = TermsOf(**sold);
    terms.isOwned = !isGift && OwnsAllOf(**sold);
    co_return terms;
}

}  // namespace

payment::SaleTerms TermsOf(const ShopPackageModel& package) {
    payment::SaleTerms terms;
    auto* button = package.GetAttribute<ShopPackagePurchaseButtonAttribute>();
    auto* discounted = package.GetAttribute<ShopPackageDiscountedCostAttribute>();
    const Cost* cost = discounted ? discounted->Cost.get() : button ? button->Cost.get() : nullptr;
    auto* price = cost ? cost->As<NormalCost>() : nullptr;
    if (price) terms.price = price->Currency->Amount;
    if (cost && cost->Is<FreeCost>()) terms.price = 0;
    if (auto* window = package.GetAttribute<OfferTimeWindowAttribute>()) {
        terms.start = window->StartTime;
        terms.end = window->EndTime;
    }
    if (auto* remaining = package.GetAttribute<RemainingOfferCountAttribute>()) terms.stock = remaining->RemainingCount;
    if (auto* purchases = package.GetAttribute<PlayerPurchasesAttribute>())
        terms.allowance = purchases->PlayerPurchasedLimitCount;
    return terms;
}

// Purchases

void PurchaseHandlerImplementation::SetPurchaseService(payment::PurchaseService& purchaseService) {
    purchaseService_ = &purchaseService;
}

Task<PurchaseResultPtr> PurchaseHandlerImplementation::PurchaseAsync(PackagePtr shopPackage) {
    return Purchase(std::move(shopPackage), For::Oneself);
}

Task<PurchaseResultPtr> PurchaseHandlerImplementation::Purchase(PackagePtr shopPackage, For whom) {
    const LoadingGuard loading(*loadingPresenter_);
    const bool isGift = whom == For::Gift;
    const auto package = PaymentPackageOf(*shopPackage, isGift);
    if (shelf_ && !package->GetAttribute<payment::ShopPackageCostAttribute>()->Cost->Is<payment::WatchAdCost>()) {
        const auto ask = [shopPackage, isGift, shelf = shelf_] { return TermsNow(shopPackage, shelf, isGift); };
        package->Add(payment::ShopPackageTermsAttribute{.AskServer = {this, ask}});
    }
    if (isGift) {
        if (const PurchaseResultPtr refusal =
                co_await WhyCannotGift(package->GetAttribute<payment::ShopPackageIdAttribute>()->Id))
            co_return refusal;
    }

    auto& service = purchaseService_ ? *purchaseService_ : ServiceLocator::Find<payment::PurchaseService>();
    const PurchaseResultPtr result = ShopResultOf(co_await service.PurchaseAsync(package));
    auto* wallet = ServiceLocator::TryFind<inventory::WalletDataGetterRequestService>();
    if (wallet && result->Is<PurchaseSuccessResult>())
        wallet->SendInventoryDataGetterRequest([] { foundation::Raise(foundation::WalletDataWasUpdated()); });
    co_return result;
}

void MetaLoadingPresenter::ShowLoading() {
    ServiceLocator::Find<ui::LoadingOverlay>().StartShowingLoadingOverlay("");
    showing_ = true;
}

void MetaLoadingPresenter::StopLoading() {
    if (!std::exchange(showing_, false) || !ServiceLocator::IsInited()) return;
    if (auto* overlay = ServiceLocator::TryFind<ui::LoadingOverlay>()) overlay->StopShowingLoadingOverlay();
}

bool WalletImplementation::IsItemInWallet(const ShopPackageItem& entry) const {
    return entry.Item && IsOwned(*entry.Item);
}

// Videos

Task<ShopRequesterResult<CanWatchVideoDto>> WatchVideoAvailablityGetterRequesterImplementation::SendRequest() {
    using Result = ShopRequesterResult<CanWatchVideoDto>;
    auto response = co_await rewards::SeeIfYouCanWatchAdRequest().Send();
    if (!response) co_return Result();
    if (auto next = response->deadline)
        co_return Result{CanWatchVideoDto{.NextAdsTime = foundation::Utility::GetDateTime(*next)}, {}};
    co_return Result{CanWatchVideoDto{.CanWatchVideo = true, .AdsCount = response->adsCount}, {}};
}

Task<std::optional<CanWatchVideoDto>> WatchAdsAvailabilityCheckerImplementation::GetCanWatchVideoAvailablity() {
    const auto result = co_await WatchVideoAvailablityGetterRequesterImplementation::SendRequest();
    co_return result.data;
}

// Clocks and the log

foundation::DateTime ServerTimeProvider::GetCurrenctTime() const { return foundation::Utility::GetDateTimeUtc(); }

foundation::DateTime MockedTimerProvider::GetCurrenctTime() const {
    return foundation::DateTime(foundation::TimeSpan(engine::UnixMillis()));
}

void ShopLoggerImplementation::Log(const std::string& message) { foundation::LogInfo("{}{}", kShopLogPrefix, message); }

void ShopLoggerImplementation::LogError(const std::string& message) { engine::errorLog(kShopLogPrefix + message); }

}  // namespace shop
