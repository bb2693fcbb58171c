#pragma once
#include <map>

#include "foundation/util/date_time.h"
#include "shop/pages/sections/section_data.h"
#include "shop/pages/sections/section_views.h"

namespace shop {

class AssetProvider;
class NavigationTabPanelVornPresenter;
class ShopPresentersOrchestrator;

/// What all sections are built with.
struct SectionTools {
    engine::Ref<SectionVornViewFactory> sectionViewFactory;
    engine::Ref<ShopPresentersOrchestrator> orchestrator;
    engine::Ref<NavigationTabPanelVornPresenter> panels;
    engine::Ref<AssetProvider> assetProvider;
};

/// Builds one section's view into its panel, and cards into that. `Present` completes when all cards stand, and does
/// nothing for a section that is not available.
class ShopSectionPresenter : public engine::Object {
public:
    explicit ShopSectionPresenter(SectionTools tools) : tools_(std::move(tools)) {}
    bool IsPresented() const { return bool(sectionView_); }
    void ResetPresentation();

protected:
    /// The section's view; it is built if there is none.
    template <class View> View& SectionView(const ShopSectionControllerData& sectionData);
    engine::Task<> PresentPackages(Packages packages, ViewPlacement placement);
    SectionVornViewFactory& Views() const { return *tools_.sectionViewFactory; }

private:
    SectionTools tools_;
    engine::Ref<engine::Component> sectionView_;
};

class CurrencyShopSectionPresenter final : public ShopSectionPresenter {
public:
    using ShopSectionPresenter::ShopSectionPresenter;
    /// Adds a subsection.
    engine::Task<> Present(Packages packages, ShopSectionControllerData sectionData);
};

struct ShopDailySectionData {
    foundation::TimeSpan remainingTime{};  // until the packages rotate
    std::string sectionTitle;
};

class DailyShopSectionPresenter final : public ShopSectionPresenter {
public:
    using ShopSectionPresenter::ShopSectionPresenter;
    /// Adds a subsection with a title and a countdown.
    engine::Task<> Present(Packages packages, ShopSectionControllerData sectionData, ShopDailySectionData dailyData);
    /// "۰۱:۰۲:۰۳:۰۴": days, hours, minutes and seconds.
    static std::string FormatRemainingTime(foundation::TimeSpan left);
};

class LimitedShopSectionPresenter final : public ShopSectionPresenter {
public:
    using ShopSectionPresenter::ShopSectionPresenter;
    engine::Task<> Present(Packages packages, ShopSectionControllerData sectionData);
};

struct ComingSoonSectionData {
    std::string Title;
    std::string IconSlug, BackgroundSlug;  // addresses
};

class ComingSoonSectionPresenter final : public engine::Object {
public:
    explicit ComingSoonSectionPresenter(SectionTools tools) : tools_(std::move(tools)) {}
    /// A section that has its view keeps it as it is.
    void Present(const ShopSectionControllerData& sectionData, const ComingSoonSectionData& comingSoon);
    void ResetPresentation();

private:
    SectionTools tools_;
    std::map<int, engine::Ref<ShopComingSoonSectionVornView>> viewsBySectionId_;
};

}  // namespace shop
