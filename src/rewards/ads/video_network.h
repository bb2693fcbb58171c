#pragma once
#include "engine/kernel/task.h"
#include "foundation/services/state_service.h"

namespace rewards {

enum class VideoOutcome { Watched, Skipped, Failed };

/// Stands where the clients of the video networks would. Every ad is the same short film of our own.
class VideoNetwork final : public foundation::StateService<VideoNetwork> {
public:
    /// Completes with the id of an ad for this placement, or with an empty one when there is none.
    engine::Task<std::string> Load(std::string placementId);
    /// An ad can be shown once.
    engine::Task<VideoOutcome> Show(std::string adId);

    // For the development console and for tests.
    bool hasAds = true;
    double loadSeconds = 0.3;
    std::optional<VideoOutcome> forcedOutcome;  // in place of the film
    std::vector<std::string> shownPlacements;

private:
    std::map<std::string, std::string> placementOfAd_;
    int lastAd_ = 0;
};

}  // namespace rewards
