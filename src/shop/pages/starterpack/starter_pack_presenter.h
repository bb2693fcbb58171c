#pragma once
#include "shop/pages/starterpack/starter_pack_registry.h"

namespace shop {

/// Decides when the starter pack shows on the home screen: its icon while it is on sale, its popup once for each stage,
/// and a reminder once in a package's last day.
class StarterPackPresenter final : public engine::Object, public foundation::Service {
public:
    static constexpr const char* SeenStageIdsKey = "starter_pack_seen_stage_ids";
    StarterPackPresenter();

private:
    void OnHomeLoaded();
    void OnRegistryUpdated();
    void TrySetStarterPackMenuIcon();
    engine::Task<> OpenStarterPackPopupDelayed(engine::Node& homeScene, int stageId);
};

void InstallStarterPack();

}  // namespace shop
