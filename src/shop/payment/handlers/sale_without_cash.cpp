#include "shop/payment/handlers/sale_without_cash.h"

#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/services/game_events.h"
#include "foundation/services/state_service.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "net/http/send_once.h"
#include "net/http/server_connection.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/stored_notes.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

using foundation::ServiceLocator;

namespace {

using Response = engine::Task<net::Reply<net::NoData>>;

inventory::WalletDataGetterRequestService& Wallet() {
    return ServiceLocator::Find<inventory::WalletDataGetterRequestService>();
}

engine::Task<bool> RefreshHoldings() {
    const bool isRefreshed = co_await Wallet().Refresh();
    if (isRefreshed) foundation::Raise(foundation::WalletDataWasUpdated());
    co_return isRefreshed;
}

Holdings KnownHoldings() {
    Holdings holdings;
    for (auto& currency : ServiceLocator::Find<inventory::InventoryWalletContainer>().RetrieveAllCurrencies())
        holdings[engine::Lower(currency->name)] += currency->amount;
    return holdings;
}

int GainOf(const std::string& name, const Holdings& before, const Holdings& now) {
    const auto amountIn = [&](const Holdings& holdings) {
        const auto held = holdings.find(engine::Lower(name));
        return held == holdings.end() ? 0 : held->second;
    };
    return amountIn(now) - amountIn(before);
}

/// Other things may have changed as well: a loan has ended, a present has come.
bool IsMade(const Exchange& exchange, const Holdings& before) {
    const Holdings now = KnownHoldings();
    const auto isGained = [&](const std::string& name) { return GainOf(name, before, now) > 0; };
    const bool hasPrice = !exchange.price.empty();
    if (hasPrice && GainOf(exchange.price, before, now) >= 0) return false;
    if (!exchange.goods.empty()) return std::ranges::any_of(exchange.goods, isGained);
    return hasPrice || std::ranges::any_of(now, isGained, &Holdings::value_type::first);
}

engine::Task<bool> AskForChange(Holdings before, Exchange by) {
    constexpr int kDenials = 2;
    for (int denials = 0;; co_await engine::RealSeconds(net::OpenCall::kQuestionPause)) {
        if (!co_await RefreshHoldings()) continue;
        if (IsMade(by, before)) co_return true;
        if (++denials == kDenials) co_return false;
    }
}

/// A sale whose outcome isn't known yet, as the device keeps it.
struct OpenSale {
    Exchange exchange;
    Holdings before;
    FIELDS(exchange, before)

    static constexpr const char* kNote = "sale";
    static StoredNotes Notes() { return StoredNotes("open_sale"); }
    void Store() const { Notes().Set(kNote, engine::ToJson(*this)); }
    static void Forget() { Notes().Remove(kNote); }
};

/// A late answer isn't waited for when the goods are there.
engine::Task<bool> WasMade(Response response, Holdings before, Exchange by) {
    while (!response.Done()) {
        if (co_await RefreshHoldings() && IsMade(by, before)) co_return true;
        co_await engine::WhenAny(response, engine::RealSeconds(net::OpenCall::kQuestionPause));
    }
    const auto reply = co_await response;
    if (!net::IsOutcomeUnknown(reply)) co_return reply.success;
    co_return co_await HaveHoldingsChanged(before, by);
}

engine::Task<bool> WasOpenSaleMade(engine::Task<bool> isMade) {
    const bool answer = co_await isMade;
    OpenSale::Forget();
    co_return answer;
}

struct RunningSale final : foundation::StateService<RunningSale> {
    std::optional<engine::Task<net::RawReply>> task;
};

engine::Task<net::RawReply> Sell(PurchaseWithoutCashRequest request, Exchange exchange,
                                 PurchaseRequesterConfig config) {
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    if (!co_await unfinished.IsNothingOpen()) co_return net::RawReply{.code = kUnsettled};
    const std::optional<Holdings> before = co_await HoldingsBeforePurchase();
    if (!before) co_return net::RawReply{.code = kNoConnection};

    OpenSale{exchange, *before}.Store();
    const Response response = request.Send();
    co_await engine::WhenAny(response, engine::RealSeconds(config.TimeoutMilliseconds / 1000.0));
    if (response.Done()) {
        const net::RawReply reply = co_await response;
        if (!net::IsOutcomeUnknown(reply)) {
            OpenSale::Forget();
            co_return reply.status == net::kNeverSent ? net::RawReply{.code = kNoConnection} : reply;
        }
    }
    const std::optional<bool> isMade = co_await unfinished.Await(WasOpenSaleMade(WasMade(response, *before, exchange)));
    if (!isMade) co_return net::RawReply{.code = kUnsettled};
    RefreshWallet();
    if (response.Done()) {
        const net::RawReply reply = co_await response;
        if (reply.status > 0 && !net::IsOutcomeUnknown(reply)) co_return reply;
    }
    co_return net::RawReply{.success = *isMade, .code = *isMade ? "" : kNotMade};
}

}  // namespace

Exchange ExchangeIn(const PackagePtr& package) {
    Exchange exchange;
    const auto cost = Required<ShopPackageCostAttribute>(package, "ShopPackageCostAttribute").Cost;
    auto* price = cost->As<CostWithInGameCurrency>();
    if (price && price->Amount > 0) exchange.price = price->Currency->Is<Gem>() ? "gem" : "coin";
    const auto* goods = package->GetAttribute<ShopPackageGoodsAttribute>();
    if (goods) exchange.goods = goods->names;
    return exchange;
}

engine::Task<std::optional<Holdings>> HoldingsBeforePurchase() {
    if (!co_await RefreshHoldings()) co_return std::nullopt;
    co_return KnownHoldings();
}

engine::Task<bool> HaveHoldingsChanged(Holdings before, Exchange by) {
    const engine::Task<bool> answer = AskForChange(std::move(before), std::move(by));
    answer.StopWith(foundation::AccountLifetime());
    return answer;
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

engine::Task<bool> FindOutInterruptedSale() {
    const engine::Json note = OpenSale::Notes().Load()[OpenSale::kNote];
    if (note.IsNull()) co_return true;
    const auto sale = engine::FromJson<OpenSale>(note);
    ServiceLocator::Find<UnfinishedPurchases>().TellLater(
        WasOpenSaleMade(HaveHoldingsChanged(sale.before, sale.exchange)));
    co_return true;
}

}  // namespace shop::payment
