#pragma once
#include "matchside/feedback/match_feedback_popup_view.h"

namespace matchside {

/// The invitation to rate a match. It pulses until it is touched, opens the popup, and in the end says thanks.
class MatchFeedbackStarRowView final : public engine::Component {
public:
    static const engine::TypeOf<MatchFeedbackStarRowView> type;
    enum class Mode { Live, Preview };  // a preview counts, reports and sends nothing

    /// Stays hidden unless the server's configuration and today's limits allow it.
    void Offer(const std::string& matchUuid);
    void Begin(std::string matchUuid, MatchFeedbackConfig config, Mode mode);
    void OpenPopupNow();
    void OnCreate() override;

    engine::Ref<engine::Node> popupHolder;  // fills the screen

private:
    bool TakesInput() const { return session_ && !session_->IsSubmitted(); }
    void TapStar(int rating);
    void TapRow();
    void ShowRating(int rating);
    void Submit();
    void StartAttention();
    void StartHand();
    void StopAttention();
    bool IsLive() const { return mode_ == Mode::Live; }

    engine::Ref<engine::Node> ratingGroup, thanksGroup, detailsHintText, hand;
    engine::Ref<engine::Button> rowButton, openButton;
    engine::Ref<MatchFeedbackStars> starsGroup;
    double pulseRest = 1.2;

    std::shared_ptr<MatchFeedbackSession> session_;
    engine::Ref<MatchFeedbackPopupView> popup_;
    engine::Tween attention_, handMotion_;
    engine::Vec2 handRest_;
    Mode mode_{};
};

}  // namespace matchside
