/*
 * Talks to the server for the older supporter lists and keeps what it answers. Each fetch awaits
 * one request, reshapes the rows and stores them in a cache, then reports by a bool whether there
 * was a response; the caller reads the rows afterwards through the matching getter. Lists and
 * unused packages take different shapes of the same SupporterResponse. A failed request leaves its
 * cache untouched, so the getter then still gives the earlier content.
 */
#include "supporter/older/supporter_manager.h"

#include "engine/device/texts.h"
#include "engine/kernel/paragraph.h"
#include "foundation/settings/feature_switches.h"
#include "net/http/main_server_request.h"
#include "ui/loading/loading_overlay.h"

using namespace engine;

namespace supporter {
namespace {

using Rows = std::vector<SupporterRowData>;

struct GetSupportersDataRequest : net::Request<Rows> {
    GetSupportersDataRequest() : Request(GET, "/api/supporter/") {}
};
struct GetSpecificSupporterDataRequest : net::Request<Rows> {
    explicit GetSpecificSupporterDataRequest(int playerId)
        : Request(GET, Path("/api/player/{}/support_package", playerId)) {}
};
struct GetSelfSupporterRequest : net::Request<Rows> {
    GetSelfSupporterRequest() : Request(GET, "/api/player/support_package/") {}
};
struct PostSupporterDataRequest : net::Request<Json> {
    PostSupporterDataRequest(int packageId, const SupporterRowData& row, bool visible)
        : Request(POST, Path("/api/supporter/{}/use/", packageId)) {
        const Json::Map texts{{"message", row.motto},
                              {"telegram_link", row.telegramId},
                              {"instagram_link", row.instagramId},
                              {"rubika_link", row.rubikaId}};
        // Empty texts are left out of the body rather than sent as "". A row with only a motto
        // sends message and visible.
        for (auto& [key, text] : texts)
            if (!text.String().empty()) Body().Set(key, text);
        // Sent in both cases, since this flag alone tells publishing from discarding.
        Body().Set("visible", visible);
    }
};

// Marks rows as display-only: the id -1 belongs to no package, and isUsed keeps them from looking
// like packages to publish.
SupporterResponse AsList(Rows rows) {
    for (auto& row : rows) {
        row.packageId = -1;
        row.isUsed = true;
    }
    return {.supporterRowDatas = std::move(rows)};
}

// Each unused row overwrites the one before, so the last wins: of unused, used, unused, the third
// is kept. If all are used or there are none, the default row stays, with packageId 0 and isUsed
// true.
SupporterResponse AsLastUnused(const Rows& rows) {
    SupporterResponse response;
    for (auto& row : rows)
        if (!row.isUsed) response.thisPlayerSupporterSingleRowData = row;
    return response;
}

}  // namespace

void SupporterRowData::AfterRead(const Json& from) {
    motto = SingleParagraph(motto);
    // A missing "used" counts as unused here, although the field's own default is true.
    isUsed = from.Get("used", false);
    profileTheme = account::ProfileThemeReader::ReadThemeNameFrom(from["player"]);
    // Without an active clan service the clan is dropped, so a row built from this data shows no
    // clan tag.
    auto* clans = foundation::ServiceLocator::TryFind<foundation::ClanActivationService>();
    if (!clans || !clans->IsActive()) ClanDigstedDto.reset();
}

Task<bool> SupporterManager::GetSupportersRowDataFromServer() {
    auto response = co_await GetSupportersDataRequest().Send();
    if (response) *supporterShownDataCache_ = AsList(*response);
    co_return bool(response);
}

Task<bool> SupporterManager::GetSpecificSupporterRowDataFromServer(int playerId) {
    // Lives in the coroutine's frame, so it lasts through the await and ends on each return path.
    const ui::Loading loading(Texts::Get("busy.board"));
    auto response = co_await GetSpecificSupporterDataRequest(playerId).Send();
    if (response) *specificSupporterShownDataCache_ = AsList(*response);
    co_return bool(response);
}

Task<bool> SupporterManager::GetSelfSupporterPackageFromServer() {
    auto response = co_await GetSelfSupporterRequest().Send();
    if (response) *selfSupporterShownDataCache_ = AsLastUnused(*response);
    co_return bool(response);
}

Task<bool> SupporterManager::PostSupporterPackageToServer(int packageId, SupporterRowData row, bool visible) {
    const ui::Loading loading(Texts::Get("busy.sending"));
    auto response = co_await PostSupporterDataRequest(packageId, row, visible).Send();
    if (!response) co_return false;
    // A reply that isn't a list leaves this empty, and the cached response then gets the default
    // row. The post still counts as sent.
    Rows packages;
    if (response->IsList()) ReadValue(*response, packages, /*lenient=*/true);
    *specificSupporterShownDataCache_ = AsLastUnused(packages);
    co_return true;
}

}  // namespace supporter
