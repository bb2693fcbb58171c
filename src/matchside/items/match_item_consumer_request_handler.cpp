/*
 * Passes each paid use of an item on to analytics and to the main server. NotifyConsumingMatchItem
 * raises the event, finds the match id and starts the request without waiting for it. The mocked
 * handler can stand in its place and writes a log line only.
 */
#include "matchside/items/match_item_consumer_request_handler.h"

#include "engine/kernel/strings.h"
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/event_manager.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

namespace matchside {
namespace {

struct MatchItemConsumerRequest : net::Request<MatchItemPurchasingData> {
    MatchItemConsumerRequest(const std::string& matchUuid, int matchItemId, int currencyId)
        : Request(POST, Path("/v1/api/match/{}/purchase/item/", matchUuid),
                  engine::Json{{"match_item_id", matchItemId}, {"currency_id", currencyId}}) {}
};

// Compares in lower case: "Gem" gives Bought_In_Game, "Emote_Coupon" gives Coupon, and other names
// give SomewhereElse.
std::string ExtractBoughtPlace(const inventory::Currency& paid) {
    const std::string name = engine::Lower(paid.name);
    if (name == "coin" || name == "gem") return "Bought_In_Game";
    return name.find("coupon") != std::string::npos ? "Coupon" : "SomewhereElse";
}

// The id of a client-hosted match goes first; the stored id serves when there is no such source or
// its id is empty.
std::string GetMatchUuid() {
    auto* relay = foundation::ServiceLocator::TryFind<RelayMatchIdSource>();
    const std::string hosted = relay ? relay->GetCleanedMatchID() : "";
    return hosted.empty() ? foundation::Data<foundation::RiziMatchId>() : hosted;
}

}  // namespace

void MatchItemConsumerRequestHandler::NotifyConsumingMatchItem(const ConsumableMatchItem& matchItem,
                                                               const inventory::Currency& paid) {
    foundation::Raise(analytics::SendEmote(matchItem.GetName(), ExtractBoughtPlace(paid)), this);
    SendMatchItemConsumerRequest(GetMatchUuid(), matchItem.GetID(), paid.id).Forget();
}

// The match id is taken by value because the caller forgets the task, which may outlive the
// caller's string.
engine::Task<std::optional<MatchItemPurchasingData>> MatchItemConsumerRequestHandler::SendMatchItemConsumerRequest(
    std::string matchUuid, int matchItemId, int currencyId) {
    co_return (co_await MatchItemConsumerRequest(matchUuid, matchItemId, currencyId).Send()).data;
}

void MockedMatchItemConsumerRequestHandler::NotifyConsumingMatchItem(const ConsumableMatchItem& matchItem,
                                                                     const inventory::Currency& paid) {
    foundation::LogInfo("Notifying consuming match item : {} with currency {}", matchItem.GetName(), paid.name);
}

}  // namespace matchside
