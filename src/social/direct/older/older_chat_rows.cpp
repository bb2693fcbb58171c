/*
 * Loads the older chat's history, shows its messages as bubbles and lends the rows that carry
 * them. ListChats turns a server page into a ChatHistoryModel, whose messages have the form that
 * the Setup of a row takes. Setup clears the row, fills its labels and then moves the bubble to
 * its sender's side. ChatMessagePools records each lent row with its pool in rentedMessages_, and
 * renting, returning and trimming all rely on that record. A row is reset when it goes back to its
 * pool and again at its next Setup.
 */
#include "social/direct/older/older_chat_rows.h"

#include "engine/device/texts.h"
#include "engine/kernel/template.h"
#include "foundation/util/log.h"
#include "social/api/social_server_manager.h"
#include "social/chats/chat_manager.h"
#include "social/direct/api/direct_chat_api.h"
#include "social/lists/social_motion.h"
#include "ui/lists/view_pool.h"
#include "ui/popups/popup_message.h"
#include "ui/texts/date_time_tool.h"
#include "ui/toasts/toasts.h"

namespace social {

using namespace engine;
using OlderRow = BaseChatMessageView;

namespace {

void ResetOlderRow(Node& row) {
    if (auto* view = row.Find<BaseChatMessageView>()) view->ResetForReuse();
}

// ResetForReuse leaves the conflict node as it is, so this check still sees it after a reset. A
// row without a message view can be reused freely.
bool IsOlderRowReusable(Node& row) {
    return !row.Find<BaseChatMessageView>() || !row.Find<BaseChatMessageView>()->ShowsConflict();
}

}  // namespace

// Ids are compared as text, so the numeric sender id is converted first. The messages keep the
// order of the response.
ChatHistoryModel::ChatHistoryModel(const GetChatsResponse& response, const std::string& mySocketId)
    : totalDocs(response.TotalDocs) {
    for (const GetChatsDto& entry : response.getChats) {
        const std::string senderId = std::to_string(entry.sender.id);
        const bool isMine = senderId == mySocketId;
        if (opponent.empty()) {
            const ChatContact& other = isMine ? entry.receiver : entry.sender;
            opponent = std::to_string(other.id);
            opponentName = other.profile_name;
            opponentProfileTheme = other.profile_theme;
        }
        chatMessages.push_back({{.id = entry.id,
                                 .message = entry.message,
                                 .dateTime = std::chrono::floor<std::chrono::seconds>(entry.client_sent_time),
                                 .sender = {senderId, entry.sender.profile_name, entry.sender.avatar.current},
                                 .isMyMessage = isMine},
                                entry.is_read});
    }
}

Task<std::optional<ChatHistoryModel>> ListChats(RequestToLoadOlderMessages page) {
    const auto response = co_await SocialServerManager::Get().ListChats(page);
    // The data is read only after a success; a failure is logged and gives the caller no page.
    if (response) co_return ChatHistoryModel(*response.data, ChatCache::MyId());
    foundation::LogInfo("InitializeChatList : Faild : {}", response.text);
    co_return std::nullopt;
}

// The id is made from the clock at each call, so serializing the same message again later gives it
// another gUid.
Json ChatModel::Serialize() const {
    return {{"recipient", recipient}, {"message", message}, {"gUid", CreteUniqueID()}};
}

// Joins my id, the local date and time down to the clock's fraction of a second, and sendTime.
std::string ChatModel::CreteUniqueID() const {
    using namespace std::chrono;
    const auto now = foundation::ToLocal(DirectChatNow());
    const year_month_day day(floor<days>(now));
    const hh_mm_ss clock(now - floor<days>(now));
    std::string id = ChatCache::MyId();
    // The parts have no leading zeros or separators: 5 March 2024, 14:07:09 adds "2024351479"
    // before the fraction. The result can be compared, but not split back into its parts.
    for (const long part : std::initializer_list<long>{int(day.year()), unsigned(day.month()), unsigned(day.day()),
                                                       clock.hours().count(), clock.minutes().count(),
                                                       clock.seconds().count(), clock.subseconds().count(), sendTime})
        id += std::to_string(part);
    return id;
}

const TypeOf<BaseChatMessageView> BaseChatMessageView::type{
    "Features.Social.BaseChatMessageView",
    {Optional("messageText", &OlderRow::messageText), Field("time", &OlderRow::time), Field("date", &OlderRow::date),
     Field("textBack", &OlderRow::textBack), Optional("conflict", &OlderRow::conflict),
     Field("myMessage", &OlderRow::myMessage), Field("opponentMessage", &OlderRow::opponentMessage)}};

// The reset comes first because it empties messageData, which SetData reads. For the same reason
// the argument must not be this row's own messageData.
void BaseChatMessageView::Setup(const net::SocketChatMessageModel& message) {
    ResetForReuse();
    messageData = message;
    // An unknown owner counts as the opponent, so the dereference below always finds a value.
    messageData.isMyMessage = message.isMyMessage.value_or(false);
    SetData();
    SetMessageOwner(*messageData.isMyMessage);
    if (conflict) conflict->SetActive(message.conflict);
}

void BaseChatMessageView::SetData() {
    const auto sent = ui::DateTimeTool::ConvertDateForChatMessage(foundation::ToLocal(messageData.dateTime));
    if (messageText) messageText->SetText(messageData.message);
    time->SetText(sent.time);
    date->SetText(sent.day);
}

// The padding goes on the sender's side: with the default of 120, my message gets left 0 and right
// 120, and the opponent's the reverse. Both sides are written each time, because a reused row may
// have stood on the other one.
void BaseChatMessageView::SetMessageOwner(bool isMine) {
    textBack->color = isMine ? myMessage : opponentMessage;
    auto& layout = *GetNode().Find<VerticalGroup>();
    layout.left = isMine ? 0 : OpponentMessagePadding();
    layout.right = isMine ? MyMessagePadding() : 0;
    layout.align = isMine ? Corner::MiddleRight : Corner::MiddleLeft;
    Layout::Mark(GetNode());
}

// Also empties the message, so a returned row no longer answers MessageId with its old id.
void BaseChatMessageView::ResetForReuse() {
    SocialMotion::Restore(GetNode());
    messageData = {};
}

const TypeOf<SocialChatMessageView> SocialChatMessageView::type{
    "Features.Social.SocialChatMessageView",
    {Base<BaseChatMessageView>(), Field("reportBtn", &SocialChatMessageView::reportBtn)}};

void SocialChatMessageView::Setup(const net::SocketChatMessageModel& message) {
    BaseChatMessageView::Setup(message);
    // Compares with true because the flag is optional: a message of unknown owner can be reported,
    // in line with the side that the base class gives it.
    reportBtn->SetActive(message.isMyMessage != true);
}

const TypeOf<ReportMessageBtn> ReportMessageBtn::type{"Features.Social.ReportMessageBtn",
                                                      {Operation("Execute", &ReportMessageBtn::Execute)}};

// Static, with its own copy of the id, so it needs nothing from the row, which may be reused while
// the question is open.
Task<> ReportMessageBtn::ConfirmAndReport(std::string messageId) {
    if (!co_await ui::Popup_Message::Ask({.Content = Texts::Get("direct_chat.older.report_question")})) co_return;
    if (!co_await SocialServerManager::Get().ReportChat(messageId))
        co_return ui::Toast(Texts::Get("direct_chat.older.failed"));
    ui::Popup_Message::Show({.Content = Texts::Get("direct_chat.older.reported"),
                             .ConfirmButtonTitle = Texts::Get("direct_chat.older.understood"),
                             .ConfirmButtonAction = [] {}});
}

Node& ChatMessagePools::RentMessage(const std::string& rowTemplate, Node& parent) {
    // The pools serve one parent only. Such a copy isn't recorded, so ReturnMessage destroys it
    // later.
    if (&parent != messageParent_.Get()) return Templates::Build(rowTemplate, parent);
    const ui::RowHooks<Node> hooks{.release = {&parent, ResetOlderRow}, .canReuse = {&parent, IsOlderRowReusable}};
    auto& pool = messagePools_[rowTemplate];
    if (!pool) pool = Make<ui::ViewPool<Node>>(parent, rowTemplate, hooks);
    Node& row = pool->Take();
    // A reused row may still have its old place among its siblings, so it is moved to the end like
    // a new one.
    row.MakeLast();
    rentedMessages_.emplace_back(&row, pool.get());
    return row;
}

void ChatMessagePools::ReturnMessage(Node& row) {
    const auto rented = std::ranges::find(rentedMessages_, &row, [](const auto& entry) { return entry.first.Get(); });
    if (rented == rentedMessages_.end()) return row.Destroy();
    // The pool is taken from the record before the erase, which makes the iterator invalid.
    RowPool& pool = *rented->second;
    rentedMessages_.erase(rented);
    pool.Give(row);
}

void ChatMessagePools::TrimMessages(std::size_t maxRows) {
    // Rows that were destroyed elsewhere leave an empty reference, which the sort below would
    // otherwise follow.
    std::erase_if(rentedMessages_, [](const auto& entry) { return !entry.first; });
    // Sorts by place under the parent, as the order of renting may differ from it. With 53 rows
    // lent and a limit of 50, the three topmost go back.
    std::ranges::sort(rentedMessages_, {}, [](const auto& entry) { return entry.first->Index(); });
    while (rentedMessages_.size() > maxRows)
        ReturnMessage(*rentedMessages_.front().first);
}

}  // namespace social
