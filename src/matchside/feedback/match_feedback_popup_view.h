#pragma once
#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "engine/view/text_input.h"
#include "matchside/feedback/match_feedback_option_item_view.h"
#include "matchside/feedback/match_feedback_session.h"
#include "matchside/feedback/match_feedback_stars.h"

namespace matchside {

/// One of the popup's two tabs, with the count of its selected options.
class MatchFeedbackTabView final : public engine::Component {
public:
    static const engine::TypeOf<MatchFeedbackTabView> type;
    void ShowChosen(bool chosen, double seconds);
    void ShowCount(int count);

    engine::Ref<engine::Button> button;
    engine::Color tint, pickColor;  // of the options' container, and of a selected option
    engine::Sprite genericIcon;

private:
    engine::Ref<engine::Panel> background;
    std::string activeStyle = "tab", inactiveStyle = "tab.idle";
    engine::Ref<engine::Label> label, badgeText;
    engine::Ref<engine::Node> badge;
    engine::Color activeTextColor, inactiveTextColor;
    double idleBrightness = 0.7;
};

/// The stars again, what was weak and what was strong, and a comment. All choices are kept in the session.
class MatchFeedbackPopupView final : public engine::Component {
public:
    static const engine::TypeOf<MatchFeedbackPopupView> type;  // its operation: Close
    struct Actions {
        engine::Callback<void(int)> ratingChanged;
        engine::Callback<void()> submit, closed;
    };
    void Open(std::shared_ptr<MatchFeedbackSession> session, Actions actions);
    void Hide();
    void Close();  // also calls `closed`

    void OnCreate() override;
    void OnFrame(double) override;

private:
    enum class Animate { No, Yes };
    MatchFeedbackTabView& ViewOf(MatchFeedbackTab tab) const;
    void ShowTab(MatchFeedbackTab tab, Animate animate);
    void BindCells(Animate animate);
    void SizeOptionsArea(int options);
    engine::Sprite FallbackIcon(const std::string& slug) const;
    void SetTyping(bool typing);
    void Refresh();

    engine::Ref<engine::CanvasGroup> canvasGroup;
    engine::Ref<engine::Node> panel, commentBox;
    engine::Ref<MatchFeedbackStars> starsGroup;
    engine::Ref<MatchFeedbackTabView> weakTab, strongTab;
    engine::Ref<engine::Graphic> optionsContainer;
    engine::Ref<engine::ScrollView> optionsScroll;
    engine::Ref<engine::LayoutElement> optionsArea;
    engine::Ref<engine::GridGroup> optionsGrid;
    engine::Ref<engine::TextInput> commentInput;
    engine::Ref<engine::Label> commentCounter;
    engine::Ref<engine::Button> submitButton;
    std::vector<engine::Ref<engine::Node>> hideWhileTyping;
    std::vector<std::string> fallbackIconSlugs, fallbackIcons;  // parallel
    int maxVisibleRows = 5;
    double typingPanelLift = 420;

    std::shared_ptr<MatchFeedbackSession> session_;
    Actions actions_;
    std::vector<engine::Ref<MatchFeedbackOptionItemView>> cells_;
    MatchFeedbackTab currentTab_{};
    engine::Vec2 restPosition_;
    bool isTyping_ = false;
};

}  // namespace matchside
