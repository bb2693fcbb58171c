/*
 * Puts the analytics services in place and ties the custom dimensions to the splash screen's
 * event.
 */
#include "growth/analytics/install_analytics.h"

#include "foundation/analytics/analytics_services.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/application/feature_setup.h"
#include "growth/analytics/analytics_dimensions.h"
#include "growth/analytics/analytics_event_manager.h"
#include "growth/analytics/server_side_flurry_data_collector.h"

using namespace foundation;

namespace growth {

void InstallAnalytics() {
    // Must come first: the constructor of AnalyticsEventManager asks the configuration manager for
    // its settings, and needs AnalyticsServices to start the services.
    AnalyticsConfigurer::RegisterSelf(ServiceLocator::Find<ConfigurationManager>());
    AddServices<analytics::AnalyticsServices, AnalyticsEventManager, ServerSideFlurryDataCollector>();
    Listen<analytics::SplashScreenFunnel>(&ServiceLocator::Find<AnalyticsEventManager>(), SetAnalyticsDimensions);
}

}  // namespace growth
