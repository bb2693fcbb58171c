#include "match/flow/speaking/player_speak_presenter.h"

#include "match/core/model/gameplay_states.h"
#include "match/seats/emotes/player_emote_button_view.h"

using engine::Task;

namespace match {

PlayerSpeakPresenter::PlayerSpeakPresenter()
    : SpeakingFloor(&UIStateCleaner::RegisterViewToGetClean<DaySpeakingState>) {}

/// In the introduction round nobody has done anything yet that one could suspect, and the game master knows all roles.
std::string PlayerSpeakPresenter::WhatSpeakersDo(Kind kind) {
    if (kind == Kind::GameMaster) return "leading";
    if (kind == Kind::Challenge) return "challenging";
    return kind == Kind::BlindDay ? "introducing" : "speaking";
}

HeaderTitleTextKey PlayerSpeakPresenter::TitleOfOthers(Kind kind) {
    return kind == Kind::GameMaster ? HeaderTitleTextKey::GameMasterSpeaking : HeaderTitleTextKey::PlayerSpeaking;
}

Task<> PlayerSpeakPresenter::Speak(PlayerTurnDto turn, Kind kind) {
    const int phase = phase_->Number();
    if (kind != Kind::GameMaster && IsChallenge(turn)) kind = Kind::Challenge;
    if (kind != Kind::GameMaster) Follow(turn);
    if (FollowsAnother()) ShowOnTable(turn, WhatSpeakersDo(kind));
    co_await PlayCue(turn);
    if (!phase_->Lasts(phase)) co_return;
    co_await Announce(turn, HeaderTitleTextKey::YourSpeakTime, PhaseAnnouncerAssetUniqueIdentifiers::MySpeakingTurn,
                      TitleOfOthers(kind));
    if (!phase_->Lasts(phase)) co_return;
    if (granted_ != GameModel::kNobody && model_->IsAlive(granted_)) turn.NextTurn = granted_;
    ShowAll(turn, kind);
}

/// The server tells a granted challenge like any turn. Before it the game master may speak, or who granted it may
/// finish a turn that was interrupted. So may the challenger: what is left of a challenge is shorter than it was, which
/// the player's own turn isn't.
bool PlayerSpeakPresenter::IsChallenge(const PlayerTurnDto& turn) {
    if (turn.CurrentTurn == grantedBy_) return false;
    const auto length = turn.TurnEndTime - turn.TurnStartTime;
    const bool begins = std::exchange(granted_, GameModel::kNobody) == turn.CurrentTurn;
    const bool goesOn = challenger_ == turn.CurrentTurn && length < challengeLength_;
    challenger_ = begins || goesOn ? turn.CurrentTurn : GameModel::kNobody;
    challengeLength_ = length;
    return begins || goesOn;
}

/// A sound between two speakers, a pause before the first. Neither uses up a short turn.
Task<> PlayerSpeakPresenter::PlayCue(PlayerTurnDto turn) {
    const double atMost = std::chrono::duration<double>(turn.TurnEndTime - turn.TurnStartTime).count() / 5;
    if (FollowsAnother())
        co_await engine::WhenAny(PlayNextTurn(turn), engine::Seconds(atMost));
    else
        co_await engine::Seconds(std::min(1.0, atMost));
}

void PlayerSpeakPresenter::ResumeTurn(const PlayerTurnDto& turn, Kind kind) {
    if (kind != Kind::GameMaster) Follow(turn);
    if (kind == Kind::Day && IsChallenge(turn)) kind = Kind::Challenge;
    if (IsOver(turn)) return;
    if (kind == Kind::BlindDay) return Speak(turn, kind).Forget();
    ResumeHeader(turn, HeaderTitleTextKey::YourSpeakTime, TitleOfOthers(kind));
    ShowAll(turn, kind);
}

void PlayerSpeakPresenter::ShowAll(const PlayerTurnDto& turn, Kind kind) {
    if (kind == Kind::Day) heardToday_.insert(turn.CurrentTurn);
    ShowTurn(turn, WhatSpeakersDo(kind));
    ShowEmoteOptions();
    if (model_->TakesPart()) ShowListenerButtons(turn, kind);
}

void PlayerSpeakPresenter::ShowEmoteOptions() {
    for (auto& [id, player] : model_->Players) {
        auto* button = seats_->TryGetView<PlayerEmoteButtonView>(id);
        if (!button) continue;
        if (model_->TakesPart())
            button->Show();
        else
            button->Hide();
    }
}

void PlayerSpeakPresenter::ShowListenerButtons(const PlayerTurnDto& turn, Kind kind) {
    listeners_->Show(turn.CurrentTurn);
    if (kind == Kind::Day || kind == Kind::Challenge) listeners_->ShowChallenge(_hasPlayerChallengeAbility);
    if (kind != Kind::BlindDay) _hasPlayerChallengeAbility = false;
}

void PlayerSpeakPresenter::Present(const PlayerChallengeAvailabilityResponse& challenge) {
    _hasPlayerChallengeAbility = model_->TakesPart() && challenge.IsChallengeAvailable;
}

void PlayerSpeakPresenter::Present(const ChallengeAcceptResponse& accepted) {
    if (!model_->Players.contains(accepted.playerId)) return;
    granted_ = accepted.playerId;
    grantedBy_ = model_->CurrentSpeakerId;
    if (grantedBy_ != GameModel::kNobody) ShowNext(granted_);  // else it is told again, and its turn comes at once
}

void PlayerSpeakPresenter::Present(const SpecialChallengeAuctionOpenedResponse&) {
    heardToday_.clear();
    bidder_ = GameModel::kNobody;
}

/// Whoever has bid most speaks when all are through, so the day's last speaker may get another to follow.
void PlayerSpeakPresenter::Present(const SpecialChallengeBidAcceptedResponse& bid) {
    const int before = std::exchange(bidder_, bid.newOwnerPlayerId), next = ShownNext();
    if (model_->CurrentSpeakerId == GameModel::kNobody) return;
    if (next == GameModel::kNobody || (next == before && heardToday_.contains(next))) ShowNext(bidder_);
}

}  // namespace match
