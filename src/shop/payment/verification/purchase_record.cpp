#include "shop/payment/verification/purchase_record.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/settings/flags_holder.h"
#include "shop/payment/service/package_kinds.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/stored_notes.h"
#include "ui/loading/curtain.h"

namespace shop::payment {

using foundation::ServiceLocator;

namespace {

/// What opens then goes unseen.
bool IsScreenHidden() {
    auto* table = ServiceLocator::TryFind<MatchTable>();
    return ui::Curtain::Get().IsClosed() || (table && table->IsHidden());
}

/// Where its texts are.
std::string WordsFor(const PurchaseRecord& purchase) {
    switch (purchase.GetNote().outcome) {
    case SaleOutcome::Open: return "payments.outcome.unsettled";
    case SaleOutcome::PageLeft: return "payments.outcome.page_left";
    case SaleOutcome::PageUnclear:
        if (purchase.IsGift()) return "payments.outcome.gift_unsure";
        break;
    case SaleOutcome::NotMade: return "payments.checked_not_made";
    case SaleOutcome::Made: return "payments.recovered";
    case SaleOutcome::Refused: return "payments.outcome.refused";
    case SaleOutcome::Unclear: break;
    }
    return "payments.outcome.unclear";
}

}  // namespace

void Exchange::Add(const std::string& name, int amount) { changes[engine::Lower(name)] += amount; }

void PurchaseRecord::Save() const { StoredNotes("purchases").Set(note_.id, engine::ToJson(note_)); }

// The steps of its life

void PurchaseRecord::BeginPayment() {
    stage_ = Stage::Paying;
    Save();
}

void PurchaseRecord::BeginCheck(engine::Task<SaleOutcome> check) {
    stage_ = Stage::Asking;
    check_ = std::move(check);
}

std::optional<engine::Task<SaleOutcome>> PurchaseRecord::RunningCheck() const {
    return check_ && !check_->Done() ? check_ : std::nullopt;
}

// What becomes known

void PurchaseRecord::NotePayment(const billing::VerificationModel& payment) {
    note_.payment = payment;
    Save();
}

bool PurchaseRecord::NoteOutcome(SaleOutcome outcome) {
    if (note_.outcome == outcome) return false;
    note_.outcome = outcome;
    note_.isTold = false;
    Save();
    return true;
}

void PurchaseRecord::CompareWith(Holdings before) {
    note_.before = std::move(before);
    Save();
}

void PurchaseRecord::LeaveOut(const Exchange& ofAnother) {
    for (auto& [name, amount] : ofAnother.changes)
        note_.before[name] += amount;
    Save();
}

bool PurchaseRecord::IsInTheWayOf(const Note& next) const {
    if (note_.order == next.order) return true;
    if (note_.road == Road::Store && next.road == Road::Store) return IsInStore(next.payment.ProductId);
    const bool isToldByHoldings = note_.road != Road::Store && !isDelivered.Alive();
    return isToldByHoldings || note_.exchange.changes == next.exchange.changes;
}

bool PurchaseRecord::IsGift() const {
    const PackageKind* kind = KindInPayload(note_.payment.DeveloperPayload);
    return kind && kind->isGift;
}

// What the player hears

engine::Lifetime& PurchaseRecord::BeginNews() {
    news_.End();
    return news_;
}

void PurchaseRecord::Answer() { AnswerWhenSeen().StopWith(BeginNews()); }

void PurchaseRecord::PromiseNews() {
    note_.isAwaited = true;
    Save();
    Answer();
}

void PurchaseRecord::NoteTold() {
    note_.isTold = true;
    Save();
}

void PurchaseRecord::Withdraw() {
    BeginNews();
    if (message_) message_->Close();
}

engine::Task<> PurchaseRecord::AnswerWhenSeen() {
    while (IsScreenHidden())
        co_await engine::NextFrame();
    Show();
}

/// The queue would drop it in a new player's first session.
engine::Task<> PurchaseRecord::Tell() {
    const auto& payments = ServiceLocator::Find<PaymentSystem>();
    for (;; co_await engine::NextFrame()) {
        if (IsScreenHidden() || payments.IsPurchasing()) continue;
        if (message_) break;
        if (foundation::Popups().CurrentPopup()) continue;
        if (foundation::IsAtHome()) break;
        auto* table = ServiceLocator::TryFind<MatchTable>();
        if (table && table->Tell(engine::Texts::Get(WordsFor(*this) + ".title"))) co_return;
    }
    Show();
}

void PurchaseRecord::Show() {
    if (message_) message_->Close();
    const std::string words = WordsFor(*this);
    const bool isGoodNews = note_.outcome == SaleOutcome::Made;
    message_ = &ui::Popup_Message::Show({.Title = engine::Texts::Get(words + ".title"),
                                         .Content = engine::Texts::Get(words + ".message"),
                                         .Kind = isGoodNews ? ui::DialogKind::GoodNews : ui::DialogKind::Notice});
}

}  // namespace shop::payment
