#include "matchside/feedback/match_feedback_option_item_view.h"

#include "assets/images/remote_image.h"

using namespace engine;

namespace matchside {

const TypeOf<MatchFeedbackOptionItemView> MatchFeedbackOptionItemView::type{
    "Features.MatchFeedback.MatchFeedbackOptionItemView",
    {Field("button", &MatchFeedbackOptionItemView::button),
     Field("background", &MatchFeedbackOptionItemView::background), Field("icon", &MatchFeedbackOptionItemView::icon),
     Field("label", &MatchFeedbackOptionItemView::label), Field("tick", &MatchFeedbackOptionItemView::tick),
     Field("body", &MatchFeedbackOptionItemView::body), Field("group", &MatchFeedbackOptionItemView::group)}};

void MatchFeedbackOptionItemView::Bind(const MatchFeedbackOption& option, const Sprite& fallbackIcon, bool selected,
                                       Color pickTint, Callback<void()> clicked) {
    button->SetClick(this, std::move(clicked));
    label->SetText(option.Title);
    background->color = pickTint;
    SetSelected(selected);
    const auto showFallback = [this, fallbackIcon] { assets::RemoteImage::SetSpriteNow(*icon, fallbackIcon); };
    showFallback();
    if (!option.Icon.empty()) assets::RemoteImage::SetRemoteImage(*icon, option.Icon, {}, {this, showFallback});
}

void MatchFeedbackOptionItemView::SetSelected(bool selected) {
    background->GetNode().SetActive(selected);
    tick->SetActive(selected);
}

void MatchFeedbackOptionItemView::Punch() {
    punch_.Kill(true);
    punch_ = Tween::PunchScale(*body, {0.06, 0.06}, 0.2, 6, 0.6).SetRealTime();
}

void MatchFeedbackOptionItemView::PlayEnter(double delay, double fromX) {
    StopEnter();
    body->rect.position.x = fromX;
    group->alpha = 0;
    enter_ = Sequence(*this)
                 .Insert(delay, Tween::MoveX(*body, 0, 0.26).SetEase(Ease::OutCubic))
                 .Insert(delay, Tween::Fade(*group, 1, 0.18))
                 .SetRealTime();
}

void MatchFeedbackOptionItemView::StopEnter() {
    enter_.Kill();
    if (!body || !group) return;  // the scene is ending
    body->rect.position.x = 0;
    group->alpha = 1;
}

}  // namespace matchside
