#pragma once
#include "engine/kernel/record.h"
#include "foundation/services/event_manager.h"

namespace growth {

/// One line of the mapping: when this event is raised, a handler of that kind calls its service with these ids. Each
/// kind reads only its own fields.
struct BaseAnalyticsEventHandlerConfig {
    std::string kind;                 // "AdjustNormalEventConfig"
    std::string triggeringGameEvent;  // the event's full name
    std::string eventName;            // Firebase, GameAnalytics
    std::string adjustEventID, adTraceEventID, metrixEventID;
    std::string requestEventID, readyEventID, completeEventID, incompleteEventID;  // of an ad, by its status
    std::string cartType;
    std::string currency = "USD";
    std::string eventID;  // Flurry, as are the five below
    bool isMatchIDIncluded = false;
    bool isInventoryIncluded = false;
    bool isPurchaseStatsIncluded = false;
    bool isMatchmakingProgressionStatsIncluded = false;
    bool isMatchFinishIncluded = false;
    FIELDS(kind, triggeringGameEvent, eventName, adjustEventID, adTraceEventID, metrixEventID, requestEventID,
           readyEventID, completeEventID, incompleteEventID, cartType, currency, eventID, isMatchIDIncluded,
           isInventoryIncluded, isPurchaseStatsIncluded, isMatchmakingProgressionStatsIncluded, isMatchFinishIncluded)

    /// Why this handler can't work: an unknown kind, or an event that the kind can't read. Empty when it can.
    std::string Fault() const;
    /// Throws for an event that the kind can't read.
    void Trigger(const foundation::GameEvent& gameEvent) const;
};

}  // namespace growth
