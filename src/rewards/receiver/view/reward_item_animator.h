#pragma once
#include "rewards/receiver/view/reward_animation_timings.h"
#include "rewards/receiver/view/reward_hud.h"
#include "rewards/receiver/view/reward_item_views.h"

namespace rewards {

struct RewardTweenPlayback {
    /// Awaits a tween, which runs `fastForwardTimeScale` times as fast once the player hurries. When the playback ends,
    /// the tween is stopped and the wait is cancelled; a tween that is stopped otherwise ends the wait normally.
    static engine::Task<> PlayAsync(engine::Tween tween, AnimationPlayback& playback, double fastForwardTimeScale);
};

/// The rewards' motion. Only the awaited steps are hurried by a tap; the lights around an item keep their pace, and end
/// with its view.
class RewardItemAnimator {
public:
    using Views = std::vector<engine::Ref<VornRewardItemView>>;
    using Section = HudSectionOverlayLifter::LiftHandle;
    explicit RewardItemAnimator(const RewardAnimationTimings& timings) : timings_(timings.Clamped()) {}

    void ArrangeAroundCenter(const Views& views, const engine::Node& centerAnchor) const;
    engine::Task<> PlayIntroAsync(VornRewardPresentationRootView& root, const Views& views,
                                  AnimationPlayback& playback) const;
    engine::Task<> MoveToCenterAsync(VornRewardItemView& view, const engine::Node& centerAnchor,
                                     AnimationPlayback& playback) const;
    engine::Task<> EmphasizeAsync(VornRewardItemView& view, AnimationPlayback& playback) const;
    engine::Task<> FlyToAsync(VornRewardItemView& view, engine::Vec2 worldPosition, AnimationPlayback& playback) const;
    engine::Task<> HideAsync(VornRewardItemView& view, AnimationPlayback& playback) const;
    engine::Task<> PlayOutroAsync(VornRewardPresentationRootView& root) const;

    engine::Task<> RevealSectionAsync(const Section& section, AnimationPlayback& playback) const;
    engine::Task<> HoldSectionAsync(bool isCurrency, AnimationPlayback& playback) const;
    engine::Task<> HideSectionAsync(const Section& section, AnimationPlayback& playback) const;
    static void KillSection(const Section& section);

private:
    engine::Task<> Play(engine::Tween tween, AnimationPlayback& playback) const;
    double ComputeSafeCircleRadius(const engine::Node& centerAnchor) const;
    double ComputeEffectiveRadius(std::size_t count, double safeRadius) const;

    void StartCenterGlow(VornRewardItemView& view, double delay) const;
    void StartSunburst(engine::Image& layer, double rotation, double degreesPerSecond, double delay) const;
    void StartSunburstGlow(RewardGlow& glow, double delay) const;
    void InsertSunburstPulse(engine::Sequence& move, engine::Image& layer, double variance) const;
    void InsertHighlightBurst(engine::Sequence& move, engine::Image& burst) const;
    void InsertHighlightGlow(engine::Sequence& move, RewardGlow& glow) const;

    RewardAnimationTimings timings_;
};

}  // namespace rewards
