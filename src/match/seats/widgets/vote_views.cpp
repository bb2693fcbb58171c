/*
 * Animates another player's raised hand in a vote. Showing starts the gesture and then pops the
 * bubble in; hiding runs the same movement backwards.
 */
#include "match/seats/widgets/vote_views.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<MyVoteOptionView> MyVoteOptionView::type{"Vorn.MyVoteOptionView", {Base<HandButtonView>()}};
const TypeOf<OtherVoteView> OtherVoteView::type{"Vorn.OtherVoteView",
                                                {Base<HandGestureView>(), Field("content", &OtherVoteView::content),

                                                 Field("backgroundBubble", &OtherVoteView::backgroundBubble)}};

void OtherVoteView::ShowVote(double fadeDuration) {
    PlayGesture();
    Pop(fadeDuration, true);
}

void OtherVoteView::HideVote(double fadeDuration) { Pop(fadeDuration, false); }

/// It turns up around the foot of its bubble, on both sides of the table away from the middle.
void OtherVoteView::Pop(double fadeDuration, bool in) {
    // A vote can be hidden while it is still popping in. Without these, old and new tweens would
    // pull at the same targets.
    Tween::Kill(*content);
    Tween::Kill(*skeletonGraphic);
    Tween::Kill(*backgroundBubble);
    Tween::FadeRender(*skeletonGraphic, in, fadeDuration / 3);
    Tween::FadeRender(*backgroundBubble, in, fadeDuration / 3);
    Tween::Scale(*content, in ? Vec2{1, 1} : Vec2{}, fadeDuration);
    // The seat's horizontal scale gives the side: 1 turns it out to -90, a mirrored -1 to 90. The
    // ease applies to this turn, not to the scaling above.
    Tween::Turn(*content, in ? 0 : -90 * GetNode().rect.scale.x, fadeDuration)
        .SetEase(in ? Ease::OutBack : Ease::InBack);
}

}  // namespace match
