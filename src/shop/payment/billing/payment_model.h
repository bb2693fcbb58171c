#pragma once
#include "engine/kernel/record.h"
#include "engine/kernel/task.h"

/// The payment library: sells for real money through interchangeable payment methods. It knows nothing of the shop.
namespace shop::payment::billing {

/// What the caller of a purchase is told.
enum class PurchaseError {
    DontSupportPurchasing,
    InternetFailed,
    PurchaseFailed,
    VerificationFailed,
    ConsumeFailed,
    UserCancelled
};
/// What a switch behaviour is told.
enum class PaymentProcessError {
    DoesNotSupportPurchasing,
    PurchaseFailed,
    UserCancelled,
    VerificationFailed,
    ConsumeFailed,
    QueryFailed
};
enum class VerificationStatus { VerificationSuccessFull, VerificationFailedByInternet, VerificationFailedByResult };
enum class PostVerificationStatus { ContinuePurchase, CancelPurchase };
enum class SwitchResult { StayCurrent, GoNext };

struct PurchaseModel {
    std::string ProductId;  // the store's, or the web gateway's package id
    int PriceInToman = 0;
    std::string DeveloperPayload;  // the store hands it back with the purchase
    std::string PurchaseId;        // the return link of a pay page has it
};

struct PurchaseReceiptData {
    std::string TransactionId, PurchaseToken;
};
struct PurchaseSuccessModel {
    std::string SerializedJsonForVerification;  // a VerificationModel; empty after a web purchase
    billing::PurchaseReceiptData PurchaseReceiptData;
};
struct PurchaseFailModel {
    PaymentProcessError Error = PaymentProcessError::DoesNotSupportPurchasing;
};
struct PurchaseResult {
    std::string ProductId;
    bool IsSucceeded = false;
    PurchaseSuccessModel SuccessModel;
    PurchaseFailModel FailModel;
};

/// A store purchase as verifiers get it. It is the same for both stores.
struct VerificationModel {
    std::string ProductId, PurchaseToken, DeveloperPayload;
    FIELDS(ProductId, PurchaseToken, DeveloperPayload)
    static std::optional<VerificationModel> Parse(const std::string& serializedPayload);
};

struct ProductInfo {
    std::string ProductId;
    double Price = 0;
    std::string IsoCurrencyCode, IsoCurrencyString, Title, Description;
};
struct QueryResult {
    bool IsSuccess = false;
    std::vector<ProductInfo> ProductInfos;
    std::string Reason;  // of a failure
};
struct InitializationResult {
    bool IsSuccess = false;
    std::string Reason;  // of a failure
};
struct QueryAfterInitialization {
    bool HasQueryAfterInitialization = false;
    std::vector<std::string> InitialQueryProductIds;
};

// The parts of a payment method

struct IInitializer : engine::Object {
    virtual engine::Task<InitializationResult> InitializeInternal() = 0;
    virtual bool IsInitialized() const = 0;
};
struct IQueryHandler : engine::Object {
    virtual engine::Task<QueryResult> QueryInternal(std::vector<std::string> productIds) = 0;
};
struct IPurchaseHandler : engine::Object {
    /// For a method that learns of its outcome from the device's events.
    virtual void RegisterListeners() {}
    virtual void UnRegisterListeners() {}
    virtual engine::Task<PurchaseResult> PurchaseInternal(PurchaseModel purchaseModel) = 0;
    virtual engine::Task<bool> ConsumeInternal(std::string productId) = 0;
};
struct IVerifier : engine::Object {
    virtual engine::Task<VerificationStatus> Verify(std::string serializedPayload) = 0;
};
struct IPostVerificationBehavior : engine::Object {
    virtual PostVerificationStatus ProcessVerification(VerificationStatus status) = 0;
};
struct IPostQueryBehavior : engine::Object {
    virtual void OnQuerySuccess(const std::vector<ProductInfo>& productInfos) = 0;
    virtual void OnQueryFail(const std::string& error) = 0;
};
struct ISwitchBehavior : engine::Object {
    virtual SwitchResult DetermineNextSwitchResult(PaymentProcessError error) = 0;
};

struct DefaultPostVerificationBehavior final : IPostVerificationBehavior {
    PostVerificationStatus ProcessVerification(VerificationStatus status) override;
};
struct AlwaysGoNextSwitchBehavior final : ISwitchBehavior {
    SwitchResult DetermineNextSwitchResult(PaymentProcessError error) override;
};
struct AlwaysStayCurrentSwitchBehavior final : ISwitchBehavior {
    SwitchResult DetermineNextSwitchResult(PaymentProcessError error) override;
};
/// Moves on after so many failed purchases, and at once when the method can't sell at all.
class HealthBasedSwitchBehavior final : public ISwitchBehavior {
public:
    explicit HealthBasedSwitchBehavior(int maxHealth) : health_(maxHealth), maxHealth_(maxHealth) {}
    SwitchResult DetermineNextSwitchResult(PaymentProcessError error) override;
    void Reset() { health_ = maxHealth_; }

private:
    int health_, maxHealth_;
};

/// One payment method. Any part may be missing.
struct PaymentConfigurationModel {
    std::string Name;  // the controller keeps one method of each name
    engine::Own<IInitializer> PaymentInitializer;
    engine::Own<IQueryHandler> PaymentQueryHandler;
    engine::Own<IPurchaseHandler> PaymentPurchaseHandler;
    billing::QueryAfterInitialization QueryAfterInitialization;
    engine::Own<IPostQueryBehavior> PostQueryBehavior;
    engine::Own<IVerifier> Verifier;
    engine::Own<IPostVerificationBehavior> PostVerificationBehavior = engine::Make<DefaultPostVerificationBehavior>();
    engine::Own<ISwitchBehavior> SwitchBehavior = engine::Make<AlwaysGoNextSwitchBehavior>();
    unsigned Priority = 1;  // the smallest comes first
};
using PaymentMethod = std::shared_ptr<PaymentConfigurationModel>;

/// Fills a method. Its copies, and the method that Build gave, show later changes too.
class PaymentConfigurationBuilder {
public:
    using Self = PaymentConfigurationBuilder&;
    explicit PaymentConfigurationBuilder(std::string name) { model_->Name = std::move(name); }

    Self SetPaymentInitializer(engine::Own<IInitializer> part) { return Set(model_->PaymentInitializer, part); }
    Self SetPaymentQueryHandler(engine::Own<IQueryHandler> part) { return Set(model_->PaymentQueryHandler, part); }
    Self SetPurchaseHandler(engine::Own<IPurchaseHandler> part) { return Set(model_->PaymentPurchaseHandler, part); }
    Self SetQueryAfterInitialization(QueryAfterInitialization query) {
        return Set(model_->QueryAfterInitialization, query);
    }
    Self SetPostQueryBehavior(engine::Own<IPostQueryBehavior> part) { return Set(model_->PostQueryBehavior, part); }
    Self SetPriority(unsigned priority) { return Set(model_->Priority, priority); }
    Self SetVerifier(engine::Own<IVerifier> part) { return Set(model_->Verifier, part); }
    Self SetPostVerificationBehavior(engine::Own<IPostVerificationBehavior> part) {
        return Set(model_->PostVerificationBehavior, part);
    }
    Self SetSwitchPaymentBehavior(engine::Own<ISwitchBehavior> part) { return Set(model_->SwitchBehavior, part); }
    const PaymentMethod& Build() const { return model_; }

private:
    template <class T> Self Set(T& member, T& value) {
        member = std::move(value);
        return *this;
    }
    PaymentMethod model_ = std::make_shared<PaymentConfigurationModel>();
};

}  // namespace shop::payment::billing
