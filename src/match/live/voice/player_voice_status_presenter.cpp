/*
 * Decides for each seat whether to show the mark for a missing voice. Game messages record who
 * left and who came back when, the connection tells our own state, and Refresh weighs all of it
 * anew after each change. As time alone can also change the result, a delayed refresh follows a
 * connection or a return.
 */
#include "match/live/voice/player_voice_status_presenter.h"

#include "foundation/util/utility.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {
namespace {
DateTime Now() { return foundation::Utility::GetDateTimeUtc(); }
}  // namespace

PlayerVoiceStatusPresenter::PlayerVoiceStatusPresenter(VoiceChat& voiceChat, VoiceConnectionState& connection)
    : voiceChat_(&voiceChat), connection_(&connection) {
    voiceChat.OnVoiceRoomMembersChanged.Add(this, [this] { Refresh(); });
    connection.StatusChanged.Add(this, [this] { HandleStatusChanged(); });
}

void PlayerVoiceStatusPresenter::Present(const LeftGameResponseModel& left) {
    leftGamePlayers_.insert(left.InactivePlayerId);
    // The time of an earlier return no longer counts once the player has left again.
    backInGameAtUtc_.erase(left.InactivePlayerId);
    Refresh();
}

void PlayerVoiceStatusPresenter::Present(const RejoinNotificationResponse& back) {
    std::set<int> online(back.OnlinePlayers.begin(), back.OnlinePlayers.end());
    // The one who rejoined counts as online even if the list lacks them.
    online.insert(back.RejoinedPlayer);
    for (auto& [player, _] : model_->Players)
        if (!online.contains(player)) leftGamePlayers_.insert(player);
    bool returned = false;
    for (int player : online) {
        // Only those who were marked as left get a new grace time; a player who was online all
        // along is passed over.
        if (!leftGamePlayers_.erase(player)) continue;
        backInGameAtUtc_[player] = Now();
        returned = true;
    }
    Refresh();
    if (returned) RefreshWhenGraceEnds().Forget();
}

void PlayerVoiceStatusPresenter::HandleStatusChanged() {
    Refresh();
    if (connection_->Status() == VoiceConnectionStatus::Connected && !isGraceOver_) RefreshWhenGraceEnds().Forget();
}

engine::Task<> PlayerVoiceStatusPresenter::RefreshWhenGraceEnds() {
    const int mine = ++graceRefreshId_;  // one look after the last change is enough
    // Waits 10.25 seconds, a little over the grace period, so that the time checks in Refresh have
    // surely turned. Of two waits with ids 1 and 2, the first wakes, finds 2 and does nothing.
    co_await engine::RealSeconds(std::chrono::duration<double>(kGracePeriod).count() + 0.25);
    if (mine == graceRefreshId_) Refresh();
}

void PlayerVoiceStatusPresenter::Refresh() {
    using enum VoiceConnectionStatus;
    const auto status = connection_->Status();
    // Tested before it is set, so the first pass that sees Stopped still runs and hides the marks;
    // later ones end here.
    if (isStopped_) return;
    isStopped_ = status == Stopped;
    // Stays true once reached, so a reconnection doesn't bring a second grace time for the whole
    // room.
    if (status == Connected && Now() - connection_->ConnectedAtUtc() >= kGracePeriod) isGraceOver_ = true;
    std::optional<std::set<std::string>> room;
    // Without a known member list the last branch below does nothing, and the other players' marks
    // stay as they were.
    if (status == Connected && isGraceOver_) room = voiceChat_->TryGetVoiceRoomUserIds();

    for (auto& [player, _] : model_->Players) {
        auto back = backInGameAtUtc_.find(player);
        // The order matters: our own mark follows the connection alone, and those who left or are
        // just back are settled before the room is asked.
        if (isStopped_ || player == model_->GameMasterId || !model_->IsAlive(player))
            SetBadge(player, false);
        else if (model_->IsMe(player))
            SetBadge(player, status == Reconnecting || status == Failed);
        else if (leftGamePlayers_.contains(player))
            SetBadge(player, false);
        else if (back != backInGameAtUtc_.end() && Now() - back->second < kGracePeriod)
            SetBadge(player, false);
        else if (room)
            SetBadge(player, !room->contains(std::to_string(player)));
    }
}

void PlayerVoiceStatusPresenter::SetBadge(int player, bool show) {
    if (show)
        seats_->GetOrCreateView<PlayerVoiceIssueView>(player).Show();
    else if (auto* badge = seats_->TryGetView<PlayerVoiceIssueView>(player))
        badge->Hide();
}

}  // namespace match
