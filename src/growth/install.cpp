#include "growth/install.h"

#include "foundation/application/feature_setup.h"
#include "growth/analytics/install_analytics.h"
#include "growth/stand_ins.h"

namespace growth {

using namespace foundation;

void Install() {
    InstallAnalytics();
    AddServices<GameScreenAdService, KethraActivationService>();
    AddConfigurationReader([](const CommonConfigDto& config) {
        ServiceLocator::Find<GameScreenAdService>().GameScreenAdDto = config.GameScreenAd;
        auto& games = ServiceLocator::Find<KethraActivationService>();
        games.SetFeatureActivationState(config.IsKethraActive, config.KethraIconName, config.KethraIconUrl);
    });

    // Nothing is loaded yet; the keys are marked so that nobody waits for them.
    AddStartupTask({.name = "GetSponsoredAdDatas", .readyKey = "sponsorAds"});
}

}  // namespace growth
