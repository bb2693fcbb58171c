#include "shop/payment/verification/package_purchase_verifier.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "shop/payment/billing/payment_configs.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/requests/purchase_requests.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "ui/popups/popup_message.h"

namespace shop::payment {

using namespace foundation;

namespace {

template <class Request>
engine::Task<PurchaseVerificationStatus> SendVerification(billing::VerificationModel purchase,
                                                          std::string orderOrRecipient) {
    const auto& application = ServiceLocator::Find<ApplicationMetaDataContainer>();
    Request request;
    request.SetRequestData(application.GetMetaDataConfig().marketVerificationCodeName, purchase.ProductId,
                           purchase.PurchaseToken, application.GetPackageName(), orderOrRecipient);
    const auto reply = co_await request.Send();
    if (reply) co_return PurchaseVerificationStatus::Success;
    if (reply.code == kShouldConsume) co_return PurchaseVerificationStatus::ShouldConsume;
    if (reply.code == kConsumedBefore) co_return PurchaseVerificationStatus::AlreadyConsumed;
    co_return PurchaseVerificationStatus::Failure;
}

using DefaultPackagePurchaseVerifierRequester = engine::Task<PurchaseVerificationStatus> (*)(billing::VerificationModel,
                                                                                             std::string);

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

// Whom the open gifts are for, by product. Each account has its own, which outlives a sign-out.

std::string OpenGiftsKey() { return "open_gift_purchases_" + Data<ID>(); }

engine::Json LoadOpenGifts() {
    return engine::Json::TryParse(engine::Preferences::Text(OpenGiftsKey())).value_or(engine::Json::Object());
}

void SaveOpenGifts(const engine::Json& gifts) {
    if (gifts == LoadOpenGifts()) return;
    engine::Preferences::Set(OpenGiftsKey(), gifts.Text());
    engine::Preferences::Flush();
}

engine::Task<> AnnounceLatePurchase() {
    while (!FlagsHolder::Get().IsMainMenuLoaded)
        co_await engine::NextFrame();
    Raise(LatePurchaseDelivered());
    auto setup = [](ui::Popup_Message& popup) {
        popup.Setup({.Title = engine::Texts::Get("payments.recovered.title"),
                     .Content = engine::Texts::Get("payments.recovered.message")});
    };
    Popups().EnqueuePopup<ui::Popup_Message>(PopupQueuePriority::ClaimPackage, setup);
}

}  // namespace

engine::Task<billing::VerificationStatus> DefaultPackagePurchaseVerifier::Verify(std::string serializedPayload) {
    using enum billing::VerificationStatus;
    const auto purchase = billing::VerificationModel::Parse(serializedPayload);
    if (!purchase) co_return VerificationFailedByResult;
    const PackageKind* kind = KindInPayload(purchase->DeveloperPayload);
    const auto* lastType = ServiceLocator::Find<PaymentSystem>().GetLastShopPackageTypeInPurchasingFlow();
    if (!kind && lastType) kind = &KindOf(*lastType);
    if (!kind) co_return VerificationFailedByResult;

    std::optional<std::string> recipient;
    if (kind->isGift) recipient = Data<GiftedPlayerZolvaneId>();
    const PurchaseVerificationStatus status = co_await SendRequest(*purchase, kind->shelf, recipient);
    // A payment that was closed before has given its goods already: it pays for nothing now.
    const bool isAccepted =
        status == PurchaseVerificationStatus::Success || status == PurchaseVerificationStatus::ShouldConsume;
    co_return isAccepted ? VerificationSuccessFull : VerificationFailedByResult;
}

engine::Task<PurchaseVerificationStatus> DefaultPackagePurchaseVerifier::SendRequest(
    billing::VerificationModel purchase, Shelf shelf, std::optional<std::string> recipient) {
    if (recipient) return GiftRequesterFor(shelf)(std::move(purchase), *recipient);
    return OwnRequesterFor(shelf)(std::move(purchase), "");
}

engine::Task<bool> UnfinishedPurchases::Settle() {
    if (!settling_ || settling_->Done()) settling_ = SettleAll();
    return *settling_;
}

engine::Task<bool> UnfinishedPurchases::SettleAll() {
    const auto unconsumed = co_await billing::Billing().QueryUnconsumed();
    if (!unconsumed.value) co_return false;
    const engine::Json gifts = LoadOpenGifts();
    engine::Json stillOpen = engine::Json::Object();
    for (const billing::StorePurchase& purchase : *unconsumed.value) {
        const engine::Json& recipient = gifts[purchase.productId];
        if (!co_await SettleOne({purchase.productId, purchase.purchaseToken, purchase.developerPayload},
                                recipient.IsString() ? std::optional(recipient.String()) : std::nullopt) &&
            recipient.IsString())
            stillOpen.Set(purchase.productId, recipient);
    }
    SaveOpenGifts(stillOpen);
    co_return true;
}

engine::Task<bool> UnfinishedPurchases::SettleOne(billing::VerificationModel purchase,
                                                  std::optional<std::string> recipient) {
    const PackageKind* kind = KindInPayload(purchase.DeveloperPayload);
    if (!kind || !kind->isGift) recipient.reset();
    auto verification =
        DefaultPackagePurchaseVerifier::SendRequest(purchase, kind ? kind->shelf : Shelf::Normal, recipient);
    const PurchaseVerificationStatus status = co_await verification;
    if (status == PurchaseVerificationStatus::Failure) co_return false;
    RefreshWallet();
    if (!(co_await billing::Billing().Consume(purchase.ProductId)).value) co_return false;
    if (status != PurchaseVerificationStatus::AlreadyConsumed) AnnounceLatePurchase().StopWith(AccountLifetime());
    co_return true;
}

bool UnfinishedPurchases::Begin(const std::string& sku, std::optional<std::string> recipient) {
    engine::Json gifts = LoadOpenGifts();
    if (gifts.Has(sku)) return false;
    if (recipient) gifts.Set(sku, *recipient);
    SaveOpenGifts(gifts);
    return true;
}

}  // namespace shop::payment
