#pragma once
#include <optional>
#include <string>

#include "engine/kernel/json.h"

namespace analytics {

/// Follows a new player from the first start into the first matches, so that the studio sees where players are lost.
/// Each step is told once for a player, however often the game starts. The features say what happened; whether it
/// counts is decided here.
///
/// Only who signs up as a guest with a new account is followed, for a week at most.
struct FtueFunnel {
    static void OnGameOpened();  // "01_FirstOpen", also before there is an account
    static void OnSignupErrorShown();
    static void OnGuestSignupSucceeded(const engine::Json& player);  // the server's answer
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
    static void OnLeftAfterElimination(
        const std::string& matchId);                       // out of the game, the player didn't stay to the end
    static void OnResultSeen(const std::string& matchId);  // "14_ResultSeen", of the first match

    /// Whether the signed-in player is being followed.
    static bool IsNewUserInFunnel();

private:
    static void Step(const std::string& step, std::optional<float> value = {});
    static void LeaveMatchmaking(const std::string& how);
};

}  // namespace analytics
