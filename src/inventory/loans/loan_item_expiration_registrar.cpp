/*
 * Stores the loans that the server reports and raises an event when one of them ends.
 * SaveLoanItems merges a list into the store, AddWatchersForSavedLoanItems starts countdowns for
 * what is stored, and a finished countdown goes to ReportExpiration, which checks the store again
 * before it raises the event. Loans are matched by key, and only entries with an end time count as
 * loans. Saving has to come before watching, since the countdowns are set from the store and not
 * from the server's list.
 */
#include "inventory/loans/loan_item_expiration_registrar.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "foundation/util/utility.h"
#include "inventory/screen/views/item_countdown_view.h"

using engine::Json;
using foundation::DateTime;
using foundation::LoanAvatarInventory;

namespace inventory {
namespace {

// Names the data field that holds each kind's loans. The primary template has no body, so a kind
// without a specialization doesn't compile.
template <class T> struct LoanField;
template <>
struct LoanField<Sticker> : std::type_identity<foundation::LoanInventoryItems<foundation::Loaned::Sticker>> {};
template <>
struct LoanField<Coupon> : std::type_identity<foundation::LoanInventoryItems<foundation::Loaned::Coupon>> {};
template <>
struct LoanField<Decorative> : std::type_identity<foundation::LoanInventoryItems<foundation::Loaned::Decorative>> {};
template <>
struct LoanField<TableItem> : std::type_identity<foundation::LoanInventoryItems<foundation::Loaned::TableItem>> {};
template <> struct LoanField<LoanAvatarInventory> : std::type_identity<foundation::AvatarWithExpirationInventory> {};

// The kind's name goes first because the countdowns of all kinds share one map, where the same
// slug in two kinds must not be one key.
template <class T> std::string GetLoanItemKey(const T& item) { return std::string(T::kName) + ":" + item.Slug; }
std::string GetLoanItemKey(const LoanAvatarInventory& avatar) { return avatar.avatarId; }

std::optional<DateTime> EndOfLoan(const InventoryItem& item) { return item.Expiry.Time; }
// An avatar without an id has no key to be found by, so it doesn't count as a loan.
std::optional<DateTime> EndOfLoan(const LoanAvatarInventory& avatar) {
    return avatar.avatarId.empty() ? std::nullopt : avatar.GetExpiresAt();
}

// Compares keys only, so a loan is found even if its end time has changed.
template <class T> auto FindLoan(std::vector<T>& loans, const T& item) {
    return std::ranges::find(loans, GetLoanItemKey(item), [](auto& loan) { return GetLoanItemKey(loan); });
}

/// The loans among the items; of several with one key, that which ends last.
template <class T> std::vector<T> LatestLoans(const std::vector<T>& items) {
    std::vector<T> loans;
    for (auto& item : items) {
        if (!EndOfLoan(item)) continue;
        // Of two entries with one key that end at 10:00 and 12:00, the one of 12:00 is kept,
        // whichever comes first. With equal ends the first one stays.
        if (auto known = FindLoan(loans, item); known == loans.end())
            loans.push_back(item);
        else if (EndOfLoan(item) > EndOfLoan(*known))
            *known = item;
    }
    return loans;
}

}  // namespace

// Filters on each read, so callers can rely on every loan having an end time and every key
// occurring once.
template <class T> std::vector<T> StoredLoans<T>::Get() {
    const Json& stored = foundation::Data<typename LoanField<T>::type>();
    std::vector<T> loans;
    if (stored.IsList()) engine::ReadValue(stored, loans, /*lenient=*/true);
    return LatestLoans(loans);
}

template <class T> void StoredLoans<T>::Set(const std::vector<T>& loans) {
    using Field = typename LoanField<T>::type;
    const Json list = engine::ToJson(loans);
    // Compared first, because the avatar pass writes its list on every call, mostly without a
    // change.
    if (list != foundation::Data<Field>()) foundation::SetData<Field>(list);
}

// Only the key has to match. That lets a caller end an avatar's loan with nothing but its id.
template <class T> void StoredLoans<T>::Remove(const T& loan) {
    auto loans = Get();
    if (auto found = FindLoan(loans, loan); found != loans.end()) loans.erase(found);
    Set(loans);
}

// Defined here, where CountdownTimer is a complete type: the header only declares it, yet the map
// owns such timers.
LoanItemExpirationWatcher::LoanItemExpirationWatcher() = default;
LoanItemExpirationWatcher::~LoanItemExpirationWatcher() = default;

void LoanItemExpirationWatcher::Watch(const std::string& key, DateTime end, engine::Callback<void()> onExpired) {
    foundation::LogInfo("LOAN ITEM: Watching {} until {}", key, foundation::FormatDateTime(end));
    auto& timer = timers_[key] = engine::Make<CountdownTimer>();
    timer->Start(end, {}, std::move(onExpired));
}

void LoanItemExpirationWatcher::StopWatching(const std::string& key) { timers_.erase(key); }
void LoanItemExpirationWatcher::StopAll() { timers_.clear(); }

template <class T> void LoanItemExpirationRegistrar::SaveLoanItems(const std::vector<T>& items) {
    auto loans = StoredLoans<T>::Get();
    for (auto& item : items) {
        // An entry with an id and no end time is owned for good, which ends a stored loan of the
        // same key. With an Id of 0 it proves nothing, and the loan stays.
        const bool isOwnedNow = item.Id != 0 && !EndOfLoan(item);
        if (auto known = FindLoan(loans, item); isOwnedNow && known != loans.end()) loans.erase(known);
    }
    // The new entry wins over the stored one even if it ends earlier: 12:00 in the store becomes
    // 11:00. The later end is preferred only within one list.
    for (auto& fresh : LatestLoans(items)) {
        if (auto known = FindLoan(loans, fresh); known == loans.end())
            loans.push_back(fresh);
        else
            *known = fresh;
    }
    StoredLoans<T>::Set(loans);
}

template <class T> void LoanItemExpirationRegistrar::AddWatchersForSavedLoanItems() {
    if (!foundation::Utility::IsServerTimeKnown()) return;
    // The loop runs over a copy, because Watch may report an ended loan at once, and that changes
    // the store.
    for (auto& item : StoredLoans<T>::Get()) {
        const std::string key = GetLoanItemKey(item);
        const DateTime end = *EndOfLoan(item);
        // The exchange notes the new end and returns the old one. A loan that is already watched
        // until 10:00 is skipped, so repeated calls don't restart it; if its end moves to 12:00,
        // it gets a new countdown.
        if (std::exchange(watched_[key], end) == end) continue;
        watcher_->Watch(key, end, {this, [this, item] { ReportExpiration(item); }});
    }
}

void LoanItemExpirationRegistrar::AddWatchersForLoanAvatars() {
    // Avatars don't pass through SaveLoanItems, so writing back the filtered list is what rids the
    // store of entries without an end and of doubles.
    StoredLoans<LoanAvatarInventory>::Set(StoredLoans<LoanAvatarInventory>::Get());
    AddWatchersForSavedLoanItems<LoanAvatarInventory>();
}

void LoanItemExpirationRegistrar::StopWatchingLoanAvatar(const LoanAvatarInventory& avatar) {
    watcher_->StopWatching(GetLoanItemKey(avatar));
    // Must go with the countdown. If it stayed, a later loan with the same end would be taken for
    // watched and get no countdown.
    watched_.erase(GetLoanItemKey(avatar));
}

void LoanItemExpirationRegistrar::ResetWatchers() {
    watcher_->StopAll();
    watched_.clear();
}

template <class T> void LoanItemExpirationRegistrar::ReportExpiration(const T& item) {
    auto loans = StoredLoans<T>::Get();
    const auto stored = FindLoan(loans, item);
    if (stored == loans.end() || EndOfLoan(*stored) != EndOfLoan(item)) return;  // bought or extended meanwhile
    // Key and end together stand for one expiry, so an extended loan is announced again at its new
    // end. One that was already reported, but was saved again from a list that still had it, is
    // only removed.
    if (reported_.emplace(GetLoanItemKey(item), *EndOfLoan(item)).second)
        foundation::Raise(LoanItemExpiredEvent<T>(item), this);
    else
        StoredLoans<T>::Remove(item);
}

// The templates are defined in this file, so the kinds that other files use must be instantiated
// here or they won't link. Avatars need only StoredLoans, since their countdowns are set through
// AddWatchersForLoanAvatars.
#define INSTANTIATE_LOANS(T)                                                         \
    template struct StoredLoans<T>;                                                  \
    template void LoanItemExpirationRegistrar::SaveLoanItems(const std::vector<T>&); \
    template void LoanItemExpirationRegistrar::AddWatchersForSavedLoanItems<T>();
INSTANTIATE_LOANS(Sticker)
INSTANTIATE_LOANS(Coupon)
INSTANTIATE_LOANS(Decorative)
INSTANTIATE_LOANS(TableItem)
#undef INSTANTIATE_LOANS
template struct StoredLoans<LoanAvatarInventory>;

}  // namespace inventory
