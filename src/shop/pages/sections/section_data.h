#pragma once
#include <string>
#include <typeindex>
#include <vector>

#include "shop/package/events/event_propagator.h"
#include "shop/package/model/shop_package_model.h"
#include "ui/navigation/navigation_events.h"

namespace shop {

using Packages = std::vector<PackagePtr>;

// A section is identified by the class of its type.
using ui::VirtualCurrencySectionType;
struct DailySectionType final : ui::SectionType {};
struct LimitedSectionType final : ui::SectionType {};
struct SeasonPassSectionType final : ui::SectionType {};
struct ComingSoonSectionType final : ui::SectionType {};

enum class SectionStatus { Available, Unavailable, ComingSoon };

struct ShopSectionDto {
    std::string Slug;
    int Priority = 0;
    // Its tab. The pictures are addresses.
    std::string Title;
    std::string DeactiveIcon, Icon;
    std::string DeactiveBackgroundImage, BackgroundImage;
    shop::SectionStatus SectionStatus = SectionStatus::Available;
    int PackagesCount = 0;
    Packages AdsShopPackages;  // those that a rewarded video pays for
};

struct ShopSectionData {
    std::vector<ShopSectionDto> Sections;
};

/// What a section's controller and presenter are told.
struct ShopSectionControllerData {
    int SectionId = 0;  // its place on the page, and the id of its panel
    shop::SectionStatus SectionStatus = SectionStatus::Available;
    Packages AdsShopPackages;
};

// Events of the page's bus

struct NavigateToSectionEvent final : Event {
    explicit NavigateToSectionEvent(ui::Section sectionType) : SectionType(std::move(sectionType)) {}
    ui::Section SectionType;
};

struct OnShopOpenedFirstTimeEvent : Event {
    enum class Build { InSight, InBackground };
    explicit OnShopOpenedFirstTimeEvent(Build build) : IsBackgroundBuild(build == Build::InBackground) {}
    const bool IsBackgroundBuild;  // then a failure shows no dialog
};
struct OnShopOpenedEvent : Event {};
struct OnShopLoadingFailedEvent : Event {};

/// Shows that the shop is busy. Each show needs its hide.
struct LoadingController {
    virtual ~LoadingController() = default;
    virtual void ShowLoading() = 0;
    virtual void HideLoading() = 0;
};

}  // namespace shop
