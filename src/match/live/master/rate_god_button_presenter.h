#pragma once
#include "engine/view/button.h"
#include "match/core/entry/match_objects.h"
#include "match/core/views/popup_view.h"
#include "match/transport/contract/game_master.h"
#include "match/transport/contract/requests.h"

namespace match {

class RateGodButtonView final : public VornView {
public:
    static const engine::TypeOf<RateGodButtonView> type;
    static constexpr auto place = &MatchScreen::panel;

    void SetAction(engine::Callback<void()> action) { button->SetClick(this, std::move(action)); }
    void Show() { GetNode().SetActive(true); }
    void Hide() { GetNode().SetActive(false); }
    /// Takes no taps for so long.
    void StartCoolDown(int seconds);
    void StopCoolDown();

private:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Image> cooldownImage;
};

/// Three verdicts on the game master. A tap on one sends it and closes the popup.
class RateGodPopupView final : public PopupView {
public:
    static const engine::TypeOf<RateGodPopupView> type;
    static void Open();

private:
    void SendOnTap(engine::Button& button, GameMasterScoreType score);
    engine::Ref<engine::Button> goodButton, noVoteButton, badButton;
};

/// Offers to rate the game master for as long as the server allows it.
class RateGodButtonPresenter final : public engine::Object {
public:
    static constexpr int kCooldownSeconds = 80;
    void Present(const GameMasterScoreAvailabilityResponse& rating);

private:
    Needs<MatchScreen> screen_;
    engine::Ref<RateGodButtonView> button_;
};

}  // namespace match
