#include "match/live/chat/match_chat_presenters.h"

#include "engine/device/texts.h"
#include "engine/kernel/utf8.h"
#include "foundation/data/data_manager.h"
#include "foundation/settings/player_name_localization.h"
#include "foundation/util/utility.h"
#include "match/core/assets/match_assets.h"
#include "match/core/entry/ending.h"
#include "match/flow/role_mappings.h"
#include "match/seats/report/report_for.h"
#include "match/transport/contract/session.h"

using foundation::Data;
using foundation::ServiceLocator;

namespace match {

constexpr double kPostMatchSeconds = 300, kChatToastSeconds = 2;
constexpr auto kInsultReason = "توهین و بی احترامی";  // as the server names it

namespace MatchChatMessageBinder {

static void BindSender(MatchChatMessageView& view, const Chat::ChatMessageSender& sender) {
    if (sender.RoleName != RoleType::None)
        view.SetRoleText(RoleMappings::GetRoleName(sender.RoleName),
                         GetAsset(RoleMappings::GetSide(sender.RoleName)).color);
    view.SetAvatar(sender.AvatarId);
    view.SetPlayerNumber(sender.LogicalId + 1);
}

}  // namespace MatchChatMessageBinder

void MatchChatMessagePresenter::SetPanel(MatchChatPanelView& panel) {
    panel_ = &panel;
    messages_.clear();
    panel.SetCards({this, &MatchChatMessagePresenter::BuildCard});
}

void MatchChatMessagePresenter::AddMessage(Chat::ChatMessage message) {
    if (!panel_ || panel_->IsClosing()) return;
    for (auto* text : {&message.Message, &message.Sender.ProfileName})
        *text = engine::utf8::Cut(*text, ChatCards::kMostLetters);
    const bool isOwn = model_->IsMe(message.Sender.LogicalId);
    const auto sent = foundation::Utility::GetDateTimeUtc() - message.TimeSpan;
    messages_.push_back({std::move(message), sent});
    panel_->OnMessageAdded(isOwn);
}

engine::Node* MatchChatMessagePresenter::BuildCard(int index) {
    const auto& [message, sent] = messages_.at(std::size_t(index));
    const auto& sender = message.Sender;
    auto& view = model_->IsMe(sender.LogicalId) ? panel_->AddMessageForMyself() : panel_->AddMessage();
    view.SetMessage({foundation::DisplayName(sender.ProfileName), message.Message, sent});
    view.SetReportAction({this, [this, message] { Report(message).Forget(); }});
    MatchChatMessageBinder::BindSender(view, sender);
    view.SetGroupedWithPrevious(index > 0 &&
                                messages_[std::size_t(index - 1)].message.Sender.LogicalId == sender.LogicalId);
    return &view.GetNode();
}

engine::Task<> MatchChatMessagePresenter::Report(Chat::ChatMessage message) {
    const auto sender = model_->Players.find(message.Sender.LogicalId);
    if (sender == model_->Players.end()) co_return;
    const SubmitReportDto report{
        .Reported = sender->second.ServerId, .Reporter = Data<foundation::ID>(), .Description = message.Message};
    const bool isAccepted = co_await SendReportFor(kInsultReason, report);
    toasts_->Show(engine::Texts::Get(isAccepted ? "match_chat.reported" : "seat_menu.report.failed"),
                  kChatToastSeconds);
}

MatchChatPanelPresenter::MatchChatPanelPresenter() {
    foundation::Listen<PostMatchWindowEnded>(this, [this](const PostMatchWindowEnded&) { ClosePostMatchChat(); });
}

void MatchChatPanelPresenter::Present(const GeneralResponseModel<JoinedChatResponse>& joined) {
    const JoinedChatResponse& room = joined.response;
    if (isPostMatchChatClosed_ || room.JoinedPlayer != model_->MyLogicalId) return;
    if (model_->ChatRoomId.empty()) model_->ChatRoomId = room.ChannelId;
    if (panel_) panel_->ClosePopup();  // after a double tap the server answers twice

    panel_ = &screen_->Create<MatchChatPanelView>();
    panel_->SetSendAction({this, &MatchChatPanelPresenter::SendMessage});
    panel_->OpenPopup();
    panel_->StartTimer(kPostMatchSeconds);
    messages_->SetPanel(*panel_);
    for (auto& message : room.History.ChatMessages)
        messages_->AddMessage(message);
}

bool MatchChatPanelPresenter::SendMessage(std::string text) {
    const bool isSent =
        server_->SendGeneralRequest(SendMessageRequest{.Message = std::move(text), .ChannelId = model_->ChatRoomId});
    if (!isSent) toasts_->Show(engine::Texts::Get("match_chat.not_sent"), kChatToastSeconds);
    return isSent;
}

void MatchChatPanelPresenter::ClosePostMatchChat() {
    isPostMatchChatClosed_ = true;
    if (panel_) panel_->ClosePopup();
}

}  // namespace match
