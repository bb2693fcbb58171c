#include "hosted/chat/message_presenter.h"

#include "engine/device/texts.h"
#include "engine/kernel/strings.h"
#include "engine/kernel/template.h"
#include "foundation/data/data_manager.h"
#include "foundation/screens/popup_and_state_manager.h"
#include "foundation/util/log.h"
#include "hosted/popups/match_popup.h"
#include "hosted/popups/popup_in_game_play_avatar_menu.h"
#include "match/flow/role_mappings.h"
#include "matchside/reports/report_manager.h"
#include "matchside/reports/report_request.h"
#include "net/http/send_report.h"
#include "ui/popups/popup_message.h"
#include "ui/util/number_text.h"

namespace hosted {

using namespace engine;
using foundation::Data;

namespace {

constexpr int kNoServerId = -1;

int ServerIdOfSender(const ChatMessageSender& sender) {
    const PlayerData* seated = SeatedPlayer(sender.logicalId);
    if (seated && seated->serverId > 0) return seated->serverId;
    foundation::LogInfo("[After Match Chat] {Faild To Get Player Server ID !}");
    return kNoServerId;
}

Task<> ConfirmAndSendReport(ChatMessage message) {
    auto question =
        ui::Popup_Message::Ask({.Content = Texts::Get("hosted_chat.ChatStaticTexts.AreYouSureYouWantToSubmit"),
                                .Kind = ui::DialogKind::Question});
    if (!co_await question) co_return;
    bool isSent = false;
    if (const int reported = ServerIdOfSender(message.sender); reported != kNoServerId) {
        const matchside::ReportRequest report(message.message, reported, {int(matchside::ReportCode::Insult)},
                                              matchside::ReportManager::MatchId());
        const net::RawReply reply = co_await net::SendReport(report);
        isSent = reply.success;
    }
    ui::Popup_Message::Show({.Content = Texts::Get(isSent ? "hosted_chat.ChatStaticTexts.YourReportHasSentSuccessfully"
                                                          : "seat_menu.report.failed"),
                             .ConfirmButtonTitle = Texts::Get("hosted_chat.ChatStaticTexts.Wagata")});
}

void ShowChatMessage(match::MatchChatMessageView& view, const ChatMessage& message) {
    const ChatMessageSender& sender = message.sender;
    view.SetMessage({.Username = sender.profileName, .Content = message.message});
    view.SetAvatar(sender.avatarId);
    view.SetPlayerNumber(std::clamp(sender.logicalId, 0, kGodSeat) + 1);
    const match::WinnerSide side = match::RoleMappings::GetSide(ToRoleType(sender.role));
    view.SetRoleText(sender.roleName, match::GetAsset(side).color);
}

}  // namespace

const TypeOf<MessagePresenter> MessagePresenter::type{
    "Features.Hosted.MessagePresenter",
    {Field("view", &MessagePresenter::view), Field("time", &MessagePresenter::time),
     Field("player", &MessagePresenter::player)}};
const TypeOf<AfterMatchChatMessageView> AfterMatchChatMessageView::type{
    "Features.Hosted.AfterMatchChatMessageView",
    {Base<BaseChatMessageView>(), Field("view", &AfterMatchChatMessageView::view)}};
const TypeOf<MessageItemPresenter> MessageItemPresenter::type{"Features.Hosted.MessageItemPresenter",
                                                              {Field("message", &MessageItemPresenter::message)}};
const TypeOf<ChatPresenter> ChatPresenter::type{"Features.Hosted.ChatPresenter",
                                                {Base<ui::BasePopup>(), Field("inputField", &ChatPresenter::inputField),
                                                 Field("messageContent", &ChatPresenter::messageContent),
                                                 Operation("OnSendMessage", &ChatPresenter::OnSendMessage)}};

MessagePresenter& MessagePresenter::Create(const ChatMessage& message, Node& parent) {
    const bool isMine = message.sender.uuid == Data<foundation::UUID>();
    auto& card =
        *Templates::Build(isMine ? "MessagePresenter_Own" : "MessagePresenter", parent).Find<MessagePresenter>();
    card.Setup(message);
    return card;
}

void MessagePresenter::Setup(const ChatMessage& message) {
    messageData_ = message;
    ShowChatMessage(*view, message);
    view->SetReportAction({this, &MessagePresenter::Report});
    const std::chrono::hh_mm_ss clock(message.timeSpan.sinceMidnight);
    time->SetKey("hosted_chat.time", {ui::NumberText(clock.hours().count()), ui::NumberText(clock.minutes().count()),
                                      ui::NumberText(clock.seconds().count())});
    if (message.sender.uuid == Data<foundation::UUID>()) return;  // there is nothing to do with oneself
    player->SetClick(this, [this] {
        if (auto* menu = foundation::Popups().OpenPopup<popup_InGamePlayAvatarMenu>())
            menu->Setup({.userId = ServerIdOfSender(messageData_.sender), .isInChatView = true}, player->GetNode());
    });
}

void MessagePresenter::Report() { ConfirmAndSendReport(messageData_).Forget(); }

void AfterMatchChatMessageView::SetData() {
    const auto& from = messageData.sender;
    const ChatMessage message{
        messageData.message,
        {},
        {from.profileName, from.avatarId, from.logicalId, from.roleName, RoleList(from.role), from.uuid}};
    ShowChatMessage(*view, message);
    BaseChatMessageView::SetData();
    if (messageData.isMyMessage.value_or(false))
        view->SetReportAction({});
    else
        view->SetReportAction({this, [message] { ConfirmAndSendReport(message).Forget(); }});
}

void MessageItemPresenter::UpdateView(double anchorYOffset) {
    const Vec2 size{std::min(message->PreferredWidth() + widthOffset, maxWidth),
                    heightOffset + message->PreferredHeight(maxWidth - maxWidthOffset)};
    GetNode().rect.SetSize(size);
    GetNode().rect.position = {-size.x / 2, -size.y / 2 - anchorYOffset};
}

void ChatPresenter::OnSendMessage() {
    const Vec2 filled = messageContent->rect.Size();
    auto& bubble = Templates::Build<MessageItemPresenter>(*messageContent);
    bubble.SetMessage(inputField->Text());
    bubble.UpdateView(filled.y);
    messageContent->rect.SetSize({filled.x, filled.y + bubble.GetNode().rect.Size().y});
    inputField->Set("");
}

}  // namespace hosted
