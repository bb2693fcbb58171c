#pragma once
#include "match/core/entry/feature_initializer.h"

namespace match {

/// The beginning of the match's scene: joins the match, then builds its features while their messages wait, a few
/// milliseconds a frame. A scene that is loaded again does all of it again.
class ServerAuthoritativeGameInitializer final : public engine::Component {
public:
    static const engine::TypeOf<ServerAuthoritativeGameInitializer> type;
    static constexpr int FeatureInitFrameBudgetMs = 8;
    static inline FeatureInitializerRepository
        featureInitializerRepository;  // what matches have; set at the game's start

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
