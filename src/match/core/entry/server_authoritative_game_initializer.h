#pragma once
#include "foundation/services/state_service.h"
#include "match/core/entry/feature_initializer.h"

namespace match {

/// What matches are built from; set when the game starts.
struct MatchSetup final : foundation::StateService<MatchSetup> {
    FeatureInitializerRepository featureInitializerRepository;
};

/// Starts the match's scene: joins the match, then builds its features, a few milliseconds a frame, while their
/// messages are queued. It runs again when the scene is reloaded.
class ServerAuthoritativeGameInitializer final : public engine::Component {
public:
    static const engine::TypeOf<ServerAuthoritativeGameInitializer> type;
    static constexpr int FeatureInitFrameBudgetMs = 8;

    bool isDevMode = false;  // builds the features and joins no match

    void OnStart() override { Start().Forget(); }
    void OnDestroy() override { objects_ = nullptr; }

private:
    engine::Task<> Start();
    engine::Task<bool> InitializeFeatures();
    void CloseGameScene();

    engine::Own<MatchObjects> objects_;
};

}  // namespace match
