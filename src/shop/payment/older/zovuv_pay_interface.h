#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace shop::payment::older {

/// The game's side of the in-app gateway's SDK, which reports by JSON documents. Here the practice store plays the SDK.
class ZovuvPayInterface final : public foundation::StateService<ZovuvPayInterface> {
public:
    enum class ErrorType {
        UnknownError,
        ConnectionTimeOut,
        ServerIsDown,
        NoInternetConnection,
        NoNetworkConnection,
        CanNotParseJsonData,
        AddressNotFound,
        InvalidParams,
        ResponseError,
        CanceledByUser,
        NullObjects,
        VerificationFailed
    };
    struct PaymenetSuccessResultData {
        std::string transactionToken;
        std::int64_t orderId = 0;
        std::string ipgModel, userId;  // the gateway's document holds the token: never log it
    };
    struct VerificationSuccessResultData {
        std::string transactionToken;
        std::int64_t orderId = 0;
    };
    using OnPaid = engine::Callback<void(PaymenetSuccessResultData)>;
    using OnVerified = engine::Callback<void(VerificationSuccessResultData)>;
    using OnError = engine::Callback<void(ErrorType)>;

    /// The store keeps the additional data with the purchase.
    void Pay(std::int64_t rials, const std::string& sku, const std::string& additionalData, OnPaid onPaymentSuccess,
             OnError onFailure);
    void Consume(const PaymenetSuccessResultData& paymentData, OnVerified onVerificationSuccess, OnError onFailure);
    static bool HasNetworkConnection();
    static std::int64_t CreateOrderId();
    static std::string UserId();

    // The SDK's callbacks, under the names by which it calls them.
    void paymentResult(const std::string& ipgModel);
    void verifyResult(const std::string& verifyModel);
    void failedSDK(const std::string& errorModel);
    void DirectDebitResult(const std::string& payModel);

private:
    engine::Task<> PayInSdk(std::int64_t rials, std::int64_t orderId, std::string sku, std::string additionalData);
    engine::Task<> VerifyInSdk(std::string ipgModel);

    OnPaid onPaymentSuccess_;
    OnVerified onVerificationSuccess_;
    OnError onFailure_;
};

}  // namespace shop::payment::older
