#pragma once
#include "engine/view/graphics.h"
#include "match/core/entry/match_objects.h"
#include "match/core/model/game_model.h"
#include "match/core/views/match_screen.h"
#include "match/transport/contract/cards.h"
#include "match/transport/contract/challenges.h"
#include "match/transport/contract/flow.h"
#include "match/transport/contract/votes.h"

namespace match {

/// In the middle of the table: a fan of cards or a picture, and up to two lines below it. It fades while others lay
/// something there.
class TableMiddleView final : public VornView {
public:
    static const engine::TypeOf<TableMiddleView> type;
    static constexpr auto place = &MatchScreen::table;
    /// Without a picture, the cards. What lies there already stays still.
    void Show(const std::string& pictureName, const std::string& headlineText = "", const std::string& noteText = "");
    void ResetView() override;
    void OnFrame(double seconds) override;

private:
    engine::Ref<engine::CanvasGroup> group;
    engine::Ref<engine::Node> emblem, cards;
    engine::Ref<engine::Image> picture;
    engine::Ref<engine::Label> headline, note;
    std::optional<std::string> shown_;
};

/// Lets the table show at a glance what the city is doing. While somebody speaks, the lines are SpeakerTitleView's.
class TableMiddlePresenter final : public engine::Object {
public:
    void Present(const BlindDayAnnouncementResponse&) { Show("", "blind_day"); }
    void Present(const DayAnnouncementResponse& day) {
        if (!IsOver(DayTimeSection::Day, day.Day)) Show("", "day");
    }
    void Present(const InsomniaAdvanceDayResponse&) { Show("owl", "insomnia"); }
    void Present(const DefenseSpeakingTurnResponse&) { View().Show("scales"); }
    void Present(const DefenseVotingAnnouncementResponse&) { Show("vote", "voting"); }
    void Present(const MidDayEliminationVoteAnnouncementResponse&) { Show("vote", "last_vote"); }
    void Present(const MidDayEliminationVoteResultResponse&) { View().Show("scales"); }
    void Present(const RandomExitAnnouncementResponse&) { Show("dice", "lottery"); }
    void Present(const EliminatedPlayerAnnouncementResponse&) { Show("candle", "farewell"); }
    void Present(const LastMoveCardAnnouncement&) { Show("crystal_ball", "last_move"); }
    void Present(const LastMoveCardSelectionResultResponse&) { Show("crystal_ball", "card_shown"); }
    void Present(const ChaosStartedAnnouncementResponse&) { Show("explosion", "chaos"); }
    void Present(const ChaosHandshakingResponse&) { Show("handshake", "handshake"); }
    void Present(const ChaosHandshakeSelectResponse&) { Show("handshake", "handshake"); }
    void Present(const DayToNightTransitionResponse&) { Show("sunset", "dusk"); }
    void Present(const IntroNightAnnouncementResponse&) {
        if (!IsOver(DayTimeSection::Night, 0)) Show("wolf", "intro_night");
    }
    void Present(const NightAnnouncementResponse& night) {
        if (!IsOver(DayTimeSection::Night, night.NightNumber)) Show("owl", "night");
    }
    void Present(const NightToDayTransitionResponse&) { Show("sunrise", "dawn"); }
    void Present(const FinishGameResponse&) { View().ResetView(); }
    void Present(const SpectatorFinishGameResponse&) { View().ResetView(); }
    /// All other turns to speak.
    template <class Turn> requires requires(Turn turn) { turn.PlayerTurnDto; }
    void Present(const Turn&) {
        View().Show("");
    }

private:
    bool IsOver(DayTimeSection section, int number) const {
        return model_->ProgressionRank() > GameModel::ProgressionRank(section, number);
    }
    void Show(const std::string& picture, const std::string& moment);
    TableMiddleView& View() { return screen_->GetOrCreate<TableMiddleView>(); }
    Needs<MatchScreen> screen_;
    Needs<GameModel> model_;
};

}  // namespace match
