/*
 * Plays the stages of a reward presentation and keeps a HUD section lifted while an item needs it.
 * ShowIntroAsync must run first: it sets root_ and fills items_, where the later stages look up an
 * item by its instance id. MoveToCenterAsync lifts the item's section, FlyToDestinationAsync or
 * HideAsync gives up its view, and SettleAsync lets go of the section. Several items may share one
 * section, so items_ also tells whether anyone still holds it. CleanupAsync takes down whatever is
 * left, at whichever stage the presentation stopped.
 */
#include "rewards/receiver/view/vorn_reward_presentation_view.h"

using engine::Task;

namespace rewards {

Task<> VornRewardPresentationView::ShowIntroAsync(RewardPresentationEntries entries, AnimationPlayback& playback) {
    root_ = &rootProvider_->Require();
    root_->Activate();
    std::vector<Task<>> created;
    for (auto& entry : entries) {
        items_.emplace(entry.InstanceId, Item{entry.Reward});
        created.push_back(viewManager_->CreateAsync(entry, *root_->content, playback));
    }
    co_await engine::WhenAll(std::move(created));

    RewardItemAnimator::Views views;
    for (auto& entry : entries)
        views.push_back(&viewManager_->Get(entry.InstanceId));
    animator_.ArrangeAroundCenter(views, *root_->centerAnchor);
    foundation::PlaySound(foundation::SoundType::OnLoadClaimReward);
    co_await animator_.PlayIntroAsync(*root_, views, playback);
}

Task<> VornRewardPresentationView::MoveToCenterAsync(RewardInstanceId id, AnimationPlayback& playback) {
    co_await animator_.MoveToCenterAsync(viewManager_->Get(id), *root_->centerAnchor, playback);
    LiftAndRevealSection(items_.at(id), playback);
}

void VornRewardPresentationView::LiftAndRevealSection(Item& item, AnimationPlayback& playback) {
    const Section section =
        sectionLifter_.Lift(MetaHudRewardSectionProvider::GetSection(item.reward), *root_->overlayLiftHost);
    if (!section.IsValid()) return;
    // Asked before the item takes the section; otherwise the item would count as its own holder
    // and the section would never be revealed.
    const bool revealed = IsHeld(section);
    item.section = section;
    if (revealed) return;
    liftedSections_.push_back(section);
    animator_.KillSection(section);  // an earlier item may just be hiding it
    animator_.RevealSectionAsync(section, playback).Forget();
}

Task<> VornRewardPresentationView::EmphasizeAsync(RewardInstanceId id, AnimationPlayback& playback) {
    return animator_.EmphasizeAsync(viewManager_->Get(id), playback);
}

Task<> VornRewardPresentationView::FlyToDestinationAsync(RewardInstanceId id, RewardDestinationId destination,
                                                         AnimationPlayback& playback) {
    const auto position = destinations_->TryGetWorldPosition(destination);
    // An item with no place to fly to just hides. Its arrived flag stays false, so SettleAsync
    // skips the hold.
    if (!position) co_return co_await HideAsync(id, playback);
    co_await animator_.FlyToAsync(viewManager_->Get(id), *position, playback);
    viewManager_->Release(id);
    items_.at(id).arrived = true;
}

Task<> VornRewardPresentationView::HideAsync(RewardInstanceId id, AnimationPlayback& playback) {
    co_await animator_.HideAsync(viewManager_->Get(id), playback);
    viewManager_->Release(id);
}

Task<> VornRewardPresentationView::SettleAsync(RewardInstanceId id, AnimationPlayback& playback) {
    const bool isCurrency = std::holds_alternative<CurrencyRewardItem>(items_.at(id).reward);
    if (items_.at(id).arrived) co_await animator_.HoldSectionAsync(isCurrency, playback);
    co_await ReleaseSectionAsync(id, playback);
}

Task<> VornRewardPresentationView::ReleaseSectionAsync(RewardInstanceId id, AnimationPlayback& playback) {
    if (!items_.contains(id)) co_return;  // the presentation has failed meanwhile
    // Taken off the item first, so that IsHeld sees only the other items. When two coin rewards
    // share a section, the first to settle stops at the next check and the second one hides it.
    const Section section = std::exchange(items_.at(id).section, {});
    if (!section.IsValid() || IsHeld(section)) co_return;
    co_await animator_.HideSectionAsync(section, playback);
    if (IsHeld(section)) co_return;  // the next item has lifted it again
    animator_.KillSection(section);
    sectionLifter_.Restore(section.Rect.Get());
}

// Compares rects, not items. Items without a section hold the same default handle, so callers
// check IsValid first.
bool VornRewardPresentationView::IsHeld(const Section& section) const {
    return std::ranges::any_of(items_,
                               [&](auto& item) { return item.second.section.Rect.Get() == section.Rect.Get(); });
}

Task<> VornRewardPresentationView::CleanupAsync() {
    if (root_) co_await animator_.PlayOutroAsync(*root_);
    // Emptied before the rest, so that a SettleAsync still in its hold finds its id gone and
    // returns.
    items_.clear();
    viewManager_->ReleaseAll();
    for (auto& section : std::exchange(liftedSections_, {}))
        animator_.KillSection(section);
    sectionLifter_.RestoreAll();
    if (auto root = std::exchange(root_, nullptr)) root->Deactivate();
}

}  // namespace rewards
