#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace supporter {

class AdvanceSupporterDataGetterRequesterService final : public engine::Object, public foundation::Service {
public:
    /// Fills the base data; false asks the start-up to try again. While the feature is off, nobody waits for it.
    engine::Task<foundation::LoadOutcome> FetchAdvanceSupportDataFromServer();
    engine::Event<> cameLate;  // the feature was off since the start, for want of a usable configuration

private:
    engine::Task<foundation::LoadOutcome> Load();

    foundation::PerAccount<bool> isOffForNow_;
};

}  // namespace supporter
