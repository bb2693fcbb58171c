#pragma once
#include "engine/view/graphics.h"
#include "ui/navigation/game_pages.h"
#include "ui/util/frame_step.h"

namespace ui {

/// Whoever leads from page to page: the controller of the bar, above its buttons.
struct NavigationBar {
    virtual ~NavigationBar() = default;
    virtual void OnNavItemPressed(GamePages page) = 0;
};

/// A button of the navigation bar. Its icon jumps up and its title appears when its page is the open one.
class NavigationItemPresenter final : public engine::Component {
public:
    static const engine::TypeOf<NavigationItemPresenter> type;
    GamePages refrencePage = GamePages::HOME;
    float switchAnimationDuration = 0.3f;

    void OnNavItemPressed();
    void MakeThisItemActive();
    void MakeThisItemDeactive();
    /// For a bar whose own highlight slides from button to button.
    void HideOwnBackgrounds();
    engine::Node& SelectedBgRect() const { return *selectedBg; }
    engine::Panel* SelectedBgImage() const { return selectedBg->Find<engine::Panel>(); }
    bool IsAnimating() const { return isAnimating; }

    void OnCreate() override;
    void AfterFrame(double seconds) override;

private:
    double IconY() const { return selectedIcon ? selectedIcon->rect.position.y : unselectedIconY; }
    double TitleAlpha(double without) const { return selectedTitleGroup ? selectedTitleGroup->alpha : without; }
    void StartAnimation(bool selecting, double startIconY, double startTitleAlpha);
    void Apply(double t);
    void ShowDeselected();

    engine::Ref<engine::Node> selectedBg, unselectedBg, selectedIcon, selectedTitle;
    engine::Ref<engine::CanvasGroup> selectedTitleGroup;
    double selectedIconRestY = 0, unselectedIconY = 0;
    bool isSelecting = false, isAnimating = false;
    double animationElapsed = 0, animationStartIconY = 0, animationStartTitleAlpha = 0;
    FrameStep step_;
};

/// The one highlight that slides under the chosen button. Lies on the bar.
class SelectionIndicator final : public engine::Component {
public:
    static const engine::TypeOf<SelectionIndicator> type;
    float selectionIndicatorSlideDuration = 0.3f;
    /// Jumps when nothing that can be seen was chosen before. Without buttons that have a background it does nothing.
    void MoveSelectionIndicator(NavigationItemPresenter& target,
                                const std::vector<engine::Ref<NavigationItemPresenter>>& navItems);
    void AfterFrame(double seconds) override;

private:
    static bool IsNavItemShown(const engine::Node& selectedBg) { return selectedBg.Parent()->Active(); }
    bool Create(const std::vector<engine::Ref<NavigationItemPresenter>>& navItems);

    engine::Ref<engine::Node> selectionIndicator, indicatorTo;
    double indicatorFromX = 0, indicatorSlideElapsed = 0;
    FrameStep step_;
};

}  // namespace ui
