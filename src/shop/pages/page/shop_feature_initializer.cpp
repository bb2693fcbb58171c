#include "shop/pages/page/shop_feature_initializer.h"

#include "engine/kernel/world.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/devtools/dev_options.h"
#include "shop/package/presentation/presenter_registry_factory.h"
#include "shop/package/presentation/shop_adapters.h"
#include "shop/package/presentation/shop_presenters_orchestrator.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/mode/shop_mode_views.h"
#include "shop/pages/mode/switch_shop_mode_service.h"
#include "shop/pages/page/redesigned_shop_page.h"
#include "shop/pages/requests/shop_requesters.h"
#include "shop/pages/results/purchase_result_presenter.h"
#include "shop/pages/sections/open_shop_animation_vorn_controller.h"
#include "shop/pages/sections/sample_sections.h"
#include "shop/pages/sections/tab_navigation.h"
#include "shop/pages/support/support_section.h"

namespace shop {

using engine::Field;
using foundation::ServiceLocator;

const engine::TypeOf<ShopFeatureInitializer> ShopFeatureInitializer::type{
    "Features.Shop.ShopFeatureInitializer",
    {Field("redesignedShopPage", &ShopFeatureInitializer::redesignedShopPage),
     Field("shopTabNavigationFeatureInitializer", &ShopFeatureInitializer::shopTabNavigationFeatureInitializer),
     Field("navigationVornView", &ShopFeatureInitializer::navigationVornView),
     Field("openShopAnimationVornController", &ShopFeatureInitializer::openShopAnimationVornController),
     Field("sectionVornViewFactory", &ShopFeatureInitializer::sectionVornViewFactory),
     Field("shopModeVornViewResetter", &ShopFeatureInitializer::shopModeVornViewResetter),
     Field("rtlDropDownWithAnimation", &ShopFeatureInitializer::rtlDropDownWithAnimation),
     Field("giftedPlayerPanelParent", &ShopFeatureInitializer::giftedPlayerPanelParent)}};

namespace {

void WhenShopIsConfigured(engine::Callback<void()> action) {
    if (auto* startup = ServiceLocator::TryFind<foundation::FeatureInitBufferService>())
        startup->Register(kShopCommonConfigurationKey, std::move(action));
}

void OpenSampleSections() {
    auto* shop = engine::World::Get().Root().FindBelow<ShopFeatureInitializer>();
    if (shop) shop->ShowSampleSections();
}

const devtools::DevelopmentOptionsDefinition kShopPageOptions{"Features.Shop.ShopPageDevOptions",
                                                              {{"Shop", "Show Sample Sections", OpenSampleSections}}};

}  // namespace

CurrentShopTexts::CurrentShopTexts() : texts_(engine::Make<MockedTextProvider>()) {
    WhenShopIsConfigured(
        {this, [this] { texts_ = engine::Make<TextProviderFactoryImplementation>()->CreateTextProvider(); }});
}

std::string CurrentShopTexts::GetText(const std::string& identifier) const {
    const std::string text = texts_->GetText(identifier);
    return text.empty() ? MockedTextProvider::BuiltInText(identifier) : text;
}

template <class T, class... A> T& ShopFeatureInitializer::Keep(A&&... arguments) {
    auto made = engine::Make<T>(std::forward<A>(arguments)...);
    T& kept = *made;
    owned_.push_back(std::move(made));
    return kept;
}

void ShopFeatureInitializer::OnCreate() {
    if (!ServiceLocator::IsInited()) return;  // the page is only being drawn
    bus_ = &Keep<EventPropagatorImplementation>();
    texts_ = &Keep<CurrentShopTexts>();
    time_ = &Keep<ServerTimeProvider>();
    openShopAnimationVornController->SetEventPropagator(*bus_);
    shopModeVornViewResetter->SetEventPropagator(*bus_);
    sectionVornViewFactory->SetEventPropagator(*bus_);

    auto& assets = Keep<VornAssetProvider>();
    auto& modes = Keep<SwitchShopModeServiceImplementation>(Keep<ShopModePagePresenter>(*navigationVornView, assets),
                                                            Keep<ShopLoadingController>(), *bus_);
    tools_.assetProvider = &assets;
    tools_.sectionViewFactory = sectionVornViewFactory;
    tools_.panels = &shopTabNavigationFeatureInitializer->Initialize(*bus_, assets);
    tools_.orchestrator = &CreateCards(modes);

    modes.Initialize(CreateSections());
    WhenShopIsConfigured({&modes, &SwitchShopModeServiceImplementation::UpdateBackground});
    ServiceLocator::UnRegisterAll<SwitchShopModeServiceImplementation>();
    ServiceLocator::Register(&modes);
    Keep<ShopModeSwitcherController>(*rtlDropDownWithAnimation, modes, *giftedPlayerPanelParent, *bus_);
    redesignedShopPage->Initialize(*bus_);  // last, so that it scrolls when the others have settled the page
}

ShopPresentersOrchestrator& ShopFeatureInitializer::CreateCards(ShopModeChecker& modes) {
    auto& outcomes = Keep<EventPropagatorImplementation>();
    Keep<PurchaseResultPresenter>(outcomes, *bus_, *texts_);
    auto& registries = Keep<PresenterRegistryFactoryImplementation>(
        CardServices{.assetProvider = tools_.assetProvider,
                     .globalEventPropagator = bus_,
                     .purchaseOutcomes = &outcomes,
                     .textProvider = texts_,
                     .timeProvider = time_,
                     .shelf = &Keep<ServerShelf>(),
                     .shopModeChecker = &modes,
                     .popupMessageViewOpener = &Keep<PopupMessageVornViewOpener>(),
                     .supportSectionViewSetuper = &Keep<SupportSectionViewSetuperImplementation>(),
                     .supporterPanelOpener = &Keep<SupporterPanelOpenerImplementation>()});
    auto& orchestrator = Keep<ShopPresentersOrchestrator>(Keep<ShopPackageVornViewFactory>(bus_.Get()),
                                                          Keep<ShopLoggerImplementation>());
    orchestrator.SetPresenterRegistryFactory(registries);
    return orchestrator;
}

/// Returns the controllers that need a requester.
std::vector<ShopRequesterInjectable*> ShopFeatureInitializer::CreateSections() {
    auto& currency = Keep<ShopCurrencySectionControllerImplementation>(tools_);
    auto& daily = Keep<ShopDailySectionControllerImplementation>(tools_, *texts_, *time_);
    auto& limited = Keep<ShopLimitedSectionControllerImplementation>(tools_);
    auto& comingSoon = Keep<MockedShopComingSoonSectionController>(tools_);
    const std::vector<engine::Ref<ShopSectionController>> controllers{&currency, &daily, &limited, &comingSoon};

    const ShopPageParts parts{.eventPropagator = bus_,
                              .loadingController = &Keep<ShopPageLoadingController>(redesignedShopPage->GetNode()),
                              .openShopAnimationController = openShopAnimationVornController,
                              .sectionViewFactory = sectionVornViewFactory,
                              .tabNavigationController = &shopTabNavigationFeatureInitializer->GetController(),
                              .textProvider = texts_};
    auto& flow = Keep<ShopSectionsFlowControllerImplementation>(parts, controllers);
    return {&limited, &daily, &currency, &Keep<OpenShopControllerImplementation>(parts, flow)};
}

void ShopFeatureInitializer::ShowSampleSections() {
    auto sections = MockShopSectionGateway::GetData().Sections;
    std::ranges::sort(sections, {}, &ShopSectionDto::Priority);
    shopModeVornViewResetter->ResetViews();
    tools_.panels->Present(SectionDataToNavigationDataAdapter::Convert(sections));

    ShopSectionController* controllers[] = {
        &Keep<MockedShopLimitedSectionController>(tools_), &Keep<MockedShopDailySectionController>(tools_),
        &Keep<MockedShopCurrencySectionController>(tools_), &Keep<MockedShopComingSoonSectionController>(tools_)};
    for (std::size_t id = 0; id < std::size(controllers); ++id)
        controllers[id]->Execute({.SectionId = int(id), .SectionStatus = sections[id].SectionStatus}).Forget();
}

}  // namespace shop
