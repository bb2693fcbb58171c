#pragma once
#include "engine/motion/tween.h"
#include "match/core/assets/sounds.h"
#include "match/core/views/popup_view.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/transport/contract/votes.h"

namespace match {

/// A player on the lottery's reel, dressed as at the seat.
class PlayerVisualContainerView final : public VornView {
public:
    static const engine::TypeOf<PlayerVisualContainerView> type;
    engine::Task<> SetPlayer(int logicalId, PlayerVisualAttributes who);
    int Player() const { return player_; }

private:
    engine::Ref<engine::Node> content;
    int player_ = GameModel::kNobody;
};

/// A reel of portraits that scrolls, slows down and stops at a player, and then closes.
class Popup_LotteryOfDeathView final : public PopupView {
public:
    static const engine::TypeOf<Popup_LotteryOfDeathView> type;
    /// The players are distinct and have seats. It closes after about `seconds`, but takes at least ten.
    void DoRoulette(const std::vector<int>& players, int victim, double seconds);
    /// The match has gone on: jumps to the victim, and closes soon.
    void Hurry();

private:
    struct Place {
        engine::Ref<PlayerVisualContainerView> portrait;
        double x = 0;  // before the reel has moved
    };
    void FillReel(const std::vector<int>& players);
    void LayOutReel(bool alternating);
    void ChooseTarget(int victim, std::size_t players);
    engine::Task<> Run(double rouletteDecisionDuration);
    engine::Tween Scroll(double distance, double seconds);
    void SetOffset(double offset);
    double DistanceToTarget() const;
    double ReelLength() const { return width_ * double(reel_.size()); }
    void ShowVictim(double seconds);

    engine::Ref<engine::Node> playerVisualContainer, startPlayerVisualContainer;
    engine::Ref<engine::Label> message;
    double delayStartRoulette = 2, stopSettleDuration = 5, closePopupDelayDuration = 3;  // seconds
    double scrollSpeed = 1237, scrollStopMoveSpeed = 300;                                // units a second

    std::vector<Place> reel_;
    Place target_;
    double width_ = 0, offset_ = 0;  // of one portrait; how far the reel has moved
    std::optional<engine::Task<>> running_;
};

/// The server has drawn one of the players who are tied. The lottery only shows it.
class LotteryOfDeathPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<RandomExitAnnouncementResponse>& lottery) {
        Show(lottery.response, lottery.response.StartTime);
    }
    /// Plays for the time that is left.
    void Present(const RejoinResponseModel<RandomExitAnnouncementResponse>& lottery);

private:
    void Show(const RandomExitAnnouncementResponse& lottery, DateTime start);
    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<CurrentPhase> phase_;
    Needs<HeaderTitleViewManager> title_;
    Needs<SFXViewManager> sounds_;
};

}  // namespace match
