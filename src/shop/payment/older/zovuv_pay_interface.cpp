#include "shop/payment/older/zovuv_pay_interface.h"

#include <cstring>

#include "engine/device/cipher.h"
#include "engine/kernel/enums.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "net/http/network_availability.h"
#include "shop/payment/billing/store_billing.h"

namespace shop::payment::older {

using foundation::LogInfo;

namespace {

/// Any of the SDK's documents. One that can't be read is no success.
struct SdkModel {
    bool Success = false;
    std::string TransactionId, Sku, ErrorMessage;
    std::int64_t OrderId = 0, Amount = 0;
    ZovuvPayInterface::ErrorType ErrorType = ZovuvPayInterface::ErrorType::UnknownError;
    FIELDS(kSnakeCase, kLenient, Success, TransactionId, Sku, ErrorMessage, OrderId, Amount, ErrorType)

    static SdkModel Parse(const std::string& text) {
        const auto json = engine::Json::TryParse(text);
        return json && json->IsMap() ? engine::FromJson<SdkModel>(*json) : SdkModel();
    }
    std::string Text() const { return engine::ToJson(*this).Text(); }
};

}  // namespace

void ZovuvPayInterface::Pay(std::int64_t rials, const std::string& sku, const std::string& additionalData,
                            OnPaid onPaymentSuccess, OnError onFailure) {
    onPaymentSuccess_ = std::move(onPaymentSuccess);
    onFailure_ = onFailure;
    LogInfo("HillapayInterface: purchase");
    if (!HasNetworkConnection()) return onFailure(ErrorType::NoNetworkConnection);
    PayInSdk(rials, CreateOrderId(), sku, additionalData).Forget();
}

void ZovuvPayInterface::Consume(const PaymenetSuccessResultData& paymentData, OnVerified onVerificationSuccess,
                                OnError onFailure) {
    onVerificationSuccess_ = std::move(onVerificationSuccess);
    onFailure_ = onFailure;
    if (!HasNetworkConnection()) return onFailure(ErrorType::NoNetworkConnection);
    VerifyInSdk(paymentData.ipgModel).Forget();
}

bool ZovuvPayInterface::HasNetworkConnection() { return !net::NetworkAvailability::IsOffline(); }

std::int64_t ZovuvPayInterface::CreateOrderId() {
    std::uint64_t number = 0;
    std::memcpy(&number, engine::RandomBytes(sizeof number).data(), sizeof number);
    return std::int64_t(number % std::uint64_t(std::numeric_limits<std::int64_t>::max()));
}

std::string ZovuvPayInterface::UserId() { return foundation::Data<foundation::UUID>(); }

void ZovuvPayInterface::paymentResult(const std::string& ipgModel) {
    const SdkModel model = SdkModel::Parse(ipgModel);
    LogInfo("HillapayInterface: payment result: {}", model.Success ? "success" : "failure");
    if (!model.Success) return std::exchange(onFailure_, {})(ErrorType::UnknownError);
    std::exchange(onPaymentSuccess_, {})({model.TransactionId, model.OrderId, ipgModel, UserId()});
}

void ZovuvPayInterface::verifyResult(const std::string& verifyModel) {
    const SdkModel model = SdkModel::Parse(verifyModel);
    LogInfo("HillapayInterface: verify result: {}", model.Success ? "success" : "failure");
    if (!model.Success) return std::exchange(onFailure_, {})(ErrorType::VerificationFailed);
    std::exchange(onVerificationSuccess_, {})({model.TransactionId, model.OrderId});
}

void ZovuvPayInterface::failedSDK(const std::string& errorModel) {
    const SdkModel model = SdkModel::Parse(errorModel);
    std::exchange(onFailure_, {})(model.ErrorType);
    LogInfo("HillapayInterface: failed sdk: errorType: {} errorMessage {}", engine::EnumName(model.ErrorType),
            model.ErrorMessage);
}

void ZovuvPayInterface::DirectDebitResult(const std::string& payModel) {
    LogInfo(SdkModel::Parse(payModel).Success ? "success directdebit" : "failed directdebit");
}

engine::Task<> ZovuvPayInterface::PayInSdk(std::int64_t rials, std::int64_t orderId, std::string sku,
                                           std::string additionalData) {
    const auto [paid, error] = co_await billing::Billing().Purchase(sku, additionalData);
    if (!paid) {
        const auto type =
            error == billing::StoreBilling::kCancelled ? ErrorType::CanceledByUser : ErrorType::ResponseError;
        co_return failedSDK(SdkModel{.ErrorMessage = error, .ErrorType = type}.Text());
    }
    const SdkModel model{
        .Success = true, .TransactionId = paid->purchaseToken, .Sku = sku, .OrderId = orderId, .Amount = rials};
    paymentResult(model.Text());
}

engine::Task<> ZovuvPayInterface::VerifyInSdk(std::string ipgModel) {
    SdkModel model = SdkModel::Parse(ipgModel);
    model.Success = (co_await billing::Billing().Consume(model.Sku)).value.has_value();
    verifyResult(model.Text());
}

}  // namespace shop::payment::older
