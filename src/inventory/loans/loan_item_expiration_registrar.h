#pragma once
#include <map>
#include <set>

#include "foundation/data/loan_avatar_inventory.h"
#include "foundation/services/event_manager.h"
#include "inventory/screen/model/items.h"

namespace inventory {

class CountdownTimer;

/// A loan has ended. T is one of the four kinds of items, or a LoanAvatarInventory.
template <class T> struct LoanItemExpiredEvent : foundation::GameEvent {
    explicit LoanItemExpiredEvent(T item) : item(std::move(item)) {}
    T item;
};

/// The loans as the device has stored them, for the same kinds of T.
template <class T> struct StoredLoans {
    static std::vector<T> Get();
    static void Set(const std::vector<T>& loans);
    static void Remove(const T& loan);
};

/// One countdown for each key.
class LoanItemExpirationWatcher final : public engine::Object {
public:
    LoanItemExpirationWatcher();
    ~LoanItemExpirationWatcher() override;

    /// Replaces the key's countdown. For a time that has passed, `onExpired` runs at once.
    void Watch(const std::string& key, foundation::DateTime end, engine::Callback<void()> onExpired);
    void StopWatching(const std::string& key);
    void StopAll();

private:
    std::map<std::string, engine::Own<CountdownTimer>> timers_;
};

/// Keeps the stored loans up to date, watches them, and raises one LoanItemExpiredEvent for each end.
class LoanItemExpirationRegistrar final : public engine::Object {
public:
    /// Merges the server's list into the stored one. A loan that it no longer lists stays until it is announced.
    template <class T> void SaveLoanItems(const std::vector<T>& items);
    /// Nothing before the server's time is known: by a wrong clock, loans would end that still run.
    template <class T> void AddWatchersForSavedLoanItems();
    void AddWatchersForLoanAvatars();
    void StopWatchingLoanAvatar(const foundation::LoanAvatarInventory& avatar);
    /// What was reported stays reported.
    void ResetWatchers();

private:
    template <class T> void ReportExpiration(const T& item);

    engine::Own<LoanItemExpirationWatcher> watcher_ = engine::Make<LoanItemExpirationWatcher>();
    std::map<std::string, foundation::DateTime> watched_;
    std::set<std::pair<std::string, foundation::DateTime>> reported_;
};

}  // namespace inventory
