/*
 * Shows the last-move cards of a leaving player, either as a row to choose from or as the single
 * card drawn. A tap in the row goes through SetLastMove, which locks the cards and passes the
 * choice on but leaves the popup open. ShowCard replaces the row with the drawn card and starts
 * the closing timer.
 */
#include "hosted/popups/popup_last_move.h"

#include "engine/kernel/template.h"
#include "hosted/screen/widgets.h"
#include "match/core/texts/seat_number.h"

namespace hosted {

using namespace engine;

const TypeOf<Popup_LastMove> Popup_LastMove::type{
    "Features.Hosted.Popup_LastMove",
    {Base<MatchPopup>(), Field("cardsParent", &Popup_LastMove::cardsParent),
     Field("shownCard", &Popup_LastMove::shownCard), Field("headerText", &Popup_LastMove::headerText),
     Field("description", &Popup_LastMove::description)}};

void Popup_LastMove::Setup(int exitPlayerId, const std::vector<LastMove>& lastMoves, Answer<LastMove> onChosen) {
    onChosen_ = std::move(onChosen);
    // Asks the member, because the parameter has just been moved from.
    const bool canSelect = onChosen_.Alive();
    UpdateHeader(PopupsStaticTexts::Get(canSelect ? "LastMoveCardChoosePrompt" : "LastMoveCardChoosingInProgress",
                                        match::SeatNumber(exitPlayerId)));
    for (LastMove lastMove : lastMoves) {
        auto& card = Templates::Build<LastMovePresenter>(*cardsParent);
        card.GetNode().name = "Card_" + std::to_string(cardsParent->Children().size());
        card.Setup(LastMoveConfig::GetLastMoveDetail(lastMove), {this, &Popup_LastMove::SetLastMove}, canSelect);
    }
}

void Popup_LastMove::SetLastMove(LastMove lastMove) {
    // All cards are locked before the choice is sent, so a tap on a second card can't send
    // another.
    for (auto* card : cardsParent->FindAll<LastMovePresenter>())
        card->SetButtonInteractable(false);
    // The member is emptied before the call, so a callback that leads back here finds no pending
    // answer.
    std::exchange(onChosen_, {})(lastMove);
}

void Popup_LastMove::ShowCard(int exitPlayerId, LastMove lastMove) {
    const LastMoveStruct detail = LastMoveConfig::GetLastMoveDetail(lastMove);
    UpdateHeader(PopupsStaticTexts::Get("LastMoveCardWasChosen", match::SeatNumber(exitPlayerId)));
    cardsParent->SetActive(false);
    shownCard->SetActive(true);
    description->GetNode().SetActive(true);
    description->SetText(detail.name + ": " + detail.description);
    auto& card = Templates::Build<LastMovePresenter>(*shownCard);
    // The drawn card is only for looking at: it gets no callback and can't be selected.
    card.Setup(detail, {}, false);
    card.ShowCard(detail);
    CloseAfter(kCardShownSeconds);
}

}  // namespace hosted
