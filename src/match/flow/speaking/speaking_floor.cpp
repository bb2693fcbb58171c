#include "match/flow/speaking/speaking_floor.h"

#include "match/core/assets/cosmetics.h"
#include "match/core/link/server_clock.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Task;

namespace match {

bool SpeakingFloor::IsOver(const PlayerTurnDto& turn) const { return turn.TurnEndTime < GameplayUtility::GetDateTimeUtc(); }
bool SpeakingFloor::Runs(int number, const PlayerTurnDto& turn) const { return number == turn_ && !IsOver(turn); }

void SpeakingFloor::Follow(const PlayerTurnDto& turn) {
    if (!model_->IsGameMaster()) return;
    selector_->EnableSelection();
    selector_->SelectPlayerById(turn.CurrentTurn);
}

Task<> SpeakingFloor::Announce(PlayerTurnDto turn, HeaderTitleTextKey mine, PhaseAnnouncerAssetUniqueIdentifiers banner, HeaderTitleTextKey others) {
    if (!IsMine(turn)) {
        timer_->ResetTimer();
        title_->SetTitle(others, {SeatNumber(turn.CurrentTurn), model_->Players[turn.CurrentTurn].Name});
        co_return;
    }
    title_->SetTitle(mine);
    const DateTime begin = GameplayUtility::GetDateTimeUtc();
    co_await announcer_->PresentPhaseAnnouncerAsync(banner);
    banner_time_ = GameplayUtility::GetDateTimeUtc() - begin;
    if (!IsOver(turn)) timer_->StartTimer(turn.TurnStartTime + banner_time_, turn.TurnEndTime);
}

void SpeakingFloor::ShowTurn(const PlayerTurnDto& turn) {
    HideLastTurn();
    auto& skip = Keep(screen_->GetOrCreate<SkipTurnView>());
    skip.Setup({this, [this] {
        server_->SendRequest(model_->FromMe(SkippingSpeakRequestModel()));
        timer_->ResetTimer();
    }});
    if (IsMine(turn) && TakesPart()) skip.ActivateView();
    else skip.DeactivateView();
    if (auto* microphone = voices_->ShowMicrophone(IsMine(turn) && TakesPart())) Keep(*microphone);
    if (turn.CurrentTurn == GameModel::kNobody) return;

    const auto& speaker = model_->Players[turn.CurrentTurn];
    Keep(seats_->GetOrCreateView<PlayerSpeakGlowView>(turn.CurrentTurn)).GetNode().SetActive(true);
    auto& view = Keep(seats_->GetOrCreateView<PlayerSpeakView>(turn.CurrentTurn));
    view.ShowView(seats_->TryGetView<PlayerNameView>(turn.CurrentTurn));
    view.SetMuteState(voices_->IsSilenced(turn.CurrentTurn));
    if (IsMine(turn)) view.SetMuteAction({});
    else view.SetMuteAction({this, [this, &view, id = turn.CurrentTurn] { view.SetMuteState(voices_->ToggleSpeaker(id)); }});
    DateTime start = turn.TurnStartTime + (IsMine(turn) ? banner_time_ : foundation::TimeSpan()), end = turn.TurnEndTime;
    model_->Reanchor(GameplayUtility::GetDateTimeUtc(), start, end);
    view.StartUpdating(start, end);
    ShowSpeakerItem(view, speaker.ItemUrl(CosmeticItemsType::SpeakerItem)).Forget();

    const bool last = turn.NextTurn == GameModel::kNobody;
    if (!last) Keep(seats_->GetOrCreateView<NextPlayerView>(turn.NextTurn)).Show();
    Keep(screen_->GetOrCreate<SpeakerTitleView>()).Show(engine::Texts::Get("match_flow.speaking", {speaker.Name}),
        last ? "" : engine::Texts::Get("match_flow.next", {model_->Players[turn.NextTurn].Name}));
    shown_ = turn.CurrentTurn;
    shown_next_ = turn.NextTurn;
    follows_another_ = !last;
}

void SpeakingFloor::HideLastTurn() {
    if (auto* view = seats_->TryGetView<PlayerSpeakView>(shown_)) view->HideView();
    if (auto* glow = seats_->TryGetView<PlayerSpeakGlowView>(shown_)) glow->ResetView();
    if (auto* next = seats_->TryGetView<NextPlayerView>(shown_next_)) next->Hide();
    shown_ = shown_next_ = GameModel::kNobody;
}

Task<> SpeakingFloor::ShowSpeakerItem(PlayerSpeakView& view, std::string url) { view.SetSpeaker(co_await Cosmetics::Speaker(url)); }

}  // namespace match
