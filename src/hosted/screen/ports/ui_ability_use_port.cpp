#include "hosted/screen/ports/ui_ability_use_port.h"

#include "hosted/rules/game_model.h"

namespace hosted {

void UIAbilityUsePort::StartTimer(PhaseTime time, NightActionState state, int actorId, Done onEnd) {
    using enum NightActionState;
    static const std::map<NightActionState, Title> titles{{FinalVote, Title::GoingToEliminationVote},
                                                          {MayorDecision, Title::WaitingForMayorDecition},
                                                          {Handshake, Title::ChaosHandshakeInProgress},
                                                          {Vertigo, Title::PlayerChoosingToApplyVertigo},
                                                          {GreenPath, Title::PlayerChoosingToApplyGreenPath},
                                                          {RedCarpet, Title::PlayerChoosingToApplyRedCarpet},
                                                          {BeautifulMind, Title::PlayerChoosingToApplyBeautifulMind}};
    if (!Model().isNight) EndPhase();
    if (titles.contains(state)) SetTitle(titles.at(state));
    ShowMiddleFor(state);
    if (state == MayorDecision) {
        foundation::PlaySound(foundation::SoundType::GameStagesStartMidDaySleep);
        ShowMiddle("sleep", match::GetText(Title::WaitingForMayorDecition), "");
        ShowBanner(Banner::MidDaySleep).Forget();
    }
    Seats().SetPlayersGlowActive({actorId}, PlayerGlowType::Green, true);
    StartCountdown(time, onEnd);
}

void UIAbilityUsePort::WaitForMayorAction(const SeatIds& defendants, PhaseTime time, Answer<int> answer) {
    EndPhase();
    SetTitle(Title::MayorYouCanChooseAbility);
    SelectPlayer({NightActionState::MayorDecision, PlayerSelectorType::Default, defendants, time}, answer);
}

void UIAbilityUsePort::WaitForDieHardInquiry(PhaseTime time, Answer<bool> answer) {
    Manager().StartTimer({.time = time,
                          .onTimeoutData = false,
                          .onStart = {this, [this] { Manager().OpenNightDialoguePopup(NightActionState::Diehard); }},
                          .onComplete = {this, [answer](PhaseAnswer data) { answer(AnswerOr(data, false)); }}});
}

}  // namespace hosted
