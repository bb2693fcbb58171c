#include "seasons/pass/offer/subscribe_requester.h"

#include "account/user/user_model_container.h"
#include "foundation/util/retry_pause.h"
#include "seasons/pass/loading/season_pass_data_getter_request_service.h"
#include "seasons/pass/loading/season_pass_ui_data_container_service.h"
#include "seasons/pass/season_pass_page_presenters.h"
#include "shop/payment/contract/sale_terms.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/handlers/sale_without_cash.h"
#include "shop/payment/handlers/virtual_money_purchase_handler.h"
#include "shop/payment/service/payment_system.h"
#include "ui/loading/curtain.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;
using foundation::ServiceLocator;

namespace seasons {
namespace {

namespace payment = shop::payment;

/// Nothing when the server stays silent: it is asked again when the player comes back to the game.
Task<std::optional<bool>> IsOwned(SubscriptionType plan) {
    constexpr double kLongestPause = 5;
    constexpr int kQuestions = 2;  // the payment may reach the server after the first
    constexpr int kPatience = 12;
    auto& season = ServiceLocator::Find<SeasonPassDataGetterRequestService>();
    int answers = 0, silences = 0;
    for (foundation::RetryPause pause(kLongestPause); answers < kQuestions && silences < kPatience;) {
        co_await pause.Next();
        const foundation::LoadOutcome outcome = co_await season.RefreshSeasonPassPlayerStatus();
        if (outcome && CurrentSeason()->DoesPlayerSubscribe(plan)) co_return true;
        const bool isAnswered = outcome || outcome.isRefused;  // an ended season is refused
        ++(isAnswered ? answers : silences);
    }
    co_return answers == kQuestions ? std::optional(false) : std::nullopt;
}

payment::PackagePtr CreateShopPackageModelForCurrencies(const SeasonPassPricePackage& package, SubscriptionType plan) {
    auto& seasons = ServiceLocator::Find<SeasonPassDataGetterRequestService>();
    return std::make_shared<payment::ShopPackageModel>(
        payment::ShopPackageIdAttribute{.Id = package.id},
        payment::ShopPackageCostAttribute{.Cost = std::make_shared<payment::CostWithRealCash>(package.price)},
        payment::CurrencyPackageType(), payment::ShopPackageSkuAttribute{.Sku = package.sku},
        payment::ShopPackageDeliveryAttribute{.IsDelivered = {&seasons, [plan] { return IsOwned(plan); }}});
}

/// A purchase that can't even begin, for which nothing was paid, is begun again on the fallback market, if the server
/// allows that.
Task<payment::PurchaseResultPtr> Purchase(payment::PackagePtr package) {
    auto& payments = ServiceLocator::Find<payment::PaymentSystem>();
    auto& fallback = ServiceLocator::Find<payment::FallbackMarketService>();
    auto purchase = payments.PurchaseAsync(package);
    const bool hasBegun = !purchase.Done();
    try {
        co_return co_await purchase;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        if (hasBegun || !fallback.IsOverrideActiveOnError()) throw;
        WarnSeasonPass(std::string("the purchase goes to the fallback market: ") + error.what());
    }
    fallback.OverrideFallbackMarket();
    co_return co_await payments.PurchaseAsync(package);
}

/// Null after an error.
Task<payment::PurchaseResultPtr> PayForPlan(SeasonPassPricePackage package, SubscriptionType plan) {
    const ui::Loading loading("");
    payment::PurchaseResultPtr result;
    try {
        result = co_await Purchase(CreateShopPackageModelForCurrencies(package, plan));
        if (!result->Is<payment::PurchaseSuccessResult>()) co_return result;
    } catch (const Cancelled&) {
        throw;
    } catch (const std::exception& error) {
        FailSeasonPass(std::string("the purchase request threw: ") + error.what());
        co_return nullptr;
    }
    if (!co_await ServiceLocator::Find<account::UserModelDataGetterRequestService>().SendUserDataGetterRequest())
        FailSeasonPass("the user model refresh after subscribing failed");
    co_return result;
}

/// The ticket may have been bought on another device, or cost something else by now.
Task<bool> LoadTickets() {
    const ui::Loading loading("");
    co_return bool(co_await ServiceLocator::Find<SeasonPassDataGetterRequestService>().LoadForSale());
}

std::optional<SeasonPassPricePackage> PackageOf(SubscriptionType plan) {
    return SeasonPages().subscriptionPage.ResolvePricePackage(plan, CurrentSeason()->subscriptionTypes);
}

bool Refuse(const std::string& reason) {
    payment::TellOfFailure(payment::PurchaseResultFactory::CreateExplainedResult(reason));
    return false;
}

}  // namespace

void TellOfTicket(SubscriptionType plan) {
    const auto ticket = SeasonPages().subscriptionPage.ResolvePricePackage(plan, {});
    ui::TellWhenSeen({.Title = Texts::Get("season.bought.title", {ticket ? ticket->packageName : ""}),
                      .Content = Texts::Get("season.bought.text"),
                      .Kind = ui::DialogKind::GoodNews});
}

Task<bool> SubscribeRequesterImplementation::RequestToSubscribe(SubscriptionType plan) {
    const auto seen = IsAnySeasonPassActive() ? PackageOf(plan) : std::nullopt;
    if (IsAnySeasonPassActive() && !co_await LoadTickets()) co_return Refuse(payment::kNoConnection);
    if (!IsAnySeasonPassActive()) {
        SeasonPassMainPagePresenter::Get().OpenAnew();
        co_return false;
    }
    if (CurrentSeason()->DoesPlayerSubscribe(plan)) {
        TellOfTicket(plan);
        co_return true;
    }
    const auto package = PackageOf(plan);
    if (package && seen && package->price != seen->price) {
        foundation::Raise(payment::ShelfOutdated());
        co_return Refuse("price_changed");
    }
    if (!package) {
        FailSeasonPass("no shop package for subscription type " + SeasonPassSubscriptionCatalog::NameOf(plan));
        co_return false;
    }
    const payment::PurchaseResultPtr result = co_await PayForPlan(*package, plan);
    if (result && result->Is<payment::PurchaseSuccessResult>()) {
        foundation::Raise(
            analytics::SeasonPassSubscriptionPurchaseSuccess(package->price, package->sku, package->adjustEventId),
            this);
        TellOfTicket(plan);
        co_return true;
    }
    WarnSeasonPass("Purchase Failed");
    payment::TellOfFailure(result);
    co_return false;
}

}  // namespace seasons
