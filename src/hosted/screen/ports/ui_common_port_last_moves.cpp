#include "hosted/screen/ports/ui_common_port.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"

using namespace engine;
using foundation::PlaySound;
using foundation::SoundType;

namespace hosted {

namespace {

SoundType DeclarationOf(LastMove card) {
    using enum SoundType;
    constexpr std::array kByCard{DeclareVertigo,   DeclareGreenPath, DeclareRedCarpet, DeclareBeautifulMind,
                                 DeclareFinalShot, DeclareNoSleep,   Default};
    return kByCard.at(std::size_t(card));
}

}  // namespace

void UICommonPort::WaitForLastMoveCommand(const std::vector<LastMove>& cards, int exitPlayerId, bool canSelect,
                                          PhaseTime time, Answer<LastMove> answer) {
    EndSpeechAndPhase();
    ClearTrial();
    Manager().SetAllLastMoveFeaturesDeactive();
    MarkDeadPlayers();
    auto start = [=, this] {
        SetTitle(Title::ChoosingLastMoveCard);
        ShowMiddle("crystal_ball", "last_move");
        if (cards.empty()) return;
        PlaySound(SoundType::SelectLastMove);
        Seats().SetPlayersGlowActive({exitPlayerId}, PlayerGlowType::Orange, true);
        Manager().OpenLastMovePopup(exitPlayerId, cards, canSelect);
    };
    // Who doesn't choose gets the top card of the shuffled deck.
    const LastMove top = cards.empty() ? LastMove::Default : cards.front();
    Manager().StartTimer({.time = time, .onStart = {this, start}, .onComplete = {this, [answer, top](PhaseAnswer card) {
                                                                                     answer(AnswerOr(card, top));
                                                                                 }}});
}

void UICommonPort::AnnounceLastMove(Pair<int, LastMove> selectorLastMove, int dayCounter, Done done) {
    EndSpeechAndPhase();
    Announce(PlayLastMove(selectorLastMove, dayCounter), done);
}

Task<> UICommonPort::PlayLastMove(Pair<int, LastMove> pick, int dayCounter) {
    const LastMove card = pick.Item2;
    if (card == LastMove::Default) {
        Manager().lastMoveCardPresenterController->CheckLastMoveCardsRemainsOnTable();
    } else {
        PlaySound(DeclarationOf(card));
        SetTitle(Title::LastMoveCardSelected);
        ShowMiddle("crystal_ball", "card_shown");
        co_await Manager().ShowLastMoveResult(pick);
    }
    if (card != LastMove::Insomnia && card != LastMove::Default) co_return;
    co_await PlayDeparture();
    PlaySound(SoundType::DeclareNoSleepDetail);
    Seats().SetSilencePlayerActive(PlayerInfoPresenterController::kEverybody, false);
    ShowTime(false, dayCounter);
    SetTitle(Title::MovingToNextDayDirectly);
    ShowMiddle("owl", "insomnia");
    co_await Seconds(kSecondsToRead);
}

/// Of whoever the day has put out of the game.
Task<> UICommonPort::PlayDeparture() {
    return SetDeadPlayers(Model().playerController.spectatorsId, Banner::DayEliminatedPlayers);
}

Task<> UICommonPort::PlayCardEffect(LastMove card, int target, OpCode mark) {
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    const std::string name = LastMoveConfig::GetLastMoveDetail(card).name;
    if (target == kNobody) {
        co_await ShowBanner(Banner::RoleDistribution, Texts::Get("hosted_table.card_unused"));
    } else if (card == LastMove::Vertigo) {  // who is dizzy stays a secret
        Manager().vertigoStateObject->SetActive(true);
        auto& swirl = Manager().screen->GetOrCreate<match::VertigoActivationView>();
        swirl.Show();
        co_await Seconds(kSecondsToRead);
        swirl.Hide();
    } else {
        Seats().SetLastMoveFeaturesActivate(target, kNobody, true, mark);
        co_await ShowPlayersBanner(Banner::DayEliminatedPlayers, {target}, name);
    }
    co_await PlayDeparture();
}

void UICommonPort::AnnounceGreenPath(int, int greenPathPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::GreenPath, greenPathPlayerId, OpCode::AnnounceGreenPath), done);
}

void UICommonPort::AnnounceRedCarpet(int, int redCarpetPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::RedCarpet, redCarpetPlayerId, OpCode::AnnounceRedCarpet), done);
}

void UICommonPort::AnnounceFinalShot(int exitPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::FinalShot, exitPlayerId, OpCode::SetFinalShot), done);
}

void UICommonPort::SetVertigoOnPlayer(int vertigoPlayerId, Done done) {
    Announce(PlayCardEffect(LastMove::Vertigo, vertigoPlayerId, OpCode::Default), done);
}

void UICommonPort::AnnounceBeautifulMind(Pair<int, RoleList> guess, int, bool success, Done done) {
    if (guess.Item1 == kNobody)
        return Announce(PlayCardEffect(LastMove::BeautifulMind, kNobody, OpCode::Default), done);
    Announce(PlayBeautifulMind(guess, success), done);
}

Task<> UICommonPort::PlayBeautifulMind(Pair<int, RoleList> guess, bool success) {
    constexpr double kSecondsOfResultPopup = 5.5;
    EndSpeechAndPhase();
    foundation::Popups().CloseAllClosablePopup();
    if (!success) PlaySound(SoundType::BeatifulMindWrongAnswer);
    SetTitle(Title::BeautifulMindAbilityUse, {match::SeatNumber(guess.Item1)});
    Manager().latestNews->SetText(
        match::GetText(success ? Banner::BeautifulMindSuccessGuess : Banner::BeautifulMindFailedToGuess));
    Manager().OpenGuessRolePopup(guess, success);
    if (success) Seats().ShowRolePublic(guess.Item1);
    co_await Seconds(kSecondsOfResultPopup);
    co_await PlayDeparture();
}

}  // namespace hosted
