#pragma once
#include "engine/view/button.h"
#include "match/core/views/seat_views.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

/// A place beside a seat that opens what can be done with its player.
class PlayerContextMenuView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerContextMenuView> type;
    void SetClickAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
};

/// A card that its player has used before leaving.
class PlayerLastMoveCardIconView final : public VornView {
public:
    static const engine::TypeOf<PlayerLastMoveCardIconView> type;
    static constexpr int layer = 19;
    void Show(const engine::Sprite& card);
    void Hide();
    void ResetView() override { Hide(); }

private:
    engine::Ref<engine::Node> content;
    engine::Ref<engine::Image> iconImage;
};

/// On the table before a seat, where the player's last cards are dealt.
class LastMoveCardFrontPlacementView final : public VornView {
public:
    static const engine::TypeOf<LastMoveCardFrontPlacementView> type;
    engine::Node& GetCardsViewPlacement();
    void ResetView() override;

private:
    engine::Ref<engine::Node> content;
};

}  // namespace match
