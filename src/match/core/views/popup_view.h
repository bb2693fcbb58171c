#pragma once
#include "match/core/views/match_screen.h"
#include "ui/popups/popup_animation.h"

namespace match {

enum class PopupAnimationType { Scale, SlideFromRight };

/// How a popup of the match comes and goes: it pops up, or slides in from the right. Only a template that wants it
/// otherwise than usual names it: `"PopupViewConfig": {"animationType": "SlideFromRight"}`.
class PopupViewConfig final : public ui::AbstractPopupAnimation {
public:
    static const engine::TypeOf<PopupViewConfig> type;
    PopupAnimationType animationType{};
    double endingScale = 1, slideOffset = 1080;
    engine::Ease openEaseType = engine::Ease::InOutExpo;  // of the slide
    engine::Ease closeEaseType = engine::Ease::InOutExpo;
    double darkBackgroundAlpha = 1;  // multiplies the alpha of the scrim's style

private:
    void Hide() override;
    void Open() override;
    void Close() override;
    bool Slides() const { return animationType == PopupAnimationType::SlideFromRight; }
    engine::Vec2 Scaled(double share) const { return {endingScale * share, endingScale * share}; }
    engine::CanvasGroup& Group() { return contentTransform->FindOrAdd<engine::CanvasGroup>(); }
    engine::Vec2 shownPosition;
};

/// The base of the match's own popups. Make one with `screen->Create<RatePopup>()`, fill it and open it; it ends when
/// it has closed. Its template builds on Match_Popup_Frame.
class PopupView : public VornView {
public:
    static const engine::TypeOf<PopupView> type;  // its operation: Close
    static constexpr auto place = &MatchScreen::popups;

    bool canForceClose = false;  // a tap beside it closes it, and so does the back key

    virtual void OpenPopup();
    virtual void ClosePopup();
    bool IsClosing() const { return closing_; }
    void ResetView() override { ClosePopup(); }
    void OnCreate() override;

protected:
    virtual void AfterOpen() {}
    virtual void BeforeClose() {}

private:
    bool CloseByBackKey();
    bool IsOnTop() const;
    engine::Ref<PopupViewConfig> animation_;
    bool opened_ = false, closing_ = false;
};

}  // namespace match
