/*
 * Shows two results at a seat: the votes raised against its player, and what stands there after
 * the player is out. The count fades in and out through its canvas group. For an eliminated
 * player, SetEliminated first picks between picture and figure, and ShowView then relies on that
 * choice to decide whether anything has to rise.
 */
#include "match/seats/widgets/state_views.h"

#include "assets/avatars/avatar_image.h"
#include "ui/util/number_text.h"

using namespace engine;

namespace match {

const TypeOf<PlayerVotesCountView> PlayerVotesCountView::type{
    "Vorn.PlayerVotesCountView",
    {Base<VornView>(), Field("VotesCount", &PlayerVotesCountView::VotesCount),
     Field("canvasGroup", &PlayerVotesCountView::canvasGroup)}};
const TypeOf<PlayerEliminatedView> PlayerEliminatedView::type{
    "Vorn.PlayerEliminatedView",
    {Base<VornView>(), Field("playerEliminated", &PlayerEliminatedView::playerEliminated),
     Field("skeletonGraphic", &PlayerEliminatedView::skeletonGraphic),
     Field("avatarIcon", &PlayerEliminatedView::avatarIcon),
     Field("avatarIconContainer", &PlayerEliminatedView::avatarIconContainer),
     Field("graveContainer", &PlayerEliminatedView::graveContainer)}};

void PlayerVotesCountView::SetVotesCount(int count) { VotesCount->SetText(ui::NumberText(count)); }

Task<> PlayerVotesCountView::Show() {
    GetNode().SetActive(true);
    Tween::Kill(*canvasGroup);  // the last count may still be on its way out
    canvasGroup->alpha = 0;
    // The returned task ends with the fade, so a caller that awaits it continues after one second.
    return Tween::Fade(*canvasGroup, 1, 1).SetEase(Ease::OutQuad).Finished();
}

void PlayerVotesCountView::Hide() {
    Tween::Kill(*canvasGroup);
    // The node stays active for the half second of the fade and is switched off at its end.
    Tween::Fade(*canvasGroup, 0, 0.5).SetEase(Ease::InQuad).OnComplete(this, [this] { GetNode().SetActive(false); });
}

void PlayerEliminatedView::SetEliminated(const assets::CosmeticVisual& grave, const std::string& avatarId) {
    // A figure leaves the sprite empty, so the next lines can go by the sprite alone. With neither
    // picture nor figure, all the parts are switched off.
    playerEliminated->sprite = grave.IsSpine() ? Sprite() : grave.Sprite;
    playerEliminated->GetNode().SetActive(bool(playerEliminated->sprite));
    avatarIconContainer->SetActive(bool(playerEliminated->sprite));
    if (playerEliminated->sprite) assets::AvatarImage::SetAvatarIcon(*avatarIcon, avatarId);
    skeletonGraphic->GetNode().SetActive(grave.IsSpine());
    if (grave.IsSpine()) skeletonGraphic->SetData(grave.SkeletonDataAsset, grave.Animation, false);
}

void PlayerEliminatedView::ShowView(bool atOnce) {
    GetNode().SetActive(true);
    // The rise is for pictures alone, so SetEliminated has to come first. A rise under way isn't
    // started again.
    if (atOnce || !playerEliminated->GetNode().ActiveSelf() || currentShowSequence.Running()) return;
    // It shakes on its way up, less and less.
    currentShowSequence = Tween::Steps(*graveContainer, 5, [this](double t) {
                              // The swing shrinks from 12 to nothing at t = 0.7; at 0.35 it is 12
                              // * 0.5 * 1 = 6.
                              const double shake =
                                  t < 0.7 ? 12 * (1 - t / 0.7) * std::sin(30 * std::numbers::pi * t) : 0;
                              // Height goes from -200 through -25 at half time to 0, fast at first
                              // and slow at the end.
                              graveContainer->rect.position = {shake, -200 * std::pow(1 - t, 3)};
                          }).SetEase(Ease::Linear);
}

void PlayerEliminatedView::HideView() {
    // Stopped before the position is reset, or its next step would move the container away again.
    currentShowSequence.Kill();
    graveContainer->rect.position = {};
    GetNode().SetActive(false);
}

}  // namespace match
