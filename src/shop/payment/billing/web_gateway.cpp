#include "shop/payment/billing/web_gateway.h"

#include "engine/app/app.h"
#include "engine/device/cipher.h"
#include "engine/device/device.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/url.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/link_opening.h"
#include "foundation/util/log.h"
#include "net/address/domain_resolver_service.h"
#include "net/http/http_request_handler.h"
#include "net/http/main_server_request.h"
#include "net/http/server_connection.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/fallback/fallback_market_service.h"
#include "shop/payment/service/package_kinds.h"
#include "shop/payment/verification/pay_page_road.h"
#include "shop/payment/verification/unfinished_purchases.h"
#include "ui/links/deep_link.h"

namespace shop::payment::billing {

using namespace foundation;

namespace {

constexpr unsigned kGatewayPriority = 2;
constexpr double kReturnLinkWaitSeconds = 1.5;
constexpr const char* kErrorSuffix = "?hasError=true";
constexpr const char *kGameScheme = "gloamtide://", *kLibraryScheme = "deziru://";

const ZarinPalPaymentConfig& Gateway() { return PaymentConfigs::Get().ZarinPal; }
std::string GatewayPackageName() { return ServiceLocator::Find<net::DomainResolverService>().GetPackageName(); }

/// The link that leads into the game by way of the main server's page.
std::string ByMainServer(const std::string& link) {
    return ServiceLocator::Find<net::ServerConnection>().GetBaseUrl() + std::string(ui::DeepLink::kSharePath) + link;
}

/// The first parameters of a pay page. The gateway expects the stray "?" and "$".
std::string ReturnParameters(const std::string& returnLink) {
    return "?deepLink=" + returnLink + "?&errorDeepLink=$" + returnLink + kErrorSuffix +
           "&description=" + engine::Escaped(Gateway().description);
}

bool HasErrorParameter(const std::string& query) {
    return std::ranges::any_of(engine::ParseQuery(query), [](const auto& parameter) {
        return engine::EqualsIgnoringCase(parameter.first, "hasError") &&
               engine::EqualsIgnoringCase(parameter.second, "true");
    });
}

struct ZarinPalInitializer final : IInitializer {
    engine::Task<InitializationResult> InitializeInternal() override { co_return InitializationResult{true}; }
    bool IsInitialized() const override { return true; }
};

/// Opens a pay page and waits for the player. Links are never logged: they hold the player's id and the token.
class WebPurchaseHandler : public IPurchaseHandler {
public:
    WebPurchaseHandler(const std::string& scheme, std::string uuid)
        : uuid_(std::move(uuid)), returnLink_(scheme + Gateway().hostName) {}

    void RegisterListeners() override {
        listeners_.End();
        auto& pages = *ServiceLocator::Find<UnfinishedPurchases>().pages;
        pages.returned.Add(&listeners_, [this](std::string id, bool isPaid) {
            if (waiting_ && id == currentToken_) Finish(isPaid);
        });
        engine::App::focused.Add(&listeners_, [this](bool focused) { OnApplicationFocused(focused); });
    }
    void UnRegisterListeners() override { listeners_.End(); }

    engine::Task<PurchaseResult> PurchaseInternal(PurchaseModel model) override {
        currentToken_ = model.PurchaseId;
        PurchaseResult result{.ProductId = model.ProductId, .FailModel = {PaymentProcessError::PurchaseFailed}};
        const std::string link = co_await MakePayLink(model);
        LogInfo("[DeepLinkUtility]: opening link");
        auto returned = waiting_.emplace().Result();
        if (link.empty() || !ApplicationOpenUrlHelper::OpenUrl(link)) {
            result.FailModel.Error = PaymentProcessError::DoesNotSupportPurchasing;
            Finish(false);
        }
        result.IsSucceeded = co_await returned;
        LogInfo(result.IsSucceeded ? "Purchase Success" : "Purchase Failed");
        if (result.IsSucceeded) result.SuccessModel.PurchaseReceiptData.PurchaseToken = currentToken_;
        co_return result;
    }
    engine::Task<bool> ConsumeInternal(std::string) override { co_return true; }

protected:
    /// Empty when there is none.
    virtual engine::Task<std::string> MakePayLink(PurchaseModel model) = 0;

    /// It names the purchase, since the pages of several may be open.
    std::string ReturnLink() const { return returnLink_ + "/" + currentToken_; }

    const std::string uuid_;
    std::string currentToken_;

private:
    void OnApplicationFocused(bool focused) {
        if (focused && waiting_) FailWithoutReturnLink(waiting_->Result()).Forget();
    }
    engine::Task<> FailWithoutReturnLink(engine::Task<bool> returned) {
        co_await engine::RealSeconds(kReturnLinkWaitSeconds);
        if (returned.Done()) co_return;
        LogInfo("Cancel Purchase After Certain Amount Of Time");
        Finish(false);
    }
    void Finish(bool isPaid) { std::exchange(waiting_, std::nullopt)->Set(isPaid); }

    engine::Lifetime listeners_{this};
    const std::string returnLink_;
    std::optional<engine::Completion<bool>> waiting_;
};

class ZarinPalPaymentForBoardGamePurchaseHandler final : public WebPurchaseHandler {
public:
    explicit ZarinPalPaymentForBoardGamePurchaseHandler(std::string uuid)
        : WebPurchaseHandler(kGameScheme, std::move(uuid)) {}

private:
    engine::Task<std::string> MakePayLink(PurchaseModel model) override {
        const auto& hosts = ServiceLocator::Find<net::DomainResolverService>();
        const ZarinPalPaymentConfig& config = Gateway();
        std::string link = PaymentConfigs::Get().GatewayBaseUrl() + config.paymentSubPath;
        link += ReturnParameters(ByMainServer(ReturnLink()));
        link += "&downloadLink=" + hosts.GetCafeBazaarHostForZarinpal() + config.downloadLink;
        link += "&packageId=" + config.skuPrefix + engine::Escaped(model.ProductId);
        link += "&market=" + config.market + "&packageName=" + hosts.GetPackageName();
        link += "&icon=" + hosts.GetCafeBazaarIconHostForZarinpal() + config.icon;
        link += "&uuid=" + uuid_ + "&userId=" + engine::Escaped(Data<ID>()) + "&env=prod&token=" + currentToken_;
        if (const PackageKind* kind = KindInPayload(model.DeveloperPayload); kind && kind->isGift)
            link += "&gifted_to=" + engine::Escaped(RecipientInPayload(model.DeveloperPayload));
        co_return link;
    }
};

struct ZarinpalSandBoxResponseDto {
    std::string PayLink;
    FIELDS(kSnakeCase, PayLink)
};
struct ZarinpalSandBoxPurchaseRequest : net::Request<ZarinpalSandBoxResponseDto> {
    ZarinpalSandBoxPurchaseRequest(int packageId, int playerId, const std::string& returnLink)
        : Request(POST, "/api/zarinpal/sandbox/pay/",
                  {{"package_id", packageId},
                   {"player_id", playerId},
                   {"deep_link", returnLink},
                   {"error_deep_link", returnLink + kErrorSuffix}}) {}
};

class ZarinPalSandBoxPaymentForBoardGamePurchaseHandler final : public WebPurchaseHandler {
public:
    explicit ZarinPalSandBoxPaymentForBoardGamePurchaseHandler(std::string uuid)
        : WebPurchaseHandler(Gateway().sandboxScheme, std::move(uuid)) {}

private:
    engine::Task<std::string> MakePayLink(PurchaseModel model) override {
        auto request = ZarinpalSandBoxPurchaseRequest(std::stoi(model.ProductId), std::stoi(Data<ID>()),
                                                      ByMainServer(ReturnLink()))
                           .Send();
        auto response = co_await request;
        co_return response ? response->PayLink : "";
    }
};

class ZarinPalPaymentPurchaseHandler final : public WebPurchaseHandler {
public:
    explicit ZarinPalPaymentPurchaseHandler(std::string uuid) : WebPurchaseHandler(kLibraryScheme, std::move(uuid)) {}

    engine::Task<bool> ConsumeInternal(std::string) override {
        LogInfo("Consume Started");
        const engine::Json body{{"packageName", GatewayPackageName()}, {"token", currentToken_}};
        const std::string message =
            (co_await net::HttpRequestHandler(Gateway().baseUrl)
                 .SendRequestAsync<engine::Json>(
                     {.Path = Gateway().consumeSubPath, .Method = net::HTTPRequestType::POST, .Body = body}))
                .ParsedBody.value_or(engine::Json())
                .Get("msg", "");
        if (message == "zarinpal_payment_consumed_before!")
            LogInfo("Response Failed - Item Consumed Before");
        else
            LogInfo(message == "OK" ? "Response Success - Ok" : "Response Failed");
        co_return message == "OK";
    }

private:
    engine::Task<std::string> MakePayLink(PurchaseModel model) override {
        const ZarinPalPaymentConfig& config = Gateway();
        std::string link = config.baseUrl + config.paymentSubPath + ReturnParameters(ReturnLink());
        link += "&downloadLink=" + config.downloadLink + "&sku=" + config.skuPrefix + engine::Escaped(model.ProductId);
        link += "&market=" + config.market + "&packageName=" + GatewayPackageName() + "&icon=" + config.icon;
        co_return link + "&uuid=" + uuid_ + "&env=prod&token=" + currentToken_;
    }
};

template <class Handler> void SetGatewayParts(PaymentConfigurationBuilder& builder, const std::string& uuid) {
    builder.SetPaymentInitializer(engine::Make<ZarinPalInitializer>())
        .SetPurchaseHandler(engine::Make<Handler>(uuid))
        .SetPriority(kGatewayPriority);
}

}  // namespace

ZarinPalPaymentForBoardgameBuilder::ZarinPalPaymentForBoardgameBuilder(const std::string& uuid)
    : PaymentConfigurationBuilder("ZarinPalForBoardgame") {
    SetGatewayParts<ZarinPalPaymentForBoardGamePurchaseHandler>(*this, uuid);
}

FallbackMarketPaymentForBoardgameBuilder::FallbackMarketPaymentForBoardgameBuilder(const std::string& uuid)
    : PaymentConfigurationBuilder("FallbackMarket") {
    const auto& market = ServiceLocator::Find<FallbackMarketService>().GetFallbackMarketApplicationMetaDataConfig();
    ZarinPalPaymentConfig& config = PaymentConfigs::Get().ZarinPal;
    if (!market.MarketBaseUrl.empty()) config.baseUrl = market.MarketBaseUrl;
    if (!market.MarketVerificationCodeName.empty()) config.market = market.MarketVerificationCodeName;
    SetGatewayParts<ZarinPalPaymentForBoardGamePurchaseHandler>(*this, uuid);
}

ZarinPalSandBoxPaymentForBoardgameBuilder::ZarinPalSandBoxPaymentForBoardgameBuilder(const std::string& uuid)
    : PaymentConfigurationBuilder("ZarinPalSandBox") {
    SetGatewayParts<ZarinPalSandBoxPaymentForBoardGamePurchaseHandler>(*this, uuid);
}

ZarinPalPaymentBuilder::ZarinPalPaymentBuilder(const std::string& uuid) : PaymentConfigurationBuilder("ZarinPal") {
    SetGatewayParts<ZarinPalPaymentPurchaseHandler>(*this, uuid);
}

std::optional<PayPageReturn> ReadPayPageReturn(std::string link) {
    // Where the gateway marks a paid return with a query, a bare return link is a failure.
    const std::pair<std::string, bool> returnsWithQuery[] = {
        {kGameScheme, false}, {Gateway().sandboxScheme, true}, {kLibraryScheme, true}};
    if (const std::string page = ByMainServer(""); link.starts_with(page)) link.erase(0, page.size());
    const auto mark = link.find('?');
    std::string address = link.substr(0, mark);
    for (auto& [scheme, hasQuery] : returnsWithQuery) {
        const std::string start = scheme + Gateway().hostName + "/";
        if (!address.starts_with(start)) continue;
        LogInfo("After Deep Link Received");
        if (address.ends_with('/')) address.pop_back();
        return PayPageReturn{address.substr(start.size()),
                             mark == link.npos ? !hasQuery : !HasErrorParameter(link.substr(mark + 1))};
    }
    return std::nullopt;
}

std::string RandomKey(std::size_t length, std::string_view alphabet) {
    const std::size_t evenRange = 256 / alphabet.size() * alphabet.size();
    std::string key;
    while (key.size() < length)
        if (const std::size_t byte = static_cast<unsigned char>(engine::RandomBytes(1)[0]); byte < evenRange)
            key += alphabet[byte % alphabet.size()];
    return key;
}

}  // namespace shop::payment::billing
