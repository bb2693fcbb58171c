#include "shop/payment/verification/store_road.h"

#include "foundation/util/retry_pause.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/package_purchase_verifier.h"
#include "shop/payment/verification/unfinished_purchases.h"

namespace shop::payment {

using enum SaleOutcome;
using Road = PurchaseRecord::Road;

namespace {

constexpr double kLongestPause = 5;  // seconds; a new attempt to buy waits for at least one more question

bool IsAmong(const std::vector<billing::StorePurchase>& purchases, const std::string& token) {
    return std::ranges::count(purchases, token, &billing::StorePurchase::purchaseToken) > 0;
}

/// Whether the store no longer holds a purchase, which may be so although its answer says otherwise.
engine::Task<bool> IsConsumed(billing::VerificationModel purchase) {
    if ((co_await billing::Billing().Consume(purchase.ProductId)).value) co_return true;
    const auto held = co_await billing::Billing().QueryUnconsumed();
    co_return held.value && !IsAmong(*held.value, purchase.PurchaseToken);
}

bool IsPaid(const PurchaseRecord& record) { return !record.GetNote().payment.PurchaseToken.empty(); }

/// The server couldn't be asked about this payment yet.
bool IsUnanswered(const PurchaseRecord& record) { return record.GetNote().outcome == Open && IsPaid(record); }

}  // namespace

StoreRoad::StoreRoad(UnfinishedPurchases& records) : records_(&records) {}

engine::Task<bool> StoreRoad::Settle() {
    if (!settling_ || settling_->Done()) settling_ = SettleAll();
    return *settling_;
}

engine::Task<bool> StoreRoad::SettleAtStart() {
    co_return co_await Settle() &&
        std::ranges::none_of(records_->On(Road::Store), [](auto& record) { return IsUnanswered(*record); });
}

std::string StoreRoad::WhyNot(const std::string& productId) {
    if (heldForOthers_.contains(productId)) return "held_for_other";
    for (auto& record : records_->On(Road::Store))
        if (record->IsInStore(productId) && (Holds(*record) || late_.contains(record->GetNote().id)))
            return "still_held";
    return "";
}

engine::Task<bool> StoreRoad::SettleAll() {
    closedSinceLook_.clear();
    auto held = co_await billing::Billing().QueryUnconsumed();
    if (!held.value) co_return false;
    std::erase_if(*held.value, [this](auto& paid) { return closedSinceLook_.contains(paid.purchaseToken); });
    heldForOthers_.clear();
    for (const billing::StorePurchase& paid : *held.value) {
        if (IsOwnPayload(paid.developerPayload))
            NotePaid({paid.productId, paid.purchaseToken, paid.developerPayload});
        else
            heldForOthers_.insert(paid.productId);
    }
    late_.clear();
    for (auto& record : records_->On(Road::Store)) {
        if (!record || record->IsBeingPaid()) continue;
        const std::string id = record->GetNote().id;
        if (IsAmong(*held.value, record->GetNote().payment.PurchaseToken))
            held_.insert(id);
        else
            held_.erase(id);
        // Another phone may have closed what the store no longer holds.
        if (Holds(*record) || IsUnanswered(*record)) co_await SettleOne(*record).Finished();
        if (record && !Holds(*record) && record->IsLetGo()) EndUnheld(*record);
    }
    co_return true;
}

engine::Task<> StoreRoad::SettleOne(PurchaseRecord& record) {
    using enum PurchaseVerificationStatus;
    const billing::VerificationModel payment = record.GetNote().payment;
    const PackageKind* kind = KindInPayload(payment.DeveloperPayload);
    const auto status =
        co_await DefaultPackagePurchaseVerifier::SendRequest(payment, kind ? *kind : OwnKindOn(Shelf::Normal));
    if (status == Unanswered) co_return;
    const bool isMade = status != Failure;
    if (records_->Update(record, isMade ? Made : Refused) && record.IsLetGo()) {
        if (isMade) late_.insert(record.GetNote().id);
        records_->Announce(record);
    }
    if (!isMade) co_return;
    RefreshWallet();
    if (Holds(record) && co_await IsConsumed(payment)) held_.erase(record.GetNote().id);
}

/// What the store doesn't hold is over, unless the player has yet to hear of it.
void StoreRoad::EndUnheld(PurchaseRecord& record) {
    const PurchaseRecord::Note& note = record.GetNote();
    const bool isUnpaid = note.outcome == Open && !IsPaid(record);
    if (note.isTold || (isUnpaid && !note.isAwaited)) return records_->Remove(record);
    if (!isUnpaid) return;
    records_->Update(record, NotMade);
    records_->Announce(record);
}

void StoreRoad::NotePaid(const billing::VerificationModel& payment) {
    PurchaseRecord* paid = nullptr;
    for (auto& record : records_->On(Road::Store)) {
        if (record->GetNote().payment.PurchaseToken == payment.PurchaseToken) return;
        if (!IsPaid(*record) && record->IsInStore(payment.ProductId)) paid = record.Get();
    }
    if (!paid) paid = &records_->Add({.road = Road::Store, .order = payment.ProductId + payment.DeveloperPayload});
    paid->NotePayment(payment);
}

engine::Task<SaleOutcome> StoreRoad::FindOut(PurchaseRecord& record) {
    constexpr int kQuestions = 2;                   // the payment may reach the store after the first
    if (settling_) co_await settling_->Finished();  // it may have begun before the payment
    int answers = 0;
    for (foundation::RetryPause pause(kLongestPause);; co_await pause.Next()) {
        if (!co_await Settle() || IsUnanswered(record)) continue;
        if (record.GetNote().outcome != Open) co_return record.GetNote().outcome;
        if (++answers == kQuestions) co_return NotMade;
    }
}

void StoreRoad::CloseUnconsumed(PurchaseRecord& record) {
    held_.insert(record.GetNote().id);
    records_->Close(record, Made);
    Settle().Forget();
}

void StoreRoad::NoteClosed(const PurchaseRecord& record) {
    closedSinceLook_.insert(record.GetNote().payment.PurchaseToken);
}

void StoreRoad::Resume() {
    for (auto& record : records_->On(Road::Store))
        if (record->IsLetGo() && record->GetNote().outcome != Open && !record->GetNote().isTold)
            records_->Announce(*record);
}

}  // namespace shop::payment
