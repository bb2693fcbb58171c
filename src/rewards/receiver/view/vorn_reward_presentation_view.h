/*
 * Holds what a presentation must remember between its stages: the overlay root, the item views and
 * the HUD section that each item has lifted. The stages are tasks that go on using this object and
 * the AnimationPlayback passed by reference, so both must outlive them.
 */
#pragma once
#include "rewards/receiver/view/reward_item_animator.h"
#include "rewards/receiver/view/reward_item_view_manager.h"

namespace rewards {

/// A presentation on the screen: the items lie in a circle on the overlay; then each moves to the centre and flies to
/// its section of the HUD, which is lifted above the overlay meanwhile.
class VornRewardPresentationView final : public RewardPresentationView {
public:
    VornRewardPresentationView(std::shared_ptr<PopupCanvasRewardRootProvider> rootProvider,
                               engine::Own<RewardItemViewManager> viewManager, RewardItemAnimator animator,
                               std::shared_ptr<MetaHudRewardDestinationResolver> destinations)
        : rootProvider_(std::move(rootProvider)),
          viewManager_(std::move(viewManager)),
          animator_(animator),
          destinations_(std::move(destinations)) {}

    engine::Task<> ShowIntroAsync(RewardPresentationEntries entries, AnimationPlayback& playback) override;
    engine::Task<> MoveToCenterAsync(RewardInstanceId id, AnimationPlayback& playback) override;
    engine::Task<> EmphasizeAsync(RewardInstanceId id, AnimationPlayback& playback) override;
    engine::Task<> FlyToDestinationAsync(RewardInstanceId id, RewardDestinationId destination,
                                         AnimationPlayback& playback) override;
    engine::Task<> HideAsync(RewardInstanceId id, AnimationPlayback& playback) override;
    engine::Task<> SettleAsync(RewardInstanceId id, AnimationPlayback& playback) override;
    engine::Task<> CleanupAsync() override;

private:
    using Section = HudSectionOverlayLifter::LiftHandle;
    struct Item {
        RewardItem reward;
        Section section = {};  // while the item holds it lifted
        // Set once a flight to the HUD has ended. An item that was hidden instead keeps false and
        // gets no hold in SettleAsync.
        bool arrived = false;
    };

    void LiftAndRevealSection(Item& item, AnimationPlayback& playback);
    // Does nothing when the id is gone or the item holds no section.
    engine::Task<> ReleaseSectionAsync(RewardInstanceId id, AnimationPlayback& playback);
    bool IsHeld(const Section& section) const;

    std::shared_ptr<PopupCanvasRewardRootProvider> rootProvider_;
    engine::Own<RewardItemViewManager> viewManager_;
    RewardItemAnimator animator_;
    std::shared_ptr<MetaHudRewardDestinationResolver> destinations_;
    HudSectionOverlayLifter sectionLifter_;
    // Filled by ShowIntroAsync, emptied by CleanupAsync. A section counts as held while an item in
    // here names it.
    std::map<RewardInstanceId, Item> items_;
    // Stays filled after a section is released, so one may be listed twice; CleanupAsync ends
    // their animations.
    std::vector<Section> liftedSections_;
    // Null before ShowIntroAsync and again after CleanupAsync.
    engine::Ref<VornRewardPresentationRootView> root_;
};

}  // namespace rewards
