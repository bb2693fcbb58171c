/*
 * Turns packages into cards inside a section's panel. The controller first calls
 * `ResetPresentation`, then `Present` once for each subsection; the first call builds the
 * section's view and later ones add to it. Cards are built by the orchestrator, and the layout is
 * updated once a group of them is done. Countdowns and coming soon pictures run on their own, so
 * no `Present` waits for them.
 */
#include "shop/pages/sections/section_presenters.h"

#include "engine/kernel/clock.h"
#include "shop/package/presentation/shop_presenters_orchestrator.h"
#include "shop/package/presenters/card_presenter.h"
#include "shop/pages/sections/tab_navigation.h"

namespace shop {

using engine::Task;
using foundation::TimeSpan;

namespace {

/// Goes by the device's clock, and ends with the view.
Task<> RunRotationCountdown(DailyShopSubSectionVornView& view, TimeSpan remaining) {
    // Only a duration comes in, so the device's clock needn't agree with the clock that the
    // controller measured it by. Fixing the end once keeps late ticks from adding up.
    const std::int64_t end = engine::UnixMillis() + remaining.count();
    while (true) {
        const TimeSpan left(end - engine::UnixMillis());
        view.SetRemainingTimerText(DailyShopSectionPresenter::FormatRemainingTime(left));
        // Checked after the text is set, so that zero is the last thing shown. With 2500 ms left,
        // ticks a second apart see about 2500, 1500, 500 and -500; the last is shown as zero and
        // ends the loop.
        if (left.count() <= 0) co_return;
        co_await engine::RealSeconds(1);
    }
}

// The data is taken by value because `Present` doesn't wait for this task, and its own argument
// may be gone before the pictures arrive.
Task<> LoadComingSoonPictures(ShopComingSoonSectionVornView& view, AssetProvider& assets, ComingSoonSectionData data) {
    auto icon = assets.GetAssetContainer<RemoteComingSoonSectionIconAssetContainer>()->GetAsset(data.IconSlug);
    auto background =
        assets.GetAssetContainer<RemoteComingSoonSectionBackgroundAssetContainer>()->GetAsset(data.BackgroundSlug);
    // Both pictures have been asked for by now, so the background's request doesn't wait for the
    // icon.
    view.SetIcon(co_await icon);
    view.SetBackground(co_await background);
}

}  // namespace

// The cast is unchecked, so one presenter must use the same `View` in every call. The section's id
// matters only when the view is built.
template <class View> View& ShopSectionPresenter::SectionView(const ShopSectionControllerData& sectionData) {
    if (!sectionView_)
        sectionView_ = &Views().CreateSection<View>(tools_.panels->GetPanelContentViewPlacement(sectionData.SectionId));
    return static_cast<View&>(*sectionView_);
}

void ShopSectionPresenter::ResetPresentation() {
    // The reference is emptied before the view goes, so `IsPresented` is false from then on and
    // the next `Present` builds a new view.
    if (sectionView_) Views().ResetView(std::exchange(sectionView_, nullptr));
}

Task<> ShopSectionPresenter::PresentPackages(Packages packages, ViewPlacement placement) {
    std::vector<Task<>> cards;
    for (auto& package : packages)
        cards.push_back(tools_.orchestrator->Present(package, placement));
    // The cards are awaited together, and the layout is updated only after the last of them.
    co_await engine::WhenAll(std::move(cards));
    Views().UpdateSectionsLayout();
}

Task<> CurrencyShopSectionPresenter::Present(Packages packages, ShopSectionControllerData sectionData) {
    // Returning before `SectionView` leaves `IsPresented` false, so a refresh of such a section is
    // never skipped as unchanged.
    if (sectionData.SectionStatus != SectionStatus::Available) co_return;
    auto& section = SectionView<CurrencyShopSectionVornView>(sectionData);
    auto& subSection = Views().CreateSubSection<CurrencyShopSubSectionVornView>(section.GetSubSectionsViewPlacement());
    co_await PresentPackages(std::move(packages), subSection.GetPackagesViewPlacement());
}

Task<> DailyShopSectionPresenter::Present(Packages packages, ShopSectionControllerData sectionData,
                                          ShopDailySectionData dailyData) {
    if (sectionData.SectionStatus != SectionStatus::Available) co_return;
    auto& section = SectionView<DailyShopSectionVornView>(sectionData);
    auto& subSection = Views().CreateSubSection<DailyShopSubSectionVornView>(section.GetSubSectionsViewPlacement());
    subSection.SetTitleText(dailyData.sectionTitle);
    RunRotationCountdown(subSection, dailyData.remainingTime).Forget();
    co_await PresentPackages(std::move(packages), subSection.GetPackagesViewPlacement());
}

std::string DailyShopSectionPresenter::FormatRemainingTime(TimeSpan left) {
    // The countdown's last tick is usually a little below zero, and is raised to it here. 93,784
    // seconds give the 1 day, 2 hours, 3 minutes and 4 seconds of the header's example.
    return Countdown::Format(std::max(left, TimeSpan::zero()), Countdown::Days::Shown);
}

Task<> LimitedShopSectionPresenter::Present(Packages packages, ShopSectionControllerData sectionData) {
    if (sectionData.SectionStatus != SectionStatus::Available) co_return;
    auto& section = SectionView<LimitedShopSectionVornView>(sectionData);
    co_await PresentPackages(std::move(packages), section.GetPackagesViewPlacement());
}

void ComingSoonSectionPresenter::Present(const ShopSectionControllerData& sectionData,
                                         const ComingSoonSectionData& comingSoon) {
    if (sectionData.SectionStatus != SectionStatus::ComingSoon) return;
    // One presenter serves several sections, so views are kept by section id. The lookup adds an
    // empty entry for a new id, and the reference fills it below.
    auto& view = viewsBySectionId_[sectionData.SectionId];
    if (view) return;
    view = &tools_.sectionViewFactory->CreateSection<ShopComingSoonSectionVornView>(
        tools_.panels->GetPanelContentViewPlacement(sectionData.SectionId));
    view->SetTitle(comingSoon.Title);
    LoadComingSoonPictures(*view, *tools_.assetProvider, comingSoon).Forget();
    tools_.sectionViewFactory->UpdateSectionsLayout();
}

void ComingSoonSectionPresenter::ResetPresentation() {
    // The map is emptied first, and the loop runs over the views taken out of it.
    for (auto& [sectionId, view] : std::exchange(viewsBySectionId_, {}))
        tools_.sectionViewFactory->ResetView(view);
}

}  // namespace shop
