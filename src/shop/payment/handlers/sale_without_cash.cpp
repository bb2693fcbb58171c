#include "shop/payment/handlers/sale_without_cash.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/services/game_events.h"
#include "foundation/services/state_service.h"
#include "foundation/util/retry_pause.h"
#include "inventory/wallet/wallet_data_getter_request_service.h"
#include "shop/payment/service/payment_system.h"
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
        holdings[currency->name] += currency->amount;
    return holdings;
}

engine::Task<bool> AskForChange(Holdings before) {
    for (foundation::RetryPause pause(UnfinishedPurchases::kLongestPause);;) {
        co_await pause.Next();
        if (co_await RefreshHoldings()) co_return KnownHoldings() != before;
    }
}

engine::Task<bool> WasMade(Response response, Holdings before) {
    const auto reply = co_await response;
    if (IsAnswer(reply)) co_return reply.success;
    co_return co_await HaveHoldingsChanged(before);
}

struct RunningSale final : foundation::StateService<RunningSale> {
    std::optional<engine::Task<net::RawReply>> task;
};

engine::Task<net::RawReply> Sell(PurchaseWithoutCashRequest request, PurchaseRequesterConfig config) {
    auto& unfinished = ServiceLocator::Find<UnfinishedPurchases>();
    if (!co_await unfinished.IsNothingOpen()) co_return net::RawReply{.code = kUnsettled};
    const std::optional<Holdings> before = co_await HoldingsBeforePurchase();
    if (!before) co_return net::RawReply{.code = kNoConnection};

    const Response response = request.Send();
    co_await engine::WhenAny(response, engine::RealSeconds(config.TimeoutMilliseconds / 1000.0));
    if (response.Done()) {
        const net::RawReply reply = co_await response;
        if (IsAnswer(reply)) co_return reply;
    }
    const std::optional<bool> isMade = co_await unfinished.Await(WasMade(response, *before));
    if (!isMade) co_return net::RawReply{.code = kUnsettled};
    RefreshWallet();
    const net::RawReply reply = co_await response;
    if (IsAnswer(reply)) co_return reply;
    co_return net::RawReply{.success = *isMade, .code = *isMade ? "" : kNotMade};
}

}  // namespace

engine::Task<std::optional<Holdings>> HoldingsBeforePurchase() {
    if (!co_await RefreshHoldings() && !Wallet().WasAnswered()) co_return std::nullopt;
    co_return KnownHoldings();
}

engine::Task<bool> HaveHoldingsChanged(Holdings before) {
    const engine::Task<bool> answer = AskForChange(std::move(before));
    answer.StopWith(foundation::AccountLifetime());
    return answer;
}

engine::Task<net::RawReply> BuyWithoutCash(PurchaseWithoutCashRequest request, PurchaseRequesterConfig config) {
    std::optional<engine::Task<net::RawReply>>& running = RunningSale::Get().task;
    if (running && !running->Done()) co_return net::RawReply{.code = kAlreadyBuying};
    const auto sale = Sell(std::move(request), config);
    sale.StopWith(foundation::AccountLifetime());
    running = sale;
    co_return co_await sale;
}

}  // namespace shop::payment
