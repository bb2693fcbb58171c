/*
 * Puts sponsors' pictures on the splash, the loading screen and the gameplay screen. The two start
 * screens read their addresses from the preferences and ask the picture cache; FinishStartAds
 * later prefetches the same addresses, which fills that cache for the next start. A flag tells
 * FinishStartAds that the loading picture was shown. The gameplay case takes the server's list
 * from GameScreenAdService and hands it to a slide show.
 */
#include "growth/ads/ad_presenter.h"

#include <charconv>

#include "assets/images/remote_image.h"
#include "engine/device/store.h"
#include "engine/kernel/type.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/services/event_manager.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"

using namespace engine;
using foundation::FlagsHolder;

namespace growth {

const TypeOf<ADPresenter> ADPresenter::type{
    "Features.Ads.ADPresenter",
    {Field("aDPosition", &ADPresenter::aDPosition), Field("aDPlaceImage", &ADPresenter::aDPlaceImage),
     Field("aDObject", &ADPresenter::aDObject)}};
const TypeOf<ADPresenterSub> ADPresenterSub::type{"Features.Ads.ADPresenterSub", {Base<ADPresenter>()}};

namespace {

/// Empty while that picture is switched off.
std::string StoredAdUrl(const std::string& activeKey, const std::string& urlKey) {
    return Preferences::Int(activeKey, 0) == 1 ? Preferences::Text(urlKey, "") : "";
}
std::string SplashAdUrl() { return StoredAdUrl("IsSplashScreenADActive", "ImageUrl"); }
std::string LoadingAdUrl() { return StoredAdUrl("IsLoadingScreenADActive", "ImageLoadingUrl"); }

std::size_t SplashAdPlace() {
    // Only a text that is wholly a number counts: "3" gives 3, while "", "3a" and "-1" give 10.
    constexpr std::size_t kDefaultPlace = 10;
    const std::string text = Preferences::Text("ImagePlace", "");
    std::size_t place = 0;
    const auto read = std::from_chars(text.data(), text.data() + text.size(), place);
    return read.ec == std::errc() && read.ptr == text.data() + text.size() ? place : kDefaultPlace;
}

}  // namespace

void ADPresenter::OnStart() {
    switch (aDPosition) {
    case adLocation::None: return foundation::LogInfo("AD Position Not Set");
    case adLocation::SplashScreen: return LoadSplashAd().Forget();
    case adLocation::LoadingScreen:
        // There is no wait here, unlike the splash: a picture that isn't cached at this moment is
        // left out.
        if (ShowIfCached(LoadingAdUrl())) FlagsHolder::Get().IsLoadingScreenADShown = true;
        return;
    case adLocation::GameplayScreen: return RunGameplayAds().Forget();
    }
}

/// The splash is on the screen before the services are installed.
Task<> ADPresenter::LoadSplashAd() {
    using foundation::ServiceLocator;
    // Looks again each frame, because ShowIfCached can only be asked once the picture cache is
    // installed.
    while (!ServiceLocator::IsInited() || !ServiceLocator::TryFind<net::PictureCache>())
        co_await NextFrame();
    if (!ShowIfCached(SplashAdUrl())) co_return;
    aDObject->SetIndex(SplashAdPlace());
    FlagsHolder::Get().IsSplashScreenADShown = true;
}

// True means that the picture was cached and its load was started, not that it is on the screen;
// ShowPicture finishes by itself.
bool ADPresenter::ShowIfCached(const std::string& url) {
    if (url.empty() || !net::ImageLoadManager::IsTextureInCachedFromUrl(url)) return false;
    ShowPicture(url).Forget();
    return true;
}

Task<> ADPresenter::ShowPicture(std::string url) {
    aDPlaceImage->sprite = co_await assets::RemoteImage::Load(url);
    // The node follows the result, so a load that gives no picture leaves it inactive.
    aDObject->SetActive(bool(aDPlaceImage->sprite));
}

Task<> ADPresenter::RunGameplayAds() {
    constexpr double kSettleSeconds = 2;
    co_await Seconds(kSettleSeconds);
    // Looked up after the wait, so ads that are configured during those two seconds still count.
    auto* service = foundation::ServiceLocator::TryFind<GameScreenAdService>();
    if (!service || !service->GameScreenAdDto || !service->GameScreenAdDto->IsActive) co_return;
    aDObject->SetActive(true);
    // The presenter owns the show, so the show ends with it.
    slideShow_ = Make<AdSlideShow>(
        *aDPlaceImage,
        AdSlideShow::Options{.fadeInSeconds = 2, .fadeOutSeconds = 0.8, .load = assets::RemoteImage::Load});
    slideShow_->Start(*service->GameScreenAdDto);
}

void FinishStartAds() {
    // The exchange lowers the flag, so a later main menu load doesn't count the same picture
    // again.
    if (std::exchange(FlagsHolder::Get().IsLoadingScreenADShown, false))
        foundation::Raise(analytics::LoadingScreenADShown());
    for (auto& url : {SplashAdUrl(), LoadingAdUrl()})
        if (!url.empty()) assets::RemoteImage::Prefetch(url);
}

}  // namespace growth
