#pragma once
#include "match/core/views/match_screen.h"
#include "ui/popups/popup_animation.h"

namespace match {

/// The base of the match's own popups. Make one with `screen->Create<RatePopup>()`, fill it and open it; it ends when it has
/// closed. Its template builds on Match_Popup_Frame. A `PopupSlideFromRight` beside it lets it slide instead of grow.
class PopupView : public VornView {
public:
    static const engine::TypeOf<PopupView> type;  // its operation: Close
    static constexpr auto place = &MatchScreen::popups;

    bool canForceClose = false;  // a tap beside it closes it

    virtual void OpenPopup();
    virtual void ClosePopup();
    bool IsClosing() const { return closing_; }
    void ResetView() override { ClosePopup(); }
    void OnCreate() override;

protected:
    virtual void AfterOpen() {}
    virtual void BeforeClose() {}

private:
    engine::Ref<ui::AbstractPopupAnimation> animation_;
    bool opened_ = false, closing_ = false;
};

/// Comes in from the right and leaves there.
class PopupSlideFromRight final : public ui::AbstractPopupAnimation {
public:
    static const engine::TypeOf<PopupSlideFromRight> type;
    double slideOffset = 1080;

protected:
    void Hide() override;
    void Open() override;
    void Close() override;

private:
    std::optional<engine::Vec2> shown_;
};

}  // namespace match
