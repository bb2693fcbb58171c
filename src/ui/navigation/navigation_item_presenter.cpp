#include "ui/navigation/navigation_item_presenter.h"

#include "engine/motion/tween.h"
#include "engine/view/layout.h"
#include "foundation/settings/sounds.h"

using namespace engine;

namespace ui {

const TypeOf<NavigationItemPresenter> NavigationItemPresenter::type{
    "Features.Navigation.NavigationItemPresenter",
    {Field("refrencePage", &NavigationItemPresenter::refrencePage),
     Field("switchAnimationDuration", &NavigationItemPresenter::switchAnimationDuration),
     Field("selectedBg", &NavigationItemPresenter::selectedBg),
     Field("unselectedBg", &NavigationItemPresenter::unselectedBg),
     Optional("selectedIcon", &NavigationItemPresenter::selectedIcon),
     Optional("selectedTitle", &NavigationItemPresenter::selectedTitle),
     Operation("OnNavItemPressed", &NavigationItemPresenter::OnNavItemPressed)}};
const TypeOf<SelectionIndicator> SelectionIndicator::type{
    "Features.Navigation.SelectionIndicator",
    {Field("selectionIndicatorSlideDuration", &SelectionIndicator::selectionIndicatorSlideDuration)}};

void NavigationItemPresenter::OnCreate() {
    if (!selectedIcon) selectedIcon = selectedBg->Look("Selected Icon");
    if (!selectedTitle) selectedTitle = selectedBg->Look("Title");
    if (selectedIcon) selectedIconRestY = selectedIcon->rect.position.y;
    if (selectedTitle) selectedTitleGroup = &selectedTitle->FindOrAdd<CanvasGroup>();
    if (Node* icon = unselectedBg->Look("Unselected Icon")) unselectedIconY = icon->rect.position.y;
    ShowDeselected();
}

void NavigationItemPresenter::OnNavItemPressed() {
    if (auto* bar = GetNode().FindAbove<NavigationBar>()) bar->OnNavItemPressed(refrencePage);
}

void NavigationItemPresenter::MakeThisItemActive() {
    foundation::PlaySound(foundation::SoundType::switchTab);
    selectedBg->SetActive(true);
    unselectedBg->SetActive(false);
    StartAnimation(true, isAnimating ? IconY() : unselectedIconY, isAnimating ? TitleAlpha(0) : 0);
}

void NavigationItemPresenter::MakeThisItemDeactive() {
    if (!selectedBg->Active()) return ShowDeselected();
    StartAnimation(false, selectedIcon ? IconY() : selectedIconRestY, TitleAlpha(1));
}

void NavigationItemPresenter::HideOwnBackgrounds() {
    for (auto& background : {selectedBg, unselectedBg})
        if (auto* image = background->Find<Graphic>()) image->color.a = 0;
}

void NavigationItemPresenter::StartAnimation(bool selecting, double startIconY, double startTitleAlpha) {
    isSelecting = selecting;
    isAnimating = true;
    animationElapsed = 0;
    animationStartIconY = startIconY;
    animationStartTitleAlpha = startTitleAlpha;
    Apply(0);
}

void NavigationItemPresenter::AfterFrame(double) {
    const double step = step_.Next();
    if (!isAnimating) return;
    animationElapsed += step;
    const double t = std::clamp(animationElapsed / switchAnimationDuration, 0.0, 1.0);
    Apply(t);
    if (t < 1) return;
    isAnimating = false;
    if (!isSelecting) ShowDeselected();
}

void NavigationItemPresenter::Apply(double t) {
    auto between = [](double from, double to, double share) { return from + (to - from) * share; };
    if (selectedIcon) {
        const double way = Eased(isSelecting ? Ease::OutBack : Ease::InOutQuad, t);
        selectedIcon->rect.position.y =
            between(animationStartIconY, isSelecting ? selectedIconRestY : unselectedIconY, way);
    }
    if (selectedTitleGroup) {
        const double way = std::clamp(isSelecting ? (t - 0.3) / 0.7 : 2 * t, 0.0, 1.0);
        selectedTitleGroup->alpha = between(animationStartTitleAlpha, isSelecting, way);
    }
}

void NavigationItemPresenter::ShowDeselected() {
    isAnimating = false;
    selectedBg->SetActive(false);
    unselectedBg->SetActive(true);
    if (selectedIcon) selectedIcon->rect.position.y = selectedIconRestY;
    if (selectedTitleGroup) selectedTitleGroup->alpha = 1;
}

// ---- SelectionIndicator

bool SelectionIndicator::Create(const std::vector<Ref<NavigationItemPresenter>>& navItems) {
    if (navItems.empty() || !navItems[0] || !navItems[0]->SelectedBgImage()) return false;
    const NavigationItemPresenter& first = *navItems[0];
    Node& indicator = first.GetNode().Parent()->AddChild("Selection Indicator");
    indicator.rect.SetSize(first.SelectedBgRect().rect.Size());
    indicator.rect.scale = first.SelectedBgRect().rect.scale;
    indicator.Add<LayoutElement>().ignore = true;
    auto& image = indicator.Add<Panel>();
    image.style = first.SelectedBgImage()->style;
    image.color = first.SelectedBgImage()->color;
    image.catches_touches = false;
    indicator.MakeFirst();
    selectionIndicator = &indicator;
    for (auto& item : navItems)
        if (item) item->HideOwnBackgrounds();
    return true;
}

void SelectionIndicator::MoveSelectionIndicator(NavigationItemPresenter& target,
                                                const std::vector<Ref<NavigationItemPresenter>>& navItems) {
    if (!selectionIndicator && !Create(navItems)) return;
    const bool slides = indicatorTo && IsNavItemShown(*indicatorTo);
    indicatorSlideElapsed = slides ? 0 : selectionIndicatorSlideDuration;
    indicatorFromX = selectionIndicator->rect.LocalPosition().x;
    indicatorTo = &target.SelectedBgRect();
}

void SelectionIndicator::AfterFrame(double) {
    const double step = step_.Next();
    if (!selectionIndicator) return;
    const bool shown = indicatorTo && IsNavItemShown(*indicatorTo);
    selectionIndicator->SetActive(shown);
    if (!shown) return;
    indicatorSlideElapsed += step;
    const double u = selectionIndicatorSlideDuration > 0
                         ? std::clamp(indicatorSlideElapsed / selectionIndicatorSlideDuration, 0.0, 1.0)
                         : 1;
    const Vec2 target = selectionIndicator->Parent()->rect.FromWorld(indicatorTo->rect.WorldPosition());
    selectionIndicator->rect.SetLocalPosition(
        {indicatorFromX + Eased(Ease::OutCubic, u) * (target.x - indicatorFromX), target.y});
}

}  // namespace ui
