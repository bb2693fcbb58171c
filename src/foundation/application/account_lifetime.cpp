/*
 * Keeps in one shared session what must stop with the account: a lifetime, callbacks and weak
 * links to outcomes. The public functions hand these out or add to them. EndAccount works through
 * them in a fixed order.
 */
#include "foundation/application/account_lifetime.h"

#include "engine/device/store.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/services/state_service.h"

namespace foundation {
namespace {

struct AccountSession final : StateService<AccountSession> {
    engine::Lifetime lifetime{this};
    engine::Event<> ended;
    std::vector<std::weak_ptr<engine::OutcomeBase>> outcomes;
};

/// A result that came in this very frame has not reached its waiter yet, and must not.
void Cancel(engine::OutcomeBase& outcome) {
    if (outcome.seen) return;
    outcome.Finish();
    outcome.error = std::make_exception_ptr(engine::Cancelled());
}

void EraseAllData() {
    engine::Preferences::Clear();
    engine::Secrets::Clear();
    ServiceLocator::Find<DataManager>().ResetAll();
}

}  // namespace

engine::Lifetime& AccountLifetime() { return AccountSession::Get().lifetime; }

void WhenAccountEnds(engine::Callback<void()> callback) { AccountSession::Get().ended.Add(std::move(callback)); }

void CancelWithAccount(const std::shared_ptr<engine::OutcomeBase>& outcome) {
    engine::AddPruned(AccountSession::Get().outcomes, {outcome}, [](auto& known) { return !known.expired(); });
}

// The leave is raised first, while lifetime and data still stand, and the end callbacks come last,
// when the data are reset.
void EndAccount(Erase erase) {
    Raise(AccountIsLeaving());
    auto& session = AccountSession::Get();
    session.lifetime.End();
    // The list is swapped for an empty one first, so an outcome added while these are cancelled
    // does not disturb the loop.
    for (auto& known : std::exchange(session.outcomes, {}))
        if (auto outcome = known.lock()) Cancel(*outcome);
    ServiceLocator::Find<DataManager>().ResetAccountData();
    if (erase == Erase::AllData) EraseAllData();
    session.ended.Raise();
}

}  // namespace foundation
