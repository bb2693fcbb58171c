#pragma once

namespace practice {

using engine::Json;
class Server;

inline constexpr std::int64_t kDaySeconds = 86400;

// Their data is in resources/practice/prizes.json.
void DailyRewards(Server& on);
void LuckyWheel(Server& on);
void GiftCodes(Server& on);
void RewardPackages(Server& on);
void Achievements(Server& on);

/// A reward package as responses carry it, from amounts by currency: {"coin": 50, "gem": 2}.
Json PackageOfAmounts(const Server& server, const Json& amounts);
/// The URL of a picture of the game's art.
std::string ArtUrl(const Server& server, const std::string& picture);

}  // namespace practice
