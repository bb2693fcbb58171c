/*
 * Gives the small views at a seat their behaviour: menu buttons that carry one click action at a
 * time, and last-move cards that grow and shrink. Size changes go through BounceTo, which the bomb
 * view uses too.
 */
#include "match/seats/widgets/action_views.h"

#include "engine/motion/tween.h"

using namespace engine;

namespace match {

const TypeOf<PlayerContextMenuView> PlayerContextMenuView::type{
    "Vorn.PlayerContextMenuView", {Base<SeatMarkView>(), Field("button", &PlayerContextMenuView::button)}};
const TypeOf<PlayerContextMenuButtonView> PlayerContextMenuButtonView::type{
    "Vorn.PlayerContextMenuButtonView",
    {Base<SeatMarkView>(), Field("button", &PlayerContextMenuButtonView::button),
     Field("labelText", &PlayerContextMenuButtonView::labelText)}};
const TypeOf<PlayerLastMoveCardIconView> PlayerLastMoveCardIconView::type{
    "Vorn.PlayerLastMoveCardIconView",
    {Base<VornView>(), Field("content", &PlayerLastMoveCardIconView::content),
     Field("iconImage", &PlayerLastMoveCardIconView::iconImage)}};
const TypeOf<LastMoveCardFrontPlacementView> LastMoveCardFrontPlacementView::type{
    "Vorn.LastMoveCardFrontPlacementView",
    {Base<VornView>(), Field("content", &LastMoveCardFrontPlacementView::content)}};

// The running tween is killed first, or two would pull at the same scale. The new one starts from
// the size reached so far: a card hidden at 0.6 shrinks from 0.6.
void BounceTo(Node& content, double size, double seconds) {
    Tween::Kill(content);
    Tween::Scale(content, {size, size}, seconds).SetEase(Ease::OutBounce);
}

// Clearing first keeps one action per click; otherwise each call would add another.
void PlayerContextMenuView::SetClickAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void PlayerContextMenuButtonView::SetButtonOnClickAction(Callback<void()> action) {
    button->clicked.Clear();
    button->clicked.Add(std::move(action));
}

void PlayerLastMoveCardIconView::Show(const Sprite& card) {
    iconImage->sprite = card;
    BounceTo(*content, 1, 0.5);
}

// Only the scale goes to 0. The node stays active and keeps its picture.
void PlayerLastMoveCardIconView::Hide() { BounceTo(*content, 0, 0.5); }

// Full size at once, without a tween. Killing matters here: a shrink left over from ResetView
// would take the newly dealt cards down with it.
Node& LastMoveCardFrontPlacementView::GetCardsViewPlacement() {
    Tween::Kill(*content);
    content->rect.scale = {1, 1};
    return *content;
}

void LastMoveCardFrontPlacementView::ResetView() { BounceTo(*content, 0, 0.2); }

}  // namespace match
