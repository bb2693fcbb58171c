/*
 * Two panels share one slot, and two flags, one for the count and one for the offer, decide what
 * it shows. A setter that really changes its flag ends the running animation and starts over from
 * a settled pose. With the offer on, a loop types its label and then, if there is a count too,
 * flips between the panels on real time. Moving frames and resting poses are drawn by the same
 * function, so a pose is just a flip at progress 1.
 */
#include "match/live/vip/observer_count_view.h"

#include "engine/kernel/utf8.h"
#include "engine/motion/tween.h"
#include "match/flow/header/typed_text.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"

using namespace engine;
using RemoteTimings = matchside::ReduvOdVipRemoteConfigCache;

namespace match {

const TypeOf<ObserverCountView> ObserverCountView::type{
    "Vorn.ObserverCountView",
    {Base<VornView>(), Field("countRoot", &ObserverCountView::countRoot),
     Field("countText", &ObserverCountView::countText), Field("ctaRoot", &ObserverCountView::ctaRoot),
     Field("ctaLabel", &ObserverCountView::ctaLabel), Field("ctaButton", &ObserverCountView::ctaButton)}};

void ObserverCountView::SetCount(int presentCount) {
    countText->SetKey("match_vip.watching", {utf8::PersianDigits(std::to_string(presentCount))});
}

void ObserverCountView::SetVisible(bool visible) {
    // The exchange hands back the old value, so repeating the same value leaves a running
    // animation alone.
    if (std::exchange(countVisible_, visible) != visible) Restart();
}

void ObserverCountView::SetCtaAvailable(bool available) {
    if (std::exchange(ctaAvailable_, available) != available) Restart();
}

void ObserverCountView::ResetView() {
    // The flags are cleared directly, not through the setters, so that there is one restart and it
    // comes even if both were already off.
    countVisible_ = false;
    ctaAvailable_ = false;
    SetCount(0);
    Restart();
}

void ObserverCountView::Restart() {
    // The old animation ends before the pose is set, or its next step could draw over it.
    animation_.End();
    GetNode().SetActive(countVisible_ || ctaAvailable_);
    ShowPose(ctaAvailable_ ? Pose::CallToAction : Pose::Count);
    if (ctaAvailable_) PlayCallToAction(animation_).Forget();
}

/// Without a count, the offer just stays.
Task<> ObserverCountView::PlayCallToAction(Lifetime& animation) {
    constexpr double kSecondsPerLetter = 0.045;
    constexpr int kDwellSeconds = 4, kIntervalSeconds = 20;
    for (;;) {
        auto typing =
            TypeText(ctaText_, kSecondsPerLetter, {this, [this](std::string text) { ctaLabel->SetText(text); }});
        typing.StopWith(animation);
        co_await typing;
        if (!countVisible_) co_return;
        co_await RealSeconds(RemoteTimings::GetCtaDwellSeconds(kDwellSeconds));
        co_await FlipTo(Pose::Count, animation);
        co_await RealSeconds(RemoteTimings::GetCtaIntervalSeconds(kIntervalSeconds));
        // Emptied while its panel is hidden, so the offer flips in blank and the old text isn't
        // seen before the typing begins.
        ctaLabel->SetText("");
        co_await FlipTo(Pose::CallToAction, animation);
    }
}

Task<> ObserverCountView::FlipTo(Pose pose, Lifetime& animation) {
    constexpr double kFlipSeconds = 0.35, kShortestFlip = 0.01;
    // The floor keeps a configured zero or negative time from reaching the tween.
    const double seconds = std::max(kShortestFlip, RemoteTimings::GetAnimationSeconds(kFlipSeconds));
    co_await Tween::Steps(animation, seconds, [this, pose](double progress) { ShowFlip(pose, progress); })
        .SetRealTime()
        .Finished();
    ShowPose(pose);
}

/// The target rises from below and grows, while the other leaves upwards.
void ObserverCountView::ShowFlip(Pose target, double progress) {
    constexpr double kFlipSlidePixels = 14, kFlipMinScale = 0.85;
    // The place is given by away: 0 is at rest, -1 fully below, 1 fully above. Halfway, OutQuad
    // turns 0.5 into 0.75: the target has away -0.25, so y -3.5 and scale 0.9625, and the other
    // has 0.75, so y 10.5 and scale 0.8875. Both have alpha 0.5, as the fade follows the plain
    // progress.
    auto place = [](CanvasGroup& root, double alpha, double away) {
        const double scale = std::lerp(1.0, kFlipMinScale, std::abs(away));
        root.alpha = alpha;
        // At progress 1 the leaving panel has alpha 0 and is switched off, so its button can't be
        // pressed unseen.
        root.GetNode().SetActive(alpha > 0);
        root.GetNode().rect.position.y = kFlipSlidePixels * away;
        root.GetNode().rect.scale = {scale, scale};
    };
    const double eased = Eased(Ease::OutQuad, progress);
    place(target == Pose::Count ? *countRoot : *ctaRoot, progress, eased - 1);
    place(target == Pose::Count ? *ctaRoot : *countRoot, 1 - progress, eased);
}

void ObserverCountView::ShowPose(Pose pose) { ShowFlip(pose, 1); }

}  // namespace match
