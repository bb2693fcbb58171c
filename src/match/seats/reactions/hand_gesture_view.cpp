/*
 * Remembers which hand to show, loads it and plays the gesture on it. A figure with its own
 * animation skips the loading.
 */
#include "match/seats/reactions/hand_gesture_view.h"

#include "match/core/assets/cosmetics.h"

using namespace engine;

namespace match {

const TypeOf<HandGestureView> HandGestureView::type{
    "Vorn.HandGestureView",
    {Base<VornView>(), Field("skeletonGraphic", &HandGestureView::skeletonGraphic),
     Field("gesture", &HandGestureView::gesture), Field("ownAnimation", &HandGestureView::ownAnimation)}};

void HandGestureView::SetHand(const std::string& handId) {
    // The id is stored only when the first two checks pass, and the same id again starts no second
    // load.
    if (!ownAnimation.empty() || handId.empty() || std::exchange(hand_, handId) == handId) return;
    Load(handId).Forget();
}

Task<> HandGestureView::Load(std::string handId) {
    const auto hand = co_await foundation::ServiceLocator::Find<assets::HandAssetService>().Load(handId);
    // If B was set while A was loading, A's late result is dropped. A hand already on show isn't
    // replayed.
    if (hand && handId == hand_ && skeletonGraphic->Data() != hand.SkeletonDataAsset) PlayGesture();
}

void HandGestureView::PlayGesture() {
    const std::string animation = ownAnimation.empty()
                                      ? HandSkeletonBinder::Apply(*skeletonGraphic, hand_, gesture)
                                      : HandSkeletonBinder::FindAnimation(*skeletonGraphic, ownAnimation);
    if (!animation.empty()) skeletonGraphic->Play(animation, false);
}

}  // namespace match
