/*
 * Describes the section views to the engine, removes them, and keeps the page's layout up to date.
 * Layout updates are gathered into one rebuild at the end of the frame, however many sections ask
 * for it. The functions at the end measure how much of a node can be seen in a viewport, each
 * building on the one before.
 */
#include "shop/pages/sections/section_views.h"

#include "engine/kernel/utf8.h"
#include "foundation/util/log.h"
#include "shop/package/views/shop_package_vorn_view.h"

namespace shop {

using engine::Base;
using engine::Field;
using engine::TypeOf;

// The names in these tables are plain strings, so renaming a class or member in C++ doesn't change
// them.
const TypeOf<ShopSectionWithSubSections> ShopSectionWithSubSections::type{
    "Features.Shop.ShopSectionWithSubSections",
    {Field("subSectionsViewTransform", &ShopSectionWithSubSections::subSectionsViewTransform)}};
const TypeOf<ShopSectionWithPackages> ShopSectionWithPackages::type{
    "Features.Shop.ShopSectionWithPackages",
    {Field("packagesViewTransform", &ShopSectionWithPackages::packagesViewTransform)}};
const TypeOf<CurrencyShopSectionVornView> CurrencyShopSectionVornView::type{"Features.Shop.CurrencyShopSectionVornView",
                                                                            {Base<ShopSectionWithSubSections>()}};
const TypeOf<CurrencyShopSubSectionVornView> CurrencyShopSubSectionVornView::type{
    "Features.Shop.CurrencyShopSubSectionVornView", {Base<ShopSectionWithPackages>()}};
const TypeOf<DailyShopSectionVornView> DailyShopSectionVornView::type{"Features.Shop.DailyShopSectionVornView",
                                                                      {Base<ShopSectionWithSubSections>()}};
const TypeOf<LimitedShopSectionVornView> LimitedShopSectionVornView::type{"Features.Shop.LimitedShopSectionVornView",
                                                                          {Base<ShopSectionWithPackages>()}};
const TypeOf<DailyShopSubSectionVornView> DailyShopSubSectionVornView::type{
    "Features.Shop.DailyShopSubSectionVornView",
    {Base<ShopSectionWithPackages>(), Field("titleText", &DailyShopSubSectionVornView::titleText),
     Field("timerText", &DailyShopSubSectionVornView::timerText)}};
const TypeOf<ShopComingSoonSectionVornView> ShopComingSoonSectionVornView::type{
    "Features.Shop.ShopComingSoonSectionVornView",
    {Field("titleText", &ShopComingSoonSectionVornView::titleText),
     Field("iconImage", &ShopComingSoonSectionVornView::iconImage),
     Field("backgroundImage", &ShopComingSoonSectionVornView::backgroundImage)}};
const TypeOf<SectionVornViewFactory> SectionVornViewFactory::type{
    "Features.Shop.SectionVornViewFactory", {Field("rootShopPageRect", &SectionVornViewFactory::rootShopPageRect)}};

void DailyShopSubSectionVornView::SetRemainingTimerText(const std::string& time) { timerText->SetText(time); }

void SectionVornViewFactory::ResetView(engine::Ref<engine::Component> view) {
    if (!view) return foundation::LogWarning("View instance was already destroyed before ResetView was called.");
    engine::Node& section = view->GetNode();
    // Sent while the section's nodes still exist, so that the package views below it can be
    // reached before they are destroyed.
    eventPropagator_->Propagate(ResetShopPackageViewEvent::Below(section));
    section.SetActive(false);
    section.Destroy();
}

void SectionVornViewFactory::UpdateSectionsLayout() {
    // The first call sets the flag and schedules the rebuild; further calls in the same frame find
    // it set and return. While the factory is disabled the flag is left alone.
    if (!Enabled() || std::exchange(isRebuilding_, true)) return;
    WhileEnabled(RebuildAtEndOfFrame()).Forget();
}

engine::Task<> SectionVornViewFactory::RebuildAtEndOfFrame() {
    co_await engine::EndOfFrame();
    // Cleared before the rebuild, so that a call made during it schedules another one.
    isRebuilding_ = false;
    NestedLayoutRebuilder::RebuildDeepestFirst(*rootShopPageRect);
}

// Leaves out the node's own scale and rotation, and needs a parent. For a position of (10, 20), a
// local area of (-5, -5, 10, 10) and a parent that only doubles, the corners (5, 15) and (15, 25)
// become (10, 30) and (30, 50), so the result is 20 by 20.
engine::Area RestingBounds(const engine::Node& node) {
    const engine::Affine toWorld = node.Parent()->rect.ToWorld();
    const engine::Area local = node.rect.Local();
    const engine::Vec2 corner = node.rect.LocalPosition() + engine::Vec2{local.x, local.y};
    const engine::Vec2 low = toWorld * corner;
    const engine::Vec2 high = toWorld * (corner + local.Size());
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

double VisibleHeight(const engine::Node& node, const engine::Node& viewport) {
    const engine::Area own = RestingBounds(node);
    const engine::Area view = viewport.rect.WorldBounds();
    // The overlap of the two vertical spans; sideways position doesn't count. A node from 0 to 100
    // in a view from 40 to 300 gives 100 - 40 = 60. Without overlap the difference is negative and
    // becomes 0.
    return std::max(0.0, std::min(own.Top(), view.Top()) - std::max(own.y, view.y));
}

double VisibleShare(const engine::Node& node, const engine::Node& viewport) {
    const double height = RestingBounds(node).h;
    // With the 60 of 100 above, the share is 0.6. A node without height counts as unseen, which
    // also avoids dividing by zero.
    return height > 0 ? VisibleHeight(node, viewport) / height : 0;
}

}  // namespace shop
