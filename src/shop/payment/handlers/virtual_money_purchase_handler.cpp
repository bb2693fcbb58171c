#include "shop/payment/handlers/virtual_money_purchase_handler.h"

#include "engine/device/texts.h"
#include "foundation/data/data_manager.h"
#include "net/http/send_once.h"
#include "ui/toasts/failure_text.h"

namespace shop::payment {
namespace {

template <class Failure> PurchaseResultPtr FailureWith(std::string message) {
    auto failure = std::make_shared<Failure>();
    failure->message = std::move(message);
    return failure;
}

struct PurchaseErrorCode {
    std::string_view code, message;
    PurchaseResultPtr (*makeResult)(std::string message);
};
constexpr PurchaseErrorCode kPurchaseErrorCodes[] = {
    {"insufficient_gem", "Not enough gems", FailureWith<InsufficientGemPurchaseFailureResult>},
    {"insufficient_coin", "Not enough coins", FailureWith<InsufficientCoinPurchaseFailureResult>},
    {"out_of_stock", "Out of stock", FailureWith<OutOfStockPurchaseFailureResult>},
    {"player_usage_limit", "Player usage limit reached", FailureWith<PlayerUsageLimitPurchaseFailureResult>},
    {"expired", "Offer has expired", FailureWith<PackageExpiredPurchaseFailureResult>},
    {"coming_soon", "Coming soon", FailureWith<PackageWillComingSoonPurchaseFailureResult>},
};

const PurchaseErrorCode* FindErrorCode(std::string_view code) {
    const auto* found = std::ranges::find(kPurchaseErrorCodes, code, &PurchaseErrorCode::code);
    return found == std::end(kPurchaseErrorCodes) ? nullptr : found;
}

enum class Receiver { Buyer, GiftedPlayer };
/// Whose words a refusal carries.
enum class Wording { Server, Own };

PurchaseResultPtr ResultOfPurchase(const net::RawReply& reply, Wording wording) {
    if (reply.success) return PurchaseResultFactory::CreateSuccessResult();
    if (net::IsOutcomeUnknown(reply)) return PurchaseResultFactory::CreateResultWithoutAnswer(reply.code);
    if (!FindErrorCode(reply.code)) {
        auto refused = std::make_shared<ExplainedPurchaseFailureResult>();
        refused->title = engine::Texts::Get("payments.outcome.not_made.title");
        refused->message = ui::FailureText(reply);
        return refused;
    }
    return PurchaseResultFactory::CreateFailedResult(
        reply.code, wording == Wording::Own ? PurchaseErrorMessages::GetMessageForErrorCode(reply.code) : reply.detail);
}

engine::Task<PurchaseResultPtr> WaitForResultWithTimeoutAsync(PurchaseWithoutCashRequest request, Exchange exchange,
                                                              Wording wording, PurchaseRequesterConfig config) {
    co_return ResultOfPurchase(co_await BuyWithoutCash(request, exchange, config), wording);
}

/// Asks the server for one purchase without cash, and waits for a limited time.
template <class Request, Receiver receiver, Wording wording>
struct PurchaseRequesterBase final : PurchaseWithVirtualMoneyRequester {
    engine::Task<PurchaseResultPtr> RequestToPurchaseAsync(PackagePtr shopPackageModel) override {
        Request request;
        request.SetPackageID(IdOf(shopPackageModel));
        const bool isGift = receiver == Receiver::GiftedPlayer;
        if (isGift) request.SetGiftedPlayerZolvaneId(foundation::Data<foundation::GiftedPlayerZolvaneId>());
        const Exchange exchange = isGift ? PriceOf(shopPackageModel) : ExchangeIn(shopPackageModel);
        return WaitForResultWithTimeoutAsync(request, exchange, wording, PurchaseRequesterConfig());
    }
};

using NormalPackagePurchaseRequester =
    PurchaseRequesterBase<ShopPackagePurchaseWithoutCashRequest, Receiver::Buyer, Wording::Server>;
using NormalPackageGiftingPurchaseRequester =
    PurchaseRequesterBase<ShopPackageGiftingPurchaseWithoutCashRequest, Receiver::GiftedPlayer, Wording::Server>;
using AdvancedLimitedOfferPurchaseRequester =
    PurchaseRequesterBase<AdvancedLimitedOfferPurchaseWithoutCashRequest, Receiver::Buyer, Wording::Own>;
using AdvancedLimitedOfferGiftingPurchaseRequester =
    PurchaseRequesterBase<AdvancedLimitedOfferGiftingPurchaseWithoutCashRequest, Receiver::GiftedPlayer, Wording::Own>;

template <class Requester, class... Markers> void BindRequester(VirtualMoneyPurchaseHandler::Bindings& bindings) {
    (bindings.emplace(typeid(Markers), engine::Make<Requester>()), ...);
}

}  // namespace

PurchaseResultPtr PurchaseResultFactory::CreateSuccessResult() { return std::make_shared<PurchaseSuccessResult>(); }

PurchaseResultPtr PurchaseResultFactory::CreateFailedResult(const std::string& errorCode, std::string message) {
    const auto* known = FindErrorCode(errorCode);
    return known ? known->makeResult(std::move(message)) : CreateFailedResult(std::move(message));
}

PurchaseResultPtr PurchaseResultFactory::CreateExplainedResult(const std::string& reason) {
    const std::string words = "payments.outcome." + reason;
    auto failure = std::make_shared<ExplainedPurchaseFailureResult>();
    failure->title = reason == kNoConnection ? ui::PresentTrouble().title : engine::Texts::Get(words + ".title");
    failure->message = engine::Texts::Get(words + ".message");
    return failure;
}

PurchaseResultPtr PurchaseResultFactory::CreateResultWithoutAnswer(const std::string& code) {
    return code == kAlreadyBuying ? CreateCancelledResult() : CreateExplainedResult(code);
}

PurchaseResultPtr PurchaseResultFactory::CreateCancelledResult() {
    return std::make_shared<ExplainedPurchaseFailureResult>();
}

PurchaseResultPtr PurchaseResultFactory::CreateFailedResult(std::string message) {
    return FailureWith<PurchaseFailedResult>(std::move(message));
}

std::vector<std::string> PurchaseErrorCodes::GetAllCodes() {
    std::vector<std::string> codes;
    for (auto& known : kPurchaseErrorCodes)
        codes.emplace_back(known.code);
    return codes;
}

std::string PurchaseErrorMessages::GetMessageForErrorCode(const std::string& code) {
    const auto* known = FindErrorCode(code);
    return known ? std::string(known->message) : code;
}

std::map<std::string, std::string> PurchaseErrorMessages::GetAllMappings() {
    std::map<std::string, std::string> messages;
    for (auto& known : kPurchaseErrorCodes)
        messages.emplace(known.code, known.message);
    return messages;
}

engine::Task<PurchaseResultPtr> VirtualMoneyPurchaseHandler::PurchaseAsync(PackagePtr shopPackage) {
    const ShopPackageType& type = TypeOf(shopPackage);
    const auto bound = requestersTypeBindings_.find(type.Type());
    if (bound == requestersTypeBindings_.end()) throw PurchaseRequesterNotFoundException(type);
    co_return co_await bound->second->RequestToPurchaseAsync(shopPackage);
}

engine::Own<PurchaseHandler> VirtualMoneyPurchaseHandlerFactory::Create() const {
    VirtualMoneyPurchaseHandler::Bindings bindings;
    BindRequester<NormalPackagePurchaseRequester, CurrencyPackageType, DailyPackageType>(bindings);
    BindRequester<AdvancedLimitedOfferPurchaseRequester, LimitedOfferPackageType>(bindings);
    BindRequester<NormalPackageGiftingPurchaseRequester, CurrencyGiftPackageType, DailyGiftPackageType>(bindings);
    BindRequester<AdvancedLimitedOfferGiftingPurchaseRequester, LimitedOfferGiftPackageType>(bindings);
    return engine::Make<VirtualMoneyPurchaseHandler>(std::move(bindings));
}

engine::Own<PurchaseHandler> VirtualMoneyGiftingPurchaseHandlerFactory::Create() const {
    VirtualMoneyPurchaseHandler::Bindings bindings;
    BindRequester<NormalPackageGiftingPurchaseRequester, CurrencyPackageType, DailyPackageType>(bindings);
    BindRequester<AdvancedLimitedOfferGiftingPurchaseRequester, LimitedOfferPackageType>(bindings);
    return engine::Make<VirtualMoneyPurchaseHandler>(std::move(bindings));
}

}  // namespace shop::payment
