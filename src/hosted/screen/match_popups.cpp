// The operations of the screen's manager that open a popup.
#include "foundation/analytics/micro_events.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "hosted/commands/core/online_game_play_strategy.h"
#include "hosted/emotes/player_emote_option.h"
#include "hosted/godmode/god_ratings.h"
#include "hosted/popups/night_reports.h"
#include "hosted/popups/popup_cancel_match_survey.h"
#include "hosted/popups/popup_guess_role.h"
#include "hosted/popups/popup_in_game_play_avatar_menu.h"
#include "hosted/popups/popup_last_move.h"
#include "hosted/popups/popup_night_dialogue.h"
#include "hosted/popups/popup_random_exit.h"
#include "hosted/popups/popup_report.h"
#include "hosted/popups/popup_role_description.h"
#include "hosted/popups/popup_sticker.h"
#include "hosted/rules/game_model.h"
#include "hosted/screen/main_game_presenter_manager.h"
#include "hosted/screen/show_match_result.h"
#include "match/core/texts/locale_provider.h"

namespace hosted {

using foundation::Popups;

/// Gives 0 once another phase has begun.
static engine::Callback<std::int64_t()> TimeLeftOfPhase(MainGamePresenterManager& manager) {
    return {&manager, [&manager, phase = manager.PhaseNumber()] {
                return phase == manager.PhaseNumber() ? manager.timer->GetRemainTime() : 0;
            }};
}

void MainGamePresenterManager::OpenNightDialoguePopup(NightActionState state) {
    const auto options = NightActionOptionConfig::GetStateOptions(state);
    if (!options) return;
    // Another popup's scrim would cover the seats. One that has to stay lies above, where the player can close it.
    if (!Popups().GetPopup<Popup_NightDialogue>()) Popups().CloseAllClosablePopup();
    auto* popup = Popups().OpenPopup<Popup_NightDialogue>();
    if (!popup) return;
    popup->GetNode().MakeFirst();
    foundation::PlaySound(options->question);
    auto onEnd = [this, state, phase = phaseNumber_] {
        if (phase == phaseNumber_ && state != NightActionState::MayorDecision)
            playerInfoPresenterController->SetPlayerSelectionActive(false);
    };
    // An answer may have opened the next dialogue.
    auto onGone = [this] { SetDiscardTouches(Popups().GetPopup<Popup_NightDialogue>() != nullptr); };
    SetDiscardTouches(true);
    popup->Setup(*options,
                 {.answers = NightStatePresenterController::SetNightStates(*playerInfoPresenterController, state),
                  .getRemainTimer = TimeLeftOfPhase(*this),
                  .onTimeoutAction = {this, onEnd},
                  .onGone = {this, onGone}});
}

void MainGamePresenterManager::SetDiscardTouches(bool state) {
    hudDiscard->SetActive(state);
    footerDiscard->SetActive(state);
}

void MainGamePresenterManager::GuessRolePopup(const std::vector<RoleList>& roleLists, int playerId) {
    if (auto* popup = Popups().OpenPopup<Popup_GuessRole>())
        popup->Setup(roleLists, playerId, {this, [this](RoleList role) { AnswerNow(role); }}, TimeLeftOfPhase(*this));
}

void MainGamePresenterManager::OpenGuessRolePopup(Pair<int, RoleList> beautifulMindData, bool success) {
    const auto& players = Model().playerController;
    const PlayerData* guessed = SeatedPlayer(beautifulMindData.Item1);
    if (auto* popup = guessed ? Popups().OpenPopup<Popup_GuessRoleResult>() : nullptr)
        popup->Setup(success, *guessed, beautifulMindData.Item2, players.myId == players.lastExitPlayerId);
}

void MainGamePresenterManager::OpenGuessRolePopup(bool isSuccess) {
    if (auto* popup = Popups().OpenPopup<Popup_GuessRoleResult>()) popup->Setup(isSuccess);
}

void MainGamePresenterManager::OpenLastMovePopup(int exitPlayerId, const std::vector<LastMove>& lastMoves,
                                                 bool canSelect) {
    if (canSelect) {
        if (auto* popup = Popups().OpenPopup<Popup_LastMove>())
            popup->Setup(exitPlayerId, lastMoves, {this, [this](LastMove card) { AnswerNow(card); }});
        return;
    }
    if (auto* seat = playerInfoPresenterController->GetPlayerPresenter(exitPlayerId))
        lastMoveCardPresenterController->ThrowCardsFrontPlayer({exitPlayerId, seat->playerTransformSide, lastMoves});
}

engine::Task<> MainGamePresenterManager::ShowLastMoveResult(Pair<int, LastMove> selectorLastMove) {
    const auto [selector, card] = selectorLastMove;
    Popups().CloseAllClosablePopup();
    if (selector != playerInfoPresenterController->GetMyId()) {
        co_await lastMoveCardPresenterController->ShowSelectedLastMoveCardToOthers(card);
    } else if (auto* popup = Popups().OpenPopup<Popup_LastMove>()) {
        popup->ShowCard(selector, card);
        co_await engine::Seconds(Popup_LastMove::kCardShownSeconds);
    }
    playerInfoPresenterController->ResetAvailablePlayers();
}

void MainGamePresenterManager::OpenStickerPopup() {
    if (auto* open = Popups().GetPopup<Popup_Sticker>()) return open->Close();
    if (auto* popup = Popups().OpenPopup<Popup_Sticker>(analytics::OnOpenStickerPanel()))
        popup->Setup({playerInfoPresenterController.Get(), &PlayerInfoPresenterController::SendReact},
                     {this, &MainGamePresenterManager::CloseStickerPopup});
}

void MainGamePresenterManager::AnnounceNightEvents(const DayAnnouncementData& news, const SeatIds& deadOfflines) {
    stagePresenter->hudPresenter->SetInpuiryTipActive(news.hasDieHardInquired);
    if (auto* popup = Popups().OpenPopup<Popup_NightEventsLog>())
        popup->Setup(Model().roleCardController.shuffledRoleCards, news.lastNightKilledIds, news.silencedId,
                     news.hasDieHardInquired, deadOfflines, {this, &MainGamePresenterManager::OnDiehardInquiry});
}

void MainGamePresenterManager::OnDiehardInquiry() {
    stagePresenter->hudPresenter->SetInpuiryTipActive(false);
    if (!actions.getSpectatorsRole.Alive() || Popups().GetPopup<Popup_DiehardInquiry>()) return;
    if (auto* popup = Popups().OpenPopup<Popup_DiehardInquiry>())
        popup->Setup(actions.getSpectatorsRole(), actions.getLastInquiryDate());
}

void MainGamePresenterManager::CloseDiehardInquiry() {
    auto* inquiry = Popups().GetPopup<Popup_DiehardInquiry>();
    if (!inquiry) return;
    inquiry->Close();
    stagePresenter->hudPresenter->SetInpuiryTipActive(true);  // who hasn't read it to the end can open it again
}

void MainGamePresenterManager::SetupRandomExitPopup(const SeatIds& equalVotes, int exitId, Done doneAction) {
    std::vector<PlayerData> tied;
    for (int seat : equalVotes)
        if (const PlayerData* player = SeatedPlayer(seat)) tied.push_back(*player);
    if (auto* popup = Popups().OpenPopup<Popup_RandomExit>())
        popup->Setup(std::move(tied), exitId, std::move(doneAction));
    else
        doneAction();
}

void MainGamePresenterManager::OpenRoleDescription(RoleList role) {
    std::vector<RoleList> roles;
    for (auto& card : RoleCardsConfigs::GetConfig())
        if (card.role == RoleList::God || Contains(Model().roleCardController.shuffledRoleCards, card.role))
            roles.push_back(card.role);
    if (auto* popup = Popups().OpenPopup<Popup_RoleDescription>()) popup->Setup(roles, role);
}

void MainGamePresenterManager::OpenAvatarMenu(PlayerInfoPresenter& seat, bool isChatView) {
    if (auto* menu = Popups().OpenPopup<popup_InGamePlayAvatarMenu>())
        menu->Setup({.userId = seat.GetPlayerData().serverId, .isInChatView = isChatView}, seat.GetNode());
}

void MainGamePresenterManager::OnReport(int localId, int playerServerId, RoleList role) {
    if (localId == kGodSeat) return RateComponent::Execute("GodReport");
    auto* popup = Popups().OpenPopup<Popup_Report>();
    if (!popup) return;
    popup->Setup({localId, playerServerId}, PublicRole::Of(Model().roleCardController.shuffledRoleCards, role));
    if (auto* flag = playerInfoPresenterController->GetPlayerPresenter(localId)->FindOption<PlayerReportOption>())
        popup->reported.Add(flag->cooldownOption.Get(), &CooldownOption::StartCooldown);
}

void MainGamePresenterManager::OnCancelledMatchReport(const CancelMatchReportData& data) {
    if (Model().isFinished || Popups().GetPopup<Popup_CancelMatchSurveyReport>()) return;
    if (auto* popup = Popups().OpenPopup<Popup_CancelMatchSurveyReport>()) popup->Setup(data);
}

void MainGamePresenterManager::OpenGodScorePopup() { Popups().OpenPopup<Popup_GodOverallScore>(); }

void MainGamePresenterManager::OpenCancelMatchSurveyPopup() {
    if (Model().isFinished) return;
    if (auto* popup = Popups().OpenPopup<Popup_CancelMatchSurvey>())
        popup->Setup({this, [this] { OnCancelledMatchReport({}); }});
}

void MainGamePresenterManager::OpenMatchResultPopup() { ShowMatchResult(*this).Forget(); }

void MainGamePresenterManager::OpenMatchResultPopupForGod() { OpenMatchResultPopup(); }

void MainGamePresenterManager::AddEmoteOption(PlayerInfoPresenter& seat) {
    if (!foundation::Data<foundation::IsEmoteOptionActive>() || match::LocaleProvider::IsForeignLanguage()) return;
    PlayerEmoteOption::AddTo(seat, *screen->popups);
}

void MainGamePresenterManager::ShowEmote(const AnnounceSendEmoteCommandUIData& emote) {
    if (emote.SenderId == playerInfoPresenterController->GetMyId())
        playerInfoPresenterController->PayForEmote(emote.EmoteName);
    auto* sender = playerInfoPresenterController->GetPlayerPresenter(emote.SenderId);
    auto* receiver = playerInfoPresenterController->GetPlayerPresenter(emote.GetterId);
    if (!sender || !receiver || match::LocaleProvider::IsForeignLanguage()) return;
    EmoteMotionPresenter::SendEmote(*sender, *receiver, emote.EmoteName, *screen->effects);
    foundation::LogInfo("Emote {} has been sent from player {} to player {}", emote.EmoteName, emote.SenderId,
                        emote.GetterId);
}

}  // namespace hosted
