/*
 * Declares a service component whose start and stop calls work through one shared lifetime,
 * together with a config type for the feature that adds nothing to its base.
 */
#pragma once
#include "engine/kernel/type.h"
#include "foundation/services/feature_config.h"
#include "foundation/services/game_events.h"

namespace ui {

/// Writes a line to the log once a minute. It tests no connection.
class InternetConnectionChecker final : public engine::Component,
                                        public foundation::Service,
                                        public foundation::EventListener {
public:
    static const engine::TypeOf<InternetConnectionChecker> type;
    // Starting again replaces the running loop, so the interval begins anew.
    void StartCheckingRoutine();
    void StopCheckingRoutione();

    void OnCreate() override;
    void OnStart() override;
    void OnEvent(const foundation::GameEvent& event, engine::Object* sender) override;

private:
    engine::Task<> Check();
    // Bounds the loop in Check; whatever else is bound to it would end with each start and stop.
    engine::Lifetime mustCheck{this};
};

struct InternetConnectionCheckerConfig final : foundation::BaseFeatureConfig {};

}  // namespace ui
