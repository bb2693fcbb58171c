#pragma once
#include "rewards/receiver/view/reward_overlay.h"

// Where the rewards meet the home screen's HUD. Without a HUD nothing resolves and nothing is lifted.
namespace rewards {

class MetaHudRewardDestinationResolver final : public RewardDestinationResolver {
public:
    MetaHudRewardDestinationResolver(HudItemNamesByDestination hudItemNames,
                                     std::shared_ptr<PopupCanvasRewardRootProvider> rootProvider)
        : hudItemNames_(std::move(hudItemNames)), rootProvider_(std::move(rootProvider)) {}

    bool TryResolve(const RewardDestinationId& destination) const override {
        return TryGetWorldPosition(destination).has_value();
    }
    /// The point of the overlay that lies over that item of the HUD.
    std::optional<engine::Vec2> TryGetWorldPosition(const RewardDestinationId& destination) const;

private:
    HudItemNamesByDestination hudItemNames_;
    std::shared_ptr<PopupCanvasRewardRootProvider> rootProvider_;
};

struct MetaHudRewardSectionProvider {
    /// The coin counter for coins, the gem counter for gems, the player's card for everything else; or null.
    static engine::Node* GetSection(const RewardItem& reward);
};

/// Lifts sections of the HUD above the overlay, where they keep their place and size on the screen, and puts them back.
class HudSectionOverlayLifter {
public:
    struct LiftHandle {
        engine::Ref<engine::Node> Rect;
        engine::Ref<engine::CanvasGroup> CanvasGroup;
        engine::Vec2 BaseScale;
        bool IsValid() const { return bool(Rect); }
    };

    /// A section that is lifted already stays as it is.
    LiftHandle Lift(engine::Node* section, engine::Node& overlayHost);
    void Restore(const engine::Node* section);
    void RestoreAll();

private:
    struct LiftedSection {
        LiftHandle handle;
        engine::Ref<engine::Node> placeholder;  // keeps the section's rectangle and its place among its siblings
        void Restore() const;
    };

    std::vector<LiftedSection> lifted_;
};

}  // namespace rewards
