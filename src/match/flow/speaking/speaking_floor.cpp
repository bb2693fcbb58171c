/*
 * Presents a turn to speak in the header, at the seats and on the table. Announce measures how
 * long the banner of one's own turn took, and both the header's countdown and the ring at the seat
 * then start that much later, so ShowTurn belongs after it. The numbers of the marked seats are
 * remembered, because the next turn has to take down what this one put up. Views go to the cleaner
 * through RegisterView, while the header and the title are reset at the phase's end.
 */
#include "match/flow/speaking/speaking_floor.h"

#include "match/core/assets/cosmetics.h"
#include "match/core/link/server_clock.h"
#include "match/core/texts/player_names.h"
#include "match/seats/widgets/identity_views.h"
#include "match/seats/widgets/seat_marks.h"

using engine::Task;
using engine::Texts;

namespace match {

bool SpeakingFloor::IsOver(const PlayerTurnDto& turn) const {
    return turn.TurnEndTime < GameplayUtility::GetDateTimeUtc();
}

std::string SpeakingFloor::NameOf(int player) const { return ShownName(*model_, player); }

void SpeakingFloor::Follow(const PlayerTurnDto& turn) {
    if (!model_->IsGameMaster()) return;
    selector_->EnableSelection();
    selector_->SelectPlayerById(turn.CurrentTurn);
}

// The turn is a copy, because it is still read after the wait, when the caller's own may be gone.
Task<> SpeakingFloor::Announce(PlayerTurnDto turn, HeaderTitleTextKey mine, PhaseAnnouncerAssetUniqueIdentifiers banner,
                               HeaderTitleTextKey others) {
    ShowTitle(turn, mine, others);
    if (!IsMine(turn)) co_return;
    // Noted before the wait. If the phase has changed by the end of the banner, no countdown may
    // start in the new one.
    const int phase = phase_->Number();
    const DateTime begin = GameplayUtility::GetDateTimeUtc();
    co_await announcer_->PresentPhaseAnnouncerAsync(banner);
    if (!phase_->Lasts(phase)) co_return;
    bannerTime_ = GameplayUtility::GetDateTimeUtc() - begin;
    CountDown(turn);
}

void SpeakingFloor::ResumeHeader(const PlayerTurnDto& turn, HeaderTitleTextKey mine, HeaderTitleTextKey others) {
    ShowTitle(turn, mine, others);
    // No banner was shown this time, so the delay of an earlier one must not shift the start.
    bannerTime_ = {};
    if (IsMine(turn)) CountDown(turn);
}

void SpeakingFloor::ShowTitle(const PlayerTurnDto& turn, HeaderTitleTextKey mine, HeaderTitleTextKey others) {
    phase_->AtEnd({title_.Get(), &HeaderTitleViewManager::ResetTitle});  // not every phase has a title of its own
    if (IsMine(turn)) return title_->SetTitle(mine);
    // A countdown left from one's own turn would otherwise run on under another speaker's name.
    timer_->ResetTimer();
    title_->SetTitle(others, {SeatNumber(turn.CurrentTurn), NameOf(turn.CurrentTurn)});
}

void SpeakingFloor::CountDown(const PlayerTurnDto& turn) {
    // Only the start moves. A turn from 12:00:00 to 12:00:30 with a banner of 2 seconds counts
    // from 12:00:02 to 12:00:30.
    timer_->StartTimer(turn.TurnStartTime + bannerTime_, turn.TurnEndTime);
    phase_->AtEnd({timer_.Get(), &HeaderTimerViewManager::ResetTimer});
}

Task<> SpeakingFloor::PlayNextTurn(const PlayerTurnDto& turn) {
    using std::chrono::seconds;
    constexpr seconds kShortTurn(3);
    constexpr int kCuesForEachLine = 5;
    // Nobody knows how much of its time a turn will take. The last one tells how fast the table is.
    const auto last = turn.TurnStartTime - std::exchange(turnBegan_, turn.TurnStartTime);
    // Turns that began at 10:00:00 and 10:00:02 are 2 seconds apart, which makes this one short
    // however much time it is given. A second call for the same turn would find a gap of zero.
    const bool isShort = turn.TurnEndTime - turn.TurnStartTime < kShortTurn || last < kShortTurn;
    // Short turns don't reach the counter. Of the others, the first, sixth and eleventh get the
    // whole sound and those between only its opening.
    if (isShort || cues_++ % kCuesForEachLine != 0)
        return sounds_->PlayOpening(SoundTypeAssetUniqueIdentifier::NextTurn);
    return sounds_->PlaySFXSound(SoundTypeAssetUniqueIdentifier::NextTurn);
}

void SpeakingFloor::ShowTurn(const PlayerTurnDto& turn, const std::string& doing) {
    // Has to come before shown_ and shownNext_ get their new values, as it finds the old seats by
    // them.
    HideLastTurn();
    ShowOwnButtons(IsMine(turn) && model_->TakesPart());  // the game master has a panel instead
    // By now the last turn's views are gone and the own buttons are settled, which is all that a
    // turn without a known speaker needs.
    if (!model_->Players.contains(turn.CurrentTurn)) return;
    ShowSpeaker(turn);
    ShowOnTable(turn, doing);
    ShowNext(turn.NextTurn);
    shown_ = turn.CurrentTurn;
}

void SpeakingFloor::ShowOwnButtons(bool shown) {
    auto& skip = RegisterView(screen_->GetOrCreate<SkipTurnView>());
    skip.Setup({this, [this] {
                    server_->SendRequest(model_->FromMe(SkippingSpeakRequestModel()));
                    // The countdown goes with the tap and doesn't wait for an answer.
                    timer_->ResetTimer();
                }});
    auto* microphone = voices_->ShowMicrophone(shown);
    if (microphone)
        RegisterView(*microphone);
    else
        skip.FillRow();
    if (shown)
        skip.ActivateView();
    else
        skip.DeactivateView();
}

void SpeakingFloor::ShowSpeaker(const PlayerTurnDto& turn) {
    const int speaker = turn.CurrentTurn;
    RegisterView(seats_->GetOrCreateView<PlayerSpeakGlowView>(speaker)).GetNode().SetActive(true);
    auto& view = RegisterView(seats_->GetOrCreateView<PlayerSpeakView>(speaker));
    view.ShowView(seats_->TryGetView<PlayerNameView>(speaker));
    // Has to follow ShowView, which sets the view to unmuted.
    view.SetMuteState(voices_->IsSilenced(speaker));
    if (IsMine(turn))
        view.SetMuteAction({});
    else
        view.SetMuteAction({this, [this, &view, speaker] { view.SetMuteState(voices_->ToggleSpeaker(speaker)); }});

    DateTime start = turn.TurnStartTime, end = turn.TurnEndTime;
    if (IsMine(turn)) start += bannerTime_;
    model_->Reanchor(GameplayUtility::GetDateTimeUtc(), start, end);
    view.StartUpdating(start, end);
    // Not awaited: the ring runs already while the picture is being fetched.
    ShowSpeakerItem(view, model_->Players.at(speaker).ItemUrl(CosmeticItemsType::SpeakerItem)).Forget();
}

void SpeakingFloor::ShowOnTable(const PlayerTurnDto& turn, const std::string& doing) {
    if (!model_->Players.contains(turn.CurrentTurn)) return;
    // For one's own turn the key becomes "match_flow.speaking.me".
    const std::string who =
        Texts::Get("match_flow." + doing + (IsMine(turn) ? ".me" : ".other"), {NameOf(turn.CurrentTurn)});
    auto& title = RegisterView(screen_->GetOrCreate<SpeakerTitleView>());
    title.Show(who, NextLine(turn.NextTurn), {this, [this, speaker = turn.CurrentTurn] {
                                                  // Looked up at each question, so a voice that comes
                                                  // or goes during the turn is noticed. Without one
                                                  // nobody is talking.
                                                  const auto* voice = voices_->Voice();
                                                  return voice && voice->IsTalking(speaker);
                                              }});
    phase_->AtEnd({&title, [&title] { title.ResetView(); }});  // the next one has its own lines
}

void SpeakingFloor::ShowNext(int player) {
    // During a turn the mark can move to another seat, so the old one is taken off first.
    if (auto* last = seats_->TryGetView<NextPlayerView>(shownNext_)) last->Hide();
    if (model_->Players.contains(player)) RegisterView(seats_->GetOrCreateView<NextPlayerView>(player)).Show();
    shownNext_ = player;
    // HideLastTurn leaves this as it is, so when the next turn begins it still tells whether
    // somebody was announced for it.
    followsAnother_ = player != GameModel::kNobody;
    screen_->GetOrCreate<SpeakerTitleView>().ShowNext(NextLine(player));
}

std::string SpeakingFloor::NextLine(int player) const {
    const std::string who = player == GameModel::kNobody ? "nobody" : model_->IsMe(player) ? "me" : "other";
    return Texts::Get("match_flow.next." + who, {NameOf(player)});
}

void SpeakingFloor::HideLastTurn() {
    if (auto* view = seats_->TryGetView<PlayerSpeakView>(shown_)) view->HideView();
    if (auto* glow = seats_->TryGetView<PlayerSpeakGlowView>(shown_)) glow->ResetView();
    if (auto* next = seats_->TryGetView<NextPlayerView>(shownNext_)) next->Hide();
    shown_ = shownNext_ = GameModel::kNobody;
}

Task<> SpeakingFloor::ShowSpeakerItem(PlayerSpeakView& view, std::string url) {
    view.SetSpeaker(co_await Cosmetics::Speaker(url));
}

}  // namespace match
