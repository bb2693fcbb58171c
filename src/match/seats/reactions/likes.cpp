/*
 * Shows a like or dislike for a given time and then resets it. Views that grow also shrink before
 * the reset.
 */
#include "match/seats/reactions/likes.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<OtherLikeAndDislikeView> OtherLikeAndDislikeView::type{
    "Vorn.OtherLikeAndDislikeView",
    {Base<HandGestureView>(), Field("content", &OtherLikeAndDislikeView::content),
     Field("grows", &OtherLikeAndDislikeView::grows)}};
const TypeOf<OtherLikeView> OtherLikeView::type{"Vorn.OtherLikeView", {Base<OtherLikeAndDislikeView>()}};
const TypeOf<OtherDislikeView> OtherDislikeView::type{"Vorn.OtherDislikeView", {Base<OtherLikeAndDislikeView>()}};

void OtherLikeAndDislikeView::Show(double coolDown) {
    // A new reaction during the old one starts the time afresh, and stops a shrinking that would
    // end in a reset.
    Tween::Kill(*this);
    GetNode().SetActive(true);
    if (grows) Grow();
    PlayGesture();
    // Runs alongside the growing, which takes 0.32 + 0.4 = 0.72 seconds of the time given.
    Tween::Wait(*this, coolDown).SetRealTime().OnComplete(this, [this] { Hide(); });
}

void OtherLikeAndDislikeView::Grow() {
    content->rect.scale = {0, 0};
    Sequence(*this)
        .Append(Tween::Scale(*content, {1.05, 1.05}, 0.32).SetEase(Ease::OutQuad))
        .Append(Tween::Scale(*content, {1, 1}, 0.4).SetEase(Ease::OutBack));
}

void OtherLikeAndDislikeView::Hide() {
    Tween::Kill(*this);
    if (!grows) return ResetView();
    Sequence(*this).Append(Tween::Scale(*content, {0, 0}, 0.4).SetEase(Ease::InBack)).Call(this, [this] {
        ResetView();
    });
}

}  // namespace match
