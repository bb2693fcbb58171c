#pragma once
#include <optional>

#include "engine/kernel/record.h"

namespace growth {

/// The first entry with this name in the server's configuration document, or null.
engine::Json ConfigurationEntry(const engine::Json& commonConfiguration, const std::string& name);

struct GameScreenAdData {
    std::string AdImageUrl;
    int AdImageShowTimeInSeconds = 0;
    std::string showEventAnalytics, showEventFirstTimeAnalytics;
    FIELDS(kLenient, (AdImageUrl, "ad_image_url"), (AdImageShowTimeInSeconds, "ad_image_timeout_in_seconds"),
           (showEventAnalytics, "event_show"), (showEventFirstTimeAnalytics, "event_show_first_time"))
};

enum class GameScreenAdMode { FirstPicture, EachOnce, Loop };

/// The sponsors' pictures of a match, and when they are shown.
struct GameScreenAdDTO {
    bool IsActive = false;
    GameScreenAdMode AdMode = GameScreenAdMode::FirstPicture;
    int StartTimeInSeconds = 0, IntervalTimeInSeconds = 0;
    std::vector<GameScreenAdData> GameScreenAdsData;
    FIELDS(kLenient, kSnakeCase, IsActive, AdMode, StartTimeInSeconds, IntervalTimeInSeconds,
           (GameScreenAdsData, "advertisement_images"))
};

/// From the server's configuration document. Nothing when that has no such entry, or the entry no list of pictures.
std::optional<GameScreenAdDTO> GetGameScreenADResponse(const engine::Json& commonConfiguration);

}  // namespace growth
