#pragma once
#include "foundation/services/service_locator.h"
#include "foundation/settings/restriction_service.h"

namespace foundation {

/// Those from Notebook on are off in a restricted build, too.
enum class Feature { Inventory, AdvanceSupporter, Gifting, InGameShop, Clan, Notebook, Pinging, BottomActionPanel };

/// Whether the server's configuration has a feature on; off until it has said so. Each is a service, so that any screen
/// may ask:
///
///     if (ServiceLocator::Find<GiftingFeatureActivationService>().IsActive()) ...
template <Feature feature> class FeatureSwitch final : public engine::Object, public Service {
public:
    void SetFeatureActivationState(bool isActive) { active_ = isActive; }
    bool IsActive() const { return active_ && !(feature >= Feature::Notebook && Restricted()); }

private:
    static bool Restricted() {
        auto* service = ServiceLocator::TryFind<RestrictionService>();
        return service && service->IsRestricted();
    }
    bool active_ = false;
};
using InventoryFeatureActivationService = FeatureSwitch<Feature::Inventory>;
using AdvanceSupporterActivationService = FeatureSwitch<Feature::AdvanceSupporter>;
using GiftingFeatureActivationService = FeatureSwitch<Feature::Gifting>;
using InGameShopActivationService = FeatureSwitch<Feature::InGameShop>;
using ClanActivationService = FeatureSwitch<Feature::Clan>;
using NotebookActivationService = FeatureSwitch<Feature::Notebook>;
using PingingActivationService = FeatureSwitch<Feature::Pinging>;
using BottomActionPanelActivationService = FeatureSwitch<Feature::BottomActionPanel>;

}  // namespace foundation
