#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/popup_view.h"
#include "match/core/views/role_views.h"

namespace match {

/// A role that everybody may see now, at its player's seat.
class RevealedRoleView final : public VornView {
public:
    static const engine::TypeOf<RevealedRoleView> type;
    static constexpr int layer = 15;
    void SetRoleText(const std::string& text) { playerRoleText->SetText(text); }
    void SetRoleSideCosmetic(const RevealedRoleCosmeticAsset& asset) { boarder->sprite = asset.boarder; }
    engine::Task<> playScaleUpAnimation();
    engine::Ref<RoleMedalView> medal;

private:
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Label> playerRoleText;
    engine::Ref<engine::Image> boarder;
};

/// Who has won, in the middle of the table.
class WinnerView final : public VornView {
public:
    static const engine::TypeOf<WinnerView> type;
    static constexpr auto place = &MatchScreen::table;
    void SetWinner(WinnerSide side, const std::string& text);

private:
    engine::Ref<engine::Image> rays, emblem;
    engine::Ref<engine::Label> title;
};

/// Leads from the table to the result.
class OpenGameResultButtonView final : public VornView {
public:
    static const engine::TypeOf<OpenGameResultButtonView> type;
    static constexpr auto place = &MatchScreen::footer;
    void SetOnButtonClickedAction(engine::Callback<void()> action);
    void SetText(const std::string& key) { text->SetKey(key); }

private:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Label> text;
};

/// What the player gets for a match. An amount that isn't there isn't shown.
struct GameReward {
    std::optional<int> coin, cup, seasonPass, star;
};

/// Who a player was, in the result.
struct ResultPlayer {
    std::string name, avatarId, roleName;
    RoleType role{};
    bool lives = true, own = false;
};
class ResultPlayerView final : public VornView {
public:
    static const engine::TypeOf<ResultPlayerView> type;
    void SetPlayer(const ResultPlayer& player, engine::Color side);

private:
    engine::Ref<engine::Portrait> portrait;
    engine::Ref<RoleMedalView> medal;
    engine::Ref<engine::Label> playerName, roleName;
};

/// One side and its players, in the result.
class ResultTeamView final : public VornView {
public:
    static const engine::TypeOf<ResultTeamView> type;
    void SetTeam(WinnerSide side, bool won, const std::vector<ResultPlayer>& players);

private:
    engine::Ref<engine::Image> emblem;
    engine::Ref<engine::Label> sideName;
    engine::Ref<engine::Node> winnerBadge;
};

/// Decodes the pictures of a match's result ahead, once the match is over.
void PrepareResult();

/// Won or lost, who was who, and what it brought.
class GameResultView final : public PopupView {
public:
    static const engine::TypeOf<GameResultView> type;
    void SetCurrencies(const GameReward& reward);  // counts them up
    void SetGameResultSprite(GameResultAssetUniqueId result);
    void SetWinner(const std::string& text) { winner->SetText(text); }
    void AddTeam(WinnerSide side, bool hasWon, const std::vector<ResultPlayer>& players);
    void SetContinueButtonAction(engine::Callback<void()> action);
    void SetTalkButtonAction(engine::Callback<void()> action);
    void SetTalkButtonInteractable(bool interactable) { talkButton->interactable = interactable; }
    void SetupSeasonPassCurrencyImage(const engine::Sprite& icon) { seasonPassImage->sprite = icon; }
    void SetPlayerAvatar(const std::string& avatarId);
    void ShowMatchFeedback();

private:
    void ReportResultSeen();
    engine::Ref<engine::Button> continueButton, talkButton;
    engine::Ref<engine::Label> resultTitle, winner;
    engine::Ref<engine::Image> resultTitleSprite, resultFrameSprite, avatarImage, seasonPassImage;
    engine::Ref<engine::Label> coinCurrency, cupCurrency, seasonPassCurrency, starCurrency;
    engine::Ref<engine::Node> won, lost;  // the light and the weather of each
    engine::Ref<engine::Node> teams, matchFeedbackRow;
};

}  // namespace match
