#pragma once
#include "shop/payment/billing/payment_model.h"

/// The two app stores as payment methods. Each comes with its store's own verifier.
namespace shop::payment::billing {

struct CafeBazaarPaymentBuilder : PaymentConfigurationBuilder {
    CafeBazaarPaymentBuilder();
};
struct MyketPaymentBuilder : PaymentConfigurationBuilder {
    MyketPaymentBuilder();
};

class CafeBazaarVerifier final : public IVerifier {
public:
    explicit CafeBazaarVerifier(std::string baseURL) : baseURL_(std::move(baseURL)) {}
    engine::Task<VerificationStatus> Verify(std::string serializedPayload) override;

private:
    std::string baseURL_;
};

class MyketVerifier final : public IVerifier {
public:
    MyketVerifier(std::string token, std::string packageName, std::string baseURL)
        : token_(std::move(token)), packageName_(std::move(packageName)), baseURL_(std::move(baseURL)) {}
    engine::Task<VerificationStatus> Verify(std::string serializedPayload) override;

private:
    std::string token_, packageName_, baseURL_;
};

}  // namespace shop::payment::billing
