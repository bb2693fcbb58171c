#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace matchside {

/// Fills the MatchItemContainer from the cache while that is up to date, and otherwise from the main server.
class MatchItemDataGetterRequestService final : public engine::Object, public foundation::Service {
public:
    /// After a failure the container keeps what it held.
    engine::Task<foundation::LoadOutcome> SendMatchItemDataGetterRequest();
};

}  // namespace matchside
