#include "shop/payment/verification/unfinished_purchases.h"

#include "engine/device/texts.h"
#include "engine/kernel/world.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/state_service.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/retry_pause.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/handlers/sale_without_cash.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/payment/verification/package_purchase_verifier.h"
#include "shop/payment/verification/stored_notes.h"
#include "ui/loading/curtain.h"

namespace shop::payment {

using namespace foundation;

namespace {

StoredNotes GiftRecipients() { return StoredNotes("open_gift_purchases"); }  // by product
StoredNotes ToldPurchases() { return StoredNotes("told_purchases"); }        // by token

/// Says so on the overlay that the purchase itself shows, which stays for what comes after the check.
class CheckingOverlay {
public:
    CheckingOverlay() {
        if (!ServiceLocator::TryFind<ui::LoadingOverlay>()) return;
        loading_.emplace("");
        popup_ = Popups().GetPopup<ui::Popup_Loading>();
        if (popup_) popup_->Setup(engine::Texts::Get("payments.checking"));
    }
    ~CheckingOverlay() {
        if (popup_) popup_->Setup("");
    }

private:
    std::optional<ui::Loading> loading_;
    engine::Ref<ui::Popup_Loading> popup_;
};

bool IsAtHome() { return FlagsHolder::Get().IsMainMenuLoaded && engine::World::Get().ActiveScene() == "Meta"; }

struct Checks final : StateService<Checks> {
    int latest = 0;  // counts the purchases that are checked
};

/// Closes the message that this purchase is being checked. False when there is none, or it speaks of a later one.
bool CloseCheckingMessage(int check) {
    if (check != Checks::Get().latest) return false;
    auto* message = Popups().GetPopup<ui::Popup_Message>();
    if (!message || message->Title() != engine::Texts::Get("payments.outcome.unsettled.title")) return false;
    message->Close();
    return true;
}

/// In place of the message that it is being checked, or else between two popups, at home or at a match's table. The
/// queue would drop it in a new player's first session.
engine::Task<> TellWhenFree(std::string key, ui::DialogKind kind, int check) {
    const std::string title = engine::Texts::Get(key + ".title");
    for (;; co_await engine::NextFrame()) {
        if (ui::Curtain::Get().IsClosed()) continue;
        if (CloseCheckingMessage(check)) break;
        if (Popups().CurrentPopup()) continue;
        if (IsAtHome()) break;
        auto* table = ServiceLocator::TryFind<MatchTable>();
        if (table && table->Tell(title)) co_return;
    }
    ui::Popup_Message::Show({.Title = title, .Content = engine::Texts::Get(key + ".message"), .Kind = kind});
}

void Tell(const std::string& key, ui::DialogKind kind, int check) {
    TellWhenFree(key, kind, check).StopWith(AccountLifetime());
}

engine::Task<> AnnounceLatePurchase(int check = 0) {
    co_await RaiseLatePurchaseDelivered(AccountLifetime());
    Tell("payments.recovered", ui::DialogKind::GoodNews, check);
}

bool IsAmong(const std::vector<billing::StorePurchase>& purchases, const std::string& token) {
    return std::ranges::count(purchases, token, &billing::StorePurchase::purchaseToken) > 0;
}

/// Whether the store no longer holds a purchase, which may be so although its answer says otherwise.
engine::Task<bool> IsConsumed(billing::VerificationModel purchase) {
    if ((co_await billing::Billing().Consume(purchase.ProductId)).value) co_return true;
    const auto held = co_await billing::Billing().QueryUnconsumed();
    co_return held.value && !IsAmong(*held.value, purchase.PurchaseToken);
}

/// Waits behind an overlay, but not for long.
engine::Task<bool> IsKnownSoon(engine::Task<SaleOutcome> outcome) {
    if (outcome.Done()) co_return true;
    const CheckingOverlay overlay;
    co_await engine::WhenAny(outcome, engine::RealSeconds(UnfinishedPurchases::kLongestCheck));
    co_return outcome.Done();
}

/// By then the player may have bought something else, of which "nothing was bought" would not be true.
engine::Task<> AnnounceOutcome(engine::Task<SaleOutcome> outcome) {
    const int check = ++Checks::Get().latest;
    const SaleOutcome known = co_await outcome;
    if (known == SaleOutcome::Made)
        AnnounceLatePurchase(check).StopWith(AccountLifetime());
    else
        Tell(known == SaleOutcome::Unclear ? "payments.outcome.unclear" : "payments.checked_not_made",
             ui::DialogKind::Notice, check);
}

}  // namespace

SaleOutcome OutcomeOf(bool isMade) { return isMade ? SaleOutcome::Made : SaleOutcome::NotMade; }

engine::Task<SaleOutcome> OutcomeOf(engine::Task<bool> isMade) {
    isMade.StopWith(AccountLifetime());
    co_return OutcomeOf(co_await isMade);
}

engine::Task<> RaiseLatePurchaseDelivered(engine::Lifetime& /*account*/) {
    const auto& payments = ServiceLocator::Find<PaymentSystem>();
    while (!FlagsHolder::Get().IsMainMenuLoaded || payments.IsPurchasing())
        co_await engine::NextFrame();
    Raise(LatePurchaseDelivered());
}

engine::Task<bool> UnfinishedPurchases::Settle() {
    if (!settling_ || settling_->Done()) settling_ = SettleAll();
    return *settling_;
}

engine::Task<bool> UnfinishedPurchases::SettleAtStart() {
    co_return co_await Settle() && products_->unanswered.empty();
}

engine::Task<bool> UnfinishedPurchases::SettleAll() {
    const engine::Json told = ToldPurchases().Load();
    const auto unconsumed = co_await billing::Billing().QueryUnconsumed();
    if (!unconsumed.value) co_return false;
    for (auto& [token, note] : told.Members())
        if (!IsAmong(*unconsumed.value, token)) ToldPurchases().Remove(token);
    products_->unanswered.clear();
    products_->late.clear();
    std::set<std::string> held;
    for (const billing::StorePurchase& purchase : *unconsumed.value) {
        if (sale_ && sale_->productId == purchase.productId) continue;
        if (!co_await SettleOne({purchase.productId, purchase.purchaseToken, purchase.developerPayload}))
            held.insert(purchase.productId);
    }
    products_->held = held;
    co_return true;
}

engine::Task<bool> UnfinishedPurchases::SettleOne(billing::VerificationModel purchase) {
    const PackageKind* kind = KindInPayload(purchase.DeveloperPayload);
    const engine::Json recipient = GiftRecipients().Load()[purchase.ProductId];
    const bool isGift = kind && kind->isGift && recipient.IsString();
    const PurchaseVerificationStatus status = co_await DefaultPackagePurchaseVerifier::SendRequest(
        purchase, kind ? kind->shelf : Shelf::Normal, isGift ? std::optional(recipient.String()) : std::nullopt);
    if (status == PurchaseVerificationStatus::Unanswered) products_->unanswered.insert(purchase.ProductId);
    if (status == PurchaseVerificationStatus::Unanswered || status == PurchaseVerificationStatus::Failure)
        co_return false;
    if (status != PurchaseVerificationStatus::AlreadyConsumed) NoteDelivered(purchase);
    RefreshWallet();
    if (!co_await IsConsumed(purchase)) co_return false;
    GiftRecipients().Remove(purchase.ProductId);
    ToldPurchases().Remove(purchase.PurchaseToken);
    co_return true;
}

void UnfinishedPurchases::NoteDelivered(const billing::VerificationModel& purchase) {
    products_->delivered[purchase.ProductId] = purchase.PurchaseToken;
    if (products_->awaited.contains(purchase.ProductId) || ToldPurchases().Load().Has(purchase.PurchaseToken)) return;
    ToldPurchases().Set(purchase.PurchaseToken, true);
    products_->late.insert(purchase.ProductId);
    AnnounceLatePurchase().StopWith(AccountLifetime());
}

engine::Own<StoreSale> UnfinishedPurchases::Begin(const std::string& productId, std::optional<std::string> recipient) {
    if (products_->held.contains(productId) || products_->late.contains(productId)) return nullptr;
    if (recipient)
        GiftRecipients().Set(productId, *recipient);
    else
        GiftRecipients().Remove(productId);
    auto sale = engine::Make<StoreSale>(productId);
    sale_ = sale.get();
    return sale;
}

void UnfinishedPurchases::NoteVerified(const billing::VerificationModel& purchase) {
    if (sale_ && sale_->productId == purchase.ProductId) sale_->verifiedToken = purchase.PurchaseToken;
}

engine::Task<bool> UnfinishedPurchases::WasDelivered(std::string productId) {
    constexpr int kQuestions = 2;  // the payment may reach the store after the first
    products_->delivered.erase(productId);
    products_->awaited.insert(productId);
    if (settling_) co_await settling_->Finished();  // it may have begun before the payment
    int answers = 0;
    for (RetryPause pause(kLongestPause);; co_await pause.Next()) {
        if (!co_await Settle() || products_->unanswered.contains(productId)) continue;
        if (products_->delivered.contains(productId) || ++answers == kQuestions) break;
    }
    products_->awaited.erase(productId);
    const auto delivered = products_->delivered.find(productId);
    if (delivered == products_->delivered.end()) co_return false;
    if (products_->held.contains(productId)) ToldPurchases().Set(delivered->second, true);
    co_return true;
}

void UnfinishedPurchases::CloseDelivered(const std::string& purchaseToken) {
    ToldPurchases().Set(purchaseToken, true);
    Settle().Forget();
}

void UnfinishedPurchases::TellLater(std::string order, engine::Task<SaleOutcome> outcome) {
    outcome.StopWith(AccountLifetime());
    open_ = {std::move(order), outcome};
    AnnounceOutcome(outcome).StopWith(AccountLifetime());
}

engine::Task<SaleOutcome> UnfinishedPurchases::Await(std::string order, engine::Task<SaleOutcome> outcome) {
    outcome.StopWith(AccountLifetime());
    open_ = {std::move(order), outcome};
    if (co_await IsKnownSoon(outcome)) co_return co_await outcome;
    AnnounceOutcome(outcome).StopWith(AccountLifetime());
    co_return SaleOutcome::Open;
}

engine::Task<std::string> UnfinishedPurchases::WhyNotNow(std::string order) {
    if (!open_ || open_->outcome.Done()) co_return "";
    const OpenPurchase earlier = *open_;
    if (!co_await IsKnownSoon(earlier.outcome)) co_return kUnsettled;
    if (earlier.order != order || co_await earlier.outcome == SaleOutcome::NotMade) co_return "";
    co_return kAlreadyBuying;
}

}  // namespace shop::payment
