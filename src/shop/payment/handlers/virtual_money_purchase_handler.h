#pragma once
#include "shop/payment/handlers/sale_without_cash.h"
#include "shop/payment/service/payment_system.h"

namespace shop::payment {

struct PurchaseResultFactory {
    static PurchaseResultPtr CreateSuccessResult();
    /// Its class follows the server's error code.
    static PurchaseResultPtr CreateFailedResult(const std::string& errorCode, std::string message);
    static PurchaseResultPtr CreateFailedResult(std::string message = "");
    /// With the texts "payments.outcome.REASON.title" and ".message". The title for kNoConnection names the trouble.
    static PurchaseResultPtr CreateExplainedResult(const std::string& reason);
    /// For a code of sale_without_cash.h.
    static PurchaseResultPtr CreateResultWithoutAnswer(const std::string& code);
    /// Needs no words.
    static PurchaseResultPtr CreateCancelledResult();
};

/// With which the server refuses a purchase.
struct PurchaseErrorCodes {
    static std::vector<std::string> GetAllCodes();
};

struct PurchaseErrorMessages {
    static constexpr const char* REQUEST_TIMEOUT = "Request timeout";
    /// The code itself when it is none of the server's refusals.
    static std::string GetMessageForErrorCode(const std::string& code);
    static std::map<std::string, std::string> GetAllMappings();  // by code
};

struct PurchaseWithVirtualMoneyRequester : engine::Object {
    virtual engine::Task<PurchaseResultPtr> RequestToPurchaseAsync(PackagePtr shopPackageModel) = 0;
};

/// Buys packages that cost coins, gems or nothing, through the requester of their type.
class VirtualMoneyPurchaseHandler final : public engine::Object, public PurchaseHandler {
public:
    using Bindings = std::map<std::type_index, engine::Own<PurchaseWithVirtualMoneyRequester>>;
    explicit VirtualMoneyPurchaseHandler(Bindings requesters) : requestersTypeBindings_(std::move(requesters)) {}
    engine::Task<PurchaseResultPtr> PurchaseAsync(PackagePtr shopPackage) override;

private:
    Bindings requestersTypeBindings_;
};

struct VirtualMoneyPurchaseHandlerFactory : PurchaseHandlerFactory {
    engine::Own<PurchaseHandler> Create() const override;
};

/// Kept for others. Its handler buys the three plain types as gifts.
struct VirtualMoneyGiftingPurchaseHandlerFactory : PurchaseHandlerFactory {
    engine::Own<PurchaseHandler> Create() const override;
};

}  // namespace shop::payment
