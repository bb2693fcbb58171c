#include "match/flow/dealing/role_description.h"

#include "engine/motion/tween.h"
#include "match/core/texts/locale_provider.h"
#include "match/flow/role_mappings.h"

using namespace engine;

namespace match {

const TypeOf<DescriptionButtonView> DescriptionButtonView::type{
    "Vorn.DescriptionButtonView",
    {Base<VornView>(), Field("backgroundButton", &DescriptionButtonView::backgroundButton),
     Field("roleDescriptionText", &DescriptionButtonView::roleDescriptionText),
     Field("medal", &DescriptionButtonView::medal)}};

void DescriptionButtonView::OnCreate() {
    auto& group = GetNode().FindOrAdd<CanvasGroup>();
    group.alpha = 0;
    group.blocks_touches = false;
}

void DescriptionButtonView::SetDescriptionButtonAction(Callback<void()> onOpenAction) {
    backgroundButton->SetClick(this, std::move(onOpenAction));
}

void DescriptionButtonView::SetRoleName(const std::string& roleName) {
    roleDescriptionText->SetText("<color=#F2EDA8>" + Texts::Get("match_dealing.your_role") + "</color> " + roleName);
}

void DescriptionButtonView::ShowRoleDescription(double targetAlpha, double fadeDuration) {
    auto& group = *GetNode().Find<CanvasGroup>();
    group.blocks_touches = targetAlpha > 0;
    Tween::Fade(group, targetAlpha, fadeDuration);
}

void RoleDescriptionPresenter::SetDescriptionButton(RoleType role) {
    if (role == RoleType::None) return;
    roles_ = {.MyRoleType = role, .ShownRoleType = role};
    auto& strip = screen_->GetOrCreate<DescriptionButtonView>();
    if (!LocaleProvider::IsForeignLanguage())
        strip.SetDescriptionButtonAction({this, &RoleDescriptionPresenter::OpenPopup});
    strip.SetRoleName(RoleMappings::GetRoleName(role));
    strip.medal->SetRole(role);
    strip.ShowRoleDescription(1, 0.5);
}

void RoleDescriptionPresenter::OpenPopup() {
    popup_ = &screen_->Create<DescriptionRolePopupView>();
    cleaner_->RegisterViewToGetClean<OverSeatsState>(*popup_);
    popup_->SetRole(roles_.MyRoleType);
    popup_->SetNextButtonAction({this, &RoleDescriptionPresenter::ShowNextRole});
    popup_->SetPreviousButtonAction({this, &RoleDescriptionPresenter::ShowPreviousRole});
    popup_->OpenPopup();
}

void RoleDescriptionPresenter::TurnPage(RoleType (*neighbour)(RoleType)) {
    roles_.ShownRoleType = neighbour(roles_.ShownRoleType);
    if (popup_) popup_->SetRole(roles_.ShownRoleType);
}

}  // namespace match
