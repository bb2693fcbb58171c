/*
 * Registers the ad services and ties them to the configuration, the startup tasks and the main
 * menu's event. The services are added first, because the listeners below look them up.
 */
#include "growth/ads/install_ads.h"

#include "foundation/application/feature_setup.h"
#include "foundation/services/game_events.h"
#include "growth/ads/ad_play_service.h"
#include "growth/ads/ad_presenter.h"
#include "growth/ads/popup_ad_play.h"
#include "growth/ads/sponsored_ad_service.h"

namespace growth {

using namespace foundation;

static GameScreenAdDTO GameScreenAdsOf(const CommonConfigDto& config) {
    auto ads = engine::FromJson<GameScreenAdDTO>(config.GameScreenAd);
    // The delay has its own field in the common configuration, which overrides the one in the ads'
    // JSON.
    ads.StartTimeInSeconds = config.AdsStartTimeout;
    return ads;
}

void InstallAds() {
    AddServices<GameScreenAdService, SponsoredAdService, AdPlayService, AdPlayIconPresenter>();
    AddConfigurationReader([](const CommonConfigDto& config) {
        auto& ads = ServiceLocator::Find<GameScreenAdService>().GameScreenAdDto;
        // Cleared first, so a new configuration without ads removes the earlier ones.
        ads.reset();
        if (config.GameScreenAd.IsMap()) ads = GameScreenAdsOf(config);
    });
    AddStartupTask({.name = "GetSponsoredAdDatas", .run = Run<&SponsoredAdService::Load>, .readyKey = "sponsorAds"});
    AddStartupTask({.name = "GetAdPlayConfig", .run = Run<&AdPlayService::LoadConfig>});

    auto& partnerIcon = ServiceLocator::Find<AdPlayIconPresenter>();
    Listen<MainMenuLoaded_GameStartupEvent>(&partnerIcon, &AdPlayIconPresenter::ShowWhenReady);
    // The service is only the listener's owner here; FinishStartAds is a free function and takes
    // nothing from it.
    Listen<MainMenuLoaded_GameStartupEvent>(&ServiceLocator::Find<GameScreenAdService>(), FinishStartAds);
}

}  // namespace growth
