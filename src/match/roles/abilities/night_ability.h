#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/gameplay_states.h"
#include "match/flow/header/header.h"
#include "match/roles/prompts/seat_question.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/link/game_server.h"

namespace match {

/// How one ability that is used on a player differs from the others.
struct SeatAbility {
    GameplayPopupIdentifier Popup{};
    PlayerSelectorAssetIdentifier Indicator{};
    std::vector<SoundTypeAssetUniqueIdentifier> Sounds;  // wake the player and ask; one after another
    bool ConfirmSound = true, ConfirmSoundInTheEnd = false;  // after the button, and when the time ran out
    void (UIStateCleaner::*Phase)(VornView& view) = &UIStateCleaner::RegisterViewToGetClean<NightPartOneState>;  // closes the dialog
    DateTime StartTime, EndTime;  // the night's, if it has none of its own
};

/// What presenters of abilities share. The server says who may be chosen, and judges.
class AbilityPresenter : public engine::Object {
protected:
    using Sounds = SoundTypeAssetUniqueIdentifier;

    /// Has the player choose somebody, and sends whom.
    template <class Request> void AskForTarget(SeatAbility ability, const std::vector<int>& players) {
        Ask(ability, players, {this, [this, ability](int player, bool in_time) {
            Request request;
            request.TargetId = player;
            server_->SendRequest(model_->FromMe(request));
            title_->SetTitle(RoleActionsResultsTexts::GetTargetedAbilityResultText<Request>(), {SeatNumber(player)});
            OnUsed(player);
            if (in_time ? ability.ConfirmSound : ability.ConfirmSoundInTheEnd) Confirm();
        }});
    }
    void Ask(const SeatAbility& ability, const std::vector<int>& players, engine::Callback<void(int player, bool in_time)> answer);
    /// A question with buttons alone, until the night ends.
    void AskAtNight(GameplayPopupIdentifier popup, std::vector<engine::Callback<void()>> buttons, engine::Callback<void()> timeout = {});
    virtual void OnUsed(int) {}
    void Confirm() { sounds_->PlaySFXSound(Sounds::Confirm).Forget(); }
    engine::Task<> Play(std::vector<Sounds> sounds);

    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<UIStateCleaner> cleaner_;
    Needs<SFXViewManager> sounds_;
    Needs<HeaderTitleViewManager> title_;

private:
    Needs<SeatQuestions> questions_;
};

/// An ability that is offered with the players on whom it can be used. Who comes back into a running night isn't offered it again.
template <class Offer, class Request> class SeatAbilityPresenter : public AbilityPresenter {
public:
    void Present(const GeneralResponseModel<Offer>& offer) {
        OnOffered();
        if constexpr (requires { offer.response.AvailablePlayers; }) AskForTarget<Request>(ability_, offer.response.AvailablePlayers);
        else AskForTarget<Request>(ability_, offer.response.AvailableTargets);
    }
    void Present(const RejoinResponseModel<Offer>&) {}

protected:
    explicit SeatAbilityPresenter(SeatAbility ability) : ability_(std::move(ability)) {}
    virtual void OnOffered() {}

private:
    SeatAbility ability_;
};

}  // namespace match
