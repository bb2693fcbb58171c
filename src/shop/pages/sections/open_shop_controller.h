#pragma once
#include "shop/pages/sections/section_controllers.h"
#include "shop/pages/sections/tab_navigation.h"

namespace shop {

class OpenShopAnimationVornController;

/// What building and refreshing the page work with.
struct ShopPageParts {
    engine::Ref<EventPropagator> eventPropagator;
    engine::Ref<LoadingController> loadingController;
    engine::Ref<OpenShopAnimationVornController> openShopAnimationController;
    engine::Ref<SectionVornViewFactory> sectionViewFactory;
    engine::Ref<TabNavigationVornController> tabNavigationController;
    engine::Ref<TextProvider> textProvider;
};

/// One tab for each section, in their order.
struct SectionDataToNavigationDataAdapter {
    static NavigationModel Convert(const std::vector<ShopSectionDto>& sections);
};

/// The sections that have contents, in the page's order.
using SectionTypeMapping = std::vector<std::pair<std::type_index, ShopSectionControllerData>>;

/// Presents all sections side by side, and refreshes them when the page is opened again. A section that fails is
/// logged and stops no other.
class ShopSectionsFlowControllerImplementation final : public engine::Object, public EventListener {
public:
    ShopSectionsFlowControllerImplementation(ShopPageParts parts,
                                             std::vector<engine::Ref<ShopSectionController>> controllers);
    engine::Task<> Execute(SectionTypeMapping sectionTypeMapping);
    void OnEvent(const Event& propagatedEvent) override;
    const std::set<int>& FailedSections() const { return failedSections_; }

private:
    template <class T> engine::Task<bool> Load(int sectionId, engine::Task<T> section);
    engine::Task<> RefreshSections();
    ShopSectionController* FindControllerForSectionType(std::type_index sectionType) const;

    ShopPageParts parts_;
    std::vector<engine::Ref<ShopSectionController>> shopSectionControllers_;
    std::optional<SectionTypeMapping> presented_;  // none until a build has ended
    std::set<int> failedSections_;
};

/// Builds the page: loads the list of sections, makes the tabs and has the sections presented. It builds again only
/// after a failure.
class OpenShopControllerImplementation final : public engine::Object,
                                               public EventListener,
                                               public ShopRequesterInjectable {
public:
    using Build = OnShopOpenedFirstTimeEvent::Build;

    OpenShopControllerImplementation(ShopPageParts parts, ShopSectionsFlowControllerImplementation& flow);
    void SetRequester(const ShopRequesters& requesters) override { requester_ = requesters.sections.get(); }
    /// Does nothing while a build runs.
    engine::Task<> Execute(Build build);
    void OnEvent(const Event& propagatedEvent) override;

private:
    engine::Task<bool> BuildPage(Build build);
    void SetupTabs(const std::vector<ShopSectionDto>& sections, const SectionTypeMapping& mapping);
    void ShowConnectionFailure();

    ShopPageParts parts_;
    engine::Ref<ShopSectionsFlowControllerImplementation> flow_;
    engine::Ref<ShopSectionsGetterRequester> requester_;
    bool isShopInitialized_ = false;
    bool isExecuting_ = false;
};

}  // namespace shop
