#pragma once
#include "engine/kernel/template.h"
#include "engine/view/graphics.h"
#include "shop/package/events/event_propagator.h"
#include "shop/package/views/asset_containers.h"
#include "shop/package/views/view_configs.h"

/// The boxes of the page.
namespace shop {

class ShopSectionWithSubSections : public engine::Component {
public:
    static const engine::TypeOf<ShopSectionWithSubSections> type;
    ViewPlacement GetSubSectionsViewPlacement() const { return {subSectionsViewTransform}; }

private:
    engine::Ref<engine::Node> subSectionsViewTransform;
};

class ShopSectionWithPackages : public engine::Component {
public:
    static const engine::TypeOf<ShopSectionWithPackages> type;
    ViewPlacement GetPackagesViewPlacement() const { return {packagesViewTransform}; }

private:
    engine::Ref<engine::Node> packagesViewTransform;
};

struct CurrencyShopSectionVornView final : ShopSectionWithSubSections {
    static const engine::TypeOf<CurrencyShopSectionVornView> type;
};
struct CurrencyShopSubSectionVornView final : ShopSectionWithPackages {
    static const engine::TypeOf<CurrencyShopSubSectionVornView> type;
};
struct DailyShopSectionVornView final : ShopSectionWithSubSections {
    static const engine::TypeOf<DailyShopSectionVornView> type;
};
struct LimitedShopSectionVornView final : ShopSectionWithPackages {
    static const engine::TypeOf<LimitedShopSectionVornView> type;
};

class DailyShopSubSectionVornView final : public ShopSectionWithPackages {
public:
    static const engine::TypeOf<DailyShopSubSectionVornView> type;
    void SetTitleText(const std::string& title) { titleText->SetText(title); }
    void SetRemainingTimerText(const std::string& time);

private:
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Label> timerText;
};

class ShopComingSoonSectionVornView final : public engine::Component {
public:
    static const engine::TypeOf<ShopComingSoonSectionVornView> type;
    void SetTitle(const std::string& title) { titleText->SetText(title); }
    void SetIcon(const ImageAsset& icon) { iconImage->sprite = icon.Icon; }
    void SetBackground(const ImageAsset& background) { backgroundImage->sprite = background.Icon; }

private:
    engine::Ref<engine::Label> titleText;
    engine::Ref<engine::Image> iconImage;
    engine::Ref<engine::Image> backgroundImage;
};

/// Builds sections and subsections, takes them down, and settles the page's layout.
class SectionVornViewFactory final : public engine::Component {
public:
    static const engine::TypeOf<SectionVornViewFactory> type;
    void SetEventPropagator(EventPropagator& eventPropagator) { eventPropagator_ = &eventPropagator; }

    template <class T> T& CreateSection(const ViewPlacement& placement) const {
        return Create<T, VornShopSectionViewConfigContainer>(placement);
    }
    template <class T> T& CreateSubSection(const ViewPlacement& placement) const {
        return Create<T, VornShopSubSectionViewConfigContainer>(placement);
    }

    /// Returns the section's cards to their pool, and destroys it.
    void ResetView(engine::Ref<engine::Component> view);
    /// Rebuilds the page at the end of the frame, once however often it is called.
    void UpdateSectionsLayout();
    void OnDisable() override { isRebuilding_ = false; }

private:
    template <class T, class Container> T& Create(const ViewPlacement& placement) const {
        auto* configs = viewConfigContainerProvider_.GetContainer<Container>();
        auto* config = configs ? configs->GetViewConfig(T::type.fullName) : nullptr;
        if (!config) throw std::runtime_error("there is no template for " + T::type.fullName);
        return *engine::Templates::Build(config->ViewPrefab, *placement.container).template Find<T>();
    }
    engine::Task<> RebuildAtEndOfFrame();

    VornViewConfigContainerProvider viewConfigContainerProvider_;
    engine::Ref<engine::Node> rootShopPageRect;
    engine::Ref<EventPropagator> eventPropagator_;
    bool isRebuilding_ = false;
};

/// A node's place in the world without its own scale, which a card changes while it pops in.
engine::Area RestingBounds(const engine::Node& node);
/// How much of a node's height lies between the top and the bottom of a viewport, in world units.
double VisibleHeight(const engine::Node& node, const engine::Node& viewport);
/// The same as a share of its height; 0 for a node without one.
double VisibleShare(const engine::Node& node, const engine::Node& viewport);

}  // namespace shop
