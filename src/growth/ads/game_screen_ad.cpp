#include "growth/ads/game_screen_ad.h"

using engine::Json;

namespace growth {

std::optional<GameScreenAdDTO> GetGameScreenADResponse(const Json& commonConfiguration) {
    if (!commonConfiguration.IsList() || commonConfiguration.Size() == 0) return std::nullopt;
    const Json& entries = commonConfiguration[0]["json_config"];
    if (!entries.IsList()) return std::nullopt;
    for (auto& entry : entries.Items()) {
        if (entry["name"] != Json("advertisement_table_images")) continue;
        if (!entry["config"]["advertisement_images"].IsList()) return std::nullopt;
        return engine::FromJson<GameScreenAdDTO>(entry["config"]);
    }
    return std::nullopt;
}

}  // namespace growth
