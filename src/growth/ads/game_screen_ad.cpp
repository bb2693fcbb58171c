/*
 * Finds a named entry in the server's configuration document, whose first element holds the
 * entries under "json_config", and reads the match ads from one.
 */
#include "growth/ads/game_screen_ad.h"

using engine::Json;

namespace growth {

Json ConfigurationEntry(const Json& commonConfiguration, const std::string& name) {
    if (!commonConfiguration.IsList() || commonConfiguration.Size() == 0) return {};
    const Json& entries = commonConfiguration[0]["json_config"];
    if (!entries.IsList()) return {};
    for (auto& entry : entries.Items())
        if (entry["name"] == Json(name)) return entry;
    return {};
}

std::optional<GameScreenAdDTO> GetGameScreenADResponse(const Json& commonConfiguration) {
    const Json config = ConfigurationEntry(commonConfiguration, "advertisement_table_images")["config"];
    // An empty list still gives a value, one without pictures.
    if (!config["advertisement_images"].IsList()) return std::nullopt;
    return engine::FromJson<GameScreenAdDTO>(config);
}

}  // namespace growth
