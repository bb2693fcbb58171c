#pragma once
#include "engine/kernel/node.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/game_master.h"

namespace match {

/// For developers: seats a made-up table and plays turns and challenges on it, so that the seats can be tuned without
/// a server. Its changes to the table last as long as the match's scene.
class AvatarChangerTool final : public engine::Component {
public:
    /// The tool of the running match. Throws when there is none.
    static AvatarChangerTool& Get();
    AvatarChangerTool();

    void StartGame();
    void RejoinStartGame();
    void StartGameWithMaster(int gameMasterId, bool amIGameMaster);
    void RejoinStartGameWithMaster();
    /// These two leave the player without clan and cosmetics, and start the game again.
    void SetAvatar(int playerId, int avatarId);
    void ChangePlayerName(int playerId, const std::string& playerName);

    static void ShowPlayerSpeaking(int current);
    static void ShowNormalDayPlayerSpeaking(int current);
    static void ShowNormalDayPlayerSpeakingWithNext(int current, int next);
    static void GameMasterSpeaking(int gameMasterId);
    static void ShowChallengeIfAvailable(bool isChallengeAvailable);
    static void ShowAcceptedChallengeRequest(int current);
    static void ShowChallengeRequestIcon(int current);
    /// Leaves a purchase's result, which the next rejoin shows.
    static void InGameShopPurchase(bool isPurchasedSucceed, const std::string& itemIdentifier);

private:
    void ReplaceProfile(int playerId, std::string name, std::string avatarId);
    StartGameSuccessResponseModel start_;
    GameMasterModeStartGameSuccessResponseModel startWithMaster_;
};

}  // namespace match
