#include "shop/payment/billing/store_methods.h"

#include <charconv>

#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"
#include "net/http/http_request_handler.h"
#include "net/http/path.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/billing/store_billing.h"

namespace shop::payment::billing {

using foundation::LogInfo;

namespace {

/// What sets one store apart from the other.
struct StoreTraits {
    Store store;
    std::string name;  // in the log
    std::string priceUnit;
    int rialsPerUnit;
    std::vector<std::string> cancelCodes;
};
const StoreTraits kCafeBazaar{Store::CafeBazaar, "Bazaar", "ریال", 1, {"-1005", "-1002"}};
const StoreTraits kMyket{Store::Myket, "Myket", "تومان", 10, {"-1005"}};

/// Empty for a text that is no price of this store.
std::optional<double> RialsIn(std::string text, const StoreTraits& traits) {
    if (text.find("صفر") != text.npos) return 0;
    if (const auto unit = text.find(traits.priceUnit); unit != text.npos) text.erase(unit, traits.priceUnit.size());
    std::string digits;
    for (std::size_t at = 0; at < text.size();) {
        const char32_t c = engine::utf8::Read(text, at);
        if (c >= U'۰' && c <= U'۹')
            digits += char('0' + (c - U'۰'));
        else if (c != ',' && c != ' ')
            digits += c < 0x80 ? char(c) : '?';
    }
    double price = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), price);
    if (error != std::errc() || end != digits.data() + digits.size()) return std::nullopt;
    return price * traits.rialsPerUnit;
}

template <const StoreTraits& traits> class StorePaymentInitializer final : public IInitializer {
public:
    explicit StorePaymentInitializer(std::string key) : key_(std::move(key)) {}
    bool IsInitialized() const override { return isSupported_; }
    engine::Task<InitializationResult> InitializeInternal() override {
        LogInfo("{} Init Called", traits.name);
        isSupported_ = false;
        isSupported_ = co_await Billing().Initialize(key_);
        const std::string reason = isSupported_ ? "" : "Billing is not supported.";
        LogInfo("{}{}", traits.name, isSupported_ ? " Supported Called" : " Not Supported CalledErr= " + reason);
        co_return InitializationResult{isSupported_, reason};
    }

private:
    std::string key_;
    bool isSupported_ = false;
};

template <const StoreTraits& traits> class StorePaymentQueryHandler final : public IQueryHandler {
public:
    engine::Task<QueryResult> QueryInternal(std::vector<std::string> productIds) override {
        const auto products = co_await Billing().QueryProducts(traits.store, std::move(productIds));
        if (!products.value) co_return QueryResult{.Reason = products.error};
        LogInfo("Skus Count {}", products.value->size());
        QueryResult result{.IsSuccess = true};
        for (const StoreProduct& product : *products.value) {
            const auto price = RialsIn(product.price, traits);
            if (!price) co_return QueryResult{.Reason = "The price of " + product.productId + " can't be read."};
            result.ProductInfos.push_back(
                {product.productId, *price, "IRR", "ریال", product.title, product.description});
        }
        co_return result;
    }
};

template <const StoreTraits& traits> class StorePaymentPurchaseHandler final : public IPurchaseHandler {
public:
    engine::Task<PurchaseResult> PurchaseInternal(PurchaseModel model) override {
        LogInfo("{} Purchase Api Called", traits.name);
        const auto reply = co_await Billing().Purchase(model.ProductId, model.DeveloperPayload);
        PurchaseResult result{.ProductId = model.ProductId, .IsSucceeded = reply.value.has_value()};
        if (!reply.value) {
            LogInfo("On {} Purchase Failed Err= {}", traits.name, reply.error);
            result.FailModel.Error = ErrorOf(reply.error);
            co_return result;
        }
        LogInfo("On {} Purchase Success", traits.name);
        const StorePurchase& paid = *reply.value;
        const VerificationModel proof{paid.productId, paid.purchaseToken, paid.developerPayload};
        result.SuccessModel = {engine::ToJson(proof).Text(), {.PurchaseToken = paid.purchaseToken}};
        co_return result;
    }

    engine::Task<bool> ConsumeInternal(std::string productId) override {
        LogInfo("{} Consume Api Called, ProductId= {}", traits.name, productId);
        const auto reply = co_await Billing().Consume(productId);
        LogInfo("On {}{}", traits.name, reply.value ? " Consume Success" : " Consume Failed , Err= " + reply.error);
        co_return reply.value.has_value();
    }

private:
    PaymentProcessError ErrorOf(const std::string& text) const {
        auto isInText = [&](const std::string& code) { return text.find(code) != text.npos; };
        return std::ranges::any_of(traits.cancelCodes, isInText) ? PaymentProcessError::UserCancelled
                                                                 : PaymentProcessError::PurchaseFailed;
    }
};

using CafeBazaarPaymentInitializer = StorePaymentInitializer<kCafeBazaar>;
using CafeBazaarPaymentQueryHandler = StorePaymentQueryHandler<kCafeBazaar>;
using CafeBazaarPaymentPurchaseHandler = StorePaymentPurchaseHandler<kCafeBazaar>;

using MyketPaymentInitializer = StorePaymentInitializer<kMyket>;
using MyketPaymentQueryHandler = StorePaymentQueryHandler<kMyket>;
using MyketPaymentPurchaseHandler = StorePaymentPurchaseHandler<kMyket>;

// The stores' verification services

VerificationStatus VerifiedIf(bool isGenuine) {
    return isGenuine ? VerificationStatus::VerificationSuccessFull : VerificationStatus::VerificationFailedByResult;
}

struct VerificationResponseBody {
    std::optional<bool> Success;
    FIELDS(kLenient, (Success, "data.success"))
};

struct VerificationRequestHandler {
    static engine::Task<bool> CheckForVerification(std::string baseUrl, std::string path) {
        auto request =
            net::HttpRequestHandler(baseUrl).SendRequestAsync<VerificationResponseBody>({.Path = std::move(path)});
        const auto response = co_await request;
        const bool isDenied = response.ParsedBody && response.ParsedBody->Success == false;
        co_return response.IsShowingSuccess() && !isDenied;
    }
};

struct VerificationRequestBody {
    std::string MarketName = "MYKET", PackageName, TransactionId, Sku;
    FIELDS(kSnakeCase, MarketName, PackageName, TransactionId, Sku)
};
struct VerificationResponseBodyV2 {
    int ConsumptionState = 0;  // above 0 once the purchase is consumed
    FIELDS(kSnakeCase, ConsumptionState)
};

}  // namespace

CafeBazaarPaymentBuilder::CafeBazaarPaymentBuilder() : PaymentConfigurationBuilder("CafeBazaar") {
    const PaymentConfig& config = PaymentConfigs::Get().CafeBazaar;
    SetPaymentInitializer(engine::Make<CafeBazaarPaymentInitializer>(config.initKey));
    SetPaymentQueryHandler(engine::Make<CafeBazaarPaymentQueryHandler>());
    SetPurchaseHandler(engine::Make<CafeBazaarPaymentPurchaseHandler>());
    SetVerifier(engine::Make<CafeBazaarVerifier>(config.verificationBaseUrl));
}

MyketPaymentBuilder::MyketPaymentBuilder() : PaymentConfigurationBuilder("Myket") {
    const MyketPaymentConfig& config = PaymentConfigs::Get().Myket;
    const auto& application = foundation::ServiceLocator::Find<foundation::ApplicationMetaDataContainer>();
    SetPaymentInitializer(engine::Make<MyketPaymentInitializer>(config.initKey));
    SetPaymentQueryHandler(engine::Make<MyketPaymentQueryHandler>());
    SetPurchaseHandler(engine::Make<MyketPaymentPurchaseHandler>());
    SetVerifier(
        engine::Make<MyketVerifier>(config.storeToken, application.GetPackageName(), config.verificationBaseUrlV2));
}

engine::Task<VerificationStatus> CafeBazaarVerifier::Verify(std::string serializedPayload) {
    const auto proof = VerificationModel::Parse(serializedPayload);
    if (!proof) co_return VerifiedIf(false);
    co_return VerifiedIf(co_await VerificationRequestHandler::CheckForVerification(
        baseURL_, net::Path("{}/token/{}", proof->ProductId, proof->PurchaseToken)));
}

engine::Task<VerificationStatus> MyketVerifier::Verify(std::string serializedPayload) {
    const auto proof = VerificationModel::Parse(serializedPayload);
    if (!proof) co_return VerifiedIf(false);
    const VerificationRequestBody body{
        .PackageName = packageName_, .TransactionId = proof->PurchaseToken, .Sku = proof->ProductId};
    const auto answer = (co_await net::HttpRequestHandler(baseURL_).SendRequestAsync<VerificationResponseBodyV2>(
                             {.Method = net::HTTPRequestType::POST,
                              .Body = engine::ToJson(body),
                              .Headers = {{"Authorization", "Token " + token_}}}))
                            .ParsedBody;
    co_return VerifiedIf(answer && answer->ConsumptionState < 1);
}

}  // namespace shop::payment::billing
