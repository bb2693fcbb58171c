/*
 * Connects the chat panel to the server. A join request leads to a response with the room's
 * history, which opens the panel, starts its timer and fills the message list; later messages are
 * appended one by one. The panel presenter also remembers each text it has sent until the server
 * passes it on. After a lost connection it joins again, compares those texts with the new history
 * and returns the missing ones to the input field.
 */
#include "match/live/chat/match_chat_presenters.h"

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/utility.h"
#include "match/core/assets/match_assets.h"
#include "match/core/entry/ending.h"
#include "match/core/entry/leaving.h"
#include "match/core/link/in_match_reconnect.h"
#include "match/flow/role_mappings.h"
#include "match/seats/report/report_for.h"
#include "match/transport/contract/session.h"

using foundation::Data;
using foundation::ServiceLocator;

namespace match {

constexpr double kChatToastSeconds = 2;
constexpr auto kInsultReason = "توهین و بی احترامی";  // as the server names it

namespace MatchChatMessageBinder {

static void BindSender(MatchChatMessageView& view, const Chat::ChatMessageSender& sender) {
    if (sender.RoleName != RoleType::None)
        view.SetRoleText(RoleMappings::GetRoleName(sender.RoleName),
                         GetAsset(RoleMappings::GetSide(sender.RoleName)).color);
    view.SetAvatar(sender.AvatarId);
    // Logical ids count from 0 and the shown numbers from 1, so the player with id 3 appears as 4.
    view.SetPlayerNumber(sender.LogicalId + 1);
}

}  // namespace MatchChatMessageBinder

void MatchChatMessagePresenter::SetPanel(MatchChatPanelView& panel) {
    panel_ = &panel;
    // Card indices are positions in messages_, so a new panel must start with an empty list.
    messages_.clear();
    panel.SetCards({this, &MatchChatMessagePresenter::BuildCard});
}

void MatchChatMessagePresenter::ShowHistory(const Chat::ChatHistory& history) {
    messages_.clear();
    panel_->ClearMessages();
    for (auto& message : history.ChatMessages)
        AddMessage(message);
}

void MatchChatMessagePresenter::AddMessage(Chat::ChatMessage message) {
    if (!panel_ || panel_->IsClosing()) return;
    for (auto* text : {&message.Message, &message.Sender.ProfileName})
        *text = engine::utf8::Cut(*text, ChatCards::kMostLetters);
    // Taken now, because the message is moved into the list below.
    const bool isOwn = model_->IsMe(message.Sender.LogicalId);
    // The age is turned into a fixed moment, so a card built later still shows the right age.
    const auto sent = foundation::Utility::GetDateTimeUtc() - message.TimeSpan;
    // The entry must be in the list before the panel raises its card count, since BuildCard looks
    // it up by index.
    messages_.push_back({std::move(message), sent});
    panel_->OnMessageAdded(isOwn);
}

engine::Node* MatchChatMessagePresenter::BuildCard(int index) {
    const auto& [message, sent] = messages_.at(std::size_t(index));
    const auto& sender = message.Sender;
    auto& view = model_->IsMe(sender.LogicalId) ? panel_->AddMessageForMyself() : panel_->AddMessage();
    view.SetMessage({foundation::DisplayName(sender.ProfileName), message.Message, sent});
    // The action keeps its own copy of the message, because messages_ can grow or be cleared while
    // the card is in view.
    view.SetReportAction({this, [this, message] { Report(message).Forget(); }});
    MatchChatMessageBinder::BindSender(view, sender);
    // The first card has no predecessor. For the others, only the sender of the message just
    // before counts: of senders 2, 2, 5, 2, just the second is grouped.
    view.SetGroupedWithPrevious(index > 0 &&
                                messages_[std::size_t(index - 1)].message.Sender.LogicalId == sender.LogicalId);
    return &view.GetNode();
}

engine::Task<> MatchChatMessagePresenter::Report(Chat::ChatMessage message) {
    // The report needs the sender's ServerId, which only Players holds. For a sender who isn't
    // there nothing is sent and no toast appears.
    const auto sender = model_->Players.find(message.Sender.LogicalId);
    if (sender == model_->Players.end()) co_return;
    const SubmitReportDto report{
        .Reported = sender->second.ServerId, .Reporter = Data<foundation::ID>(), .Description = message.Message};
    const bool isAccepted = co_await SendReportFor(kInsultReason, report);
    toasts_->Show(engine::Texts::Get(isAccepted ? "match_chat.reported" : "seat_menu.report.failed"),
                  kChatToastSeconds);
}

MatchChatPanelPresenter::MatchChatPanelPresenter() {
    foundation::Listen<PostMatchWindowEnded>(this, &MatchChatPanelPresenter::ClosePostMatchChat);
    foundation::Listen<BackAtResult>(this, [this] {
        if (isJoining_ || IsOpen()) Join();
    });
}

void MatchChatPanelPresenter::Join() {
    // Set before sending and left set when that fails, so that BackAtResult tries the join again.
    isJoining_ = true;
    if (!server_->SendGeneralRequest(JoinToChatRoomRequest())) TellNoConnection();
}

void MatchChatPanelPresenter::Present(const GeneralResponseModel<JoinedChatResponse>& joined) {
    const JoinedChatResponse& room = joined.response;
    // A response about another player's joining must not open the panel here, and after the chat
    // has closed none may.
    if (isPostMatchChatClosed_ || room.JoinedPlayer != model_->MyLogicalId) return;
    isJoining_ = false;
    if (model_->ChatRoomId.empty()) model_->ChatRoomId = room.ChannelId;
    const auto& talk = room.History.ChatMessages;
    // The first message's send time is a moment at which the match was already over. It is noted
    // before SecondsLeft is read for the timer.
    if (!talk.empty()) PostMatchWindow::NoteMatchWasOver(foundation::Utility::GetDateTimeUtc() - talk.front().TimeSpan);
    // The timer and ShowHistory use the panel without a check, so it has to exist from here on.
    if (!IsOpen()) OpenPanel();
    panel_->StartTimer(PostMatchWindow::SecondsLeft(), PostMatchWindow::kSeconds);
    messages_->ShowHistory(room.History);
    TakeBackWhatIsMissingIn(room.History);
}

void MatchChatPanelPresenter::OpenPanel() {
    panel_ = &screen_->Create<MatchChatPanelView>();
    panel_->SetSendAction({this, &MatchChatPanelPresenter::SendMessage});
    panel_->KeepTyped("chat of match " + Data<foundation::RiziMatchId>());
    panel_->OpenPopup();
    messages_->SetPanel(*panel_);
}

void MatchChatPanelPresenter::Present(const GeneralResponseModel<SendMessageResponse>& said) {
    const Chat::ChatMessage& message = said.response.Message;
    if (!model_->IsMe(message.Sender.LogicalId)) return;
    // Sent texts carry no id and are matched by their words. Of two equal texts one entry goes,
    // and the other waits for its own message.
    const auto sent = std::ranges::find(onTheirWay_, message.Message, &Sent::text);
    if (sent != onTheirWay_.end()) onTheirWay_.erase(sent);
    GiveBackUnsentTexts();
}

bool MatchChatPanelPresenter::SendMessage(std::string text) {
    if (!server_->SendGeneralRequest(SendMessageRequest{.Message = text, .ChannelId = model_->ChatRoomId})) {
        TellNoConnection();
        return false;
    }
    // Noted only once the request went out. After a failed one, the false above makes the panel
    // keep the text in its field.
    onTheirWay_.push_back({std::move(text), foundation::Utility::GetDateTimeUtc()});
    return true;
}

void MatchChatPanelPresenter::TellNoConnection() {
    if (!InMatchReconnect::IsReturningToTalk()) StayAtResult();
    // Asked again, since the toast has to tell how things stand after StayAtResult.
    const bool returns = InMatchReconnect::IsReturningToTalk();
    toasts_->Show(engine::Texts::Get(returns ? "match.reconnecting" : "match_chat.not_sent"), kChatToastSeconds);
}

/// A message that arrived is at most as old as its sending.
void MatchChatPanelPresenter::TakeBackWhatIsMissingIn(const Chat::ChatHistory& history) {
    const auto now = foundation::Utility::GetDateTimeUtc();
    // The list is emptied at once, as the history settles each entry: it has arrived, or it moves
    // to unsent_.
    for (const Sent& sent : std::exchange(onTheirWay_, {})) {
        // For a text sent 40 seconds ago, an equal own message aged 30 seconds is its arrival,
        // while one aged 5 minutes is an earlier message with the same words.
        const bool hasArrived = std::ranges::any_of(history.ChatMessages, [&](auto& message) {
            return model_->IsMe(message.Sender.LogicalId) && message.Message == sent.text &&
                   message.TimeSpan <= now - sent.when;
        });
        if (!hasArrived) unsent_.push_back(sent.text);
    }
    GiveBackUnsentTexts();
}

void MatchChatPanelPresenter::GiveBackUnsentTexts() {
    // One text returns at a time, oldest first, and leaves the queue only when the field has taken
    // it. The next gets its chance when an own message arrives or a new history comes.
    if (unsent_.empty() || !IsOpen() || !panel_->GiveBack(unsent_.front())) return;
    unsent_.pop_front();
    toasts_->Show(engine::Texts::Get("match_chat.not_sent"), kChatToastSeconds);
}

void MatchChatPanelPresenter::ClosePostMatchChat() {
    // Nothing sets this back, so a join response that comes later can't open the panel again.
    isPostMatchChatClosed_ = true;
    if (!model_->IsSpectator) toasts_->Show(engine::Texts::Get("match_chat.over"), kChatToastSeconds);
    if (panel_) panel_->ClosePopup();
}

}  // namespace match
