/*
 * Loads the shop's sections from the server and hands their packages to the presenters. `Execute`
 * and `RefreshSection` both run the derived class's `FetchAndPresent`; the first presents whatever
 * comes, the second skips a response that is already on show. Each `FetchAndPresent` sends its
 * request and checks the data before it clears the old presentation, so a failure up to there
 * leaves the section as it was. The fingerprint of the last complete presentation is what the next
 * refresh compares with. The coming soon section has no request and only places a titled panel.
 */
#include "shop/pages/sections/section_controllers.h"

#include <set>

#include "engine/kernel/strings.h"
#include "foundation/application/look_again.h"
#include "foundation/services/state_service.h"
#include "foundation/util/log.h"
#include "rewards/ads/ad_manager.h"
#include "shop/package/model/package_attributes.h"
#include "shop/package/presentation/shop_adapters.h"

namespace shop {

using engine::Make;
using engine::Task;

namespace {

// Null stands for no items attribute, an empty list or a null first item alike. The pointer is
// borrowed, so it must not outlive the package.
const Item* FirstItemOf(const ShopPackageModel& package) {
    auto* goods = package.GetAttribute<ShopPackageItemsAttribute>();
    return goods && !goods->Items.empty() ? goods->Items.front().Item.get() : nullptr;
}

/// The packages of that class whose first item passes the test.
template <class Model, class Test> Packages PackagesWith(Packages packages, Test test) {
    // The list is a copy, so erasing here leaves the caller's list whole for the next filter. The
    // null check has to precede `test`, which takes a reference.
    std::erase_if(packages, [&](const PackagePtr& package) {
        const Item* item = FirstItemOf(*package);
        return !package->Is<Model>() || !item || !test(*item);
    });
    return packages;
}

// Letter case doesn't count, so an item "GEM" is found for "gem". A package whose first item is
// neither "gem" nor "coin" ends up in no subsection.
Packages PackagesOfCurrency(const Packages& packages, std::string_view currency) {
    return PackagesWith<CurrencyShopPackageModel>(
        packages, [&](const Item& item) { return engine::EqualsIgnoringCase(item.Identifier, currency); });
}

// Writes into the package itself, which the section data's list points to as well. A package
// without a button, without a cost or with another kind of cost throws, and that happens before
// the old presentation is cleared.
void SetVideoAvailability(ShopPackageModel& package, const CanWatchVideoDto& videos) {
    auto* button = package.GetAttribute<ShopPackagePurchaseButtonAttribute>();
    auto* cost = button && button->Cost ? button->Cost->As<WatchAdCost>() : nullptr;
    if (!cost) throw std::invalid_argument("a video's package has another cost");
    cost->Amount = videos.AdsCount;
    cost->NextAdTime = videos.NextAdsTime;
}

// Pairs the text key of a title with the check that an item must pass to stand under it.
struct DailySubSection {
    const char* titleKey;
    bool (Polymorphic::*holds)() const;
};
// The order here is the order in which the subsections are presented. A package whose first item
// passes none of these checks is not shown, so a new kind of item needs its own row.
constexpr DailySubSection kDailySubSections[] = {
    {"avatar_section_title", &Polymorphic::Is<NormalAsset<Avatar>>},
    {"sticker_section_title", &Polymorphic::Is<NormalAsset<Sticker>>},
    {"coupon_section_title", &Polymorphic::Is<NormalCurrency<CouponCurrency>>},
    {"decorative_section_title", &Polymorphic::Is<NormalAsset<DecorativeChair>>},
    {"table_item_section_title", &Polymorphic::Is<NormalAsset<TableItem>>}};

// Remembers the ids across loads, so that a refresh doesn't repeat a warning.
struct WarnedEmptyPackages final : foundation::StateService<WarnedEmptyPackages> {
    std::set<int> ids;
};

void WarnOfEmptyPackages(const Packages& packages) {
    for (auto& package : packages) {
        auto* id = package->GetAttribute<ShopPackageIdAttribute>();
        // The id is inserted only when the package has no first item. For id 7 the first load
        // inserts it and warns; on the second load `insert` reports false and the loop moves on.
        if (FirstItemOf(*package) || !id || !WarnedEmptyPackages::Get().ids.insert(id->Id).second) continue;
        foundation::LogWarning(
            "[ShopDailySectionControllerImplementation] Skipping rotational package {} with no items.", id->Id);
    }
}

}  // namespace

Task<> FetchingSectionController::Execute(ShopSectionControllerData sectionData) {
    sectionData_ = sectionData;
    // `sectionData_` is set before this, because `RefreshSection` takes it as the sign that
    // `load_` holds a task. The task gets its own copy of the data.
    co_await load_.emplace(FetchAndPresent(sectionData, IfUnchanged::Present));
}

Task<bool> FetchingSectionController::RefreshSection() {
    // Nothing is refreshed before the first `Execute`, nor while a load is still running; the test
    // of `sectionData_` must come first, as `load_` is empty until then.
    if (!sectionData_ || !load_->Done()) co_return false;
    co_return co_await load_.emplace(FetchAndPresent(*sectionData_, IfUnchanged::Skip));
}

bool FetchingSectionController::IsAlreadyPresented(const std::optional<std::string>& fingerprint,
                                                   const ShopSectionPresenter& presenter) const {
    // A response without a fingerprint never counts as unchanged. An equal one isn't enough
    // either: after a reset the view is gone and must be built again.
    return fingerprint && fingerprint == presentedResponseFingerprint_ && presenter.IsPresented();
}

// Coins and gems

Task<bool> ShopCurrencySectionControllerImplementation::FetchAndPresent(ShopSectionControllerData sectionData,
                                                                        IfUnchanged ifUnchanged) {
    // Without a requester nothing is loaded or cleared, and `Execute` completes all the same.
    if (!requester_) co_return false;
    const auto result = co_await requester_->SendRequest();
    const Packages& sold = result.GetResponseData();
    if (ifUnchanged == IfUnchanged::Skip && IsAlreadyPresented(result.fingerprint, *presenter_)) co_return false;

    const auto videos = co_await WatchVideoAvailablityGetterRequesterImplementation::SendRequest();
    // If the video request fails, the section still shows the packages that are sold, only without
    // those for a video.
    Packages packages = videos.IsSucceed() ? sectionData.AdsShopPackages : Packages();
    for (auto& package : packages)
        SetVideoAvailability(*package, videos.GetResponseData());
    // Appended after the video packages; the filters keep this order, so videos come first in both
    // subsections.
    packages.insert(packages.end(), sold.begin(), sold.end());
    // Not awaited, so the cards don't wait for the ad time.
    foundation::ServiceLocator::Find<rewards::AdManager>().UpdateAdTime().Forget();

    presenter_->ResetPresentation();
    // Both calls share one section view, and each adds its own subsection to it. The gems' call is
    // made first, since a braced list is evaluated from left to right.
    co_await engine::WhenAll({presenter_->Present(PackagesOfCurrency(packages, "gem"), sectionData),
                              presenter_->Present(PackagesOfCurrency(packages, "coin"), sectionData)});
    // Without the videos it isn't complete, and the next look presents it anew.
    presentedResponseFingerprint_ = videos.IsSucceed() ? result.fingerprint : std::nullopt;
    co_return true;
}

// The rotation

ShopDailySectionControllerImplementation::ShopDailySectionControllerImplementation(SectionTools tools,
                                                                                   TextProvider& texts,
                                                                                   TimeProvider& time)
    : SectionControllerFor(std::move(tools)), textProvider_(&texts), timeProvider_(&time) {}

Task<bool> ShopDailySectionControllerImplementation::FetchAndPresent(ShopSectionControllerData sectionData,
                                                                     IfUnchanged ifUnchanged) {
    if (!requester_) co_return false;
    const auto result = co_await requester_->SendRequest();
    const RotationalShopPackagesData& rotation = result.GetResponseData();
    if (ifUnchanged == IfUnchanged::Skip && IsAlreadyPresented(result.fingerprint, *presenter_)) co_return false;

    WarnOfEmptyPackages(rotation.ShopPackages);
    // Parsed before the reset, so an unreadable time throws while the old cards still stand.
    const auto nextRotation = foundation::ParseDateTime(rotation.NextRotate);
    if (!nextRotation) throw std::invalid_argument("'" + rotation.NextRotate + "' is no time for the next rotation");
    foundation::LookAgainSignal::Get().RequestAt(*nextRotation);
    const foundation::TimeSpan remaining = *nextRotation - timeProvider_->GetCurrenctTime();

    // Cleared before the cards are built: if presenting fails halfway, the next refresh finds no
    // match and builds the section again.
    presentedResponseFingerprint_.reset();
    presenter_->ResetPresentation();
    std::vector<Task<>> subSections;
    for (auto& [titleKey, holds] : kDailySubSections) {
        // Each pass filters the full rotation anew. A kind with no packages gets no subsection,
        // and so no title or countdown.
        Packages packages = PackagesWith<DailyShopPackageModel>(rotation.ShopPackages, std::mem_fn(holds));
        if (packages.empty()) continue;
        subSections.push_back(
            presenter_->Present(packages, sectionData, {remaining, textProvider_->GetText(titleKey)}));
    }
    co_await engine::WhenAll(std::move(subSections));
    presentedResponseFingerprint_ = result.fingerprint;
    foundation::LookAgainSignal::Get().RequestAt(*nextRotation);
    co_return true;
}

// Limited offers

Task<bool> ShopLimitedSectionControllerImplementation::FetchAndPresent(ShopSectionControllerData sectionData,
                                                                       IfUnchanged ifUnchanged) {
    if (!requester_) co_return false;
    const auto result = co_await requester_->SendRequest();
    const Packages& offers = result.GetResponseData();
    if (ifUnchanged == IfUnchanged::Skip && IsAlreadyPresented(result.fingerprint, *presenter_)) co_return false;

    presentedResponseFingerprint_.reset();
    presenter_->ResetPresentation();
    // The fingerprint stays empty and no view is built, so the next refresh can't skip and comes
    // through here again.
    if (offers.empty()) co_return true;  // the panel says so
    co_await presenter_->Present(offers, sectionData);
    presentedResponseFingerprint_ = result.fingerprint;
    for (auto& offer : offers)
        if (auto* next = offer->GetAttribute<NextOfferStartTimeAttribute>())
            foundation::LookAgainSignal::Get().RequestAt(next->NextOfferStartTime);
    co_return true;
}

// Coming soon

MockedShopComingSoonSectionController::MockedShopComingSoonSectionController(SectionTools tools)
    : presenter_(Make<ComingSoonSectionPresenter>(std::move(tools))) {}

// Completes at once, since the presenter loads the pictures by itself. Running it again for the
// same section keeps the view that is there.
Task<> MockedShopComingSoonSectionController::Execute(ShopSectionControllerData sectionData) {
    presenter_->Present(sectionData, {.Title = "به زودی..."});
    co_return;
}

}  // namespace shop
