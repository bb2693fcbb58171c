#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/service_locator.h"

namespace social::clans {

/// Asks for the clan's tag as soon as the player's profile tells that they lead a clan. So a leader is reminded before
/// the tag runs out, also without a visit to the clan's page.
class LeadersTagLoader final : public engine::Object, public foundation::Service {
public:
    LeadersTagLoader();

private:
    void LoadIfNeeded();
    engine::Task<> Load();

    std::optional<engine::Task<>> loading_;
};

}  // namespace social::clans
