#pragma once

namespace ui {

/// The pages around the home screen, in the order of their strip.
enum class GamePages {
    SHOP,
    SOCIAL,
    HOME,
    CLAN,
    LEADERBOARD,
    GROUP,
    MATCHMAKINGINDEX,
    GODMODEMATCHMAKING,
    SERVER_AUTHORITATIVE_MATCHMAKING
};

/// The pages on which a match is found have the screen for themselves.
inline bool IsMatchmakingPage(GamePages page) { return page >= GamePages::MATCHMAKINGINDEX; }

}  // namespace ui
