#pragma once

namespace ui {

/// The pages around the home screen, in the order of their strip.
enum class GamePages { SHOP, SOCIAL, HOME, CLAN, LEADERBOARD, GROUP, MATCHMAKINGINDEX, GODMODEMATCHMAKING, SERVER_AUTHORITATIVE_MATCHMAKING };

}  // namespace ui
