#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/flow/header/header.h"
#include "match/flow/phases/current_phase.h"
#include "match/roles/cards/card_views.h"
#include "match/seats/widgets/action_views.h"
#include "match/transport/contract/cards.h"

namespace match {

/// The leaving player's picker. Whichever card is tapped shows the one that the server has fixed; nothing is sent.
class LastMoveCardPickerViewManager final : public engine::Object {
public:
    void Show(int lastMoveCardsCount, double phaseDuration, LastMoveCardType card);
    void Hide() {
        if (cardPickerView_) cardPickerView_->ClosePopup();
    }

private:
    engine::Task<> OnSelectLastMoveCard(SelectLastMoveCardIntentView& tapped, LastMoveCardType card);
    Needs<MatchScreen> screen_;
    engine::Ref<LastMoveCardPickerView> cardPickerView_;
    bool isAlreadySelectedLastMoveCard_ = false;
};

/// The cards on the table, which everybody sees.
class LastMoveCardDistributorViewManager final : public engine::Object {
public:
    /// Deals to a seat. Done when the last card has landed.
    engine::Task<> Show(int player, int lastMoveCardsCount, double phaseDuration);
    /// Shows the last dealt card to all, after earlier results, and then removes the cards.
    engine::Task<> RevealOneCard(LastMoveCardType card, double duration);
    /// The table is needed: the reveal ends as soon as the card has been read.
    void HurryReveal() { hurried_ = true; }
    /// Removes the cards, unless a reveal has taken them over.
    void Hide();

private:
    using Cards = std::vector<engine::Ref<LastMoveDistributeCardView>>;
    engine::Task<> Reveal(Cards cards, LastMoveCardType card, double duration);
    Needs<MatchScreen> screen_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Cards lastMoveCardViews_;
    engine::Ref<LastMoveCardFrontPlacementView> placement_;
    bool hurried_ = false;
};

/// A player who was voted out draws a last-move card: the dealing, the pick and the reveal.
class LastMoveCardPresenter final : public engine::Object {
public:
    void Present(const GeneralResponseModel<LastMoveCardAnnouncement>& announcement);
    engine::Task<> Present(GeneralResponseModel<LastMoveCardSelectionResultResponse> result);
    engine::Task<> Present(GeneralResponseModel<NotUsedLastCardMoveResponse>);
    void Present(const RejoinResponseModel<LastMoveCardAnnouncement>&) {}
    void Present(const RejoinResponseModel<LastMoveCardSelectionResultResponse>&);
    void Present(const RejoinResponseModel<NotUsedLastCardMoveResponse>&) {}

private:
    engine::Task<> Deal(LastMoveCardAnnouncement announcement);
    void EndChoosing();
    void EndPhase();
    void RestoreTableItem();

    Needs<GameModel> model_;
    Needs<CurrentPhase> phase_;
    Needs<UIStateCleaner> cleaner_;
    Needs<PlayerInfoVornViewFactory> seats_;
    Needs<LastMoveCardPickerViewManager> picker_;
    Needs<LastMoveCardDistributorViewManager> distributor_;
    Needs<HeaderTitleViewManager> title_;
    Needs<HeaderTimerViewManager> timer_;
    Needs<PhaseAnnouncerViewManager> announcer_;
    Needs<SFXViewManager> sounds_;
    std::optional<engine::Task<>> dealing_;
    int lastMoveCardChooserPlayerId_ = GameModel::kNobody;  // while the table item makes room for the cards
};

}  // namespace match
