#pragma once
#include "shop/package/presentation/card_services.h"
#include "shop/pages/sections/open_shop_controller.h"

namespace shop {

class RedesignedShopPage;
class RTLDropDownWithAnimation;
class ShopModeVornViewResetter;
class NavigationVornView;
class ShopTabNavigationFeatureInitializer;

/// The texts of the shop's configuration; the built-in ones until that has arrived, and for keys that it lacks.
class CurrentShopTexts final : public engine::Object, public TextProvider {
public:
    CurrentShopTexts();
    std::string GetText(const std::string& identifier) const override;

private:
    engine::Own<TextProvider> texts_;
};

/// Makes and connects all objects of the shop page, and owns them for as long as the page lives.
class ShopFeatureInitializer final : public engine::Component {
public:
    static const engine::TypeOf<ShopFeatureInitializer> type;
    void OnCreate() override;
    void OnDestroy() override { owned_.clear(); }

    /// For developers: puts the sample sections in place of the server's.
    void ShowSampleSections();

private:
    template <class T, class... A> T& Keep(A&&... arguments);
    ShopPresentersOrchestrator& CreateCards(ShopModeChecker& modes);
    std::vector<ShopRequesterInjectable*> CreateSections();

    engine::Ref<RedesignedShopPage> redesignedShopPage;
    engine::Ref<ShopTabNavigationFeatureInitializer> shopTabNavigationFeatureInitializer;
    engine::Ref<NavigationVornView> navigationVornView;
    engine::Ref<OpenShopAnimationVornController> openShopAnimationVornController;
    engine::Ref<SectionVornViewFactory> sectionVornViewFactory;
    engine::Ref<ShopModeVornViewResetter> shopModeVornViewResetter;
    engine::Ref<RTLDropDownWithAnimation> rtlDropDownWithAnimation;
    engine::Ref<engine::Node> giftedPlayerPanelParent;

    std::vector<engine::Own<engine::Object>> owned_;
    engine::Ref<EventPropagator> bus_;
    engine::Ref<TextProvider> texts_;
    engine::Ref<TimeProvider> time_;
    SectionTools tools_;
};

}  // namespace shop
