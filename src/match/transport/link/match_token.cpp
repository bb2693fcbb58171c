/*
 * Picks the token shown to the game server: the stored JwtToken while its claims say "game" and
 * its expiry lies ahead, otherwise the AccessToken.
 */
#include "match/transport/link/match_token.h"

#include "foundation/data/data_manager.h"
#include "foundation/util/utility.h"
#include "net/http/jwt.h"

namespace match {

using namespace foundation;

const std::string& MatchToken() {
    const engine::Json claims = net::ClaimsOf(Data<JwtToken>());
    const bool opensMatchesOnly = claims.Get("token_type", "") == "game";
    // Without an "exp" claim the token counts as lasting.
    const auto end = claims.Get<std::int64_t>("exp", std::numeric_limits<std::int64_t>::max());
    const bool lasts = end > Utility::GetUtcTime(Utility::GetDateTimeUtc());
    return opensMatchesOnly && lasts ? Data<JwtToken>() : Data<AccessToken>();
}

}  // namespace match
