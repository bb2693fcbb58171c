#pragma once
#include "hosted/chat/chat_manager.h"
#include "hosted/popups/match_popup.h"
#include "match/core/views/game_result_view.h"

namespace hosted {

struct MatchResult {
    bool isWin = false, isCancelled = false;
    bool showRewards = true;  // a friendly match has none
    std::string avatarId = {};
    int trophyCount = 0, coinCount = 0, starCount = 0, seasonPassRewardCount = 0;
    ChatSeat me = {};
    DateTime gameFinishTime = {};
    HostChatRoad chatRoad = {};
};

/// Won or lost, who was who, and what it brought. It leads home, or to the talk after the match.
class Popup_MatchResult final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_MatchResult> type;

    void Setup(const MatchResult& result);
    /// Without a winner the match was cancelled.
    void ShowTeams(std::optional<match::WinnerSide> winningSide, const std::vector<match::ResultPlayer>& players);
    void ActivateTrophy(bool state) { trophy->GetNode().Parent()->SetActive(state); }
    void OnContinueButtonPressed();
    void StartChat();

private:
    engine::Task<> SetupSeasonPassCurrencyImage(std::string url);

    engine::Ref<engine::Image> avatar, frame, stateText, seasonPassCurrencyImage;
    engine::Ref<engine::Label> resultTitle, winner, trophy, coin, star, seasonPassRewardAmountText;
    engine::Ref<engine::Node> rewardParentObject, won, lost, teams;
    MatchResult result_;
    bool isLeaving_ = false;
};

}  // namespace hosted
