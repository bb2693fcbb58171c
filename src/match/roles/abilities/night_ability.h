#pragma once
#include "match/core/assets/sounds.h"
#include "match/core/entry/ui_state_cleaner.h"
#include "match/core/model/gameplay_states.h"
#include "match/flow/header/header.h"
#include "match/roles/prompts/seat_question.h"
#include "match/roles/prompts/table_notice.h"
#include "match/transport/contract/abilities.h"
#include "match/transport/link/game_server.h"

namespace match {

/// When a choice is answered with a sound: after the button, or also when the time ran out with somebody chosen.
enum class ConfirmSound { Never, AfterButton, Always };

/// How one ability that is used on a player differs from the others.
struct SeatAbility {
    GameplayPopupIdentifier Popup{};
    PlayerSelectorAssetIdentifier Indicator{};
    std::vector<SoundTypeAssetUniqueIdentifier> Sounds;  // wake the player and ask; one after another
    ConfirmSound Confirm = ConfirmSound::AfterButton;
    std::optional<DecisionWindow> Window;  // in place of the night's
};

/// What presenters of abilities share. The server says who may be chosen, and judges. An offer that is repeated after a
/// rejoin has not been answered.
class AbilityPresenter : public engine::Object {
protected:
    using Sounds = SoundTypeAssetUniqueIdentifier;
    using Popups = GameplayPopupIdentifier;
    using Indicators = PlayerSelectorAssetIdentifier;

    /// Has the player choose somebody, and sends whom. The end of the state closes the dialog unanswered.
    template <class Request, class State = NightPartOneState>
    void AskForTarget(const SeatAbility& ability, const std::vector<int>& players) {
        auto answer = [this, confirm = ability.Confirm](int player, bool inTime) {
            Use<State>(Request(), player);
            if (confirm == ConfirmSound::Always || (confirm == ConfirmSound::AfterButton && inTime)) PlayConfirm();
        };
        cleaner_->RegisterViewToGetClean<State>(Ask(ability, players, {this, answer}));
    }
    /// Sends the choice, and shows it until the state ends.
    template <class State, class Request> void Use(Request request, int player) {
        request.TargetId = player;
        server_->SendRequest(model_->FromMe(request));
        RoleType guessed = RoleType::None;
        if constexpr (requires { request.PlayerRole; }) guessed = request.PlayerRole;
        cleaner_->RegisterViewToGetClean<State>(
            ShowChoice(RoleActionsResultsTexts::GetTargetedAbilityResultText<Request>(), player, guessed));
        OnUsed(player);
    }
    virtual void OnUsed(int) {}

    GameplayPopupView& Ask(const SeatAbility& ability, const std::vector<int>& players,
                           engine::Callback<void(int player, bool inTime)> answer);
    /// A question with buttons alone, until the night ends.
    void AskAtNight(Popups popup, std::vector<engine::Callback<void()>> buttons, engine::Callback<void()> timeout = {});
    DecisionWindow Night() const { return {model_->NightStart, model_->NightEnd}; }
    /// Whoever is chosen by now is the answer, as when the time runs out.
    void TakeChoice() { questions_->EndNow(); }
    void PlayConfirm() { sounds_->PlaySFXSound(Sounds::Confirm).Forget(); }

    Needs<GameModel> model_;
    Needs<GameServer> server_;
    Needs<UIStateCleaner> cleaner_;
    Needs<HeaderTitleViewManager> title_;
    Needs<SFXViewManager> sounds_;

private:
    TableNoticeView& ShowChoice(HeaderTitleTextKey result, int player, RoleType guessed);
    Needs<SeatQuestions> questions_;
    Needs<TableNotices> notices_;
};

}  // namespace match
