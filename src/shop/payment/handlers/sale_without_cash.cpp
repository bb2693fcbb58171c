#include "shop/payment/handlers/sale_without_cash.h"

#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/game_events.h"
#include "foundation/services/state_service.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/send_once.h"
#include "net/http/server_connection.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "shop/payment/verification/wallet_road.h"

namespace shop::payment {

using foundation::ServiceLocator;

namespace {

using Response = engine::Task<net::Reply<net::NoData>>;

/// A refusal without a reason may come from a proxy, although the server has made the sale.
bool IsUnanswered(const net::RawReply& reply) {
    return net::IsOutcomeUnknown(reply) || (net::IsRefusal(reply) && !net::IsReasonedRefusal(reply));
}

/// A late answer isn't waited for when the goods are there.
engine::Task<SaleOutcome> FindOut(PurchaseRecord& record, Response response) {
    WalletRoad& wallet = *ServiceLocator::Find<UnfinishedPurchases>().wallet;
    while (!response.Done()) {
        if (co_await wallet.IsMade(record)) co_return SaleOutcome::Made;
        co_await engine::WhenAny(response, engine::RealSeconds(net::OpenCall::kQuestionPause));
    }
    const auto reply = co_await response;
    if (!IsUnanswered(reply)) co_return OutcomeOf(reply.success);
    co_return co_await wallet.FindOut(record);
}

struct RunningSale final : foundation::StateService<RunningSale> {
    std::optional<engine::Task<net::RawReply>> task;
};

engine::Task<net::RawReply> Sell(PurchaseWithoutCashRequest request, Exchange exchange,
                                 PurchaseRequesterConfig config) {
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    PurchaseRecord::Note note{.order = request.Address() + " " + request.Body().Text(), .exchange = exchange};
    if (const std::string reason = co_await unfinished.WhyNotNow(note); !reason.empty())
        co_return net::RawReply{.code = reason};
    const std::optional<Holdings> before = co_await HoldingsBeforePurchase();
    if (!before) co_return net::RawReply{.code = kNoConnection};

    note.before = *before;
    const engine::Ref<PurchaseRecord> record = &unfinished.Begin(std::move(note));
    const Response response = request.Send();
    co_await engine::WhenAny(response, engine::RealSeconds(config.TimeoutMilliseconds / 1000.0));
    if (response.Done()) {
        const net::RawReply reply = co_await response;
        if (!IsUnanswered(reply)) {
            unfinished.Close(*record, OutcomeOf(reply.success));
            co_return reply.status == net::kNeverSent ? net::RawReply{.code = kNoConnection} : reply;
        }
    }
    const SaleOutcome outcome = co_await unfinished.Await(*record, FindOut(*record, response));
    if (outcome == SaleOutcome::Open) co_return net::RawReply{.code = kAlreadyBuying};
    unfinished.Close(*record, outcome);
    RefreshWallet();
    if (response.Done()) {
        const net::RawReply reply = co_await response;
        if (reply.status > 0 && !IsUnanswered(reply)) co_return reply;
    }
    co_return net::RawReply{.success = outcome == SaleOutcome::Made, .code = CodeOf(outcome)};
}

}  // namespace

std::string CodeOf(SaleOutcome outcome) {
    switch (outcome) {
    case SaleOutcome::Open:
    case SaleOutcome::PageLeft:
    case SaleOutcome::PageUnclear: return kAlreadyBuying;
    case SaleOutcome::Unclear: return kUnclear;
    case SaleOutcome::NotMade: return kNotMade;
    case SaleOutcome::Refused: return kRefused;
    case SaleOutcome::Made: break;
    }
    return "";
}

Exchange PriceOf(const PackagePtr& package) {
    Exchange exchange;
    const auto cost = Required<ShopPackageCostAttribute>(package, "ShopPackageCostAttribute").Cost;
    auto* price = cost->As<CostWithInGameCurrency>();
    if (!price) return exchange;
    auto* discounted = package->GetAttribute<ShopPackageDiscountedPriceAttribute>();
    exchange.Add(price->Currency->Is<Gem>() ? "gem" : "coin", -(discounted ? discounted->Amount : price->Amount));
    return exchange;
}

Exchange ExchangeIn(const PackagePtr& package) {
    Exchange exchange = PriceOf(package);
    if (auto* goods = package->GetAttribute<ShopPackageGoodsAttribute>())
        for (auto& [name, amount] : goods->amounts)
            exchange.Add(name, amount);
    return exchange;
}

engine::Task<net::RawReply> BuyWithoutCash(PurchaseWithoutCashRequest request, Exchange exchange,
                                           PurchaseRequesterConfig config) {
    std::optional<engine::Task<net::RawReply>>& running = RunningSale::Get().task;
    if (running && !running->Done()) co_return net::RawReply{.code = kAlreadyBuying};
    const auto sale = Sell(std::move(request), std::move(exchange), config);
    sale.StopWith(foundation::AccountLifetime());
    running = sale;
    co_return co_await sale;
}

}  // namespace shop::payment
