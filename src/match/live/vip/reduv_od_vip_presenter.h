/*
 * Declares two presenters that feed the same slot on the match screen, one with the VIP offer and
 * one with the spectator count. Neither knows the other; they meet in the view, which works out
 * what to show from both.
 */
#pragma once
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/views/seat_views.h"
#include "match/live/vip/reduv_od_vip_popup_view.h"
#include "match/roles/popups/toast.h"
#include "match/transport/contract/spectators.h"
#include "match/transport/link/game_server.h"

namespace match {

/// Offers the players to pay for putting their match on the VIP tab of the live-match list, and tells who did.
class ReduvOdVipPresenter final : public engine::Object {
public:
    void Present(const StartGameSuccessResponseModel& start) { SetAvailable(start.reduvOdAvailable); }
    void Present(const GameMasterModeStartGameSuccessResponseModel& start) { SetAvailable(start.reduvOdAvailable); }
    void Present(const GeneralResponseModel<MatchTaggedAsVipResponse>& tagged);
    // Taken by value, because the coroutine still reads it after its waits, when the caller's
    // object may be gone.
    engine::Task<> Present(RejoinResponseModel<MatchTaggedAsVipResponse> tagged);
    void Present(const GeneralResponseModel<CannotTagMatchAsVipResponse>& refusal);
    // The end of the game withdraws the offer and closes an open popup.
    void Present(const FinishGameResponse&) { SetAvailable(false); }

    void SetAvailable(bool matchMayBeTagged);

private:
    void RefreshCallToAction();
    void OnMakeVipClicked();
    void RequestMakeMatchVip();
    void MarkVip();
    bool TryPlayShine(int player);

    Needs<GameModel> model_;
    Needs<MatchScreen> screen_;
    Needs<GameServer> server_;
    Needs<UIStateCleaner> cleaner_;
    Needs<ToastViewManager> toasts_;
    Needs<PlayerInfoVornViewFactory> seats_;
    engine::Ref<ReduvOdVipPopupView> popup_;
    // The button shows only while available_ is true and isVip_ is false.
    bool available_ = false, isVip_ = false;
};

class ObserverCountPresenter final : public engine::Object {
public:
    void Present(const SpectatorPresenceResponse& presence);

private:
    Needs<MatchScreen> screen_;
};

}  // namespace match
