/*
 * Builds the groups of parameters that Flurry events are put together from. Numbers are turned
 * into text here, and the callers turn whole groups into text when they nest them in an event.
 * Apart from the price and product, the values are read from stored data and services at the
 * moment of the call.
 */
#include "growth/analytics/flurry_payload_builder.h"

#include "engine/kernel/enums.h"
#include "foundation/application/application_meta_data_container.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "inventory/wallet/inventory_wallet_container.h"

using namespace foundation;
using engine::Json;
using std::to_string;

namespace growth {

// Gives two members, or three with the match id; they go straight into the event and count towards
// its limit of parameters.
Json FlurryPayloadBuilder::GetBaseInfo(bool isMatchIDIncluded) {
    const DateTime wallClock = ToLocal(Utility::GetDateTime(Utility::GetCurrentUnixTime()));
    Json info{{"createdAt", to_string(Utility::GetUtcTime(wallClock))},
              {"sessionNumber", to_string(Data<SessionNumber>())}};
    if (isMatchIDIncluded) info.Set("matchID", Data<LastMatchID>());
    return info;
}

Json FlurryPayloadBuilder::GetUserStats() {
    // The market is the enum's name here, not the label that SetAnalyticsDimensions sends.
    return {{"globalSegment", AdvertisingIDUtility::GetThisUserAdvertisingID()},
            {"cohort", Data<CohortName>()},
            {"market", engine::EnumName(ServiceLocator::Find<ApplicationMetaDataContainer>().GetMarketType())},
            {"installDate", to_string(Data<InstallDate>())},
            {"buildType", "production"}};
}

Json FlurryPayloadBuilder::GetInventoryInfo() {
    return {{"coinCount", to_string(ServiceLocator::Find<inventory::InventoryWalletContainer>().AmountOf("coin"))},
            {"cupCount", to_string(Data<CupCount>())}};
}

Json FlurryPayloadBuilder::GetPurchaseStats(double price, const std::string& sku) {
    // DecimalText writes 12.5 as "12.5", without the padding zeros that to_string has long added.
    return {{"price", DecimalText(price)}, {"sku", sku}};
}

Json FlurryPayloadBuilder::GetProgressionStats(bool includeMatchFinish) {
    constexpr int kSecondsPerMinute = 60;
    Json stats;
    // Only one of the two durations is sent, under its own name. A match of 150 seconds gives "2",
    // as the division drops the rest; the search for a match stays in seconds.
    if (includeMatchFinish)
        stats.Set("matchDuration", to_string((Data<EndMatchTick>() - Data<StartMatchTick>()) / kSecondsPerMinute));
    else
        stats.Set("matchMakingDuration", to_string(Data<EndMatchmakingTick>() - Data<StartMatchmakingTick>()));
    stats.Set("matchMakingFailureCause", "-");
    return stats;
}

}  // namespace growth
