/*
 * Carries out screen commands that are not announcements: the god's panel and target marks,
 * notices, chat and the request to rate the god. The god's methods go through FindGodPanel, which
 * yields null for ordinary players, so the same commands can be sent to every screen. Chat and the
 * cancel vote act only if their popup or seat is present. The rating request runs on as a detached
 * coroutine until the player has closed what there is to read.
 */
#include "hosted/screen/ports/ui_screen_port.h"

#include "foundation/screens/popup_and_state_manager.h"
#include "hosted/chat/popup_friendly_chat.h"
#include "hosted/godmode/god_ratings.h"
#include "hosted/popups/night_reports.h"
#include "hosted/popups/popup_cancel_match_survey.h"
#include "hosted/popups/popup_moderator.h"
#include "hosted/rules/game_model.h"
#include "hosted/screen/match_side_buttons.h"

namespace hosted {

using foundation::Popups;

void UIScreenPort::OnCreate() {
    engine::Templates::Build<MatchSideButtons>(*Manager().screen->panel);
    if (auto* moderator = foundation::ServiceLocator::TryFind<ui::Moderator>())
        moderator->openPopup = {this, [](const ui::ModeratorData& data, Done onClose) {
                                    // If the popup cannot be opened, onClose is called at once, so
                                    // that whoever waits for the closing is not left waiting.
                                    if (auto* popup = Popups().OpenPopup<Popup_Moderator>())
                                        popup->Setup(data, std::move(onClose));
                                    else
                                        onClose();
                                }};
}

GodPanel* UIScreenPort::FindGodPanel() {
    // The role is checked at each call until a panel exists, so a call made too early does no harm
    // and a later one can still build it.
    if (!godPanel_ && Model().playerController.AmIGod())
        godPanel_ = &engine::Templates::Build<GodPanel>(*Manager().screen->footer);
    return godPanel_.Get();
}

void UIScreenPort::SetGodPanel(const std::string& identifier) {
    // The identifier must name a GodPanel::Face. Without a panel it is not parsed at all.
    if (auto* panel = FindGodPanel()) panel->SetActive(engine::EnumValue<GodPanel::Face>(identifier).value());
    // Every face but "GodPanel" works with a target, so its mark is brought up to date; "GodPanel"
    // clears all the marks instead.
    if (identifier != "GodPanel") return RefreshGodTargets();
    for (auto* indicator : GetNode().FindAll<GodTargetIndictor>())
        indicator->ResetView();
}

void UIScreenPort::RefreshGodTargets() {
    auto* panel = FindGodPanel();
    if (!panel) return;
    panel->SetData();
    for (auto& seat : Seats().GetAllPlayers())
        if (seat->Id() != kGodSeat)
            seat->GetOption<GodTargetIndictor>().GetNode().SetActive(seat->Id() == GetGodTargetID());
}

void UIScreenPort::ShowNotice(Notice notice, int targetId) { Popup_GodActNotice::Show(notice, targetId); }

void UIScreenPort::AskToRateGod(const std::string& identifier, const std::string& actName, int targetNumber) {
    AskWhenRead(identifier, actName, targetNumber).Forget();
}

/// The player knows by then what has happened.
engine::Task<> UIScreenPort::AskWhenRead(std::string identifier, std::string actName, int targetNumber) {
    const auto isReading = [] {
        return Popups().GetPopup<Popup_Moderator>() || Popups().GetPopup<Popup_NightEventsLog>() ||
               Popups().GetPopup<Popup_GodActNotice>();
    };
    // Checks again every frame, and so also waits for a popup that opens while another is being
    // read.
    while (isReading())
        co_await engine::NextFrame();
    // Checked after the wait, as the match may have finished in the meantime.
    if (!Model().isFinished) RateComponent::Execute(identifier, actName, targetNumber);
}

void UIScreenPort::ShowCancelVote(int reporterId, int, int) {
    if (auto* seat = Seats().GetPlayerPresenter(reporterId)) seat->GetOption<CancelMatchVotePresenter>().Setup();
}

void UIScreenPort::ShowMessageToEveryOne(const ChatMessage& message) {
    // The message is passed on only to an open chat; this port keeps no copy for later.
    if (auto* chat = Popups().GetPopup<Popup_FriendlyChat>()) chat->GetMessageGroup(message);
}

void UIScreenPort::ShowHistoryMassage(const std::vector<ChatMessage>& history) {
    if (auto* chat = Popups().GetPopup<Popup_FriendlyChat>()) chat->GetChatHistory(history);
}

void UIScreenPort::SetupGodSeats() {
    if (auto* own = Seats().GetPlayerPresenter(kGodSeat)) own->GetNode().SetActive(false);
    RefreshGodTargets();
}

void UIScreenPort::BeginGodTurn(int targetId) {
    Popups().CloseAllClosablePopup();
    // The old selection is reset first; after GodSelect it would wipe out the new target.
    Manager().GodResetSelect();
    Manager().GodSelect(targetId);
}

}  // namespace hosted
