#pragma once
#include "match/roles/abilities/night_ability.h"
#include "match/roles/cards/last_move_card_presenter.h"

namespace match {

// What the holder of a last-move card is asked. The server says who may be chosen.

class CardAbilityPresenter : public AbilityPresenter {
public:
    /// An offer is not repeated after a rejoin.
    template <class Offer> void Present(const RejoinResponseModel<Offer>&) {}

protected:
    template <class Request>
    void AskForCardTarget(Popups popup, DecisionWindow window, const std::vector<int>& players,
                          std::vector<Sounds> sounds = {}) {
        BeginChoice();
        AskForTarget<Request, DayLastMoveCardState>(
            {.Popup = popup, .Sounds = std::move(sounds), .Confirm = ConfirmSound::Always, .Window = window}, players);
    }
    /// Frees the table.
    void BeginChoice();

private:
    Needs<LastMoveCardDistributorViewManager> distributor_;
};

class RedCarpetAbilityPresenter final : public CardAbilityPresenter {
public:
    using CardAbilityPresenter::Present;
    void Present(const GeneralResponseModel<RedCarpetSelectAPlayerResponse>& offer);
};

class VertigoAbilityPresenter final : public CardAbilityPresenter {
public:
    using CardAbilityPresenter::Present;
    void Present(const GeneralResponseModel<VertigoSelectAPlayerResponse>& offer);
};

class GreenPathAbilityPresenter final : public CardAbilityPresenter {
public:
    using CardAbilityPresenter::Present;
    void Present(const GeneralResponseModel<GreenPathSelectAPlayerResponse>& offer);
};

class FinalShotAbilityPresenter final : public CardAbilityPresenter {
public:
    using CardAbilityPresenter::Present;
    void Present(const GeneralResponseModel<UsePendingFinalShotResponse>& offer);
};

/// Asks for a player, and then for a guess at that player's role.
class BeautifulMindAbilityPresenter final : public CardAbilityPresenter {
public:
    using CardAbilityPresenter::Present;
    void Present(const GeneralResponseModel<BeautifulMindUseAbilityResponse>& offer);

private:
    void OpenGuessPopup(int player, DecisionWindow window);
    std::vector<RoleType> GenerateRolesToGuess() const;
    void GuessPlayerRoleRequest(int player, RoleType role);
};

}  // namespace match
