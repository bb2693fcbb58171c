#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/kernel/json.h"

namespace analytics {

enum class EliminationReason { DayVote, Night, Inactivity, Moderator, Mayor, RandomExit, Unknown };

/// Follows a new player from the first start to the end of the second match, so that the studio sees where players are
/// lost. Each step is sent once for a player, however often the game starts. The features say what happened; whether it
/// counts is decided here, so every hook may be called at any time.
///
/// Only who signs up as a guest with a new account is followed, for a week at most.
struct FtueFunnel {
    static void OnGameOpened();  // "01_FirstOpen", also before there is an account
    static void OnSignupErrorShown();
    static void OnGuestSignupSucceeded(const engine::Json& player);  // the server's response
    static void OnLoadingComplete() { Step("03_LoadingComplete"); }
    static void OnProfileFormShown() { Step("04_ProfileFormShown"); }
    static void OnProfileSaved() { Step("05_ProfileSaved"); }
    /// "AgeMissing", "RulesNotAccepted", "NameEmpty", "NameTooShort", "NameTooLong", "InvalidChars", "AvatarMissing",
    /// "ServerError"
    static void OnProfileFailed(const std::string& type);
    static void OnRewardShown() { Step("06_RewardShown"); }
    static void OnRewardClaimed() { Step("07_RewardClaimed"); }
    static void OnPlayHighlighted() { Step("08_PlayHighlighted"); }
    static void OnPlayTapped() { Step("09_PlayTapped"); }

    static void OnMatchmakingStarted();
    static void OnMatchmakingCancelled() { LeaveMatchmaking("Exit:MatchmakingCancelled"); }
    static void OnMatchmakingTimedOut() { LeaveMatchmaking("Exit:MatchmakingTimeout"); }
    static void OnMatchFound(const std::string& matchId);  // "10_MatchFound", "16_SecondMatchFound"

    /// The response to a join or a rejoin has arrived.
    static void OnMatchJoined(const std::string& matchId, int myLogicalId, bool isModerator);
    static void OnMatchStarted(const std::string& matchId);  // "11_MatchStarted"
    static void OnDayStarted(const std::string& matchId, int day);
    static void OnNightStarted(const std::string& matchId);  // "12_FirstDayDone"
    /// `live` is false for a message that is replayed after a rejoin.
    static void OnPlayersEliminated(const std::string& matchId, const std::vector<int>& playerIds,
                                    EliminationReason reason, bool live);
    static void OnMyDeath(const std::string& matchId);
    static void OnMatchFinished(const std::string& matchId);  // "13_MatchCompleted", "17_SecondMatchCompleted"
    static void OnResultSeen(const std::string& matchId);     // "14_ResultSeen"
    /// Out of the game, the player didn't stay to the end.
    static void OnLeftAfterElimination(const std::string& matchId);
    /// The game was paused or quit in a match. Unless the player comes back into it, the next home page reports that.
    static void OnAppLeftDuringMatch();
    /// The home page has started and has looked for a match to rejoin.
    static void OnMainMenuLoaded(bool rejoiningMatch);  // "15_BackToMenu"

    /// Whether the signed-in player is being followed.
    static bool IsNewUserInFunnel();
    /// Whether a sign-up's response tells of an account that was just made, not of one that the device had before.
    static bool IsBrandNewAccount(const engine::Json& player);

private:
    static void Step(const std::string& step, std::optional<float> value = {});
    static void LeaveMatchmaking(const std::string& how);
};

}  // namespace analytics
