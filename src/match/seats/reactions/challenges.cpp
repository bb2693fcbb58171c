/*
 * Puts the marks for challenges on the seats. A demand raises a hand at the asker's seat, and the
 * speaker's tap on it sends the acceptance to the server. The tap itself changes no mark: the
 * hands go, and the mark of the accepted player appears, when the response arrives.
 */
#include "match/seats/reactions/challenges.h"

#include "engine/motion/tween.h"
#include "match/core/assets/cosmetics.h"
#include "match/core/model/gameplay_states.h"
#include "match/transport/contract/requests.h"

using namespace engine;

namespace match {

const TypeOf<PlayerChallengeView> PlayerChallengeView::type{
    "Vorn.PlayerChallengeView",
    {Base<HandGestureView>(), Field("challengeBtn", &PlayerChallengeView::challengeBtn),
     Field("invitation", &PlayerChallengeView::invitation)}};
const TypeOf<PlayerChallengeAcceptedView> PlayerChallengeAcceptedView::type{"Vorn.PlayerChallengeAcceptedView",
                                                                            {Base<SeatMarkView>()}};

void PlayerChallengeView::SetIntractableState(bool tappable) {
    challengeBtn->interactable = tappable;
    invitation->SetActive(tappable);
    // For players other than the speaker, the hand is shown at half brightness.
    skeletonGraphic->color = tappable ? Color{1, 1, 1, 1} : Color{0.5, 0.5, 0.5, 1};
}

void PlayerChallengeView::Show() {
    Node& button = challengeBtn->GetNode();
    // A Hide may still be running, and its end would switch off the mark that is being shown.
    Tween::Kill(button);
    GetNode().SetActive(true);
    button.rect.scale = {0, 0};
    Tween::Scale(button, {1, 1}, 0.5).SetEase(Ease::OutBack);
}

void PlayerChallengeView::Hide() {
    if (!GetNode().ActiveSelf()) return;
    // The mark stays visible for another half second while it shrinks, and must not accept a tap
    // in that time.
    challengeBtn->interactable = false;
    Tween::Kill(challengeBtn->GetNode());
    Tween::Scale(challengeBtn->GetNode(), {0, 0}, 0.5).SetEase(Ease::OutQuad).OnComplete(this, [this] {
        GetNode().SetActive(false);
    });
}

/// Not quite evenly, as a hand would.
Task<> PlayerChallengeView::Beckon() {
    // Gestures start at 0, 5, 9, 14 and 18 seconds and so on. The loop has no end of its own;
    // OnEnable runs it only while the view is enabled.
    for (bool first = true;; first = !first) {
        PlayGesture();
        co_await Seconds(first ? 5 : 4);
    }
}

void PlayerChallengePresenter::Present(const ChallengeDemandResponse& demand) {
    const int asker = demand.playerId;
    // Comes before the check below, so the player's own button goes even if no mark can be shown.
    if (model_->IsMe(asker)) listeners_->ShowChallenge(false);
    if (model_->CurrentSpeakerId == GameModel::kNobody || !seats_->TryGetView<PlayerInfoParentView>(asker)) return;
    // A repeated demand from the same seat reuses its mark.
    auto& mark = seats_->GetOrCreateView<PlayerChallengeView>(asker);
    mark.SetHand(HandItemResolver::GetHandUrl(*model_, asker));
    mark.SetIntractableState(model_->IsMyTurn());
    mark.ConfigureChallengeBtn(
        {this,
         [this, asker] { server_->SendRequest(model_->FromMe(ChallengeAcceptRequest{.challengeDemandant = asker})); }});
    mark.Show();
    cleaner_->RegisterViewToGetClean<DaySpeakingState>(mark);
}

void PlayerChallengePresenter::Present(const ChallengeAcceptResponse&) {
    if (model_->TakesPart()) listeners_->ShowChallenge(false);
    // Looks marks up without creating them, so seats that never asked are passed over.
    for (auto& [player, who] : model_->Players)
        if (auto* mark = seats_->TryGetView<PlayerChallengeView>(player)) mark->Hide();
}

void PlayerChallengeAcceptedPresenter::Present(const ChallengeAcceptResponse& accepted) {
    if (!seats_->TryGetView<PlayerInfoParentView>(accepted.playerId)) return;
    auto& mark = seats_->GetOrCreateView<PlayerChallengeAcceptedView>(accepted.playerId);
    mark.Show();
    cleaner_->RegisterViewToGetClean<DaySpeakingState>(mark);
}

}  // namespace match
