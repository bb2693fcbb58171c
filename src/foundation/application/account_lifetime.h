#pragma once
#include "engine/kernel/task.h"

namespace foundation {

/// Ends when the account leaves the device: sign-out, switch, deleted account, wipe. Then it begins again for the next.
///
///     Poll().StopWith(AccountLifetime());                     // a task
///     socket->received.Add(&AccountLifetime(), ...);          // a callback
///     PerAccount<std::vector<Package>> packages_;             // a cache
///     WhenAccountEnds({this, &ClanSocket::Disconnect});       // anything else
///
/// Requests with the access token are bound to it already: once it has ended their callbacks are not called, and
/// whoever awaits them is cancelled. So are the data fields of the account, see kPerAccount.
engine::Lifetime& AccountLifetime();

/// Calls `callback` at the end of each account, as long as its owner lives. The stored data are reset by then; to send
/// a last request with the account's token, listen to AccountIsLeaving.
void WhenAccountEnds(engine::Callback<void()> callback);

/// Cancels the task of this outcome when the account ends, unless its result has been taken by then.
void CancelWithAccount(const std::shared_ptr<engine::OutcomeBase>& outcome);

enum class Erase { AccountData, AllData };
/// Forgets the account, as if nobody had signed in on this device.
void EndAccount(Erase erase = Erase::AccountData);

/// A value that belongs to the account: the next account finds a new T.
template <class T> class PerAccount {
public:
    T& operator*() { return Current(); }
    const T& operator*() const { return Current(); }
    T* operator->() { return &Current(); }
    const T* operator->() const { return &Current(); }

private:
    T& Current() const {
        if (!account_.Alive()) {
            value_ = T();
            account_ = AccountLifetime().Life();
        }
        return value_;
    }

    mutable T value_{};
    mutable engine::LifeMark account_;
};

}  // namespace foundation
