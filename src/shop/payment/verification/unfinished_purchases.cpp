#include "shop/payment/verification/unfinished_purchases.h"

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/retry_pause.h"
#include "foundation/util/utility.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/payment/billing/store_billing.h"
#include "shop/payment/billing/web_gateway.h"
#include "shop/payment/handlers/sale_without_cash.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/payment/verification/package_purchase_verifier.h"
#include "shop/payment/verification/stored_notes.h"
#include "ui/links/deep_link_manager.h"
#include "ui/loading/lasting_loading.h"

namespace shop::payment {

using namespace foundation;
using enum SaleOutcome;
using Road = PurchaseRecord::Road;
using Stage = PurchaseRecord::Stage;

namespace {

constexpr std::int64_t kLifeOfPayPage = 24 * 60 * 60;  // seconds

StoredNotes Notes() { return StoredNotes("purchases"); }  // by id
void Store(const PurchaseRecord& record) { Notes().Set(record.note.id, engine::ToJson(record.note)); }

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
    std::optional<ui::LastingLoading> loading_;
    engine::Ref<ui::Popup_Loading> popup_;
};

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

/// The server couldn't be asked about this payment yet.
bool IsUnanswered(const PurchaseRecord& record) {
    return record.note.outcome == Open && !record.note.payment.PurchaseToken.empty();
}

}  // namespace

SaleOutcome OutcomeOf(bool isMade) { return isMade ? Made : NotMade; }

engine::Task<> RaiseLatePurchaseDelivered(engine::Lifetime& /*account*/) {
    const auto& payments = ServiceLocator::Find<PaymentSystem>();
    while (!FlagsHolder::Get().IsMainMenuLoaded || payments.IsPurchasing())
        co_await engine::NextFrame();
    Raise(LatePurchaseDelivered());
}

UnfinishedPurchases::UnfinishedPurchases() {
    WhenAccountEnds({this, [this] {
                         records_.clear();
                         owner_.clear();
                     }});
    engine::App::focused.Add(this, [this](bool isFocused) {
        if (isFocused)
            LookAtPages();
        else
            NoteHoldings();
    });
    const auto returned = [this](const ui::DeepLink& link) {
        NoteReturn(link.Value("id"), engine::EqualsIgnoringCase(link.Value("purchase"), "ok"));
    };
    for (auto page : {ui::DeepLinkType::ZarinpalShop, ui::DeepLinkType::FallbackMarket})
        ui::DeepLinkManager::Get().Serve(page, {this, returned});
}

// The records

UnfinishedPurchases::Records& UnfinishedPurchases::All() {
    const std::string account = Data<ID>();
    if (owner_ == account) return records_;
    owner_ = account;
    records_.clear();
    const engine::Json stored = Notes().Load();
    for (auto& [id, note] : stored.Members())
        records_.push_back(engine::Make<PurchaseRecord>(engine::FromJson<PurchaseRecord::Note>(note)));
    return records_;
}

std::vector<engine::Ref<PurchaseRecord>> UnfinishedPurchases::On(Road road) {
    std::vector<engine::Ref<PurchaseRecord>> found;
    for (auto& record : All())
        if (record->note.road == road) found.emplace_back(record.get());
    return found;
}

PurchaseRecord& UnfinishedPurchases::Add(PurchaseRecord::Note note) {
    if (note.id.empty()) note.id = billing::RandomKey(10, "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789");
    note.begunAt = Utility::GetCurrentUnixTime();
    PurchaseRecord& record = *All().emplace_back(engine::Make<PurchaseRecord>(std::move(note)));
    Store(record);
    return record;
}

void UnfinishedPurchases::Remove(PurchaseRecord& record) {
    closedSinceLook_.insert(record.note.payment.PurchaseToken);
    Notes().Remove(record.note.id);
    std::erase_if(records_, [&](auto& other) { return other.get() == &record; });
}

bool UnfinishedPurchases::Update(PurchaseRecord& record, SaleOutcome outcome) {
    if (record.note.outcome == outcome) return false;
    record.note.outcome = outcome;
    record.note.isTold = false;
    Store(record);
    if (outcome != Made) return true;
    // What it has changed doesn't speak of the others.
    for (auto& other : records_) {
        if (other.get() == &record) continue;
        for (auto& [name, amount] : record.note.exchange.changes)
            other->note.before[name] += amount;
        Store(*other);
    }
    return true;
}

// The road of a purchase

engine::Task<std::string> UnfinishedPurchases::WhyNotNow(PurchaseRecord::Note next) {
    std::vector<std::pair<std::string, engine::Task<SaleOutcome>>> checks;  // by order
    for (auto& record : All())
        if (record->check && !record->check->Done() && record->IsInTheWayOf(next))
            checks.emplace_back(record->note.order, *record->check);
    for (auto& [order, check] : checks) {
        if (!co_await IsKnownSoon(check)) co_return kEarlierOpen;
        const SaleOutcome outcome = co_await check;
        if (order == next.order && (outcome == Made || outcome == Unclear)) co_return kAlreadyBuying;
    }
    // Of an attempt that failed nobody needs to hear after the next.
    std::vector<engine::Ref<PurchaseRecord>> failed;
    for (auto& record : All())
        if (record->note.order == next.order && record->note.outcome == NotMade) failed.emplace_back(record.get());
    for (auto& record : failed)
        Remove(*record);
    co_return "";
}

std::string UnfinishedPurchases::WhyNotInStore(const std::string& productId) {
    if (heldForOthers_.contains(productId)) return "held_for_other";
    for (auto& record : All())
        if (record->IsInStore(productId) && (record->isHeld || record->isLate)) return "still_held";
    return "";
}

PurchaseRecord& UnfinishedPurchases::Begin(PurchaseRecord::Note note) {
    PurchaseRecord& record = Add(std::move(note));
    record.stage = Stage::Paying;
    return record;
}

engine::Task<SaleOutcome> UnfinishedPurchases::Await(PurchaseRecord& record, engine::Task<SaleOutcome> outcome) {
    outcome.StopWith(AccountLifetime());
    record.stage = Stage::Asking;
    record.check = outcome;
    if (!co_await IsKnownSoon(outcome)) {
        record.note.isAwaited = true;
        Store(record);
        record.Answer();
        AnnounceWhenKnown(record, outcome).Forget();
        co_return Open;
    }
    const SaleOutcome known = co_await outcome;
    if (known != PageLeft) co_return known;
    record.stage = Stage::LetGo;
    Update(record, known);
    record.Answer();
    co_return Open;
}

void UnfinishedPurchases::Close(PurchaseRecord& record, SaleOutcome outcome) {
    Update(record, outcome);
    if (!record.isHeld) return Remove(record);
    record.stage = Stage::LetGo;
    record.note.isTold = true;
    Store(record);
}

// What is told later

engine::Task<> UnfinishedPurchases::AnnounceWhenKnown(PurchaseRecord& record, engine::Task<SaleOutcome> outcome) {
    Update(record, co_await outcome);
    record.stage = Stage::LetGo;
    Announce(record);
}

void UnfinishedPurchases::Announce(PurchaseRecord& record) {
    record.news.End();
    TellAndClose(record).StopWith(record.news);
}

engine::Task<> UnfinishedPurchases::TellAndClose(PurchaseRecord& record) {
    if (record.note.outcome == Made) {
        co_await rewards::RefreshWalletAndHud().Finished();
        co_await RaiseLatePurchaseDelivered(AccountLifetime());
    }
    co_await record.Tell();
    if (record.note.outcome != PageLeft) Close(record, record.note.outcome);
}

engine::Task<bool> UnfinishedPurchases::Resume() {
    for (auto& record : On(Road::Wallet)) {
        if (record->stage != Stage::LetGo || record->note.isTold) continue;
        if (record->note.outcome != Open) {
            Announce(*record);
            continue;
        }
        record->stage = Stage::Asking;
        record->check = FindInHoldings(*record);
        AnnounceWhenKnown(*record, *record->check).Forget();
    }
    for (auto& record : On(Road::Store))
        if (record->stage == Stage::LetGo && record->note.outcome != Open && !record->note.isTold) Announce(*record);
    LookAtPages();
    co_return true;
}

// The store

engine::Task<bool> UnfinishedPurchases::Settle() {
    if (!settling_ || settling_->Done()) settling_ = SettleAll();
    return *settling_;
}

engine::Task<bool> UnfinishedPurchases::SettleAtStart() {
    co_return co_await Settle() && std::ranges::none_of(All(), [](auto& record) { return IsUnanswered(*record); });
}

engine::Task<bool> UnfinishedPurchases::SettleAll() {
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
    for (auto& record : On(Road::Store)) {
        if (!record || record->stage == Stage::Paying) continue;
        record->isHeld = IsAmong(*held.value, record->note.payment.PurchaseToken);
        record->isLate = false;
        // Another phone may have closed what the store no longer holds.
        if (record->isHeld || IsUnanswered(*record)) co_await SettleOne(*record).Finished();
        if (!record || record->isHeld || record->stage != Stage::LetGo) continue;
        const bool isUnpaid = record->note.outcome == Open && record->note.payment.PurchaseToken.empty();
        if (record->note.isTold || (isUnpaid && !record->note.isAwaited)) {
            Remove(*record);
        } else if (isUnpaid) {
            Update(*record, NotMade);
            Announce(*record);
        }
    }
    co_return true;
}

engine::Task<> UnfinishedPurchases::SettleOne(PurchaseRecord& record) {
    using enum PurchaseVerificationStatus;
    const billing::VerificationModel payment = record.note.payment;
    const PackageKind* kind = KindInPayload(payment.DeveloperPayload);
    const auto status =
        co_await DefaultPackagePurchaseVerifier::SendRequest(payment, kind ? *kind : OwnKindOn(Shelf::Normal));
    if (status == Unanswered) co_return;
    const bool isMade = status != Failure;
    if (Update(record, isMade ? Made : Refused) && record.stage == Stage::LetGo) {
        record.isLate = isMade;
        Announce(record);
    }
    if (!isMade) co_return;
    RefreshWallet();
    if (record.isHeld) record.isHeld = !co_await IsConsumed(payment);
}

void UnfinishedPurchases::NotePaid(const billing::VerificationModel& payment) {
    PurchaseRecord* paid = nullptr;
    for (auto& record : On(Road::Store)) {
        const std::string& token = record->note.payment.PurchaseToken;
        if (token == payment.PurchaseToken) return;
        if (token.empty() && record->IsInStore(payment.ProductId)) paid = record.Get();
    }
    if (!paid) paid = &Add({.road = Road::Store, .order = payment.ProductId + payment.DeveloperPayload});
    paid->note.payment = payment;
    Store(*paid);
}

engine::Task<SaleOutcome> UnfinishedPurchases::FindInStore(PurchaseRecord& record) {
    constexpr int kQuestions = 2;                   // the payment may reach the store after the first
    if (settling_) co_await settling_->Finished();  // it may have begun before the payment
    int answers = 0;
    for (RetryPause pause(kLongestPause);; co_await pause.Next()) {
        if (!co_await Settle() || IsUnanswered(record)) continue;
        if (record.note.outcome != Open) co_return record.note.outcome;
        if (++answers == kQuestions) co_return NotMade;
    }
}

// The pay page

engine::Task<SaleOutcome> UnfinishedPurchases::FindOnPage(PurchaseRecord& record) {
    SaleOutcome found = Unclear;
    if (record.isDelivered.Alive())
        found = OutcomeOf(co_await record.isDelivered());
    else if (!record.IsGift())
        found = co_await FindInHoldings(record);
    if (found == Made || record.note.outcome == Made) co_return Made;
    co_return record.hasReturned ? NotMade : PageLeft;
}

/// What has changed while the player was in the game is no payment in the browser.
void UnfinishedPurchases::NoteHoldings() {
    for (auto& record : On(Road::PayPage)) {
        if (record->stage != Stage::LetGo || record->mayBePaid) continue;
        record->note.before = KnownHoldings();
        Store(*record);
    }
}

void UnfinishedPurchases::LookAtPages() {
    for (auto& record : On(Road::PayPage))
        if (record->stage == Stage::LetGo) record->mayBePaid = true;
    if (!looking_ || looking_->Done()) looking_ = LookAtEachPage();
}

/// One after the other, and after a purchase that is being made: what has arrived is taken for one payment only.
engine::Task<> UnfinishedPurchases::LookAtEachPage() {
    while (ServiceLocator::Find<PaymentSystem>().IsPurchasing())
        co_await engine::NextFrame();
    for (auto& record : On(Road::PayPage)) {
        if (!record || !record->mayBePaid) continue;
        if (record->note.outcome == Made)
            Announce(*record);
        else if (Utility::GetCurrentUnixTime() - record->note.begunAt > kLifeOfPayPage)
            Remove(*record);
        else
            co_await LookAtPage(*record).Finished();
        if (record) record->mayBePaid = false;
    }
}

/// The link gets lost when the player comes back by hand, and when the phone has closed the game meanwhile.
engine::Task<> UnfinishedPurchases::LookAtPage(PurchaseRecord& record) {
    if (co_await FindOnPage(record) == Made && Update(record, Made)) Announce(record);
}

void UnfinishedPurchases::NoteReturn(const std::string& id, bool isPaid) {
    for (auto& record : On(Road::PayPage)) {
        if (record->note.id != id) continue;
        record->hasReturned = true;
        if (record->stage == Stage::Paying) return;  // whoever has opened the page hears it, too
        if (isPaid) Update(*record, Made);
        if (record->stage == Stage::Asking) return;
        if (isPaid) return Announce(*record);
        record->Withdraw();
        return Remove(*record);
    }
}

}  // namespace shop::payment
