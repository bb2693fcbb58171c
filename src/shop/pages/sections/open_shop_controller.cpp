#include "shop/pages/sections/open_shop_controller.h"

#include "engine/device/texts.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/util/log.h"
#include "shop/package/events/shop_events.h"
#include "shop/pages/config/shop_configuration.h"
#include "shop/pages/sections/open_shop_animation_vorn_controller.h"
#include "shop/pages/sections/tab_navigation.h"
#include "ui/popups/popup_message.h"
#include "ui/toasts/failure_text.h"

namespace shop {

using engine::Task;

namespace {

std::optional<std::type_index> SectionTypeOfSlug(const std::string& slug) {
    if (slug == "currency-section") return typeid(VirtualCurrencySectionType);
    if (slug == "daily-section") return typeid(DailySectionType);
    if (slug == "limited-section") return typeid(LimitedSectionType);
    if (slug == "season-pass-section") return typeid(SeasonPassSectionType);
    return std::nullopt;
}

bool IsSectionUnavailable(const ShopSectionDto& section) {
    return section.SectionStatus == SectionStatus::Unavailable ||
           (section.SectionStatus == SectionStatus::Available && section.PackagesCount < 1);
}

SectionTypeMapping MapSections(const std::vector<ShopSectionDto>& sections) {
    SectionTypeMapping mapping;
    for (std::size_t id = 0; id < sections.size(); ++id) {
        const ShopSectionDto& section = sections[id];
        const auto type = SectionTypeOfSlug(section.Slug);
        if (!type || IsSectionUnavailable(section)) continue;
        if (std::ranges::any_of(mapping, [&](auto& entry) { return entry.first == *type; })) {
            foundation::LogWarning("The shop has a second section '{}'; it stays empty", section.Slug);
            continue;
        }
        mapping.emplace_back(*type, ShopSectionControllerData{int(id), section.SectionStatus, section.AdsShopPackages});
    }
    return mapping;
}

}  // namespace

NavigationModel SectionDataToNavigationDataAdapter::Convert(const std::vector<ShopSectionDto>& sections) {
    NavigationModel tabs;
    for (auto& section : sections)
        tabs.push_back({.title = section.Title,
                        .activeBackgroundSpriteURL = section.BackgroundImage,
                        .deactiveBackgroundSpriteURL = section.DeactiveBackgroundImage,
                        .activeIconSpriteURL = section.Icon,
                        .deactiveIconSpriteURL = section.DeactiveIcon});
    return tabs;
}

// The sections

ShopSectionsFlowControllerImplementation::ShopSectionsFlowControllerImplementation(
    ShopPageParts parts, std::vector<engine::Ref<ShopSectionController>> controllers)
    : parts_(std::move(parts)), shopSectionControllers_(std::move(controllers)) {
    parts_.eventPropagator->RegisterListener(*this);
}

/// Whether it shows something new. The server's part in a failure is in the log of requests, so that is only a warning
/// here.
template <class T> Task<bool> ShopSectionsFlowControllerImplementation::Load(int sectionId, Task<T> section) {
    try {
        bool isChanged = true;
        if constexpr (std::is_void_v<T>)
            co_await section;
        else
            isChanged = co_await section;
        failedSections_.erase(sectionId);
        co_return isChanged;
    } catch (const std::exception& error) {
        foundation::LogWarning("A section of the shop was not loaded: {}", error.what());
    }
    failedSections_.insert(sectionId);
    co_return false;
}

Task<> ShopSectionsFlowControllerImplementation::Execute(SectionTypeMapping sectionTypeMapping) {
    presented_.reset();
    failedSections_.clear();
    std::vector<Task<bool>> sections;
    for (auto& [type, data] : sectionTypeMapping) {
        const bool isComingSoon = data.SectionStatus == SectionStatus::ComingSoon;
        if (auto* controller = FindControllerForSectionType(isComingSoon ? typeid(ComingSoonSectionType) : type))
            sections.push_back(Load(data.SectionId, controller->Execute(data)));
    }
    co_await engine::WhenAll(std::move(sections));
    presented_ = std::move(sectionTypeMapping);
}

void ShopSectionsFlowControllerImplementation::OnEvent(const Event& propagatedEvent) {
    if (propagatedEvent.Is<OnShopOpenedEvent>() && presented_) RefreshSections().Forget();
}

Task<> ShopSectionsFlowControllerImplementation::RefreshSections() {
    parts_.loadingController->ShowLoading();
    std::vector<Task<bool>> sections;
    for (auto& [type, data] : *presented_)
        if (auto* controller = FindControllerForSectionType(type))
            sections.push_back(Load(data.SectionId, controller->RefreshSection()));
    const std::vector<bool> changed = co_await engine::WhenAll(std::move(sections));

    parts_.loadingController->HideLoading();
    parts_.openShopAnimationController->PlayOpenShopAnimation();
    if (std::ranges::count(changed, true) > 0) parts_.sectionViewFactory->UpdateSectionsLayout();
    parts_.eventPropagator->Propagate(OnShopLoadingCompletedEvent(failedSections_));
}

ShopSectionController* ShopSectionsFlowControllerImplementation::FindControllerForSectionType(
    std::type_index sectionType) const {
    for (auto& controller : shopSectionControllers_)
        if (controller->GetSectionType() == sectionType) return controller.Get();
    return nullptr;
}

// The page

OpenShopControllerImplementation::OpenShopControllerImplementation(ShopPageParts parts,
                                                                   ShopSectionsFlowControllerImplementation& flow)
    : parts_(std::move(parts)), flow_(&flow) {
    parts_.eventPropagator->RegisterListener(*this);
}

void OpenShopControllerImplementation::OnEvent(const Event& propagatedEvent) {
    if (auto* first = propagatedEvent.As<OnShopOpenedFirstTimeEvent>())
        Execute(first->IsBackgroundBuild ? Build::InBackground : Build::InSight).Forget();
    else if (propagatedEvent.Is<OnShopOpenedEvent>() && !isShopInitialized_)
        Execute(Build::InSight).Forget();
}

Task<> OpenShopControllerImplementation::Execute(Build build) {
    if (std::exchange(isExecuting_, true)) co_return;
    parts_.openShopAnimationController->SetCanRunOpenShopAnimation(false);
    parts_.loadingController->ShowLoading();
    isShopInitialized_ = false;
    try {
        isShopInitialized_ = co_await BuildPage(build);
    } catch (...) {
        engine::LogException("building the shop");
    }
    isExecuting_ = false;
    parts_.loadingController->HideLoading();

    if (!isShopInitialized_) {
        parts_.eventPropagator->Propagate(OnShopLoadingFailedEvent());
        co_return;
    }
    parts_.openShopAnimationController->SetCanRunOpenShopAnimation(true);
    parts_.eventPropagator->Propagate(OnShopLoadingCompletedEvent(flow_->FailedSections()));
}

Task<bool> OpenShopControllerImplementation::BuildPage(Build build) {
    while (!foundation::ServiceLocator::Find<foundation::FeatureInitBufferService>().IsReady(kShopConfigurationKey))
        co_await engine::RealSeconds(1);
    if (!requester_) co_return false;

    const auto result = co_await requester_->SendRequest();
    if (!result.IsSucceed()) {
        if (build == Build::InSight) ShowConnectionFailure();
        co_return false;
    }

    std::vector<ShopSectionDto> sections = result.GetResponseData().Sections;
    std::erase_if(sections, [](auto& section) { return section.SectionStatus == SectionStatus::Unavailable; });
    std::ranges::stable_sort(sections, {}, &ShopSectionDto::Priority);
    const SectionTypeMapping mapping = MapSections(sections);
    SetupTabs(sections, mapping);
    co_await flow_->Execute(mapping);
    co_return true;
}

void OpenShopControllerImplementation::SetupTabs(const std::vector<ShopSectionDto>& sections,
                                                 const SectionTypeMapping& mapping) {
    std::map<std::type_index, int> panelIds;
    for (auto& [type, data] : mapping)
        panelIds.emplace(type, data.SectionId);
    parts_.tabNavigationController->SetupSectionTypeMapping(std::move(panelIds));
    parts_.tabNavigationController->SetupTabNavigation(SectionDataToNavigationDataAdapter::Convert(sections));
}

/// Without a connection the configuration and its texts are often missing too, so the game has its own.
void OpenShopControllerImplementation::ShowConnectionFailure() {
    const auto text = [this](const std::string& part, const std::string& own) {
        const std::string given = parts_.textProvider->GetText("server_connection_failure_" + part);
        return given.empty() ? own : given;
    };
    ui::Popup_Message::Show({.Title = text("title", engine::Texts::Get("shop_page.failed_title")),
                             .Content = text("description", ui::PresentTrouble().text),
                             .Kind = ui::DialogKind::Connection,
                             .ConfirmButtonTitle = text("confirm", engine::Texts::Get("shop_page.failed_confirm")),
                             .ConfirmButtonAction = [] {}});
}

}  // namespace shop
