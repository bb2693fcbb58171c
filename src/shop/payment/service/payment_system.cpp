/*
 * Takes a purchase from the check of its terms to its result. PurchaseAsync finds the handler
 * registered for the type of the cost, asks the server whether the package may be bought now at
 * the price shown, and lets the handler buy if nothing speaks against it. Faults of the set-up are
 * thrown, while refusals come back as results, which TellOfFailure can turn into a dialog. The
 * registry must be set before the first purchase.
 */
#include "shop/payment/service/payment_system.h"

#include "engine/device/texts.h"
#include "foundation/services/game_events.h"
#include "foundation/util/utility.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/payment/contract/sale_terms.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/service/package_kinds.h"
#include "ui/loading/curtain.h"
#include "ui/texts/message_popup_texts.h"

namespace shop::payment {
namespace {

// Keeps what follows the last colon or dot: "a::b::Coins" gives "Coins". Without either,
// find_last_of returns npos, which plus one wraps to 0, so the whole name stays.
std::string ShortNameOf(const std::type_info& type) {
    const std::string name = engine::TypeName(type);
    return name.substr(name.find_last_of(":.") + 1);
}

/// Null for other failures.
const char* ReasonOf(const PurchaseResultPtr& result) {
    // Pointers to the type tests let one loop try them all. The strings are endings of the text
    // keys that TellOfFailure builds. A changed price is absent because it brings its own title
    // and message.
    constexpr std::pair<bool (Polymorphic::*)() const, const char*> kReasons[] = {
        {&Polymorphic::Is<PackageWillComingSoonPurchaseFailureResult>, "coming_soon"},
        {&Polymorphic::Is<PackageExpiredPurchaseFailureResult>, "ended"},
        {&Polymorphic::Is<OutOfStockPurchaseFailureResult>, "sold_out"},
        {&Polymorphic::Is<PlayerUsageLimitPurchaseFailureResult>, "had_already"}};
    for (auto& [matches, reason] : kReasons)
        if (result && (*result.*matches)()) return reason;
    return nullptr;
}

// The discounted price wins over the cost. Without a discount the package must have a cost;
// PurchaseAsync has made sure of it before WhyNotNow gets here.
int PaidPriceOf(const ShopPackageModel& package) {
    auto* discounted = package.GetAttribute<ShopPackageDiscountedPriceAttribute>();
    return discounted ? discounted->Amount : package.GetAttribute<ShopPackageCostAttribute>()->Cost->Amount;
}

/// Null when the player may buy the package now, at the price that they saw.
engine::Task<PurchaseResultPtr> WhyNotNow(PackagePtr package) {
    const auto* question = package->GetAttribute<ShopPackageTermsAttribute>();
    // A package without terms is not asked about and goes straight to its handler.
    if (!question) co_return nullptr;
    const std::optional<SaleTerms> terms = co_await question->AskServer();
    // No answer stops the purchase; it isn't let through unchecked.
    if (!terms) co_return PurchaseResultFactory::CreateExplainedResult(kNoConnection);
    if (const PurchaseResultPtr refusal = terms->WhyNotAt(foundation::Utility::GetDateTimeUtc())) co_return refusal;
    // A price that the server leaves out counts as unchanged. Any difference stops the purchase,
    // even a lower price: 500 shown and 450 answered gives the price-changed result.
    if (!terms->price || *terms->price == PaidPriceOf(*package)) co_return nullptr;
    auto changed = std::make_shared<PriceChangedPurchaseFailureResult>();
    changed->title = engine::Texts::Get("payments.outcome.price_changed.title");
    changed->message = engine::Texts::Get("payments.outcome.price_changed.message");
    co_return changed;
}

}  // namespace

// After these results the goods on display no longer match the server, so PurchaseAsync raises
// ShelfOutdated. A null result gives false.
bool IsAboutWhatIsSold(const PurchaseResultPtr& result) {
    return ReasonOf(result) || (result && result->Is<PriceChangedPurchaseFailureResult>());
}

// The start belongs to the sale and the end does not: from 10:00 to 12:00, a purchase at 10:00
// passes and one at 12:00 has expired. A limit that isn't set refuses nothing. The order decides
// which reason is given, so a sale both ended and sold out is reported as ended.
PurchaseResultPtr SaleTerms::WhyNotAt(foundation::DateTime now) const {
    if (start && now < *start) return std::make_shared<PackageWillComingSoonPurchaseFailureResult>();
    if (end && now >= *end) return std::make_shared<PackageExpiredPurchaseFailureResult>();
    if (stock && *stock < 1) return std::make_shared<OutOfStockPurchaseFailureResult>();
    if (isOwned || (allowance && *allowance < 1)) return std::make_shared<PlayerUsageLimitPurchaseFailureResult>();
    return nullptr;
}

PurchaseHandlerNotFoundException::PurchaseHandlerNotFoundException(const std::type_info& costType)
    : logic_error("No purchase handler registered for cost type '" + ShortNameOf(costType) + "'."),
      CostType(costType) {}

RegistryHandlerDuplicationException::RegistryHandlerDuplicationException(const std::type_info& costType)
    : logic_error("A handler for cost type '" + ShortNameOf(costType) + "' is already registered."),
      CostType(costType) {}

PurchaseRequesterNotFoundException::PurchaseRequesterNotFoundException(const ShopPackageType& packageType)
    : logic_error("No purchase requester registered for package type '" + KindOf(packageType).name + "'."),
      PackageType(packageType.Type()) {}

// Looks for the exact type of the cost; a handler registered for a base type isn't found. The lock
// covers the lookup alone and the reference is used after it, so a handler must stay registered
// until its purchases are done.
PurchaseHandler& PurchaseHandlerRegistryImplementation::RetrievePurchaseHandlerForCost(const Cost& cost) const {
    const std::lock_guard lock(lock_);
    const auto found = handlerMapping_.find(typeid(cost));
    if (found == handlerMapping_.end()) throw PurchaseHandlerNotFoundException(typeid(cost));
    return *found->second;
}

void PurchaseHandlerRegistryImplementation::RegisterHandler(const std::type_info& costType,
                                                            engine::Own<PurchaseHandler> handler) {
    if (!handler) throw std::invalid_argument("handler");
    const std::lock_guard lock(lock_);
    // try_emplace changes nothing when the type is taken, so the first handler stays in place when
    // the second is rejected.
    if (!handlerMapping_.try_emplace(costType, std::move(handler)).second)
        throw RegistryHandlerDuplicationException(costType);
}

void PurchaseHandlerRegistryImplementation::UpdateHandler(const std::type_info& costType,
                                                          engine::Own<PurchaseHandler> handler) {
    if (!handler) throw std::invalid_argument("handler");
    const std::lock_guard lock(lock_);
    // Checked first because the assignment below would otherwise add a handler for a type that was
    // never registered.
    if (!handlerMapping_.contains(costType)) throw PurchaseHandlerNotFoundException(costType);
    handlerMapping_[costType] = std::move(handler);
}

void PaymentSystem::SetPurchaseHandlerRegistry(engine::Own<PurchaseHandlerRegistry> registry) {
    if (!registry) throw std::invalid_argument("registry");
    purchaseHandlerRegistry_ = std::move(registry);
}

engine::Task<PurchaseResultPtr> PaymentSystem::PurchaseAsync(PackagePtr shopPackage) {
    if (!shopPackage) throw std::invalid_argument("shopPackage");
    if (!purchaseHandlerRegistry_)
        throw std::logic_error("Payment system is not configured. Call SetPurchaseHandlerRegistry first.");
    const auto cost = Required<ShopPackageCostAttribute>(shopPackage, "ShopPackageCostAttribute").Cost;
    if (!cost) throw std::invalid_argument("cost");
    PurchaseHandler& handler = purchaseHandlerRegistry_->RetrievePurchaseHandlerForCost(*cost);
    // Set before the first wait, because the verifier may ask for this type while the handler
    // runs. The checks above come earlier, so a fault of the set-up leaves the previous package in
    // place.
    lastShopPackageInPurchasingFlow_ = shopPackage;
    // The member is weak and the purchase itself holds the token. When two purchases overlap, the
    // second takes the first one's token, and IsPurchasing stays true until both have ended, be it
    // by a result or an exception.
    std::shared_ptr<const void> running = running_.lock();
    if (!running) running_ = running = std::make_shared<int>();
    PurchaseResultPtr result = co_await WhyNotNow(shopPackage);
    if (!result) result = co_await handler.PurchaseAsync(shopPackage);
    if (IsAboutWhatIsSold(result)) foundation::Raise(ShelfOutdated());
    co_return result;
}

// Points into the package that this object holds, so don't keep it beyond the start of another
// purchase.
const ShopPackageType* PaymentSystem::GetLastShopPackageTypeInPurchasingFlow() const {
    return lastShopPackageInPurchasingFlow_->GetAttribute<ShopPackageType>();
}

int IdOf(const PackagePtr& shopPackage) {
    return Required<ShopPackageIdAttribute>(shopPackage, "ShopPackageIdAttribute").Id;
}

// The reference lives inside the package; the caller must hold on to the package while using it.
const ShopPackageType& TypeOf(const PackagePtr& shopPackage) {
    return Required<ShopPackageType>(shopPackage, "ShopPackageType attribute");
}

// Starts from the general text and makes it more exact: an explained result replaces title and
// message, a known reason the message alone. A null result keeps the general text.
void TellOfFailure(const PurchaseResultPtr& result) {
    using Texts = ui::MessagePopupTitleAndContentContainer;
    ui::DialogDto dialog{.Title = Texts::title_ShopPurchase,
                         .Content = Texts::message_ShopPurchaseFailed,
                         .Kind = ui::DialogKind::Error,
                         .MustDisableBackgroundButton = true};
    if (auto* explained = result ? result->As<ExplainedPurchaseFailureResult>() : nullptr) {
        // An empty title means that nothing is to be shown.
        if (explained->title.empty()) return;
        dialog.Title = explained->title;
        dialog.Content = explained->message;
    }
    if (const char* reason = ReasonOf(result))
        dialog.Content = engine::Texts::Get(std::string("payments.not_sold.") + reason);
    ui::TellWhenSeen(dialog);
}

// Does nothing while the wallet service isn't registered, and returns without waiting for the
// refresh.
void RefreshWallet() {
    if (foundation::ServiceLocator::TryFind<inventory::WalletDataGetterRequestService>())
        rewards::RefreshWalletAndHud().Forget();
}

}  // namespace shop::payment
