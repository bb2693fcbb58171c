#include "shop/pages/sections/tab_navigation.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "engine/view/layout.h"
#include "foundation/settings/sounds.h"
#include "foundation/util/log.h"
#include "shop/package/events/shop_events.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/views/shop_package_vorn_view.h"
#include "shop/pages/sections/section_views.h"
#include "ui/toasts/failure_text.h"
#include "ui/widgets/tab_selection_motion.h"

namespace shop {

using engine::Field;
using engine::Node;
using engine::TypeOf;

const TypeOf<TabOptionVornView> TabOptionVornView::type{
    "Features.Shop.TabOptionVornView",
    {Field("button", &TabOptionVornView::button), Field("activeSection", &TabOptionVornView::activeSection),
     Field("deactivatedSection", &TabOptionVornView::deactivatedSection),
     Field("activeBackgroundImage", &TabOptionVornView::activeBackgroundImage),
     Field("deactiveBackgroundImage", &TabOptionVornView::deactiveBackgroundImage),
     Field("activeIconImage", &TabOptionVornView::activeIconImage),
     Field("deactiveIconImage", &TabOptionVornView::deactiveIconImage),
     Field("tabTitleText", &TabOptionVornView::tabTitleText)}};
const TypeOf<NavigationTabPanelVornView> NavigationTabPanelVornView::type{
    "Features.Shop.NavigationTabPanelVornView",
    {Field("contents", &NavigationTabPanelVornView::contents),
     Field("emptyNotice", &NavigationTabPanelVornView::emptyNotice)}};
const TypeOf<NavigationVornView> NavigationVornView::type{
    "Features.Shop.NavigationVornView", {Field("backgroundImage", &NavigationVornView::backgroundImage)}};
const TypeOf<VornPageNavigator> VornPageNavigator::type{
    "Features.Shop.VornPageNavigator",
    {Field("scrollRect", &VornPageNavigator::scrollRect), Field("panelsParent", &VornPageNavigator::panelsParent),
     Field("navigationAnimationEase", &VornPageNavigator::navigationAnimationEase),
     Field("offsetWithTargetOnNavigate", &VornPageNavigator::offsetWithTargetOnNavigate)}};

const TypeOf<ShopTabNavigationFeatureInitializer> ShopTabNavigationFeatureInitializer::type{
    "Features.Shop.ShopTabNavigationFeatureInitializer",
    {Field("tabsParent", &ShopTabNavigationFeatureInitializer::tabsParent),
     Field("panelsParent", &ShopTabNavigationFeatureInitializer::panelsParent),
     Field("pageNavigator", &ShopTabNavigationFeatureInitializer::pageNavigator)}};

namespace {

/// Without an address the template's picture stays.
engine::Task<> LoadTabPicture(engine::Image& image, RemoteSpriteAssetContainer& container, std::string url) {
    if (url.empty()) co_return;
    const ImageAsset picture = co_await container.GetAsset(url);
    if (picture.Icon) image.sprite = picture.Icon;
    if (picture.Awaited) image.sprite = (co_await *picture.Awaited).Icon;
}

/// Not for a video, of which there are only a few a day.
bool Sells(const ShopPackageModel& package, const std::string& currency) {
    const auto* items = package.GetAttribute<ShopPackageItemsAttribute>();
    const auto* price = package.GetAttribute<ShopPackagePurchaseButtonAttribute>();
    return items && price && price->Cost && !price->Cost->Is<WatchAdCost>() && !items->Items.empty() &&
           engine::EqualsIgnoringCase(items->Items[0].Item->Identifier, currency);
}

}  // namespace

// Views

void TabOptionVornView::SetVisual(const NavigationTabOptionVisual& visual, const AssetProvider& assets) {
    const auto load = [](engine::Image& image, RemoteSpriteAssetContainer* container, const std::string& url) {
        LoadTabPicture(image, *container, url).Forget();
    };
    tabTitleText->SetText(visual.title);
    load(*activeBackgroundImage, assets.GetAssetContainer<RemoteTabBackgroundAssetContainer>(),
         visual.activeBackgroundSpriteURL);
    load(*deactiveBackgroundImage, assets.GetAssetContainer<RemoteTabOffBackgroundAssetContainer>(),
         visual.deactiveBackgroundSpriteURL);
    load(*activeIconImage, assets.GetAssetContainer<RemoteTabOnIconAssetContainer>(), visual.activeIconSpriteURL);
    load(*deactiveIconImage, assets.GetAssetContainer<RemoteTabOffIconAssetContainer>(), visual.deactiveIconSpriteURL);
}

void TabOptionVornView::SetActive(bool active) {
    activeSection->SetActive(active);
    deactivatedSection->SetActive(!active);
    ui::TabSelectionMotion::Show(activeBackgroundImage.Get(), active, ui::TabGrowth::FromBottom);
}

void NavigationTabPanelVornView::UpdateEmptyNotice(bool hasFailed) {
    const auto isShown = [](const engine::Own<Node>& section) { return section->ActiveSelf(); };
    emptyNotice->SetActive(std::ranges::none_of(contents->Children(), isShown));
    const auto write = [this](const char* label, const std::string& text) {
        emptyNotice->At(label).Find<engine::Label>()->SetText(text);
    };
    write("Title", engine::Texts::Get(hasFailed ? "shop_page.unloaded_title" : "shop_page.empty_title"));
    write("Text", hasFailed ? ui::PresentTrouble().text : engine::Texts::Get("shop_page.empty_description"));
}

void NavigationVornView::SetBackgroundImageView(const ImageAsset& background) {
    backgroundImage->sprite = background.Icon;
    backgroundImage->SetEnabled(bool(background.Icon));
}

// Scrolling

void VornPageNavigator::OnCreate() {
    scrollRect->changed.Add(this, [this](engine::Vec2) { OnScrolled(); });
    scrollRect->dragBegan.Add(this, [this] { kept_.reset(); });
}

void VornPageNavigator::Setup(std::vector<engine::Ref<Node>> panels) { panelsById_ = std::move(panels); }

Node& VornPageNavigator::Viewport() const {
    return scrollRect->viewport ? *scrollRect->viewport : scrollRect->GetNode();
}

void VornPageNavigator::NavigateToPanel(int panelId) {
    if (panelId >= 0 && panelId < std::ssize(panelsById_)) ScrollTo(*panelsById_[std::size_t(panelId)]);
}

void VornPageNavigator::NavigateToRect(Node& target) {
    ScrollTo(target);
    auto* panel = target.FindAbove<NavigationTabPanelVornView>();
    for (std::size_t id = 0; panel && id < panelsById_.size(); ++id)
        if (panelsById_[id].Get() == &panel->GetNode()) OnPanelChanged.Raise(int(id));
}

void VornPageNavigator::Keep() {
    const bool isMoved = scrollRect->Dragging() || scrollRect->velocity != engine::Vec2();  // by the player
    if (!isMoved && !activeNavigationTween_.Running()) kept_ = panelsParent->rect.position.y;
}

void VornPageNavigator::ReturnToKept() {
    if (!kept_) return;
    engine::Layout::Rebuild(*panelsParent);
    activeNavigationTween_.Kill();
    scrollRect->Stop();
    positionByCode_.reset();
    panelsParent->rect.position.y = *std::exchange(kept_, {});
}

void VornPageNavigator::ScrollTo(Node& target) {
    constexpr double kUnitsPerSecond = 500, kMinSeconds = 0.1, kMaxSeconds = 2;
    engine::Layout::Rebuild(*panelsParent);
    const double from = panelsParent->rect.position.y;
    const double seconds = std::clamp(std::abs(PlaceOf(target) - from) / kUnitsPerSecond, kMinSeconds, kMaxSeconds);
    activeNavigationTween_.Kill();
    scrollRect->Stop();
    kept_.reset();
    target_ = &target;
    positionByCode_ = from;
    activePanelId_ = kNoPanel;
    activeNavigationTween_ = engine::Tween::Number(*this, 0, 1, seconds, [this, from](double way) {
                                 if (target_) MoveTo(std::lerp(from, PlaceOf(*target_), way));
                             }).SetEase(navigationAnimationEase);
}

/// How far the page is scrolled when the node's top is near the viewport's.
double VornPageNavigator::PlaceOf(const Node& target) const {
    const engine::Rect& parent = panelsParent->Parent()->rect;
    const auto topOf = [&](const Node& node) { return parent.FromWorld({0, RestingBounds(node).Top()}).y; };
    const double wanted =
        panelsParent->rect.position.y + topOf(Viewport()) - topOf(target) - offsetWithTargetOnNavigate;
    return std::clamp(wanted, 0.0, std::max(0.0, panelsParent->rect.Size().y - Viewport().rect.Size().y));
}

/// A finger or the wheel takes the page from the tween.
void VornPageNavigator::MoveTo(double position) {
    if (!RestsWhereCodePutIt()) return activeNavigationTween_.Kill();
    panelsParent->rect.position.y = position;
    positionByCode_ = position;
}

bool VornPageNavigator::RestsWhereCodePutIt() const {
    constexpr double kTolerance = 1;
    return positionByCode_ && std::abs(panelsParent->rect.position.y - *positionByCode_) < kTolerance;
}

void VornPageNavigator::OnScrolled() {
    if (RestsWhereCodePutIt()) {
        if (target_ && !activeNavigationTween_.Running()) MoveTo(PlaceOf(*target_));  // a shelf above it has changed
        return;
    }
    positionByCode_.reset();
    const int panelId = MostVisiblePanel();
    if (panelId == kNoPanel || panelId == activePanelId_) return;
    activePanelId_ = panelId;
    OnPanelChanged.Raise(panelId);
}

int VornPageNavigator::MostVisiblePanel() const {
    int best = kNoPanel;
    double bestHeight = 0;
    for (std::size_t id = 0; id < panelsById_.size(); ++id) {
        const double height = panelsById_[id] ? VisibleHeight(*panelsById_[id], Viewport()) : 0;
        if (height <= bestHeight) continue;
        best = int(id);
        bestHeight = height;
    }
    return best;
}

// Tabs and panels

NavigationTabPanelVornPresenter::NavigationTabPanelVornPresenter(Node& tabsParent, Node& panelsParent,
                                                                 VornPageNavigator& navigator, AssetProvider& assets)
    : tabsParent_(&tabsParent), panelsParent_(&panelsParent), pageNavigator_(&navigator), assets_(&assets) {
    navigator.OnPanelChanged.Add(this, [this](int panelId) { ActivateTab(panelId); });
}

void NavigationTabPanelVornPresenter::Present(const NavigationModel& model) {
    Clear();
    std::vector<engine::Ref<Node>> panels;
    for (auto& visual : model) {
        const int panelId = int(panels.size());
        auto& tab = engine::Templates::Build<TabOptionVornView>(*tabsParent_);
        tab.SetVisual(visual, *assets_);
        tab.OnClickAction({this, [this, panelId] {
                               foundation::PlaySound(foundation::SoundType::switchTab);
                               NavigateToPanel(panelId);
                           }});
        optionViews_.push_back(&tab);

        auto& panel = engine::Templates::Build<NavigationTabPanelVornView>(*panelsParent_);
        panelViews_.push_back(&panel);
        panels.push_back(&panel.GetNode());
    }
    pageNavigator_->Setup(std::move(panels));
    NavigateToPanel(0);
}

void NavigationTabPanelVornPresenter::Clear() {
    for (auto& parent : {tabsParent_, panelsParent_}) {
        for (auto& child : parent->Children())
            child->SetActive(false);
        parent->DestroyChildren();
    }
    optionViews_.clear();
    panelViews_.clear();
}

void NavigationTabPanelVornPresenter::NavigateToPanel(int panelId) {
    if (panelId < 0 || panelId >= std::ssize(optionViews_)) return;
    pageNavigator_->NavigateToPanel(panelId);
    ActivateTab(panelId);
}

void NavigationTabPanelVornPresenter::NavigateToCurrency(int panelId, const std::string& currency) {
    for (auto* card : panelViews_.at(std::size_t(panelId))->GetNode().FindAll<ShopPackageVornView>())
        if (card->package && Sells(*card->package, currency)) return pageNavigator_->NavigateToRect(card->GetNode());
}

void NavigationTabPanelVornPresenter::ActivateTab(int panelId) {
    const auto chosen = optionViews_.at(std::size_t(panelId));
    for (auto& tab : optionViews_)
        if (tab != chosen) tab->Deactivate();
    chosen->Activate();
}

ViewPlacement NavigationTabPanelVornPresenter::GetPanelContentViewPlacement(int panelId) const {
    return panelViews_.at(std::size_t(panelId))->GetContentsViewPlacement();
}

void NavigationTabPanelVornPresenter::UpdateEmptyNotices(const std::set<int>& failedPanels) {
    for (int id = 0; id < std::ssize(panelViews_); ++id)
        panelViews_[std::size_t(id)]->UpdateEmptyNotice(failedPanels.contains(id));
}

TabNavigationVornController::TabNavigationVornController(NavigationTabPanelVornPresenter& presenter,
                                                         EventPropagator& eventPropagator)
    : navigationTabPresenter_(&presenter) {
    eventPropagator.RegisterListener(*this);
}

void TabNavigationVornController::OnEvent(const Event& propagatedEvent) {
    if (auto* navigate = propagatedEvent.As<NavigateToSectionEvent>()) Navigate(navigate->SectionType);
    if (auto* loaded = propagatedEvent.As<OnShopLoadingCompletedEvent>())
        navigationTabPresenter_->UpdateEmptyNotices(loaded->failedSections);
}

void TabNavigationVornController::Navigate(const ui::Section& section) {
    const auto refuse = [](const std::string& reason) {
        foundation::LogWarning("[TabNavigationSetupController] can't navigate {}", reason);
    };
    if (sectionTypeMapping_.empty()) return refuse("there is no Section Type Mapping");
    if (!section) return refuse("type is not Section Type");
    const ui::SectionType& sectionType = *section;
    const auto found = sectionTypeMapping_.find(typeid(sectionType));
    if (found == sectionTypeMapping_.end()) return refuse("section type not mapped");
    navigationTabPresenter_->NavigateToPanel(found->second);
    auto* wanted = dynamic_cast<const VirtualCurrencySectionType*>(section.get());
    if (wanted && !wanted->currency.empty())
        navigationTabPresenter_->NavigateToCurrency(found->second, wanted->currency);
}

NavigationTabPanelVornPresenter& ShopTabNavigationFeatureInitializer::Initialize(EventPropagator& eventPropagator,
                                                                                 AssetProvider& assets) {
    navigationTabPresenter_ =
        engine::Make<NavigationTabPanelVornPresenter>(*tabsParent, *panelsParent, *pageNavigator, assets);
    tabNavigationController_ = engine::Make<TabNavigationVornController>(*navigationTabPresenter_, eventPropagator);
    return *navigationTabPresenter_;
}

}  // namespace shop
