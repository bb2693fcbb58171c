#include "matchside/install.h"

#include "foundation/application/feature_setup.h"
#include "matchside/rate_app_handler.h"
#include "matchside/report_manager.h"
#include "matchside/stand_ins.h"
#include "matchside/tv/reduv_od_initializer.h"
#include "matchside/tv/reduv_od_vip_remote_config_cache.h"

namespace matchside {

using namespace foundation;

void Install() {
    AddServices<ReportManager, RateAppHandler, MatchFeedbackConfigService, MatchFeedbackHandHint>();
    AddConfigurationReader([](const CommonConfigDto& config) {
        ServiceLocator::Find<MatchFeedbackConfigService>().EnsureLoaded();
        ServiceLocator::Find<MatchFeedbackHandHint>().EveryN = config.MatchFeedbackHandEveryN;
    });

    AddServices<ReduvOdInitializer>();
    AddConfigurationReader(
        [](const CommonConfigDto& config) { ReduvOdVipRemoteConfigCache::SetRawJson(config.ReduvOdConfigJsoned); });
}

}  // namespace matchside
