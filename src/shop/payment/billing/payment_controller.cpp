/*
 * Runs purchases and product queries through one active payment method and moves on to another
 * when failures call for it. Methods are first added, then initialized, and only those that
 * succeed enter initializedModels_, sorted by priority. The active one is picked by an index into
 * that list. A purchase goes through buying, verification and consuming, and its failures pass
 * through Fail, which may advance the index for the next call. PurchaseHandler sets up the shared
 * controller and forwards to it.
 */
#include "shop/payment/billing/payment_controller.h"

#include "engine/kernel/enums.h"
#include "foundation/util/log.h"

namespace shop::payment::billing {

using foundation::LogInfo;
using foundation::LogWarning;

namespace {

constexpr const char* kNotInitializedYet = "PaymentNotInitializedYet.";

// A method without an initializer can never be ready.
bool IsReady(const PaymentMethod& method) {
    return method && method->PaymentInitializer && method->PaymentInitializer->IsInitialized();
}

}  // namespace

// Replaces an earlier method of the same name. The new one can't be used until its own
// initialization has succeeded.
void PaymentController::AddPaymentConfigurationModel(PaymentMethod method) {
    auto isReplaced = [&](const PaymentMethod& other) { return other->Name == method->Name; };
    std::erase_if(addedModels_, isReplaced);
    // Removing an entry shifts the others and could leave the index beyond the end, so the choice
    // starts again from the front.
    if (std::erase_if(initializedModels_, isReplaced) > 0) activeConfigurationModelIndex_ = 0;
    addedModels_.push_back(std::move(method));
}

void PaymentController::InitializeAndSetRegisters() {
    // Loops over a copy, so a change to addedModels_ during an initialization can't invalidate the
    // loop.
    for (const PaymentMethod& method : std::vector(addedModels_))
        InitializePaymentAndSetRegisters(method).Forget();
}

engine::Task<> PaymentController::InitializePaymentAndSetRegisters(PaymentMethod method) {
    // Listeners are registered before the initialization and stay registered if it fails, which is
    // why UnRegisterListeners goes through addedModels_ and not through the initialized ones.
    if (method->PaymentPurchaseHandler) method->PaymentPurchaseHandler->RegisterListeners();
    if (!method->PaymentInitializer) co_return;
    LogInfo("PaymentController Starting Initialization");
    if (!(co_await method->PaymentInitializer->InitializeInternal()).IsSuccess)
        co_return LogWarning("PaymentController Initialization Failed");
    // The wait may have been long. The comparison is by pointer, so a new method of the same name
    // doesn't count as this one.
    if (std::ranges::count(addedModels_, method) == 0) co_return;  // it was replaced meanwhile
    AddToInitializedModelsBasedOnPriority(method);
    LogInfo("PaymentController Initialized");
    if (!method->QueryAfterInitialization.HasQueryAfterInitialization) co_return;
    LogInfo("PaymentController Is Querying After Initialization");
    Query(method->QueryAfterInitialization.InitialQueryProductIds).Forget();
}

void PaymentController::AddToInitializedModelsBasedOnPriority(PaymentMethod method) {
    // A method that is initialized a second time must not be listed twice, or switching would land
    // on it again.
    if (std::ranges::count(initializedModels_, method) > 0) return;
    // Lower numbers come first, and equal ones keep the order in which they became ready: a new 2
    // in the list 1, 2, 3 goes between 2 and 3. While the index is 0, a method inserted at the
    // front becomes the active one.
    const auto place =
        std::ranges::upper_bound(initializedModels_, method->Priority, {}, &PaymentConfigurationModel::Priority);
    initializedModels_.insert(place, std::move(method));
}

void PaymentController::UnRegisterListeners() {
    for (const PaymentMethod& method : addedModels_)
        if (method->PaymentPurchaseHandler) method->PaymentPurchaseHandler->UnRegisterListeners();
}

// Call UnRegisterListeners before this if the listeners must go, because afterwards the methods
// can't be reached from here.
void PaymentController::Clear() {
    addedModels_.clear();
    initializedModels_.clear();
    productInfos_.clear();
    activeConfigurationModelIndex_ = 0;
}

// The index is valid whenever the list isn't empty: removals reset it and switching wraps around.
PaymentMethod PaymentController::Active() const {
    return initializedModels_.empty() ? nullptr : initializedModels_[activeConfigurationModelIndex_];
}

bool PaymentController::IsInitialized() const {
    if (initializedModels_.empty()) LogWarning("No Payment is Initialized Yet");
    return IsReady(Active());
}

engine::Task<PurchaseOutcome> PaymentController::Purchase(PurchaseModel data) {
    // Held for the whole purchase, so that a switch in the meantime doesn't hand verification or
    // consuming to another method.
    const PaymentMethod method = Active();
    if (!IsReady(method))
        co_return Fail(PaymentProcessError::DoesNotSupportPurchasing, PurchaseError::DontSupportPurchasing,
                       kNotInitializedYet);
    if (!method->PaymentPurchaseHandler)
        co_return Fail(PaymentProcessError::DoesNotSupportPurchasing, PurchaseError::DontSupportPurchasing,
                       "DontSupportPurchasing");
    try {
        co_return co_await PurchaseWith(method, std::move(data));
    } catch (const engine::Cancelled&) {
        throw;  // the account has ended: nobody is to be told
    } catch (const std::exception&) {
        // An error thrown by a method is logged and then reported as an ordinary failed purchase,
        // so it counts towards a switch like the others.
        engine::LogException("payment method");
    }
    co_return Fail(PaymentProcessError::PurchaseFailed, PurchaseError::PurchaseFailed);
}

engine::Task<PurchaseOutcome> PaymentController::PurchaseWith(PaymentMethod method, PurchaseModel data) {
    LogInfo("PaymentController Starting Purchase");
    const PurchaseResult result = co_await method->PaymentPurchaseHandler->PurchaseInternal(std::move(data));
    if (!result.IsSucceeded) {
        const PaymentProcessError error = result.FailModel.Error;
        // The caller is told only of cancelling and missing support by name; other errors become
        // PurchaseFailed. The switch behavior still gets the exact error.
        co_return Fail(error, error == PaymentProcessError::UserCancelled ? PurchaseError::UserCancelled
                              : error == PaymentProcessError::DoesNotSupportPurchasing
                                  ? PurchaseError::DontSupportPurchasing
                                  : PurchaseError::PurchaseFailed);
    }

    // Without a verifier the purchase goes straight to consuming.
    if (method->Verifier) {
        LogInfo("PaymentController Starting Verification");
        const VerificationStatus status =
            co_await method->Verifier->Verify(result.SuccessModel.SerializedJsonForVerification);
        const auto& behavior = method->PostVerificationBehavior;
        // A verifier without a behavior to judge its status counts as a failure, so nothing is
        // consumed on an unjudged result.
        if (!behavior || behavior->ProcessVerification(status) == PostVerificationStatus::CancelPurchase)
            co_return Fail(PaymentProcessError::VerificationFailed, PurchaseError::VerificationFailed);
    }

    LogInfo("PaymentController Starting Consume");
    // Consuming comes last, so a purchase that was turned down in verification is not consumed. If
    // it fails, the caller gets an error although buying and verification went through.
    if (!co_await method->PaymentPurchaseHandler->ConsumeInternal(result.ProductId))
        co_return Fail(PaymentProcessError::ConsumeFailed, PurchaseError::ConsumeFailed);
    LogInfo("PaymentController Calling On Success Delegate");
    // An empty outcome means success.
    co_return std::nullopt;
}

// Takes two errors: the first is for the log and the switch, the second is returned for the caller
// to pass on. Without a reason, the log shows the name of the first.
PurchaseError PaymentController::Fail(PaymentProcessError error, PurchaseError told, const std::string& reason) {
    LogInfo("PaymentController Calling On Failed Delegate - Reason: {}",
            reason.empty() ? engine::EnumName(error) : reason);
    CheckPaymentSwitch(error);
    return told;
}

void PaymentController::CheckPaymentSwitch(PaymentProcessError error) {
    const PaymentMethod method = Active();
    if (!method || !method->SwitchBehavior) return;
    // Wraps around: with three methods, index 2 goes to 0, and a single method stays active. The
    // list can't be empty here, since Active returned a method.
    if (method->SwitchBehavior->DetermineNextSwitchResult(error) == SwitchResult::GoNext)
        activeConfigurationModelIndex_ = (activeConfigurationModelIndex_ + 1) % initializedModels_.size();
}

engine::Task<> PaymentController::Query(std::vector<std::string> productIds) {
    const PaymentMethod method = Active();
    if (!IsReady(method)) {
        Fail(PaymentProcessError::DoesNotSupportPurchasing, PurchaseError::DontSupportPurchasing, kNotInitializedYet);
        co_return;
    }
    const auto& behavior = method->PostQueryBehavior;
    if (!method->PaymentQueryHandler) {
        // Lacking support for queries is reported but doesn't count towards a switch.
        if (behavior) behavior->OnQueryFail("Payment Dont Support Query");
        co_return;
    }
    LogInfo("PaymentController Starting Query");
    const QueryResult result = co_await method->PaymentQueryHandler->QueryInternal(std::move(productIds));
    if (!result.IsSuccess) {
        LogInfo("PaymentController Query Failed - Reason: {}", result.Reason);
        // The switch is decided before the behavior is told, so a new query started from
        // OnQueryFail already uses the next method.
        CheckPaymentSwitch(PaymentProcessError::QueryFailed);
        if (behavior) behavior->OnQueryFail(result.Reason);
        co_return;
    }
    LogInfo("PaymentController Query Successful");
    // Stored under the method's name, since the same product id may have different details in
    // another method. Products that this query didn't return keep their earlier entry.
    for (const ProductInfo& product : result.ProductInfos)
        productInfos_[method->Name][product.ProductId] = product;
    if (behavior) behavior->OnQuerySuccess(result.ProductInfos);
}

// Looks only at the active method's products, so after a switch it finds nothing until that method
// has been queried.
std::optional<ProductInfo> PaymentController::GetProductInfo(const std::string& productId) const {
    const auto table = Active() ? productInfos_.find(Active()->Name) : productInfos_.end();
    if (table != productInfos_.end() && table->second.contains(productId)) return table->second.at(productId);
    LogWarning("Dont Have ProductInfo for sku: {}", productId);
    return std::nullopt;
}

PurchaseHandler::PurchaseHandler(const std::vector<PaymentConfigurationBuilder>& builders) {
    auto& controller = PaymentController::Get();
    // Must come before the adding, which drops replaced methods from the list that
    // UnRegisterListeners goes through. Methods of other names stay in the shared controller, and
    // InitializeAndSetRegisters registers them again.
    controller.UnRegisterListeners();
    for (const auto& builder : builders)
        controller.AddPaymentConfigurationModel(builder.Build());
    controller.InitializeAndSetRegisters();
}

engine::Task<PurchaseOutcome> PurchaseHandler::Purchase(PurchaseModel model) {
    // Returns without passing through Fail, so a purchase tried too early doesn't count towards a
    // switch.
    if (!IsInitialized()) co_return PurchaseError::DontSupportPurchasing;
    co_return co_await PaymentController::Get().Purchase(std::move(model));
}

void PurchaseHandler::Query(std::vector<std::string> productIds) {
    // Before the initialization a query is dropped, and no behavior is told.
    if (IsInitialized()) PaymentController::Get().Query(std::move(productIds)).Forget();
}

}  // namespace shop::payment::billing
