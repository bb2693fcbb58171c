/*
 * Compares the server's notification versions with those the player has seen, which are stored as
 * a JSON map from key to version. The home screen's start event triggers Fetch, whose response
 * replaces the cached list and is announced through Updated. HasBadge and MarkNotificationAsSeen
 * then work on that list without a request.
 */
#include "net/cache/live_notify_response_cache.h"

#include "foundation/data/data_manager.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"

namespace net {

using namespace foundation;
using engine::Json;

namespace {

struct LiveNotifyRequest : Request<LiveNotifyResponse> {
    LiveNotifyRequest() : Request(GET, "/api/notification/live/") {}
};

/// The version that the player has seen, by key.
Json SeenVersions() {
    const auto seen = Json::TryParse(Data<SeenLiveNotificationVersions>());
    return seen && seen->IsMap() ? *seen : Json::Object();
}

}  // namespace

LiveNotifyResponseCache::LiveNotifyResponseCache() {
    Listen<MainMenuLoaded_GameStartupEvent>(this, [this] {
        // Ends the fetch of an earlier start, so that two never run side by side, and does so even
        // if the badges are now off.
        fetch_.End();
        if (Data<AdvanceNotificationActive>()) Fetch().StopWith(fetch_);
    });
}

/// After a failure the badges stay as they were.
engine::Task<> LiveNotifyResponseCache::Fetch() {
    auto reply = co_await LiveNotifyRequest().Send();
    if (!reply) {
        LogWarning("[LiveNotifyResponseCache]: the request failed: {}", reply.text);
        co_return;
    }
    *response_ = *reply;
    Updated.Raise(*reply);
}

const LiveNotification* LiveNotifyResponseCache::Find(const std::string& key) const {
    const auto found = std::ranges::find(*response_, key, &LiveNotification::Key);
    return found == response_->end() ? nullptr : &*found;
}

bool LiveNotifyResponseCache::HasBadge(const std::string& key) const {
    const LiveNotification* notification = Find(key);
    // The default of -1 gives a badge to a never seen key even at version 0. With 3 seen, version
    // 3 has none and version 4 has one.
    return notification && notification->Version > SeenVersions()[key].Or(std::int64_t(-1));
}

void LiveNotifyResponseCache::MarkNotificationAsSeen(const std::string& key) {
    // Past this check Find can't return null, and the stored version can only grow.
    if (!HasBadge(key)) return;
    Json seen = SeenVersions();
    seen.Set(key, Find(key)->Version);
    SetData<SeenLiveNotificationVersions>(seen.Text());
}

}  // namespace net
