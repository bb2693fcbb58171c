#pragma once
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "lobby/join/match_type_data_provider_service.h"

namespace lobby {

/// Counts the coins that the match just found has cost. A free match counts nothing.
inline void ReportEntryCost(bool asGameMaster) {
    auto* types = foundation::ServiceLocator::TryFind<MatchTypeDataProviderService>();
    const std::string type = foundation::Data<foundation::DesiredMatchTypeName>();
    const int cost = types ? types->GetEntryCost(type, asGameMaster) : 0;
    if (cost <= 0) return;
    foundation::Raise(analytics::ResourceChangedEvent(
        analytics::ResourceFlow::Sink, analytics::ResourceCurrencyType::Coin, float(cost), "Game Start", type));
}

}  // namespace lobby
