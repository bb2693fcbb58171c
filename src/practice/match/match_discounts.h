#pragma once
#include "practice/server.h"

/// Matches that cost less at certain hours. In match_types.json:
///
///     "discount": { "name": "...", "description": "...", "percent": 50, "every_minutes": 360, "lasts_minutes": 90 }
namespace practice {

/// The match types as clients read them, each with the discount that runs now.
Json MatchTypesWithDiscounts(const Server& server);
/// In coins, as it is now.
std::int64_t EntryCost(const Server& server, const Json& type, bool asMaster);
/// The texts of the client's banner while a discount runs; else null.
Json DiscountBannerTheme(const Server& server);

}  // namespace practice
