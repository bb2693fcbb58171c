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
    Play(ability.Sounds).Forget();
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
    if (guessed != RoleType::None) text += "\n" + engine::Texts::Get("match_roles.guessed", {GetText(guessed)});
    return notices_->Show({.Title = engine::Texts::Get("match_roles.your_choice"), .Text = text, .Players = {player}});
}

engine::Task<> AbilityPresenter::Play(std::vector<Sounds> sounds) {
    for (std::size_t i = 0; i < sounds.size(); ++i) {
        if (i > 0 && sounds_->Player().IsPlayingSound(SFXSoundLayers::SFXLayer)) co_return;
        co_await sounds_->PlaySFXSound(sounds[i]);
    }
}

}  // namespace match
