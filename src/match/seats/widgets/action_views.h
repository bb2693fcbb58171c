#pragma once
#include "engine/view/button.h"
#include "match/core/views/seat_views.h"
#include "match/seats/widgets/seat_marks.h"

namespace match {

/// Lets a thing at a seat grow or shrink, wherever it was on its way to.
void BounceTo(engine::Node& content, double size, double seconds);

/// A place beside a seat that opens what can be done with its player.
class PlayerContextMenuView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerContextMenuView> type;
    void SetClickAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
};

/// A line in a menu at a seat.
class PlayerContextMenuButtonView final : public SeatMarkView {
public:
    static const engine::TypeOf<PlayerContextMenuButtonView> type;
    void SetButtonText(const std::string& text) { labelText->SetText(text); }
    void SetButtonOnClickAction(engine::Callback<void()> action);

private:
    engine::Ref<engine::Button> button;
    engine::Ref<engine::Label> labelText;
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
