/*
 * Places a seat's menu and wires its buttons. The factory builds the template for the seat's side
 * and stores the seat as anchor; OpenPopup later turns that into an offset from the middle of the
 * screen and hands it to the virtual PlaceNear. The base form just shifts its card by that offset.
 * The card form measures itself, chooses a side of the seat, keeps within the screen margins and
 * turns its tail to the seat.
 */
#include "match/seats/menu/bubble_option_views.h"

#include "engine/view/layout.h"

using namespace engine;

namespace match {
namespace {

constexpr double kTailOverlap = 3;  // hides the card's edge below the tail

/// The lower bound wins when the two cross.
double Clamp(double value, double low, double high) { return std::max(std::min(value, high), low); }

}  // namespace

using Bubble = InGameBubbleOptionPopupView;
using Card = PlayerActionCardVornView;

const TypeOf<Bubble> Bubble::type{
    "Vorn.InGameBubbleOptionPopupView",
    {Base<PopupView>(), Field("card", &Bubble::card), Field("profileButton", &Bubble::profileButton),
     Field("addFriendButton", &Bubble::addFriendButton), Field("reportButton", &Bubble::reportButton)}};
const TypeOf<Card> Card::type{
    "Vorn.PlayerActionCardVornView",
    {Base<Bubble>(), Field("tail", &Card::tail), Field("addFriendLabel", &Card::addFriendLabel),
     Field("addFriendIcon", &Card::addFriendIcon), Field("addFriendSprite", &Card::addFriendSprite),
     Field("friendRequestSentSprite", &Card::friendRequestSentSprite), Field("addFriendColor", &Card::addFriendColor),
     Field("friendRequestSentColor", &Card::friendRequestSentColor), Field("seatRadius", &Card::seatRadius),
     Field("gap", &Card::gap), Field("topMargin", &Card::topMargin), Field("bottomMargin", &Card::bottomMargin),
     Field("sideMargin", &Card::sideMargin), Field("tailInset", &Card::tailInset),
     Field("verticalPlacementZone", &Card::verticalPlacementZone)}};

// The menu closes before the action runs, so whatever the action opens does not come up under a
// menu still in use. A second tap during the closing is dropped.
void InGameBubbleOptionPopupView::SetAction(Button& button, Callback<void()> action) {
    button.SetClick(this, [this, action] {
        if (IsClosing()) return;
        ClosePopup();
        action();
    });
}

// This form has no look for a sent request, so it hides the button for Sent as well as Hidden.
void InGameBubbleOptionPopupView::SetAddFriendState(AddFriendOptionState state) {
    addFriendButton->GetNode().SetActive(state == AddFriendOptionState::Available);
}

void InGameBubbleOptionPopupView::OpenPopup() {
    // Placed only now, when the rows are set and the card's size can be measured. Without an
    // anchor the menu stays where its template put it.
    if (anchorSeat_) {
        const Rect& screen = GetNode().rect;
        PlaceNear(screen.FromWorld(anchorSeat_->rect.WorldPosition()) - screen.Local().Center());
    }
    PopupView::OpenPopup();
}

void InGameBubbleOptionPopupView::PlaceNear(Vec2 seat) { card->rect.position += seat; }

void PlayerActionCardVornView::SetAddFriendState(AddFriendOptionState state) {
    const bool isSent = state == AddFriendOptionState::Sent;
    addFriendButton->GetNode().SetActive(state != AddFriendOptionState::Hidden);
    // A sent request keeps its row in view as a notice, but the row takes no taps and gives no
    // feedback.
    addFriendButton->interactable = addFriendButton->feedback = !isSent;
    addFriendLabel->SetKey(isSent ? "seat_menu.FriendRequestSentText" : "seat_menu.AddFriendText");
    addFriendLabel->color = isSent ? friendRequestSentColor : addFriendColor;
    addFriendIcon->sprite = isSent ? friendRequestSentSprite : addFriendSprite;
    addFriendIcon->color = isSent ? friendRequestSentColor : Color();
}

void PlayerActionCardVornView::PlaceNear(Vec2 seat) {
    // The size is read below, and a changed label or a hidden row would otherwise leave an old
    // one.
    Layout::Rebuild(*card);
    // On a screen 1080 wide the zone reaches 172.8 to each side of the middle: a seat at x = 100
    // gets the card above or below, one at x = -400 beside it.
    if (std::abs(seat.x) < GetNode().rect.Size().x * verticalPlacementZone)
        PlaceAboveOrBelow(seat);
    else
        PlaceBeside(seat);
}

void PlayerActionCardVornView::PlaceAboveOrBelow(Vec2 seat) {
    // The sign points from the card to the seat. A seat exactly in the middle counts as the
    // negative side.
    const double toSeat = seat.y > 0 ? 1 : -1;
    const double half = card->rect.Size().x / 2;
    const double room = GetNode().rect.Size().x / 2 - sideMargin - half;
    // With a screen 1080 wide and a card of 800, room is 540 - 24 - 400 = 116, so a seat at x =
    // 150 gets its card at 116 and the tail moves 34 to stay on the seat. If the card is too wide,
    // room is negative and the lower bound keeps the left margin.
    const double x = Clamp(seat.x, -room, room);
    card->rect.position = {x, seat.y - toSeat * (seatRadius + gap)};
    PointTail({0.5, 0.5 + toSeat / 2}, {Clamp(seat.x - x, tailInset - half, half - tailInset), -toSeat * kTailOverlap},
              toSeat * 90);
}

void PlayerActionCardVornView::PlaceBeside(Vec2 seat) {
    const double toSeat = seat.x > 0 ? 1 : -1;
    const double half = card->rect.Size().y / 2;
    const double room = GetNode().rect.Size().y / 2 - half;
    // With a height of 1920 and a card of 500, room is 710 and y stays within -460 and 540. A seat
    // at y = 600 gets 540, and the tail sits 60 off the card's middle, within its limit of 204.
    const double y = Clamp(seat.y, bottomMargin - room, room - topMargin);
    card->rect.position = {seat.x - toSeat * (seatRadius + gap), y};
    PointTail({0.5 + toSeat / 2, 0.5}, {-toSeat * kTailOverlap, Clamp(seat.y - y, tailInset - half, half - tailInset)},
              toSeat > 0 ? 0 : 180);
}

void PlayerActionCardVornView::PointTail(Vec2 edge, Vec2 offset, double degrees) {
    // With the pivot on the edge that faces the seat, the position set by the callers is that of
    // the edge, so the gap holds for any card size. The tail is anchored to the same edge, and its
    // offset counts from there.
    card->rect.pivot = tail->rect.anchorMin = tail->rect.anchorMax = edge;
    tail->rect.position = offset;
    tail->rect.rotation = degrees;
}

InGameBubbleOptionPopupView& InGameBubbleOptionPopupVornViewFactory::CreateView(const Type& form,
                                                                                int playerLogicalId) const {
    // Both lookups use at, so an id without a seat throws before anything is built.
    const int seatIndex = seats_->GetLogicalIdToSeatIdMapping().at(playerLogicalId);
    PlayerPositionConfig& seat = *seats_->playerPositionConfigs.at(std::size_t(seatIndex));
    const auto config = Vorn::VornViewConfig::Of(form);
    auto& view =
        *Templates::Build(config.For(seat.playerRelativePositionToBoard), *screen_->popups).FindBelow<Bubble>();
    view.SetAnchorSeat(seat.GetNode());
    return view;
}

}  // namespace match
