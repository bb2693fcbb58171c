#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"
#include "match/core/entry/match_objects.h"
#include "match/core/views/popup_view.h"
#include "match/core/views/seat_views.h"

namespace match {

enum class AddFriendOptionState { Available, Sent, Hidden };

/// The menu of a seat: profile, friend request and report. Each of them closes it.
class InGameBubbleOptionPopupView : public PopupView {
public:
    static const engine::TypeOf<InGameBubbleOptionPopupView> type;
    void SetProfileAction(engine::Callback<void()> action) { SetAction(*profileButton, std::move(action)); }
    void SetReportAction(engine::Callback<void()> action) { SetAction(*reportButton, std::move(action)); }
    void SetAddFriendAction(engine::Callback<void()> action) { SetAction(*addFriendButton, std::move(action)); }
    void SetReportVisible(bool isVisible) { reportButton->GetNode().SetActive(isVisible); }
    virtual void SetAddFriendState(AddFriendOptionState state);
    void SetAnchorSeat(engine::Node& seat) { anchorSeat_ = &seat; }
    void OpenPopup() override;

protected:
    /// `seat` is measured from the middle of the screen.
    virtual void PlaceNear(engine::Vec2 seat);
    engine::Ref<engine::Node> card;
    engine::Ref<engine::Button> profileButton, addFriendButton, reportButton;

private:
    void SetAction(engine::Button& button, engine::Callback<void()> action);
    engine::Ref<engine::Node> anchorSeat_;
};

/// The menu as a card with a row for each action. It lies between its seat and the middle of the screen, and its tail
/// points at the seat.
class PlayerActionCardVornView final : public InGameBubbleOptionPopupView {
public:
    static const engine::TypeOf<PlayerActionCardVornView> type;
    void SetAddFriendState(AddFriendOptionState state) override;

private:
    void PlaceNear(engine::Vec2 seat) override;
    void PlaceAboveOrBelow(engine::Vec2 seat);
    void PlaceBeside(engine::Vec2 seat);
    /// `edge` is the middle of the card's side that faces the seat, as a fraction of its size.
    void PointTail(engine::Vec2 edge, engine::Vec2 offset, double degrees);

    engine::Ref<engine::Node> tail;
    engine::Ref<engine::Label> addFriendLabel;
    engine::Ref<engine::Image> addFriendIcon;
    engine::Sprite addFriendSprite, friendRequestSentSprite;
    engine::Color addFriendColor, friendRequestSentColor = engine::Color::Hex(0x70DB99);
    double seatRadius = 80, gap = 22;
    double topMargin = 170, bottomMargin = 250, sideMargin = 24;
    double tailInset = 46;                // from the card's corners
    double verticalPlacementZone = 0.16;  // of the screen's width, on each side of its middle
};

/// Makes a seat's menu in one of its two forms, mirrored where the form has a template for that.
class InGameBubbleOptionPopupVornViewFactory {
public:
    /// Throws for a player without a seat.
    InGameBubbleOptionPopupView& CreateView(const engine::Type& form, int playerLogicalId) const;

private:
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
};

}  // namespace match
