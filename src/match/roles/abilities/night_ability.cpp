#include "match/roles/abilities/night_ability.h"

namespace match {

void AbilityPresenter::Ask(const SeatAbility& ability, const std::vector<int>& players, engine::Callback<void(int, bool)> answer) {
    const bool own_time = ability.EndTime > ability.StartTime;
    (*cleaner_.*ability.Phase)(questions_->Ask({
        .Popup = ability.Popup,
        .Players = players,
        .Indicator = ability.Indicator,
        .StartTime = own_time ? ability.StartTime : model_->NightStart,
        .EndTime = own_time ? ability.EndTime : model_->NightEnd,
        .Answer = std::move(answer),
    }));
    Play(ability.Sounds).Forget();
}

void AbilityPresenter::AskAtNight(GameplayPopupIdentifier popup, std::vector<engine::Callback<void()>> buttons, engine::Callback<void()> timeout) {
    cleaner_->RegisterViewToGetClean<NightPartOneState>(GameplayPopupBuilder{
        .Popup = popup,
        .ButtonsActions = std::move(buttons),
        .StartTime = model_->NightStart,
        .EndTime = model_->NightEnd,
        .TimeoutAction = std::move(timeout),
    }.Open());
}

engine::Task<> AbilityPresenter::Play(std::vector<Sounds> sounds) {
    for (auto sound : sounds) co_await sounds_->PlaySFXSound(sound);
}

}  // namespace match
