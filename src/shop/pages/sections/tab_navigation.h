#pragma once
#include <map>

#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/scroll_view.h"
#include "shop/package/views/view_configs.h"
#include "shop/package/views/vorn_asset_provider.h"
#include "shop/pages/sections/section_data.h"

namespace shop {

struct NavigationTabOptionVisual {
    std::string title;
    std::string activeBackgroundSpriteURL, deactiveBackgroundSpriteURL;
    std::string activeIconSpriteURL, deactiveIconSpriteURL;
};

/// The tabs in order. A tab's index is the id of its panel.
using NavigationModel = std::vector<NavigationTabOptionVisual>;

/// One tab's button.
class TabOptionVornView final : public engine::Component {
public:
    static const engine::TypeOf<TabOptionVornView> type;
    void OnCreate() override { Deactivate(); }
    void OnClickAction(engine::Callback<void()> action) { button->clicked.Add(std::move(action)); }
    void Activate() { SetActive(true); }
    void Deactivate() { SetActive(false); }
    bool IsActive() const { return activeSection->ActiveSelf(); }
    /// Sets the title now, and each picture when it arrives.
    void SetVisual(const NavigationTabOptionVisual& visual, const AssetProvider& assets);

private:
    void SetActive(bool active);

    engine::Ref<engine::Button> button;
    engine::Ref<engine::Node> activeSection, deactivatedSection;
    engine::Ref<engine::Image> activeBackgroundImage, deactiveBackgroundImage;
    engine::Ref<engine::Image> activeIconImage, deactiveIconImage;
    engine::Ref<engine::Label> tabTitleText;
};

/// The part of the scrolled column that belongs to one tab.
class NavigationTabPanelVornView final : public engine::Component {
public:
    static const engine::TypeOf<NavigationTabPanelVornView> type;
    ViewPlacement GetContentsViewPlacement() const { return {contents}; }
    /// Says that there is nothing here, or that it couldn't be loaded, if no section was built into it.
    void UpdateEmptyNotice(bool hasFailed);

private:
    engine::Ref<engine::Node> contents;
    engine::Ref<engine::Node> emptyNotice;
};

/// The picture that the server lays over the page's sky.
class NavigationVornView final : public engine::Component {
public:
    static const engine::TypeOf<NavigationVornView> type;
    void SetBackgroundImageView(const ImageAsset& background);

private:
    engine::Ref<engine::Image> backgroundImage;
};

/// Scrolls the page, and tells which panel the player has scrolled to.
class VornPageNavigator final : public engine::Component {
public:
    static const engine::TypeOf<VornPageNavigator> type;
    void OnCreate() override;

    void Setup(std::vector<engine::Ref<engine::Node>> panels);
    void NavigateToPanel(int panelId);
    /// Brings the node's top near the viewport's, as far as the page can scroll.
    void NavigateToRect(engine::Node& target);
    engine::Node& Viewport() const;
    /// While panels are built anew the page keeps its place, unless the player goes on to another one.
    void Keep();
    void ReturnToKept();

    /// The player has scrolled to another panel, or NavigateToRect leads into one.
    engine::Event<int> OnPanelChanged;

private:
    static constexpr int kNoPanel = -1;
    void ScrollTo(engine::Node& target);
    double PlaceOf(const engine::Node& target) const;
    void MoveTo(double position);
    bool RestsWhereCodePutIt() const;
    void OnScrolled();
    int MostVisiblePanel() const;

    engine::Ref<engine::ScrollView> scrollRect;
    engine::Ref<engine::Node> panelsParent;
    engine::Ease navigationAnimationEase = engine::Ease::OutQuint;
    double offsetWithTargetOnNavigate = 25;

    std::vector<engine::Ref<engine::Node>> panelsById_;
    int activePanelId_ = kNoPanel;
    engine::Ref<engine::Node> target_;
    std::optional<double> positionByCode_, kept_;
    engine::Tween activeNavigationTween_;
};

/// Builds a tab and a panel for each section, and keeps the chosen tab and the scroll position in step.
class NavigationTabPanelVornPresenter final : public engine::Object {
public:
    NavigationTabPanelVornPresenter(engine::Node& tabsParent, engine::Node& panelsParent, VornPageNavigator& navigator,
                                    AssetProvider& assets);

    /// Replaces the tabs and panels of an earlier call, and goes to the first.
    void Present(const NavigationModel& model);
    void NavigateToPanel(int panelId);
    /// To the first package of the panel that sells the currency, if there is one.
    void NavigateToCurrency(int panelId, const std::string& currency);
    ViewPlacement GetPanelContentViewPlacement(int panelId) const;
    void UpdateEmptyNotices(const std::set<int>& failedPanels);

private:
    void Clear();
    void ActivateTab(int panelId);

    engine::Ref<engine::Node> tabsParent_, panelsParent_;
    engine::Ref<VornPageNavigator> pageNavigator_;
    engine::Ref<AssetProvider> assets_;
    std::vector<engine::Ref<TabOptionVornView>> optionViews_;
    std::vector<engine::Ref<NavigationTabPanelVornView>> panelViews_;
};

/// Leads to the panel that a NavigateToSectionEvent names.
class TabNavigationVornController final : public engine::Object, public EventListener {
public:
    TabNavigationVornController(NavigationTabPanelVornPresenter& presenter, EventPropagator& eventPropagator);

    void SetupSectionTypeMapping(std::map<std::type_index, int> panelIds) { sectionTypeMapping_ = std::move(panelIds); }
    void SetupTabNavigation(const NavigationModel& model) { navigationTabPresenter_->Present(model); }
    void OnEvent(const Event& propagatedEvent) override;

private:
    void Navigate(const ui::Section& section);

    engine::Ref<NavigationTabPanelVornPresenter> navigationTabPresenter_;
    std::map<std::type_index, int> sectionTypeMapping_;
};

/// Makes the navigation of the page that it sits on, and owns it.
class ShopTabNavigationFeatureInitializer final : public engine::Component {
public:
    static const engine::TypeOf<ShopTabNavigationFeatureInitializer> type;
    NavigationTabPanelVornPresenter& Initialize(EventPropagator& eventPropagator, AssetProvider& assets);
    /// Only after Initialize.
    TabNavigationVornController& GetController() const { return *tabNavigationController_; }

private:
    engine::Ref<engine::Node> tabsParent, panelsParent;
    engine::Ref<VornPageNavigator> pageNavigator;
    engine::Own<NavigationTabPanelVornPresenter> navigationTabPresenter_;
    engine::Own<TabNavigationVornController> tabNavigationController_;
};

}  // namespace shop
