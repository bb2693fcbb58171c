/*
 * Asks the player to choose a seat or press a button for a night ability, and shows the choice
 * afterwards. A seat question goes to the shared SeatQuestions and a question with buttons alone
 * opens as a popup of its own, both timed by the night's start and end unless the ability brings
 * its own window.
 */
#include "match/roles/abilities/night_ability.h"

namespace match {

GameplayPopupView& AbilityPresenter::Ask(const SeatAbility& ability, const std::vector<int>& players,
                                         engine::Callback<void(int, bool)> answer) {
    auto& popup = questions_->Ask({
        .Popup = ability.Popup,
        .Players = players,
        .Indicator = ability.Indicator,
        .Window = ability.Window.value_or(Night()),
        .Answer = std::move(answer),
    });
    // An ability without sounds asks silently; otherwise the sounds start once the question is up,
    // and nothing waits for them.
    if (!ability.Sounds.empty()) sounds_->PlayMultipleSound(ability.Sounds).Forget();
    return popup;
}

void AbilityPresenter::AskAtNight(Popups popup, std::vector<engine::Callback<void()>> buttons,
                                  engine::Callback<void()> timeout) {
    cleaner_->RegisterViewToGetClean<NightPartOneState>(GameplayPopupBuilder{
        .Popup = popup,
        .ButtonsActions = std::move(buttons),
        .StartTime = Night().StartTime,
        .EndTime = Night().EndTime,
        .TimeoutAction = std::move(timeout),
    }
                                                            .Open());
}

TableNoticeView& AbilityPresenter::ShowChoice(HeaderTitleTextKey result, int player, RoleType guessed) {
    title_->SetTitle(result, {SeatNumber(player)});
    std::string text = GetText(result, {SeatNumber(player)});
    // RoleType::None marks a choice without a guess, so the second line appears just for abilities
    // that also name a role.
    if (guessed != RoleType::None) text += "\n" + engine::Texts::Get("match_roles.guessed", {GetText(guessed)});
    return notices_->Show({.Title = engine::Texts::Get("match_roles.your_choice"), .Text = text, .Players = {player}});
}

}  // namespace match
