#include "shop/payment/verification/purchase_record.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/settings/flags_holder.h"
#include "shop/payment/service/package_kinds.h"
#include "shop/payment/service/payment_system.h"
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
    switch (purchase.note.outcome) {
    case SaleOutcome::Open: return "payments.outcome.unsettled";
    case SaleOutcome::PageLeft:
        if (purchase.IsGift()) return "payments.outcome.gift_unsure";
        if (purchase.CanBeSeen()) return "payments.outcome.page_left";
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

bool PurchaseRecord::IsInTheWayOf(const Note& next) const {
    if (note.order == next.order) return true;
    if (note.road == Road::Store && next.road == Road::Store) return IsInStore(next.payment.ProductId);
    const bool isToldByHoldings = note.road != Road::Store && !isDelivered.Alive();
    return isToldByHoldings || note.exchange.changes == next.exchange.changes;
}

bool PurchaseRecord::IsGift() const {
    const PackageKind* kind = KindInPayload(note.payment.DeveloperPayload);
    return kind && kind->isGift;
}

bool PurchaseRecord::CanBeSeen() const {
    return isDelivered.Alive() ||
           std::ranges::any_of(note.exchange.changes, [](auto& change) { return change.second != 0; });
}

void PurchaseRecord::Answer() {
    news.End();
    AnswerWhenSeen().StopWith(news);
}

void PurchaseRecord::Withdraw() {
    news.End();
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
    const bool isGoodNews = note.outcome == SaleOutcome::Made;
    message_ = &ui::Popup_Message::Show({.Title = engine::Texts::Get(words + ".title"),
                                         .Content = engine::Texts::Get(words + ".message"),
                                         .Kind = isGoodNews ? ui::DialogKind::GoodNews : ui::DialogKind::Notice});
}

}  // namespace shop::payment
