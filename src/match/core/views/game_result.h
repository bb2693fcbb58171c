#pragma once
#include "engine/motion/tween.h"
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "foundation/services/event_manager.h"
#include "match/core/assets/match_assets.h"
#include "match/core/views/popup_view.h"

namespace match {

/// A role that everybody may see now, at its player's seat.
class RevealedRoleView final : public VornView {
public:
    static const engine::TypeOf<RevealedRoleView> type;
    static constexpr int layer = 15;
    void SetRoleText(const std::string& text) { playerRoleText->SetText(text); }
    void SetRoleSideCosmetic(const RevealedRoleCosmeticAsset& asset) { boarder->sprite = asset.boarder; }
    engine::Task<> playScaleUpAnimation();

private:
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Label> playerRoleText;
    engine::Ref<engine::Image> boarder;
};

/// Leads from the table to the result.
class OpenGameResultButtonView final : public VornView {
public:
    static const engine::TypeOf<OpenGameResultButtonView> type;
    static constexpr auto place = &MatchScreen::footer;
    void SetOnButtonClickedAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
};

/// What the player gets for a match. An amount that isn't there isn't shown.
struct GameReward { std::optional<int> coin, cup, seasonPass, star; };

/// The player looks at the result of a match. Whoever asks what it was like puts that into `row`, which is hidden.
struct GameResultShown : foundation::GameEvent {
    std::string matchId;
    engine::Ref<engine::Node> row;
};

/// Who a player was, in the result.
class ResultPlayerView final : public VornView {
public:
    static const engine::TypeOf<ResultPlayerView> type;
    engine::Ref<engine::Image> portrait;
    engine::Ref<engine::Label> playerName;
    engine::Ref<RevealedRoleView> role;
};

/// Won or lost, who was who, and what it brought.
class GameResultView final : public PopupView {
public:
    static const engine::TypeOf<GameResultView> type;
    void SetCurrencies(const GameReward& reward);  // counts them up
    void SetGameResultSprite(GameResultAssetUniqueId result);
    void SetWinner(const std::string& text);
    ResultPlayerView& AddPlayer();
    void SetContinueButtonAction(engine::Callback<void()> action);
    void SetTalkButtonAction(engine::Callback<void()> action);
    void SetTalkButtonInteractable(bool interactable) { talkButton->interactable = interactable; }
    void SetupSeasonPassCurrencyImage(const engine::Sprite& icon) { seasonPassImage->sprite = icon; }
    void SetPlayerAvatar(const std::string& avatarId);
    void ShowMatchFeedback();

private:
    engine::Ref<engine::Button> continueButton, talkButton;
    engine::Ref<engine::Label> resultTitle, winner;
    engine::Ref<engine::Image> resultTitleSprite, resultFrameSprite, avatarImage, seasonPassImage;
    engine::Ref<engine::Label> coinCurrency, cupCurrency, seasonPassCurrency, starCurrency;
    engine::Ref<engine::Node> players, matchFeedbackRow;
};

}  // namespace match
