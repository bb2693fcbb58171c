/*
 * Loads the season pass in three steps, each fed by the one before: the season, the levels for its
 * id, then the player's status for that id. Load runs the whole chain, while
 * RefreshSeasonPassPlayerStatus enters at the last step with the records already published. Both
 * meet in LoadStatusAndPublish, the one place here that replaces the model and pages. Since calls
 * can overlap while they wait, shared counters decide whether a received status may still be
 * shown.
 */
#include "seasons/pass/loading/season_pass_data_getter_request_service.h"

#include "foundation/application/feature_init_buffer_service.h"
#include "foundation/util/utility.h"
#include "net/cache/feature_version_container_service.h"
#include "net/http/refusal.h"
#include "seasons/pass/loading/season_pass_data_adapter.h"
#include "seasons/pass/loading/season_pass_season_rules.h"
#include "seasons/pass/model/season_pass_use_cases.h"

using namespace engine;
using foundation::ServiceLocator;
using net::FeatureConfigType;

namespace seasons {
namespace {

net::FeatureVersionContainerService& SeasonCache() {
    return ServiceLocator::Find<net::FeatureVersionContainerService>();
}

template <class T> std::optional<T> ReadSeasonCache(FeatureConfigType type) {
    if (SeasonCache().IsCachedFeatureConfigDeprecated(type)) return std::nullopt;
    return SeasonCache().GetLastCachedFeatureConfigData<T>(type);
}

// A start date that can't be read counts as ended, and so does a finish equal to the present time;
// either way LoadSeason asks the server again.
bool HasSeasonEnded(const SeasonPassDto& season) {
    const auto finish = SeasonPassSeasonRules::GetFinishUtc(season.StartDate, season.Duration);
    return !finish || *finish <= foundation::Utility::GetDateTimeUtc();
}

// Any JsonError becomes an empty result, which LoadSeason reports as NoActiveSeason and not as a
// failure.
std::optional<SeasonPassDto> ParseSeason(const std::string& body) {
    try {
        return FromJson<SeasonPassDto>(Json::Parse(body));
    } catch (const JsonError&) {
        return std::nullopt;
    }
}

/// All is built before anything is replaced, so that a faulty record leaves no half of a season behind.
void PublishSeason(const SeasonPassDto& season, const SeasonPassDetailDto& detail,
                   const SeasonPassPlayerStatusDto& status) {
    SeasonPassModel model = SeasonPassDataAdapter::Convert(detail, season, status);
    SeasonPassUIData pages = SeasonPassDataAdapter::CreatePages(season);
    // Must run before the model is moved into its service, because it reads the id and the finish
    // time from it.
    SeasonPassSeasonStateTracker::OnSeasonLoaded(model.id, model.seasonPassFinishDateTime);
    ServiceLocator::Find<SeasonPassInitializerService>().Initialize(std::move(model));
    ServiceLocator::Find<SeasonPassUIDataContainerService>().Initialize(std::move(pages));
}

}  // namespace

// Counts claims and purchases as they succeed. LoadStatusAndPublish compares the count before and
// after its wait to find a status that may predate one of them.
SeasonPassDataGetterRequestService::SeasonPassDataGetterRequestService() {
    SeasonPassRewardClaimNotifierService::Get().NotifySucceedRewardClaim.Add(
        this, [this](const std::string&, SubscriptionType, int) { ++ownChanges_; });
    SeasonPassSucceedSubscriptionNotifierService::Get().NotifySucceedSubscription.Add(
        this, [this](const std::string&, const SeasonPassSubscriptionData&) { ++ownChanges_; });
}

Task<foundation::LoadOutcome> SeasonPassDataGetterRequestService::SendSeasonPassDataGetterRequest() {
    return Load(ReadSeasonCache<SeasonPassDto>(FeatureConfigType::SeasonPassBaseData));
}

// Without a cached season LoadSeason must request one, but the levels can still come from the
// cache.
Task<foundation::LoadOutcome> SeasonPassDataGetterRequestService::LoadForSale() { return Load(std::nullopt); }

Task<foundation::LoadOutcome> SeasonPassDataGetterRequestService::Load(std::optional<SeasonPassDto> cached) {
    *state_ = SeasonPassLoadState::Loading;
    wasRefused_ = false;
    const SeasonPassLoadState state = co_await LoadSeason(std::move(cached));
    *state_ = state;
    foundation::LoadOutcome outcome = state != SeasonPassLoadState::Failed;
    // NoActiveSeason counts as success, so a refusal is reported only along with Failed.
    outcome.isRefused = !outcome && wasRefused_;
    co_return outcome;
}

Task<SeasonPassLoadState> SeasonPassDataGetterRequestService::LoadSeason(std::optional<SeasonPassDto> season) {
    if (!season || HasSeasonEnded(*season)) {
        auto response = co_await SeasonPassDataGetterRequest().Send();
        wasRefused_ = net::IsRefusal(response);
        if (!response) co_return SeasonPassLoadState::Failed;
        season = ParseSeason(*response);
        if (!season) co_return SeasonPassLoadState::NoActiveSeason;
        SeasonCache().CacheFeatureConfig(FeatureConfigType::SeasonPassBaseData, *season);
    }
    const auto detail = co_await LoadDetail(season->Id);
    if (!detail) co_return SeasonPassLoadState::Failed;
    const bool published = co_await LoadStatusAndPublish({std::make_shared<SeasonPassDto>(*season), detail});
    co_return published ? SeasonPassLoadState::Loaded : SeasonPassLoadState::Failed;
}

Task<std::shared_ptr<const SeasonPassDetailDto>> SeasonPassDataGetterRequestService::LoadDetail(int seasonId) {
    auto entry = ReadSeasonCache<SeasonPassDetailCacheEntry>(FeatureConfigType::SeasonPassDetailData);
    // Cached levels serve only the season they were stored for: an entry of season 7 is passed
    // over when season 8 is loaded.
    if (!entry || !entry->Detail || entry->SeasonPassId != seasonId) {
        auto response = co_await SeasonPassDetailDataGetterRequest(seasonId).Send();
        wasRefused_ = net::IsRefusal(response);
        if (!response) co_return nullptr;
        entry = SeasonPassDetailCacheEntry{seasonId, std::move(*response)};
        // Must come before the return, which moves Detail out of the entry.
        SeasonCache().CacheFeatureConfig(FeatureConfigType::SeasonPassDetailData, *entry);
    }
    co_return std::make_shared<const SeasonPassDetailDto>(std::move(*entry->Detail));
}

Task<bool> SeasonPassDataGetterRequestService::LoadStatusAndPublish(Records records) {
    // Numbers follow the sending order. If requests 1 and 2 overlap and 2 is shown first, 1 finds
    // 1 < 2 on its return and is dropped, yet gives true because newer data already shows.
    const int number = ++lastRequest_;
    const int changes = ownChanges_;
    auto status = co_await SeasonPassPlayerStatusDataGetterRequest(records.season->Id).Send();
    wasRefused_ = net::IsRefusal(status);
    if (!status) co_return false;
    if (number < shownRequest_) co_return true;
    // A claim or purchase succeeded during the wait, so this status may lack it. The repeated call
    // takes a new number and a new count.
    if (changes != ownChanges_) co_return co_await LoadStatusAndPublish(std::move(records));
    try {
        PublishSeason(*records.season, *records.detail, *status);
    } catch (const std::runtime_error& error) {
        FailSeasonPass(error.what());
        co_return false;
    }
    // Set only once publishing has succeeded, so a status that threw doesn't cause an overlapping
    // older one to be dropped.
    shownRequest_ = number;
    *published_ = records;
    *state_ = SeasonPassLoadState::Loaded;
    if (auto* buffer = ServiceLocator::TryFind<foundation::FeatureInitBufferService>()) buffer->MarkReady("seasonpass");
    co_return true;
}

Task<foundation::LoadOutcome> SeasonPassDataGetterRequestService::RefreshSeasonPassPlayerStatus() {
    if (!published_->season) co_return false;
    // Passes a copy of the records, which stays the same if another season is published during the
    // wait. A failure here leaves the load state as it was.
    foundation::LoadOutcome outcome = co_await LoadStatusAndPublish(*published_);
    outcome.isRefused = !outcome && wasRefused_;
    co_return outcome;
}

}  // namespace seasons
