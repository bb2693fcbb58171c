/*
 * Turns a store purchase into one request to the server, and the reply into a status for the
 * billing code. Verify parses the purchase, settles its kind, notes it as paid and calls
 * SendRequest, which picks one of six instances of SendVerification. The payment system, the
 * unfinished purchases and the application's data must be registered as services by then.
 */
#include "shop/payment/verification/package_purchase_verifier.h"

#include "foundation/data/data_manager.h"
#include "net/http/refusal.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/requests/purchase_requests.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/store_road.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

using namespace foundation;

namespace {

// Serves own purchases and gifts alike, as both kinds of request take their strings in the same
// order. The last one is an order id for the former and the recipient for the latter. The
// arguments are taken by value because the coroutine still needs them after the caller's
// temporaries are gone.
template <class Request>
engine::Task<PurchaseVerificationStatus> SendVerification(billing::VerificationModel purchase,
                                                          std::string orderOrRecipient) {
    const auto& application = ServiceLocator::Find<ApplicationMetaDataContainer>();
    Request request;
    request.SetRequestData(application.GetMetaDataConfig().marketVerificationCodeName, purchase.ProductId,
                           purchase.PurchaseToken, application.GetPackageName(), orderOrRecipient);
    const auto reply = co_await request.Send();
    if (reply) co_return PurchaseVerificationStatus::Success;
    // This code and the next mean that the goods were delivered, though the reply tests false.
    // Checked later, they could pass for a refusal or a missing answer.
    if (reply.code == kShouldConsume) co_return PurchaseVerificationStatus::ShouldConsume;
    if (reply.code == kConsumedBefore) co_return PurchaseVerificationStatus::AlreadyConsumed;
    // Failure is a verdict of the server. Whatever IsReasonedRefusal doesn't accept leaves the
    // purchase undecided, and Verify reports that as a matter of the connection.
    co_return net::IsReasonedRefusal(reply) ? PurchaseVerificationStatus::Failure
                                            : PurchaseVerificationStatus::Unanswered;
}

using DefaultPackagePurchaseVerifierRequester = engine::Task<PurchaseVerificationStatus> (*)(billing::VerificationModel,
                                                                                             std::string);

// The six instances share one pointer type, which lets the two functions below return any of them.
constexpr DefaultPackagePurchaseVerifierRequester DefaultPackagePurchaseVerifierRequesterImplementation =
    SendVerification<DefaultPurchaseVerifierRequest>;
constexpr DefaultPackagePurchaseVerifierRequester LimitedPackagePurchaseVerifierRequesterImplementation =
    SendVerification<AdvancedLimitedOfferPurchaseVerifierVerifierRequest>;
constexpr DefaultPackagePurchaseVerifierRequester StarterOfferPackagePurchaseVerifierRequesterImplementation =
    SendVerification<StarterPackPurchaseVerifierRequest>;
constexpr DefaultPackagePurchaseVerifierRequester DefaultPackageGiftingPurchaseVerifierRequesterImplementation =
    SendVerification<DefaultGiftingPurchaseVerifierRequest>;
constexpr DefaultPackagePurchaseVerifierRequester LimitedPackageGiftingPurchaseVerifierRequesterImplementation =
    SendVerification<AdvancedLimitedOfferGiftingPurchaseVerifierVerifierRequest>;
constexpr DefaultPackagePurchaseVerifierRequester StarterOfferGiftingPackagePurchaseVerifierRequesterImplementation =
    SendVerification<StarterPackPurchaseGiftingVerifierRequest>;

// Normal takes the last line, and so would a shelf added later: give it a branch both here and in
// GiftRequesterFor.
DefaultPackagePurchaseVerifierRequester OwnRequesterFor(Shelf shelf) {
    if (shelf == Shelf::LimitedOffer) return LimitedPackagePurchaseVerifierRequesterImplementation;
    if (shelf == Shelf::StarterOffer) return StarterOfferPackagePurchaseVerifierRequesterImplementation;
    return DefaultPackagePurchaseVerifierRequesterImplementation;
}

DefaultPackagePurchaseVerifierRequester GiftRequesterFor(Shelf shelf) {
    if (shelf == Shelf::LimitedOffer) return LimitedPackageGiftingPurchaseVerifierRequesterImplementation;
    if (shelf == Shelf::StarterOffer) return StarterOfferGiftingPackagePurchaseVerifierRequesterImplementation;
    return DefaultPackageGiftingPurchaseVerifierRequesterImplementation;
}

}  // namespace

engine::Task<billing::VerificationStatus> DefaultPackagePurchaseVerifier::Verify(std::string serializedPayload) {
    using enum billing::VerificationStatus;
    const auto purchase = billing::VerificationModel::Parse(serializedPayload);
    // What can't be parsed ends here, before anything is noted or sent.
    if (!purchase) co_return VerificationFailedByResult;
    const PackageKind* kind = KindInPayload(purchase->DeveloperPayload);
    const auto* lastType = ServiceLocator::Find<PaymentSystem>().GetLastShopPackageTypeInPurchasingFlow();
    // The payload's own marker comes first, since the purchase may stem from another phone or an
    // earlier run. Without one the last package decides. Before any purchase that is
    // CurrencyPackageType, so an unmarked payment goes to "/api/player/verify/payment/" as a
    // purchase for oneself.
    if (!kind && lastType) kind = &KindOf(*lastType);
    if (!kind) co_return VerificationFailedByResult;

    // Noted before the wait for the server, so that the payment is on record even if the game is
    // closed during the request.
    ServiceLocator::Find<UnfinishedPurchases>().store->NotePaid(*purchase);
    // Success, ShouldConsume and AlreadyConsumed share the default. A status added to the enum
    // would count as success, too, until it gets a case of its own.
    switch (co_await SendRequest(*purchase, *kind)) {
    case PurchaseVerificationStatus::Unanswered: co_return VerificationFailedByInternet;
    case PurchaseVerificationStatus::Failure: co_return VerificationFailedByResult;
    default: co_return VerificationSuccessFull;  // another phone may have been faster
    }
}

engine::Task<PurchaseVerificationStatus> DefaultPackagePurchaseVerifier::SendRequest(
    billing::VerificationModel purchase, const PackageKind& kind) {
    // Read in a statement of its own because the next one moves the purchase away. It is empty for
    // an own purchase, whose request then carries no order id.
    const std::string recipient = RecipientInPayload(purchase.DeveloperPayload);
    // This is no coroutine: it reads the kind before it returns the task, so the reference need
    // not outlive the call.
    return (kind.isGift ? GiftRequesterFor : OwnRequesterFor)(kind.shelf)(std::move(purchase), recipient);
}

}  // namespace shop::payment
