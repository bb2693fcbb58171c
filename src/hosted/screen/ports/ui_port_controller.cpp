/*
 * Holds the steps that the seat ports share: running a timed choice, showing titles and banners,
 * and marking the dead. A choice starts the manager's timer, whose start action lights the seats
 * and whose completion action clears them and passes the answer on. Announcements fill a view of
 * the screen and return a task that the caller can await. Deaths are worked out by comparing the
 * model's spectators with the seats already marked, so the same seats can be passed in repeatedly
 * without a second announcement.
 */
#include "hosted/screen/ports/ui_port_controller.h"

#include "assets/avatars/avatar_image.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "hosted/popups/popup_sticker.h"
#include "hosted/ports/voice_chat_service.h"
#include "hosted/rules/game_model.h"
#include "match/core/texts/seat_number.h"
#include "match/flow/announcer/phase_announcer_view.h"
#include "match/flow/days/table_middle.h"
#include "ui/popups/moderator.h"
using namespace engine;

namespace hosted {
namespace {

constexpr double kSecondsPerBannerLetter = 0.03;
constexpr double kSecondsOfBanner = 2.2;
constexpr double kSecondsOfPlayersBanner = 3.5;

}  // namespace

std::string UIPortController::NameOf(int seat) const {
    const auto* player = Model().playerController.GetPlayerById(seat);
    return player ? foundation::DisplayName(player->GetName()) : "";
}

// Phases

void UIPortController::EndPhase() {
    auto& manager = Manager();
    // Asked before the selection is switched off further down; popups are closed only if a seat
    // was being chosen.
    if (Seats().IsSelecting()) foundation::Popups().CloseAllClosablePopup();
    if (auto* stickers = foundation::Popups().GetPopup<Popup_Sticker>()) stickers->Close();  // they cover the buttons
    manager.JustStopTimer(true);
    manager.ResetAllVoiceStateOptions();
    manager.votePresenter->SetButtonVisibility(false);
    manager.SetDiscardTouches(false);
    manager.GodResetSelect();
    Seats().SetPlayerSelectionActive(false);
    Seats().DeactivateSelected();
    Seats().SetupVotePresenter(kNobody);
    Seats().SetAllPlayerDim(false);
    HideSpeaker();
}

void UIPortController::StartCountdown(PhaseTime time, Done onEnd) {
    Manager().StartTimer({.time = time, .onComplete = {this, [onEnd](PhaseAnswer) { onEnd(); }}});
}

void UIPortController::SelectPlayer(const Selection& selection, Answer<int> answer) {
    // Copied because both actions run from the timer, when the selection passed in may no longer
    // exist.
    const SeatIds available = selection.availablePlayers;
    // Dims the whole table first and then lifts the available seats out of it; the other way round
    // they would be dimmed again.
    auto offer = [this, available, state = selection.state] {
        Seats().SetAllPlayerDim();
        Seats().SetPlayerDim(available, false);
        Seats().ActivePlayers(available, false);
        Seats().SetPlayersGlowActive(available, PlayerGlowType::White, true);
        Manager().OpenNightDialoguePopup(state);
    };
    // Leaves only the chosen seat lit. The answer comes last because it may start the next
    // selection, as it does in WaitForHealAndShot, and clearing the marks after that would spoil
    // the new ones.
    auto finish = [this, answer](PhaseAnswer data) {
        const int chosen = AnswerOr(data, kNobody);
        Seats().SetPlayerSelectionActive(false);
        Seats().SetAllPlayerDim();
        Seats().SetPlayerDim({chosen}, false);
        answer(chosen);
    };
    // A timeout completes with kNobody, so it takes the same path through finish as a real choice.
    Manager().StartTimer(
        {.time = selection.time, .onTimeoutData = kNobody, .onStart = {this, offer}, .onComplete = {this, finish}});
}

// The first value is the time already spent and the second the full length: a length of 30 with 12
// remaining gives {18, 30}. The second choice thus goes on in the same countdown instead of
// getting a fresh one.
PhaseTime UIPortController::RestOf(PhaseTime time) const {
    return {time.length - float(Manager().timer->RemainTime()), time.length};
}

// Words and pictures

void UIPortController::SetTitle(Title key, const std::vector<std::string>& arguments) {
    Manager().stagePresenter->hudPresenter->UpdateModerator(match::GetText(key, arguments));
}

void UIPortController::ShowMiddle(const std::string& picture, const std::string& moment) {
    // For the moment "last_vote" the texts are "match_flow.middle.last_vote.headline" and
    // "match_flow.middle.last_vote.note", so a new moment needs both.
    const std::string key = "match_flow.middle." + moment;
    ShowMiddle(picture, Texts::Get(key + ".headline"), Texts::Get(key + ".note"));
}

void UIPortController::ShowMiddle(const std::string& picture, const std::string& headline, const std::string& note) {
    Manager().screen->GetOrCreate<match::TableMiddleView>().Show(picture, headline, note);
}

// States not named here leave the middle of the table as it is. The final vote also changes the
// music.
void UIPortController::ShowMiddleFor(NightActionState state) {
    using enum NightActionState;
    if (state == FinalVote) {
        Manager().SwitchMusic(foundation::SoundType::SecondVoteBGM);
        ShowMiddle("vote", "last_vote");
    }
    if (state == Handshake) ShowMiddle("handshake", "handshake");
    if (state == Vertigo || state == GreenPath || state == RedCarpet || state == BeautifulMind)
        ShowMiddle("crystal_ball", "card_shown");
}

void UIPortController::ShowSpeaker(int speaker, const std::string& headline, const std::string& next) {
    // Looks the service up at each call, so it may come or go while the title is shown. Without a
    // service the speaker counts as talking.
    const auto isTalking = [speaker] {
        const auto* voice = foundation::ServiceLocator::TryFind<IVoiceChatService>();
        return !voice || voice->IsTalking(speaker);
    };
    Manager().screen->GetOrCreate<match::SpeakerTitleView>().Show(headline, next, {this, isTalking});
}

void UIPortController::HideSpeaker() { Manager().screen->GetOrCreate<match::SpeakerTitleView>().ResetView(); }

// Not a coroutine itself: the news and the picture are set as soon as it is called, and the
// returned task is that of the view alone.
Task<> UIPortController::ShowBanner(Banner banner, std::string title) {
    const auto& art = match::GetAsset(banner);
    if (title.empty()) title = art.GetTitleText();
    Manager().latestNews->SetText(title);
    auto& view = Manager().screen->GetOrCreate<match::PhaseAnnouncerView>();
    view.SetContent(&art);
    return view.Show(title, kSecondsPerBannerLetter, kSecondsOfBanner);
}

Task<> UIPortController::ShowPlayersBanner(Banner banner, SeatIds players, std::string title) {
    const auto& art = match::GetAsset(banner);
    if (title.empty()) title = art.GetTitleText();
    auto& view = Manager().screen->GetOrCreate<match::PlayerVisualPhaseAnnouncerView>();
    // The view is reused between banners, so the cards of the previous one have to go before new
    // ones are added.
    view.RemovePlayers();
    view.SetContent(&art);
    for (int seat : players) {
        auto& card = view.AddPlayer();
        assets::AvatarImage::SetAvatarIcon(*card.portrait, Seats().GetPlayerData(seat).avatarId);
        card.playerName->SetText(NameOf(seat));
        card.playerNumber->SetText(match::SeatNumber(seat));
    }
    SetNews(title, players);
    return view.Show(title, kSecondsPerBannerLetter, kSecondsOfPlayersBanner);
}

void UIPortController::SetNews(const std::string& title, const SeatIds& players) {
    std::string names;
    // The separator is put before a name only if there is text already, so two players give "A",
    // the separator, "B", and a single one gives just "A".
    for (int seat : players)
        names += (names.empty() ? "" : Texts::Get("hosted_table.and")) + NameOf(seat);
    Manager().latestNews->SetKey("hosted_table.news", {title, names});
}

void UIPortController::SetNewsOfNight(const SeatIds& killed) {
    if (killed.empty())
        Manager().latestNews->SetKey("hosted_table.quiet_night");
    else
        SetNews(match::GetAsset(Banner::NightEliminatedPlayers).GetTitleText(), killed);
}

// Deaths

SeatIds UIPortController::NewDeaths(const SeatIds& seats) const {
    SeatIds deaths;
    for (int seat : seats)
        if (Contains(Model().playerController.spectatorsId, seat) && !Contains(Seats().GetAlreadyDead(), seat) &&
            !Contains(deaths, seat) && Seats().GetPlayerPresenter(seat))
            deaths.push_back(seat);
    return deaths;
}

// Takes its parameters by value because they must outlive the suspension at the banner. The new
// deaths are picked before the seats are marked, as NewDeaths leaves out marked seats.
Task<> UIPortController::SetDeadPlayers(SeatIds exitPlayers, Banner banner, std::string title) {
    const SeatIds deaths = NewDeaths(exitPlayers);
    if (deaths.empty()) co_return;
    Seats().SetDeadPlayers(deaths, true);
    // Runs after the marking, since it reads the list of the dead to tell whether the viewer is
    // out.
    RefreshViewerState();
    co_await ShowPlayersBanner(banner, deaths, title);
    // The viewer's own message waits until the banner has gone, and is left out if there is no
    // moderator.
    auto* moderator = foundation::ServiceLocator::TryFind<ui::Moderator>();
    if (moderator && Contains(deaths, Seats().GetMyId()))
        moderator->AddModerator(Texts::Get("hosted_table.you_are_out"), {}, Sprite::Named("ghost"));
}

void UIPortController::MarkDeadPlayers() {
    Seats().SetDeadPlayers(NewDeaths(Model().playerController.spectatorsId), true);
    RefreshViewerState();
}

void UIPortController::RefreshViewerState() {
    using Look = FooterPresenter::Look;
    auto& manager = Manager();
    const auto& players = Model().playerController;
    // Seat numbers above the god's belong to spectators, who hold no seat in the game.
    const bool amISpectator = players.myId > kGodSeat;
    const bool amIOut = Contains(Seats().GetAlreadyDead(), players.myId);
    const bool isOver = Model().State() == GameStates::Finish;
    const auto living =
        std::ranges::count_if(Seats().GetInGamePlayers(), [](auto& seat) { return seat->Id() != kGodSeat; });
    const Look time = manager.stagePresenter->IsNight() ? Look::Night : Look::Day;

    manager.stagePresenter->hudPresenter->SetLivingCount(int(living));
    // Being a spectator outranks being out, and both outrank the time of day.
    manager.stagePresenter->footerPresenter->SetLook(amISpectator ? Look::Spectator : amIOut ? Look::Out : time);
    manager.ActivateExitSpectatorButton(amISpectator);
    manager.ActivateKillRequestButton(amIOut && !isOver);
    // Emotes are only switched off here; nothing in this method brings them back.
    if (amIOut) Seats().SetAllEmoteOptionsEnabled(false);
}

}  // namespace hosted
