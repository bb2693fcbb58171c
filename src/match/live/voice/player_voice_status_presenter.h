#pragma once
#include "match/core/views/seat_views.h"
#include "match/live/voice/voice_chat_presenter.h"

namespace match {

/// Marks the seats of those who play on but are missing from the voice room. Who has just come, or come back, gets some
/// time first.
class PlayerVoiceStatusPresenter final : public engine::Object {
public:
    PlayerVoiceStatusPresenter(VoiceChat& voiceChat, VoiceConnectionState& connection);
    void Present(const LeftGameResponseModel& left);
    void Present(const RejoinNotificationResponse& back);

private:
    void HandleStatusChanged();
    void Refresh();
    engine::Task<> RefreshWhenGraceEnds();
    void SetBadge(int player, bool show);

    static constexpr foundation::TimeSpan kGracePeriod = std::chrono::seconds(10);
    Needs<GameModel> model_;
    Needs<PlayerInfoVornViewFactory> seats_;
    engine::Ref<VoiceChat> voiceChat_;
    engine::Ref<VoiceConnectionState> connection_;
    std::set<int> leftGamePlayers_;
    std::map<int, DateTime> backInGameAtUtc_;
    int graceRefreshId_ = 0;
    bool isGraceOver_ = false, isStopped_ = false;
};

}  // namespace match
