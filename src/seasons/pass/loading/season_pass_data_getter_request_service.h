#pragma once
#include "engine/kernel/task.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/application/load_outcome.h"
#include "foundation/services/service_locator.h"

namespace seasons {

struct SeasonPassDto;
struct SeasonPassDetailDto;

enum class SeasonPassLoadState { NotRequested, Loading, Loaded, NoActiveSeason, Failed };

/// Loads the season, its levels and the player's status, and publishes them as a whole. The first two are cached by
/// their feature versions, so a usual start sends one request.
class SeasonPassDataGetterRequestService final : public engine::Object, public foundation::Service {
public:
    SeasonPassDataGetterRequestService();
    /// True also when no season runs. After a failure the season that was held stays.
    engine::Task<foundation::LoadOutcome> SendSeasonPassDataGetterRequest();
    /// The same, with the prices as the server has them now, whatever is cached.
    engine::Task<foundation::LoadOutcome> LoadForSale();
    /// Requests only the status. False at once when no season is loaded.
    engine::Task<foundation::LoadOutcome> RefreshSeasonPassPlayerStatus();
    SeasonPassLoadState LoadState() const { return *state_; }

private:
    struct Records {
        std::shared_ptr<const SeasonPassDto> season;
        std::shared_ptr<const SeasonPassDetailDto> detail;
    };
    engine::Task<foundation::LoadOutcome> Load(std::optional<SeasonPassDto> cached);
    engine::Task<SeasonPassLoadState> LoadSeason(std::optional<SeasonPassDto> cached);
    engine::Task<std::shared_ptr<const SeasonPassDetailDto>> LoadDetail(int seasonId);
    engine::Task<bool> LoadStatusAndPublish(Records records);

    foundation::PerAccount<SeasonPassLoadState> state_;
    foundation::PerAccount<Records> published_;
    bool wasRefused_ = false;                 // the last request that failed
    int ownChanges_ = 0;                      // claims and purchases, which an older status doesn't know
    int lastRequest_ = 0, shownRequest_ = 0;  // for a status; an older response than the one that shows is dropped
};

}  // namespace seasons
