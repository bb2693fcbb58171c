#pragma once
#include "match/core/assets/cosmetics.h"
#include "match/core/entry/match_objects.h"
#include "match/core/views/seat_views.h"
#include "match/seats/reactions/hand_gesture_view.h"
#include "match/transport/contract/flow.h"

namespace match {

/// A thumb at the seat of who has reacted to the speaker.
class OtherLikeAndDislikeView : public HandGestureView {
public:
    static const engine::TypeOf<OtherLikeAndDislikeView> type;
    static constexpr bool standsOut = true;
    /// For so many seconds from now, however long it has been up.
    void Show(double coolDown);
    void Hide();

private:
    void Grow();
    engine::Ref<engine::Node> content;
    bool grows = true;  // and shrinks; otherwise it is there and gone at once
};

class OtherLikeView final : public OtherLikeAndDislikeView {
public:
    static const engine::TypeOf<OtherLikeView> type;
};
class OtherDislikeView final : public OtherLikeAndDislikeView {
public:
    static const engine::TypeOf<OtherDislikeView> type;
};

/// Shows each thumb as it is raised. Replayed ones are ignored.
template <class Reaction, class Thumb> class ThumbPresenter : public engine::Object {
public:
    void Present(const GeneralResponseModel<Reaction>& reaction) {
        const int player = reaction.response.PlayerId;
        if (!seats_->TryGetView<PlayerInfoParentView>(player)) return;
        auto& thumb = seats_->GetOrCreateView<Thumb>(player);
        thumb.SetHand(HandItemResolver::GetHandUrl(*model_, player));
        thumb.Show(COOL_DOWN);
    }
    void Present(const RejoinResponseModel<Reaction>&) {}

private:
    static constexpr double COOL_DOWN = 2;
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

class OtherLikePresenter final : public ThumbPresenter<PlayerLikeResponse, OtherLikeView> {};
class OtherDislikePresenter final : public ThumbPresenter<PlayerDislikeResponse, OtherDislikeView> {};

}  // namespace match
