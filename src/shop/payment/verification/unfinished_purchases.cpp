#include "shop/payment/verification/unfinished_purchases.h"

#include "engine/device/store.h"
#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/retry_pause.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/payment/verification/package_purchase_verifier.h"
#include "ui/popups/popup_message.h"

namespace shop::payment {

using namespace foundation;

namespace {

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

/// Takes the place of the overlay that the purchase itself shows.
class CheckingOverlay {
public:
    CheckingOverlay() {
        auto* overlay = ServiceLocator::TryFind<ui::LoadingOverlay>();
        if (!overlay) return;
        overlay->StopShowingLoadingOverlay();
        loading_.emplace(engine::Texts::Get("payments.checking"));
    }

private:
    std::optional<ui::Loading> loading_;
};

/// At home, between two popups. The queue would drop it in a new player's first session.
engine::Task<> TellWhenFree(std::string key, ui::DialogKind kind) {
    while (!FlagsHolder::Get().IsMainMenuLoaded || engine::World::Get().ActiveScene() != "Meta" ||
           Popups().CurrentPopup())
        co_await engine::NextFrame();
    ui::Popup_Message::Show(
        {.Title = engine::Texts::Get(key + ".title"), .Content = engine::Texts::Get(key + ".message"), .Kind = kind});
}

void TellAtHome(const std::string& key, ui::DialogKind kind) { TellWhenFree(key, kind).StopWith(AccountLifetime()); }

engine::Task<> AnnounceLatePurchase() {
    while (!FlagsHolder::Get().IsMainMenuLoaded)
        co_await engine::NextFrame();
    Raise(LatePurchaseDelivered());
    TellAtHome("payments.recovered", ui::DialogKind::GoodNews);
}

engine::Task<> AnnounceOutcome(engine::Task<bool> isMade) {
    if (co_await isMade)
        AnnounceLatePurchase().StopWith(AccountLifetime());
    else
        TellAtHome("payments.outcome.not_made", ui::DialogKind::Notice);
}

}  // namespace

engine::Task<bool> UnfinishedPurchases::Settle() {
    if (!settling_ || settling_->Done()) settling_ = SettleAll();
    return *settling_;
}

engine::Task<bool> UnfinishedPurchases::SettleAll() {
    const auto unconsumed = co_await billing::Billing().QueryUnconsumed();
    if (!unconsumed.value) co_return false;
    products_->unanswered.clear();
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
    const PurchaseVerificationStatus status =
        co_await DefaultPackagePurchaseVerifier::SendRequest(purchase, kind ? kind->shelf : Shelf::Normal, recipient);
    if (status == PurchaseVerificationStatus::Unanswered) products_->unanswered.insert(purchase.ProductId);
    if (status == PurchaseVerificationStatus::Unanswered || status == PurchaseVerificationStatus::Failure)
        co_return false;
    if (status != PurchaseVerificationStatus::AlreadyConsumed) NoteDelivered(purchase.ProductId);
    RefreshWallet();
    if (!(co_await billing::Billing().Consume(purchase.ProductId)).value) co_return false;
    products_->told.erase(purchase.ProductId);
    co_return true;
}

void UnfinishedPurchases::NoteDelivered(const std::string& productId) {
    products_->delivered.insert(productId);
    if (products_->told.insert(productId).second) AnnounceLatePurchase().StopWith(AccountLifetime());
}

bool UnfinishedPurchases::Begin(const std::string& sku, std::optional<std::string> recipient) {
    engine::Json gifts = LoadOpenGifts();
    if (gifts.Has(sku)) return false;
    if (recipient) gifts.Set(sku, *recipient);
    SaveOpenGifts(gifts);
    return true;
}

engine::Task<bool> UnfinishedPurchases::WasDelivered(std::string productId) {
    products_->delivered.erase(productId);
    products_->told.insert(productId);
    if (settling_) co_await settling_->Finished();  // it may have begun before the payment
    for (RetryPause pause(kLongestPause);; co_await pause.Next())
        if (co_await Settle() && !products_->unanswered.contains(productId)) break;
    const bool isDelivered = products_->delivered.contains(productId);
    if (!isDelivered) products_->told.erase(productId);
    co_return isDelivered;
}

void UnfinishedPurchases::CloseDelivered(const std::string& productId) {
    products_->told.insert(productId);
    Settle().Forget();
}

engine::Task<std::optional<bool>> UnfinishedPurchases::Await(engine::Task<bool> isMade) {
    isMade.StopWith(AccountLifetime());
    open_ = isMade;
    if (co_await IsNothingOpen()) co_return co_await isMade;
    AnnounceOutcome(isMade).StopWith(AccountLifetime());
    co_return std::nullopt;
}

engine::Task<bool> UnfinishedPurchases::IsNothingOpen() {
    if (!open_ || open_->Done()) co_return true;
    const CheckingOverlay overlay;
    const engine::Task<bool> isMade = *open_;
    co_await engine::WhenAny(isMade, engine::RealSeconds(kLongestCheck));
    co_return isMade.Done();
}

}  // namespace shop::payment
