#pragma once
#include "engine/kernel/task.h"

namespace lobby {

/// The page on which a player waits, as the match-maker sees it.
struct MatchMakingPagePresenter {
    virtual ~MatchMakingPagePresenter() = default;
    virtual void Present(const std::string& matchType) = 0;     // comes to the front, with nobody there yet
    virtual void PresentLeaveMatchmakingButton(bool show) = 0;  // hidden once the match is found
    virtual void UpdateInPoolPlayers(const std::vector<std::string>& players) = 0;
    /// For a game master, to whom the match-maker doesn't tell who comes: others appear by chance.
    virtual void ContinueFillingPoolPlayers(std::vector<std::string> players) = 0;
    virtual void StopFillingPoolPlayers() = 0;
};

/// Finds a match for the player. One search at a time: a new one ends the last.
struct MatchMaker {
    virtual ~MatchMaker() = default;
    /// The arguments are those of StartServerAuthoritativeMatchmakingEvent. Completes when the player is in the lobby,
    /// or has been shown an error.
    virtual engine::Task<> Join(std::string matchType, std::string userInGameType) = 0;
    /// Also tells the server, so that it holds no place for a player who is gone.
    virtual engine::Task<> Leave() = 0;
    virtual bool IsInMatchmaking() const = 0;
    virtual bool IsConnected() const = 0;
};

}  // namespace lobby
