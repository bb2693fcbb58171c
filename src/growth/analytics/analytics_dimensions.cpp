/*
 * Sends the player's store and cohort to GameAnalytics as numbered custom dimensions. Both values
 * are read afresh at each call.
 */
#include "growth/analytics/analytics_dimensions.h"

#include "foundation/analytics/analytics_services.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"

using namespace foundation;

namespace growth {
namespace {

// The values are sent as the dimension numbers, so renumbering them would mix new data with old.
enum class Dimension { Market = 1, Cohort = 2 };

void SetCustomDimension(Dimension dimension, const std::string& value) {
    analytics::CallService(analytics::AnalyticsService::GameAnalytics, "CustomDimension",
                           {{"number", int(dimension)}, {"value", value}});
}

// These labels are what the statistics are sorted by, so they are written out instead of taken
// from the enum's names. The empty text makes the caller leave the dimension unset.
std::string MarketLabel(MarketType market) {
    switch (market) {
    case MarketType::Bazaar: return "Bazaar";
    case MarketType::MYKET: return "Myket";
    case MarketType::Website: return "Website";
    case MarketType::GooglePlay_VAVUZ: return "Googleplay";
    default: return "";
    }
}

}  // namespace

void SetAnalyticsDimensions() {
    const std::string market = MarketLabel(ServiceLocator::Find<ApplicationMetaDataContainer>().GetMarketType());
    if (!market.empty()) SetCustomDimension(Dimension::Market, market);
    SetCustomDimension(Dimension::Cohort, Data<CohortName>());
}

}  // namespace growth
