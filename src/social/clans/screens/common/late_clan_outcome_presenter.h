#pragma once
#include "engine/kernel/task.h"
#include "social/clans/actions/notifiers.h"

namespace social::clans {

/// Tells how an action has ended that took so long that the player was let go: in a toast, wherever the player is by
/// then.
class LateClanOutcomePresenter final : public engine::Object, public foundation::Service {
public:
    LateClanOutcomePresenter();

private:
    void Present(const LateClanOutcome& outcome);
};

}  // namespace social::clans
