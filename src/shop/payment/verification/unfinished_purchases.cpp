#include "shop/payment/verification/unfinished_purchases.h"

#include "engine/device/texts.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/utility.h"
#include "rewards/result/wallet_refresh.h"
#include "shop/payment/billing/web_gateway.h"
#include "shop/payment/handlers/sale_without_cash.h"
#include "shop/payment/service/payment_system.h"
#include "shop/payment/verification/late_purchase_delivered.h"
#include "shop/payment/verification/pay_page_road.h"
#include "shop/payment/verification/store_road.h"
#include "shop/payment/verification/stored_notes.h"
#include "shop/payment/verification/wallet_road.h"
#include "ui/loading/lasting_loading.h"

namespace shop::payment {

using namespace foundation;
using enum SaleOutcome;

namespace {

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

/// Waits behind an overlay, but not for long.
engine::Task<bool> IsKnownSoon(engine::Task<SaleOutcome> outcome) {
    if (outcome.Done()) co_return true;
    const CheckingOverlay overlay;
    co_await engine::WhenAny(outcome, engine::RealSeconds(UnfinishedPurchases::kLongestCheck));
    co_return outcome.Done();
}

}  // namespace

SaleOutcome OutcomeOf(bool isMade) { return isMade ? Made : NotMade; }

engine::Task<> RaiseLatePurchaseDelivered(engine::Lifetime& /*account*/) {
    const auto& payments = ServiceLocator::Find<PaymentSystem>();
    while (!FlagsHolder::Get().IsMainMenuLoaded || payments.IsPurchasing())
        co_await engine::NextFrame();
    Raise(LatePurchaseDelivered());
}

UnfinishedPurchases::UnfinishedPurchases()
    : wallet(engine::Make<WalletRoad>(*this)),
      store(engine::Make<StoreRoad>(*this)),
      pages(engine::Make<PayPageRoad>(*this)) {
    WhenAccountEnds({this, [this] {
                         records_.clear();
                         owner_.clear();
                     }});
}

UnfinishedPurchases::~UnfinishedPurchases() = default;

// The records

UnfinishedPurchases::Records& UnfinishedPurchases::All() {
    const std::string account = Data<ID>();
    if (owner_ == account) return records_;
    owner_ = account;
    records_.clear();
    const engine::Json stored = StoredNotes("purchases").Load();
    for (auto& [id, note] : stored.Members())
        records_.push_back(engine::Make<PurchaseRecord>(engine::FromJson<PurchaseRecord::Note>(note)));
    return records_;
}

std::vector<engine::Ref<PurchaseRecord>> UnfinishedPurchases::On(PurchaseRecord::Road road) {
    std::vector<engine::Ref<PurchaseRecord>> found;
    for (auto& record : All())
        if (record->GetNote().road == road) found.emplace_back(record.get());
    return found;
}

PurchaseRecord& UnfinishedPurchases::Add(PurchaseRecord::Note note) {
    if (note.id.empty()) note.id = billing::RandomKey(10, "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789");
    note.begunAt = Utility::GetCurrentUnixTime();
    return *All().emplace_back(engine::Make<PurchaseRecord>(std::move(note)));
}

void UnfinishedPurchases::Remove(PurchaseRecord& record) {
    store->NoteClosed(record);
    StoredNotes("purchases").Remove(record.GetNote().id);
    std::erase_if(records_, [&](auto& other) { return other.get() == &record; });
}

bool UnfinishedPurchases::Update(PurchaseRecord& record, SaleOutcome outcome) {
    if (!record.NoteOutcome(outcome)) return false;
    if (outcome != Made) return true;
    for (auto& other : records_)
        if (other.get() != &record) other->LeaveOut(record.GetNote().exchange);
    return true;
}

// The way of a purchase

engine::Task<std::string> UnfinishedPurchases::WhyNotNow(PurchaseRecord::Note next) {
    std::vector<std::pair<std::string, engine::Task<SaleOutcome>>> checks;  // by order
    for (auto& record : All())
        if (const auto check = record->RunningCheck(); check && record->IsInTheWayOf(next))
            checks.emplace_back(record->GetNote().order, *check);
    for (auto& [order, check] : checks) {
        if (!co_await IsKnownSoon(check)) co_return kEarlierOpen;
        const SaleOutcome outcome = co_await check;
        const bool mayBeMade = outcome == Made || outcome == Unclear || outcome == PageUnclear;
        if (order == next.order && mayBeMade) co_return kAlreadyBuying;
    }
    co_return "";
}

PurchaseRecord& UnfinishedPurchases::Begin(PurchaseRecord::Note note) {
    std::vector<engine::Ref<PurchaseRecord>> failed;
    for (auto& earlier : All())
        if (earlier->GetNote().order == note.order && earlier->GetNote().outcome == NotMade)
            failed.emplace_back(earlier.get());
    for (auto& earlier : failed)
        Remove(*earlier);
    PurchaseRecord& record = Add(std::move(note));
    record.BeginPayment();
    return record;
}

engine::Task<SaleOutcome> UnfinishedPurchases::Await(PurchaseRecord& record, engine::Task<SaleOutcome> outcome) {
    outcome.StopWith(AccountLifetime());
    record.BeginCheck(outcome);
    if (!co_await IsKnownSoon(outcome)) {
        record.PromiseNews();
        AnnounceWhenKnown(record, outcome).Forget();
        co_return Open;
    }
    const SaleOutcome known = co_await outcome;
    if (!IsPageOpen(known)) co_return known;
    record.LetGo();
    Update(record, known);
    record.Answer();
    co_return Open;
}

void UnfinishedPurchases::Close(PurchaseRecord& record, SaleOutcome outcome) {
    Update(record, outcome);
    if (!store->Holds(record)) return Remove(record);
    record.LetGo();
    record.NoteTold();
}

// What is told later

engine::Task<> UnfinishedPurchases::AnnounceWhenKnown(PurchaseRecord& record, engine::Task<SaleOutcome> outcome) {
    Update(record, co_await outcome);
    record.LetGo();
    Announce(record);
}

void UnfinishedPurchases::Announce(PurchaseRecord& record) {
    engine::Lifetime& news = record.BeginNews();
    TellAndClose(record).StopWith(news);
}

engine::Task<> UnfinishedPurchases::TellAndClose(PurchaseRecord& record) {
    if (record.GetNote().outcome == Made) {
        co_await rewards::RefreshWalletAndHud().Finished();
        co_await RaiseLatePurchaseDelivered(AccountLifetime());
    }
    co_await record.Tell();
    if (!IsPageOpen(record.GetNote().outcome)) Close(record, record.GetNote().outcome);
}

engine::Task<bool> UnfinishedPurchases::Resume() {
    wallet->Resume();
    store->Resume();
    pages->LookAtPages();
    co_return true;
}

}  // namespace shop::payment
