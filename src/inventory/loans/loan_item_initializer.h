#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace inventory {

/// Tracks the account's loans. It asks the server for them whenever the home scene loads, and after each change.
class InventoryLoanItemInitializer final : public engine::Object, public foundation::Service {
public:
    InventoryLoanItemInitializer();
    ~InventoryLoanItemInitializer() override;

    /// Call it after a purchase, a gift or a prize.
    void NotifyInventoryChanged();
    /// The player now owns these avatars for good: their loans are over.
    void RegisterPermanentAvatars(const std::vector<std::string>& avatarIds);
    /// Stops all countdowns and forgets what is still to be told.
    void ResetAccountScopedState();

private:
    class Tracking;
    Tracking& CurrentTracking();

    engine::Own<Tracking> tracking_;  // ends with the account
};
using LoanItemInitializer = InventoryLoanItemInitializer;

}  // namespace inventory
