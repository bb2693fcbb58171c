#pragma once
#include "hosted/relay/vavuz_meta_gameplay_data_holder.h"
#include "hosted/relay/vavuz_nakama_model.h"
#include "hosted/scene/game_play_manager.h"
#include "ui/loading/loading_overlay.h"

namespace hosted {

/// The relayed match from the moment its players are known: it gives the scene its seat, brings a lost connection back
/// and reports the result.
class RelayMatchSession final : public engine::Object, public MatchSessionPort {
public:
    RelayMatchSession(NakamaManager& relay, VavuzMetaGameplayDataHolder& people);

    Seating TakeSeat() override;
    void OnSeated(OnlineGamePlayStrategy& strategy, Done start) override;
    void ReportResult(const MatchStatsData& stats) override;
    void Leave() override;

private:
    engine::Task<> CatchUp(OnlineGamePlayStrategy& strategy);
    void BeginTransport();
    void ShowReconnecting();
    engine::Task<> Reconnect();
    engine::Task<bool> Resume();
    void HandleMatchGone();
    void HandleSeatTaken();
    void ReportAsNextHost();
    bool IsOver() const;

    engine::Ref<NakamaManager> relay_;
    engine::Ref<VavuzMetaGameplayDataHolder> people_;
    engine::Ref<VavuzNakamaModel> transport_;
    engine::Ref<OnlineGamePlayStrategy> strategy_;
    Done start_;
    std::optional<engine::Task<>> reconnecting_, report_;
    std::optional<ui::Loading> loading_;
    bool seated_ = false, leaving_ = false, isSeatTaken_ = false, isGone_ = false;
};

/// Asks the player to check the connection, then goes home. The match stays stored for a rejoin.
void ShowRelayFailure();

}  // namespace hosted
