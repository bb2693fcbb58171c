#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/announcer/phase_announcer.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/flow/speaking/speaker_views.h"
#include "match/live/voice/voice_controls.h"
#include "match/seats/selectors/player_selectors.h"
#include "match/transport/link/game_server.h"

namespace match {

/// What all turns to speak share, by day and in a defence: the speaker's seat, who comes next, the header, and on one's
/// own turn a banner and the button that ends it. A presenter derives from it and names the phase that puts the views
/// back:
///
///     Defence() : SpeakingFloor(&UIStateCleaner::RegisterViewToGetClean<PlayerDefendSpeakState>) {}
///
///     const int phase = phase_->Number();
///     co_await Announce(turn, HeaderTitleTextKey::YourDefenseTime, banner);
///     if (phase_->Lasts(phase)) ShowTurn(turn, "pleading");
class SpeakingFloor : public engine::Object {
protected:
    using Registrar = void (UIStateCleaner::*)(VornView& view);
    explicit SpeakingFloor(Registrar registrar) : registrar_(registrar) {}

    bool IsOver(const PlayerTurnDto& turn) const;

    bool IsMine(const PlayerTurnDto& turn) const { return model_->IsMe(turn.CurrentTurn); }

    /// The game master always has the speaker chosen.
    void Follow(const PlayerTurnDto& turn);
    /// Says in the header who speaks. One's own turn gets a banner first, and then its countdown.
    engine::Task<> Announce(PlayerTurnDto turn, HeaderTitleTextKey mine, PhaseAnnouncerAssetUniqueIdentifiers banner,
                            HeaderTitleTextKey others = HeaderTitleTextKey::PlayerSpeaking);
    /// The same without a banner, for somebody who comes back in the middle of a turn.
    void ResumeHeader(const PlayerTurnDto& turn, HeaderTitleTextKey mine,
                      HeaderTitleTextKey others = HeaderTitleTextKey::PlayerSpeaking);
    /// The cue between two speakers. Now and then the narrator asks for the next one, if that doesn't take long beside
    /// the turn.
    engine::Task<> PlayNextTurn(const PlayerTurnDto& turn);
    /// At the seats, in place of the last turn. The last turn of a sequence leaves nobody to follow. `doing` names what
    /// the table says of the speaker, in the texts of "match_flow".
    void ShowTurn(const PlayerTurnDto& turn, const std::string& doing = "speaking");
    /// Only who speaks and who is next, in the middle of the table. Between two speakers it doesn't wait for the cue,
    /// so that the middle is never empty.
    void ShowOnTable(const PlayerTurnDto& turn, const std::string& doing = "speaking");
    /// At the seat and on the table. It changes during a turn if the speaker grants a challenge.
    void ShowNext(int player);
    int ShownNext() const { return shownNext_; }
    /// Somebody has spoken before in this sequence.
    bool FollowsAnother() const { return followsAnother_; }

    template <class V> V& RegisterView(V& view) {
        (*cleaner_.*registrar_)(view);
        return view;
    }

    Needs<GameModel> model_;
    Needs<CurrentPhase> phase_;
    Needs<GameServer> server_;
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<VoiceControls> voices_;

private:
    Needs<GameMasterPlayerSelectorViewManager> selector_;
    std::string NameOf(int player) const;
    std::string NextLine(int player) const;
    void ShowTitle(const PlayerTurnDto& turn, HeaderTitleTextKey mine, HeaderTitleTextKey others);
    void CountDown(const PlayerTurnDto& turn);
    void HideLastTurn();
    void ShowOwnButtons(bool shown);
    void ShowSpeaker(const PlayerTurnDto& turn);
    engine::Task<> ShowSpeakerItem(PlayerSpeakView& view, std::string url);
    Registrar registrar_;
    int shown_ = GameModel::kNobody, shownNext_ = GameModel::kNobody;
    bool followsAnother_ = false;
    int cues_ = 0;                       // between speakers, that were long enough for words
    DateTime turnBegan_{};               // of the last one with a cue
    foundation::TimeSpan bannerTime_{};  // that the last banner of an own turn took
};

}  // namespace match
