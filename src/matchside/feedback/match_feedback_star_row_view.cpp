/*
 * Runs the row that invites a player to rate a match, from the offer to the thanks. Offer waits
 * for the configuration and passes it to Begin, which creates a fresh session and starts the
 * animations. Taps on stars, row or button lead to the popup, which shares the session with the
 * row and reports back through callbacks. Submit closes the session, and from then on TakesInput
 * turns further taps away. Live mode adds analytics, the submitted mark and the post; a preview
 * only logs what would be posted.
 */
#include "matchside/feedback/match_feedback_star_row_view.h"

#include "engine/kernel/template.h"
#include "foundation/util/log.h"
#include "matchside/feedback/match_feedback_analytics.h"
#include "matchside/feedback/match_feedback_config_service.h"
#include "matchside/feedback/match_feedback_gate.h"
#include "matchside/feedback/match_feedback_sender.h"

using namespace engine;

namespace matchside {

const TypeOf<MatchFeedbackStarRowView> MatchFeedbackStarRowView::type{
    "Features.MatchFeedback.MatchFeedbackStarRowView",
    {Field("popupHolder", &MatchFeedbackStarRowView::popupHolder),
     Field("ratingGroup", &MatchFeedbackStarRowView::ratingGroup),
     Field("thanksGroup", &MatchFeedbackStarRowView::thanksGroup),
     Field("detailsHintText", &MatchFeedbackStarRowView::detailsHintText),
     Field("hand", &MatchFeedbackStarRowView::hand), Field("rowButton", &MatchFeedbackStarRowView::rowButton),
     Field("openButton", &MatchFeedbackStarRowView::openButton),
     Field("starsGroup", &MatchFeedbackStarRowView::starsGroup),
     Field("pulseRest", &MatchFeedbackStarRowView::pulseRest)}};

void MatchFeedbackStarRowView::OnCreate() {
    // Taken before any motion starts, because StartHand moves the hand relative to this point.
    handRest_ = hand->rect.position;
    starsGroup->tapped.Add(this, [this](int rating) { TapStar(rating); });
    rowButton->clicked.Add(this, [this] { TapRow(); });
    openButton->clicked.Add(this, [this] {
        StopAttention();
        OpenPopupNow();
    });
}

// Does nothing without a configuration service or for a match already marked as submitted. The
// rest waits for the configuration, which may be absent or disallow showing.
void MatchFeedbackStarRowView::Offer(const std::string& matchUuid) {
    auto* service = foundation::ServiceLocator::TryFind<MatchFeedbackConfigService>();
    if (!service || MatchFeedbackGate::IsSubmitted(matchUuid)) return;
    service->WhenLoaded({this, [this, matchUuid](const std::optional<MatchFeedbackConfig>& loaded) {
                             const auto* config = MatchFeedbackGate::ConfigToShow(loaded);
                             // The parent is checked here, not before the wait, since it may have
                             // been hidden meanwhile. Leaving at this point keeps the daily count
                             // untouched.
                             if (!config || !GetNode().Parent()->Active()) return;
                             MatchFeedbackDailyLimits::CountShown();
                             Begin(matchUuid, *config, Mode::Live);
                         }});
}

// Can be called again for another match: it replaces the session, hides a popup left from the last
// one, clears the stars and swaps the thanks for the rating group. Either the stars or the open
// button is visible, depending on RatingEnabled.
void MatchFeedbackStarRowView::Begin(std::string matchUuid, MatchFeedbackConfig config, Mode mode) {
    session_ = std::make_shared<MatchFeedbackSession>(std::move(matchUuid), std::move(config));
    mode_ = mode;
    GetNode().SetActive(true);
    ratingGroup->SetActive(true);
    starsGroup->GetNode().SetActive(session_->Config().RatingEnabled);
    openButton->GetNode().SetActive(!session_->Config().RatingEnabled);
    thanksGroup->SetActive(false);
    detailsHintText->SetActive(false);
    if (popup_) popup_->Hide();
    starsGroup->ShowRating(0);
    StartAttention();
    // Must follow StartAttention, which hides the hand by way of StopAttention. A preview shows
    // the hand without using up a turn of the hint's counter.
    if (mode == Mode::Preview || MatchFeedbackHandHint::Get().ConsumeAndCheck()) StartHand();
    if (IsLive()) MatchFeedbackAnalytics::Shown();
}

void MatchFeedbackStarRowView::TapStar(int rating) {
    if (!TakesInput()) return;
    StopAttention();
    session_->SetRating(rating);
    ShowRating(rating);
    OpenPopupNow();
}

// While a rating is possible but not yet given, a tap beside the stars makes them jump instead of
// opening the popup. Otherwise it opens the popup, unless the session is missing or submitted.
void MatchFeedbackStarRowView::TapRow() {
    if (TakesInput() && session_->Config().RatingEnabled && session_->Rating() == 0)
        starsGroup->Punch();
    else
        OpenPopupNow();
}

// Also the popup's ratingChanged callback, so a rating changed there is reported and shown in the
// row too.
void MatchFeedbackStarRowView::ShowRating(int rating) {
    if (IsLive()) MatchFeedbackAnalytics::Rated(rating);
    starsGroup->ShowRating(rating);
}

void MatchFeedbackStarRowView::OpenPopupNow() {
    if (!TakesInput()) return;
    // Built on the first opening and reused for later ones, each time with the current session.
    if (!popup_) popup_ = &Templates::Build<MatchFeedbackPopupView>(*popupHolder);
    const auto closed = [this] {
        if (IsLive()) MatchFeedbackAnalytics::Closed();
        detailsHintText->SetActive(true);
    };
    popup_->Open(session_, {.ratingChanged = {this, &MatchFeedbackStarRowView::ShowRating},
                            .submit = {this, &MatchFeedbackStarRowView::Submit},
                            .closed = {this, closed}});
}

// The popup's submit callback. BuildSubmission gives nothing when the choices don't meet the
// configuration or were already submitted, and then the popup is left as it is.
void MatchFeedbackStarRowView::Submit() {
    const auto submission = session_->BuildSubmission();
    if (!submission) return;
    popup_->Hide();
    if (IsLive()) {
        MatchFeedbackAnalytics::Submitted();
        // Noted without waiting for the post to finish, so that the check in Offer can turn this
        // match away meanwhile.
        MatchFeedbackGate::NoteSubmitted(submission->MatchUuid);
        MatchFeedbackSender::Send(*submission);
    } else {
        foundation::LogInfo("[MatchFeedback][PREVIEW] would POST /api/feedback/feedback/ {}",
                            MatchFeedbackSender::ToJson(*submission).Text());
    }
    StopAttention();
    ratingGroup->SetActive(false);
    thanksGroup->SetActive(true);
    // Starts small so that the tween to full size is visible as a pop.
    thanksGroup->rect.scale = {0.85, 0.85};
    Tween::Scale(*thanksGroup, {1, 1}, 0.3).SetEase(Ease::OutBack).SetRealTime();
}

// Stops the old animations first, so a second call doesn't leave two pulses running on the same
// nodes.
void MatchFeedbackStarRowView::StartAttention() {
    StopAttention();
    Sequence pulse(*this);
    if (session_->Config().RatingEnabled) {
        starsGroup->AddPulse(pulse);
    } else {
        pulse.Append(Tween::Scale(openButton->GetNode(), {1.08, 1.08}, 0.25).SetEase(Ease::OutQuad));
        pulse.Append(Tween::Scale(openButton->GetNode(), {1, 1}, 0.3).SetEase(Ease::InOutQuad));
    }
    // The rest belongs to the loop. For the button, a round lasts 0.25 + 0.3 + 1.2 = 1.75 seconds
    // with the default pulseRest.
    attention_ = pulse.AppendWait(pulseRest).SetLoops(-1).SetRealTime();
}

void MatchFeedbackStarRowView::StartHand() {
    hand->SetActive(true);
    // A motion killed halfway leaves the hand off its place, so it is put back before the new
    // loop.
    hand->rect.position = handRest_;
    handMotion_ = Sequence(*this)
                      .Append(Tween::Move(*hand, handRest_ + Vec2{-12, 18}, 0.35).SetEase(Ease::OutQuad))
                      .Append(Tween::Move(*hand, handRest_, 0.2).SetEase(Ease::InQuad))
                      .Join(Tween::PunchScale(*hand, {-0.12, -0.12}, 0.2, 1, 0))
                      .AppendWait(0.6)
                      .SetLoops(-1)
                      .SetRealTime();
}

// The tweens are killed before the values are reset; otherwise they could overwrite the resting
// scale and glow.
void MatchFeedbackStarRowView::StopAttention() {
    attention_.Kill();
    handMotion_.Kill();
    starsGroup->ResetPulse();
    openButton->GetNode().rect.scale = {1, 1};
    hand->SetActive(false);
}

}  // namespace matchside
