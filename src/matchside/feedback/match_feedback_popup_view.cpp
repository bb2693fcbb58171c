#include "matchside/feedback/match_feedback_popup_view.h"

#include "engine/kernel/template.h"
#include "foundation/application/screen_keyboard.h"
#include "foundation/screens/back_key.h"
#include "ui/util/number_text.h"
#include "ui/widgets/tab_selection_motion.h"

using namespace engine;

namespace matchside {

const TypeOf<MatchFeedbackTabView> MatchFeedbackTabView::type{
    "Features.MatchFeedback.MatchFeedbackTabView",
    {Field("button", &MatchFeedbackTabView::button), Field("tint", &MatchFeedbackTabView::tint),
     Field("pickColor", &MatchFeedbackTabView::pickColor), Field("genericIcon", &MatchFeedbackTabView::genericIcon),
     Field("background", &MatchFeedbackTabView::background), Field("activeStyle", &MatchFeedbackTabView::activeStyle),
     Field("inactiveStyle", &MatchFeedbackTabView::inactiveStyle), Field("label", &MatchFeedbackTabView::label),
     Field("badgeText", &MatchFeedbackTabView::badgeText), Field("badge", &MatchFeedbackTabView::badge),
     Field("activeTextColor", &MatchFeedbackTabView::activeTextColor),
     Field("inactiveTextColor", &MatchFeedbackTabView::inactiveTextColor),
     Field("idleBrightness", &MatchFeedbackTabView::idleBrightness)}};
const TypeOf<MatchFeedbackPopupView> MatchFeedbackPopupView::type{
    "Features.MatchFeedback.MatchFeedbackPopupView",
    {Field("canvasGroup", &MatchFeedbackPopupView::canvasGroup), Field("panel", &MatchFeedbackPopupView::panel),
     Field("commentBox", &MatchFeedbackPopupView::commentBox), Field("starsGroup", &MatchFeedbackPopupView::starsGroup),
     Field("weakTab", &MatchFeedbackPopupView::weakTab), Field("strongTab", &MatchFeedbackPopupView::strongTab),
     Field("optionsContainer", &MatchFeedbackPopupView::optionsContainer),
     Field("optionsScroll", &MatchFeedbackPopupView::optionsScroll),
     Field("optionsArea", &MatchFeedbackPopupView::optionsArea),
     Field("optionsGrid", &MatchFeedbackPopupView::optionsGrid),
     Field("commentInput", &MatchFeedbackPopupView::commentInput),
     Field("commentCounter", &MatchFeedbackPopupView::commentCounter),
     Field("submitButton", &MatchFeedbackPopupView::submitButton),
     Field("hideWhileTyping", &MatchFeedbackPopupView::hideWhileTyping),
     Field("fallbackIconSlugs", &MatchFeedbackPopupView::fallbackIconSlugs),
     Field("fallbackIcons", &MatchFeedbackPopupView::fallbackIcons),
     Field("maxVisibleRows", &MatchFeedbackPopupView::maxVisibleRows),
     Field("typingPanelLift", &MatchFeedbackPopupView::typingPanelLift),
     Operation("Close", &MatchFeedbackPopupView::Close)}};

constexpr std::array kFeedbackTabs{MatchFeedbackTab::Weak, MatchFeedbackTab::Strong};
constexpr double kTabTintSeconds = 0.25, kCellStaggerSeconds = 0.025, kCellEnterOffset = 60;

static void ChangeTint(Graphic& graphic, Color color, double seconds) {
    Tween::Kill(graphic);
    if (seconds > 0)
        Tween::Tint(graphic, color, seconds).SetEase(Ease::OutQuad).SetRealTime();
    else
        graphic.color = color;
}

void MatchFeedbackTabView::ShowChosen(bool chosen, double seconds) {
    background->style = chosen ? activeStyle : inactiveStyle;
    const double light = chosen ? 1 : idleBrightness;
    ChangeTint(*background, tint * Color{light, light, light, 1}, seconds);
    ui::TabSelectionMotion::Show(this, chosen, ui::TabGrowth::FromBottom);
    label->color = chosen ? activeTextColor : inactiveTextColor;
    if (!chosen) return;
    GetNode().MakeLast();
    Tween::Kill(label->GetNode(), true);
    if (seconds > 0) Tween::PunchScale(label->GetNode(), {0.18, -0.12}, 0.32, 6, 0.5).SetRealTime();
}

void MatchFeedbackTabView::ShowCount(int count) {
    badge->SetActive(count > 0);
    badgeText->SetText(ui::NumberText(count));
}

void MatchFeedbackPopupView::OnCreate() {
    restPosition_ = panel->rect.position;
    submitButton->clicked.Add(this, [this] { actions_.submit(); });
    for (auto tab : kFeedbackTabs)
        ViewOf(tab).button->clicked.Add(this, [this, tab] {
            if (tab != currentTab_) ShowTab(tab, Animate::Yes);
        });
    starsGroup->tapped.Add(this, [this](int rating) {
        session_->SetRating(rating);
        Refresh();
        actions_.ratingChanged(rating);
    });
    commentInput->changed.Add(this, [this](std::string text) {
        session_->SetComment(text);
        Refresh();
    });
    foundation::CloseOnBack(this, [this] {
        if (!GetNode().Active() || !canvasGroup->blocks_touches) return false;
        Close();
        return true;
    });
}

void MatchFeedbackPopupView::Open(std::shared_ptr<MatchFeedbackSession> session, Actions actions) {
    session_ = std::move(session);
    actions_ = std::move(actions);
    GetNode().SetActive(true);
    const MatchFeedbackConfig& config = session_->Config();
    commentBox->SetActive(config.DescriptionEnabled);
    commentInput->limit = session_->CommentMaxLength();
    commentInput->Set(session_->Comment(), false);
    for (auto tab : kFeedbackTabs)
        ViewOf(tab).GetNode().SetActive(!config.List(tab).empty());
    SetTyping(false);
    ShowTab(config.Options.Weakness.empty() ? MatchFeedbackTab::Strong : MatchFeedbackTab::Weak, Animate::No);

    Tween::Kill(*canvasGroup);
    canvasGroup->alpha = 0;
    canvasGroup->blocks_touches = true;
    panel->rect.scale = {0.9, 0.9};
    Tween::Fade(*canvasGroup, 1, 0.18).SetRealTime();
    Tween::Scale(*panel, {1, 1}, 0.25).SetEase(Ease::OutBack).SetRealTime();
}

void MatchFeedbackPopupView::Hide() {
    commentInput->Unfocus();
    canvasGroup->blocks_touches = false;
    Tween::Kill(*canvasGroup);
    Tween::Fade(*canvasGroup, 0, 0.15).SetRealTime().OnComplete(this, [this] { GetNode().SetActive(false); });
}

void MatchFeedbackPopupView::Close() {
    Hide();
    actions_.closed();
}

void MatchFeedbackPopupView::OnFrame(double) {
    const bool typing = commentInput->Focused() && foundation::ScreenKeyboard::Find();
    if (typing != isTyping_) SetTyping(typing);
}

/// Makes room for the keyboard.
void MatchFeedbackPopupView::SetTyping(bool typing) {
    isTyping_ = typing;
    for (auto& node : hideWhileTyping)
        node->SetActive(!typing);
    starsGroup->GetNode().SetActive(!typing && session_->Config().RatingEnabled);
    panel->rect.position = restPosition_ + Vec2{0, typing ? typingPanelLift : 0};
}

MatchFeedbackTabView& MatchFeedbackPopupView::ViewOf(MatchFeedbackTab tab) const {
    return tab == MatchFeedbackTab::Weak ? *weakTab : *strongTab;
}

void MatchFeedbackPopupView::ShowTab(MatchFeedbackTab tab, Animate animate) {
    currentTab_ = tab;
    const double seconds = animate == Animate::Yes ? kTabTintSeconds : 0;
    for (auto each : kFeedbackTabs)
        ViewOf(each).ShowChosen(each == tab, seconds);
    ChangeTint(*optionsContainer, ViewOf(tab).tint, seconds);
    BindCells(animate);
    SizeOptionsArea(int(session_->Config().List(tab).size()));
    Refresh();
}

void MatchFeedbackPopupView::BindCells(Animate animate) {
    const auto& options = session_->Config().List(currentTab_);
    while (cells_.size() < options.size()) {
        cells_.push_back(&Templates::Build<MatchFeedbackOptionItemView>(optionsGrid->GetNode()));
        cells_.back()->GetNode().name = "Option" + std::to_string(cells_.size());
    }
    const double fromX = currentTab_ == MatchFeedbackTab::Weak ? kCellEnterOffset : -kCellEnterOffset;
    for (std::size_t i = 0; i < cells_.size(); ++i) {
        auto& cell = *cells_[i];
        cell.GetNode().SetActive(i < options.size());
        if (i >= options.size()) continue;
        const std::string slug = options[i].Slug;
        const auto toggle = [this, &cell, slug] {
            cell.SetSelected(session_->Toggle(currentTab_, slug));
            cell.Punch();
            Refresh();
        };
        cell.Bind(options[i], FallbackIcon(slug), session_->IsSelected(currentTab_, slug),
                  ViewOf(currentTab_).pickColor, {this, toggle});
        if (animate == Animate::Yes) cell.PlayEnter(double(i) * kCellStaggerSeconds, fromX);
    }
}

Sprite MatchFeedbackPopupView::FallbackIcon(const std::string& slug) const {
    for (std::size_t i = 0; i < std::min(fallbackIconSlugs.size(), fallbackIcons.size()); ++i)
        if (fallbackIconSlugs[i] == slug) return Sprite::Named(fallbackIcons[i]);
    return ViewOf(currentTab_).genericIcon;
}

void MatchFeedbackPopupView::SizeOptionsArea(int options) {
    const int columns = std::max(optionsGrid->columns, 1);
    const int rows = (options + columns - 1) / columns;
    const int visibleRows = std::clamp(rows, 1, std::max(maxVisibleRows, 1));
    const double height = visibleRows * optionsGrid->cell.y + (visibleRows - 1) * optionsGrid->spacing.y;
    optionsArea->min.y = optionsArea->preferred.y = height;
    Layout::Mark(optionsArea->GetNode());
    optionsScroll->vertical = rows > visibleRows;
    optionsScroll->Stop();
    optionsGrid->GetNode().rect.position.y = 0;
}

void MatchFeedbackPopupView::Refresh() {
    starsGroup->ShowRating(session_->Rating());
    for (auto tab : kFeedbackTabs)
        ViewOf(tab).ShowCount(session_->SelectedCount(tab));
    commentCounter->SetText(ui::NumberText(utf8::Units(session_->Comment())) + " / " +
                            ui::NumberText(session_->CommentMaxLength()));
    submitButton->interactable = session_->CanSubmit();
}

}  // namespace matchside
