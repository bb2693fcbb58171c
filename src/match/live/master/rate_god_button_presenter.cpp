/*
 * Lets a player rate the game master through a button that opens a popup with three verdicts.
 * Present shows or hides the button as the server's availability message says. A tap opens the
 * popup and starts the button's cooldown in the same step, so the wait runs whether or not a
 * verdict follows. In the popup, a tap on a verdict sends the score and closes it.
 */
#include "match/live/master/rate_god_button_presenter.h"

#include "engine/motion/tween.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/game_model.h"
#include "match/transport/link/game_server.h"

using namespace engine;

namespace match {

const TypeOf<RateGodButtonView> RateGodButtonView::type{"Vorn.RateGodButtonView",
                                                        {Base<VornView>(), Field("button", &RateGodButtonView::button),
                                                         Field("cooldownImage", &RateGodButtonView::cooldownImage)}};
const TypeOf<RateGodPopupView> RateGodPopupView::type{
    "Vorn.RateGodPopupView",
    {Base<PopupView>(), Field("goodButton", &RateGodPopupView::goodButton),
     Field("noVoteButton", &RateGodPopupView::noVoteButton), Field("badButton", &RateGodPopupView::badButton)}};

// The picture's fill is the clock: it falls evenly from 1 to 0, so with 80 seconds it stands at
// 0.75 after 20. The end of the tween gives the button back through StopCoolDown.
void RateGodButtonView::StartCoolDown(int seconds) {
    button->interactable = false;
    cooldownImage->GetNode().SetActive(true);
    cooldownImage->amount = 1;
    Tween::FillTo(*cooldownImage, 0, seconds).SetEase(Ease::Linear).OnComplete(this, [this] { StopCoolDown(); });
}

void RateGodButtonView::StopCoolDown() {
    // Needed when the cooldown is stopped early, or the tween would go on filling a hidden
    // picture.
    Tween::Kill(*cooldownImage);
    cooldownImage->GetNode().SetActive(false);
    button->interactable = true;
}

void RateGodPopupView::Open() {
    auto& popup = Needs<MatchScreen>()->Create<RateGodPopupView>();
    popup.SendOnTap(*popup.goodButton, GameMasterScoreType::Satisfied);
    popup.SendOnTap(*popup.noVoteButton, GameMasterScoreType::Indifferent);
    popup.SendOnTap(*popup.badButton, GameMasterScoreType::Disqualified);
    Needs<UIStateCleaner>()->RegisterViewToGetClean<OverSeatsState>(popup);
    popup.OpenPopup();
}

void RateGodPopupView::SendOnTap(Button& button, GameMasterScoreType score) {
    button.SetClick(this, [this, score] {
        // The buttons can still be tapped while the popup closes, and a second tap would send a
        // second score.
        if (IsClosing()) return;  // it has been answered
        Needs<GameServer>()->SendRequest(Needs<GameModel>()->FromMe(GameMasterScoreRequest{.Score = score}));
        ClosePopup();
    });
}

void RateGodButtonPresenter::Present(const GameMasterScoreAvailabilityResponse& rating) {
    // A refusal before any offer creates no view, hence the check on button_.
    if (!rating.IsAvailable) {
        if (button_) button_->Hide();
        return;
    }
    button_ = &screen_->GetOrCreate<RateGodButtonView>();
    button_->SetAction({this, [this] {
                            RateGodPopupView::Open();
                            button_->StartCoolDown(kCooldownSeconds);
                        }});
    button_->Show();
}

}  // namespace match
