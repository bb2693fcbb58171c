#pragma once
#include "hosted/popups/match_popup.h"
#include "hosted/ports/seat_ports.h"

namespace hosted {

/// The last-move cards face down, or the one that the player has drawn.
class Popup_LastMove final : public MatchPopup {
public:
    static const engine::TypeOf<Popup_LastMove> type;
    static constexpr double kCardShownSeconds = 10;

    /// Without `onChosen` the cards can only be looked at. The opener closes it.
    void Setup(int exitPlayerId, const std::vector<LastMove>& lastMoves, Answer<LastMove> onChosen);
    /// It closes by itself.
    void ShowCard(int exitPlayerId, LastMove lastMove);
    void UpdateHeader(const std::string& text) { headerText->SetText(text); }

private:
    void SetLastMove(LastMove lastMove);

    engine::Ref<engine::Node> cardsParent, shownCard;
    engine::Ref<engine::Label> headerText, description;
    Answer<LastMove> onChosen_;
};

}  // namespace hosted
