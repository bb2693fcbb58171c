/*
 * Fetches records of currency changes from the game's server and passes each on to Flurry as an
 * event of its own. Loading the main menu sets it off, if a shared flag asks for it and the
 * session number fits. The events go straight to Flurry, without the mapping of the event manager.
 */
#include "growth/analytics/server_side_flurry_data_collector.h"

#include "foundation/analytics/analytics_services.h"
#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/settings/flags_holder.h"
#include "foundation/util/log.h"
#include "growth/analytics/flurry_payload_builder.h"
#include "net/http/main_server_request.h"

using engine::Json;

namespace growth {
namespace {

// Sessions 5, 10, 15 and so on collect; the others send no request.
constexpr int kSessionsBetweenCollections = 5;

using GetFlurryDataResponseData = std::vector<SinkAndSourceData>;

struct GetFlurryDataRequest : net::Request<GetFlurryDataResponseData> {
    GetFlurryDataRequest() : Request(GET, "/api/player/flurry/") {}
};

}  // namespace

ServerSideFlurryDataCollector::ServerSideFlurryDataCollector() {
    foundation::Listen<foundation::MainMenuLoaded_GameStartupEvent>(this, [this] {
        // The exchange clears the flag as it reads it, so returning to the main menu doesn't
        // collect again until something sets it anew. It is cleared even when the session number
        // then rules the collection out.
        if (std::exchange(foundation::FlagsHolder::Get().MustCheckFlurryFromServer, false)) CollectData().Forget();
    });
}

engine::Task<> ServerSideFlurryDataCollector::CollectData() {
    if (foundation::Data<foundation::SessionNumber>() % kSessionsBetweenCollections != 0) co_return;
    auto reply = co_await GetFlurryDataRequest().Send();
    // A failed request is only logged. The flag is already down by now, so the next load of the
    // menu doesn't try again by itself.
    if (!reply) {
        foundation::LogWarning("[ServerSideFlurryDataCollector]: ERROR SENDING FLURRY DATA RECEIVED FROM SERVER.");
        co_return;
    }
    foundation::LogInfo("FLURRY RESPONSE ~~~~ \n{}", Json::Parse(reply.text).Text(2));
    for (auto& parameters : ProcessRawData(*reply))
        analytics::SendFlurryEvent("sink_source", std::move(parameters));
}

std::vector<Json> ServerSideFlurryDataCollector::ProcessRawData(const std::vector<SinkAndSourceData>& records) {
    // Made once, since it describes the player as of now and is the same for all records. The time
    // and session number come from each record instead, because the change may belong to an
    // earlier session.
    const std::string userStats = FlurryPayloadBuilder::GetUserStats().Text();
    std::vector<Json> events;
    for (const auto& record : records) {
        const Json inventory{{"currencyTotalAmount", record.TotalAmount}};
        const Json resourceStats{
            {"currency", record.Currency}, {"amount", record.Amount}, {"resourceZone", record.ResourceZone}};
        // The groups go in as JSON text, in the same form as FlurryEvent gives them. An empty
        // reply makes no events.
        events.push_back({{"createdAt", record.CreatedAt},
                          {"sessionNumber", record.SessionNumber},
                          {"userStats", userStats},
                          {"inventory", inventory.Text()},
                          {"resourceStats", resourceStats.Text()}});
    }
    return events;
}

}  // namespace growth
