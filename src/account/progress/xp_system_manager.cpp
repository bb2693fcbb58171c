/*
 * Fetches the table of levels, keeps it and looks levels up in it. The fetch sorts, then stores,
 * then marks "xp" ready, so whoever waits for that mark finds the whole table in order.
 */
#include "account/progress/xp_system_manager.h"

#include "foundation/application/account_lifetime.h"
#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/util/log.h"
#include "net/http/main_server_request.h"
#include "net/http/refusal.h"

namespace account {
namespace {

struct XpLevelResponseData {
    std::vector<XpLevelData> levels;
    FIELDS((levels, "results"))
};
struct XpLevelRequest : net::Request<XpLevelResponseData> {
    XpLevelRequest() : Request(GET, "/api/maturity_level/") {}
};

}  // namespace

XpSystemManager::XpSystemManager() {
    foundation::WhenAccountEnds({this, [this] { thisPlayersXp.reset(); }});
}

engine::Task<foundation::LoadOutcome> XpSystemManager::GetXpLevelDataFromServer() {
    auto reply = co_await XpLevelRequest().Send();
    if (!reply) {
        foundation::LogWarning("xp : {}", reply.text);
        co_return net::OutcomeOf(reply);
    }
    // FetchCurrentLevel relies on this order, and SetXpLevelData doesn't sort by itself.
    std::ranges::sort(reply->levels, {}, &XpLevelData::StartXp);
    SetXpLevelData(std::move(reply->levels));
    foundation::ServiceLocator::Find<foundation::FeatureInitBufferService>().MarkReady("xp");
    co_return true;
}

const XpLevelData* XpSystemManager::GetXpLevelData(int level) const {
    for (auto& data : levels_)
        if (data.Index == level) return &data;
    return nullptr;
}

// The last level that starts at or below xp wins: with starts of 0, 100 and 250, an xp of 120
// gives the second one's Index. An empty table gives 0.
int XpSystemManager::FetchCurrentLevel(int xp) const {
    int level = 0;
    for (auto& data : levels_) {
        if (data.StartXp > xp) break;
        level = data.Index;
    }
    return level;
}

}  // namespace account
