/*
 * Keeps one group's messages up to date, independently of any screen, by feeding the session from
 * the socket and from pages of the history. A sent message is added as pending under a client id
 * and is then confirmed by an acknowledgement, or by a page that holds its copy, or else marked as
 * failed. The server names no client ids, so the match goes by author and content. After a
 * reconnection or a long silence, `CatchUpAsync` compares the session with the newest page, which
 * also reveals deletions and a lost membership.
 */
#include "social/groups/chat/group_conversation.h"

#include "engine/device/texts.h"
#include "foundation/settings/player_name_localization.h"
#include "net/http/send_once.h"
#include "net/socket/socket_io_manager.h"
#include "social/groups/api/group_server_manager.h"
#include "social/groups/group_screens.h"
#include "social/groups/group_static_texts.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

namespace social::groups {

using namespace chat;
using engine::Task;

namespace {

constexpr int kMaxMessageLength = 500;

/// A notice in the middle of the chat, such as a new level.
ClanEventChatContent SetupMessage_SystemService(const std::string& message) {
    return {ClanEventKind::Unknown, {{"message", message}}};
}

ChatMessageContent ContentOf(const CachedMessage& message) {
    // A blank text would leave an empty bubble.
    const std::string text = IsBlankText(message.message) ? "…" : message.message;
    switch (WithStickerType(message).Type) {
    case MessageType::Sticker: return StickerChatContent(StickerIdOf(text));
    case MessageType::System:
    case MessageType::LevelUp: return SetupMessage_SystemService(text);
    default: return TextChatContent(text);
    }
}

}  // namespace

// True also when the message was already gone, so that the callers drop it from their lists just
// the same. The ids are taken by value, since they are needed after the wait.
Task<bool> ReportMessageMenu::Delete(std::string groupId, std::string messageId) {
    const auto reply = co_await GroupServerManager::Get().DeleteMessageGroup(messageId, groupId);
    const bool isDeleted = reply || reply.code == "not_found";  // perhaps by somebody else
    if (!isDeleted) ui::ToastFailure(reply);
    if (GroupManager* rooms = GroupManager::TryGet(); rooms && isDeleted) rooms->RemoveMessage(groupId, messageId);
    co_return isDeleted;
}

Task<> ReportMessageMenu::Report(std::string messageId) {
    const auto reply = co_await GroupServerManager::Get().ReportMessageGroup(messageId);
    if (!reply) co_return ui::ToastFailure(reply);
    GroupStaticTexts::Toast("RepoortMessageSuccessful");
}

GroupConversation::GroupConversation(std::string groupId)
    : ChatConversation({int(ChatManager::chunkSize), kMaxTimelineItems}, {std::atoi(ChatCache::MyId().c_str())},
                       "[GroupChat] "),
      groupId_(std::move(groupId)) {
    MaxMessageLength = kMaxMessageLength;
    KeepUnsentTextsAs(NameFor(groupId_));
    RegisterSocketIoEvents();
}

void GroupConversation::RegisterSocketIoEvents() {
    auto& socket = foundation::ServiceLocator::Find<net::SocketIOManager>();
    // The unanswered messages are collected at the moment of reconnection. What is sent over the
    // new link later isn't among them, so this catch-up can't mark it as failed.
    socket.OnConnected.AddEach(this, [this] {
        questionsAnswered_ = questionsAsked_;  // or lost with the link
        CatchUpAsync(Unanswered()).Forget();
    });
    socket.OnJoinRoom.AddEach(this, [this](const net::joinRoomsResponse&) {
        // Capped, because answers to joins that weren't asked for here arrive as well and would
        // otherwise run ahead of the questions.
        questionsAnswered_ = std::min(questionsAnswered_ + 1, questionsAsked_);
    });
    socket.OnGetChatGroup.AddEach(this, [this](const net::SocketGroupMessageModel& message, const std::string&) {
        if (message.GroupId == groupId_ && message.sender.uuid != ChatCache::MyId()) Receive(message);
    });
    socket.OnChatGroup.AddEach(this, [this](const std::string& room, const net::SocketGroupMessageModel& message) {
        if (room == groupId_) Acknowledge(message);
    });
    for (auto* notification : {&socket.OnNewMember, &socket.OnMemberLeft, &socket.OnGroupKiked,
                               &socket.OnGroupLeveledUp, &socket.OnGroupPlayerDonated})
        notification->AddEach(this, [this](const net::GroupEventResponse& event) {
            if (std::to_string(event.GroupId()) == groupId_) Receive(MessageOfEvent(event));
        });
}

// Without a given client id, one is derived from the server's, so 88 becomes "server:88". With
// one, the result can take the place of the pending message that has it.
ChatMessage GroupConversation::Map(const CachedMessage& message, std::optional<ChatClientMessageId> clientId) {
    // A message without an id still needs one that tells it from the others.
    const std::string id = IsBlankText(message.id) ? ClientMessageIdProvider.Create().Value : message.id;
    // The mapped content holds only the text, so the picture is kept here for `GiftOf`.
    if (message.Type == MessageType::Donation) giftPictures_[id] = message.image;
    ChatMetadata metadata = ChatSentTime::At(message.dateTime);
    const auto add = [&](const char* key, const std::string& value) {
        if (!IsBlankText(value)) metadata.emplace_back(key, value);
    };
    add(ChatMessageMetadata::SENDER_NAME_KEY, foundation::DisplayName(message.sender.profileName));
    add(ChatMessageMetadata::AVATAR_ID_KEY, message.sender.avatarId);
    const bool isMine = message.isMyMessage.value_or(message.sender.uuid == ChatCache::MyId());
    const ChatParticipantId author =
        isMine ? CurrentParticipantId() : ChatParticipantId{std::atoi(message.sender.uuid.c_str())};
    return ChatMessage::Confirmed(ChatServerMessageId(id), clientId.value_or(ChatClientMessageId("server:" + id)),
                                  author, ContentOf(message), std::move(metadata));
}

ChatMessages GroupConversation::MapAll(const std::vector<CachedMessage>& messages) {
    ChatMessages mapped;
    for (const CachedMessage& message : messages)
        mapped.push_back(Map(message));
    return mapped;
}

/// The newest page. What was sent as the link broke, or as the game ended, keeps its client id there. So it meets its
/// pending copy, or isn't given back.
ChatMessages GroupConversation::MapNewest(const std::vector<CachedMessage>& messages) {
    ChatMessages unanswered = Unanswered(), mapped;
    const auto expect = [&](const auto& isNext) {
        for (const UnsentText& text : Unsent())
            if (text.After && text.ClientId && isNext(text.After->Value))
                unanswered.push_back(
                    ChatMessage::Pending(*text.ClientId, CurrentParticipantId(), TextChatContent(text.Text)));
    };
    // An unsent text becomes a candidate only after the message it once followed, or from the
    // start if that one isn't in the page. So an older message with the same text isn't mistaken
    // for it. If "ok" was written after message 5 and the page has own messages "ok" as 4 and 6,
    // then 6 gets its client id and 4 doesn't.
    expect([&](const std::string& id) { return !std::ranges::count(messages, id, &CachedMessage::id); });
    for (const CachedMessage& message : messages) {
        // A message already confirmed in the session is left out, or it would use up a pending one
        // with the same text.
        const auto copy = FindConfirmed(message.id) ? unanswered.end() : CopyOf(message, unanswered);
        if (copy == unanswered.end()) {
            mapped.push_back(Map(message));
        } else {
            mapped.push_back(Map(message, copy->ClientMessageId));
            // Each candidate is matched once, so two equal texts need two messages in the page.
            unanswered.erase(copy);
        }
        expect([&](const std::string& id) { return id == message.id; });
    }
    return mapped;
}

std::string GroupConversation::GiftOf(const std::string& messageId) const {
    const auto found = giftPictures_.find(messageId);
    return found == giftPictures_.end() ? "" : found->second;
}

// History

void GroupConversation::ShowKept(const std::vector<CachedMessage>& messages) {
    Session.LoadNewestPage(MapNewest(messages));
}

void GroupConversation::Receive(const CachedMessage& message) { Session.ReceiveLiveConfirmed(Map(message)); }

Task<ChatPageNavigationResult> GroupConversation::LoadPageAsync(ChatServerMessageId boundary,
                                                                ChatHistoryDirection direction) {
    // There is nothing newer to fetch, as the socket and `CatchUpAsync` keep the newest end
    // complete.
    if (direction == ChatHistoryDirection::Next) co_return ChatPageNavigationResult::FromCache();
    co_return co_await loadPrevious_.LoadPreviousAsync(std::move(boundary));
}

Task<ChatMessages> GroupConversation::LoadHistoryAsync(ChatHistoryQuery query) {
    const std::string offset = query.OffsetMessageId ? query.OffsetMessageId->Value : "";
    auto page = co_await GroupServerManager::Get().ListChats({groupId_, offset, query.Limit});
    if (!page) throw std::runtime_error(page.text);
    const auto messages = ChatHistoryModelGroup(groupId_, *page);
    // Only the newest page can hold what is still unanswered, so older pages are mapped without
    // matching.
    co_return offset.empty() ? MapNewest(messages) : MapAll(messages);
}

Task<> GroupConversation::LoadNewestPage() {
    const ChatMessages page = co_await LoadHistoryAsync(ChatHistoryQuery::Newest(Session.HistorySettings()));
    Session.LoadNewestPage(page);
}

Task<> GroupConversation::CatchUpAsync(ChatMessages sentBefore) {
    // Taken before the request. A message that comes in during the wait is therefore not judged by
    // a page that may be older than it.
    const ChatMessages shown = Session.Timeline();
    auto answer = co_await GroupServerManager::Get().ListChats({groupId_});
    // Repeats after a lost answer, but not after a refusal with a reason, which is taken as the
    // end of the membership.
    while (!answer && !net::IsReasonedRefusal(answer)) {
        co_await engine::RealSeconds(net::OpenCall::kQuestionPause);
        answer = co_await GroupServerManager::Get().ListChats({groupId_});
    }
    if (net::IsReasonedRefusal(answer)) co_return HandleMembershipLost();
    if (!answer) co_return;

    const ChatMessages page = MapNewest(ChatHistoryModelGroup(groupId_, *answer));
    const auto isShown = [this](const ChatMessage& message) { return FindConfirmed(message.ServerMessageId->Value); };
    // If the page overlaps what is shown, it is joined to it. Without a common message there may
    // be a gap between the two, so the page replaces the timeline.
    if (std::ranges::any_of(page, isShown))
        Session.LoadHistoryPage(page, ChatHistoryDirection::Next, {.reachedNewestBoundary = true});
    else
        Session.LoadNewestPage(page);
    RemoveDeleted(shown, page);
    // What was sent as the link broke is in the page, or has never arrived.
    for (const ChatMessage& message : sentBefore)
        Session.MarkPendingFailed(message.ClientMessageId);
}

/// It ended on another phone, or while this one slept.
void GroupConversation::HandleMembershipLost() {
    for (const ChatMessage& message : Unanswered())
        Session.MarkPendingFailed(message.ClientMessageId);
    ui::Toast(engine::Texts::Get("groups.chat.left"));
    ForgetGroup(std::atoi(groupId_.c_str()));
}

/// Removes what the newest page should hold and doesn't.
void GroupConversation::RemoveDeleted(const ChatMessages& shown, const ChatMessages& newestPage) {
    // A page shorter than the page size is the whole history, so whatever it lacks is gone.
    // Otherwise judging starts at the first message found in it, as earlier ones may just be too
    // old. With a page size of 3, shown 1, 2, 3, 4 and a page of 2, 4, 5, message 1 stays and 3 is
    // removed.
    bool isCovered = std::ssize(newestPage) < Session.PageSize();
    for (const ChatMessage& message : shown) {
        if (!message.ServerMessageId) continue;
        const bool isThere = std::ranges::count(newestPage, message.ServerMessageId, &ChatMessage::ServerMessageId) > 0;
        isCovered |= isThere;
        if (isCovered && !isThere) Session.RemoveConfirmed(*message.ServerMessageId);
    }
}

// Writing

Task<> GroupConversation::SendTypedTextAsync(std::string text) {
    Send(text, TextChatContent(text));
    co_return;
}

Task<> GroupConversation::SendStickerAsync(int, std::string, std::string stickerSlug) {
    Send(std::string(StickerPrefix) + stickerSlug + "#", StickerChatContent(stickerSlug));
    co_return;
}

void GroupConversation::Send(const std::string& text, ChatMessageContent content) {
    auto& socket = foundation::ServiceLocator::Find<net::SocketIOManager>();
    // Without a link nothing is added to the session. A typed text goes back to the player, while
    // a sticker is simply not sent.
    if (!socket.Connected) {
        ui::Toast(ui::PresentTrouble().text);
        if (std::holds_alternative<TextChatContent>(content)) GiveBack(text);
        return;
    }
    socket.Emit("chat", engine::ToJson(GroupChatModel{text, groupId_}));
    // A text that was given back earlier and is now sent again keeps its first client id.
    const auto sentBeforeAs = TakeIdOfReturned(text);
    const auto message = ChatMessage::Pending(sentBeforeAs ? *sentBeforeAs : ClientMessageIdProvider.Create(),
                                              CurrentParticipantId(), std::move(content), ChatSentTime::Now());
    Session.AddPending(message);
    SeeArrive(message).Forget();
}

// The socket tells of no refusal. The history does, or it has the message, once the server has come to it: it answers
// what the socket brings in its order.
Task<> GroupConversation::SeeArrive(ChatMessage message) {
    constexpr double kSecondsToAnswer = 15, kLongestWait = 120;
    co_await engine::RealSeconds(kSecondsToAnswer);
    const auto awaits = [this, id = message.ClientMessageId] { return Session.Awaits(id); };
    if (!awaits()) co_return;
    auto& socket = foundation::ServiceLocator::Find<net::SocketIOManager>();
    // Joining the room again serves as a question. As the server answers in order, its reply means
    // that it has dealt with the message, too, and that the history can be relied on.
    socket.Emit("join_rooms", {{"rooms", engine::Json::Array({std::atoi(groupId_.c_str())})}});
    const int question = ++questionsAsked_;
    // Replies carry no number, so they are counted: the third question is answered once three
    // replies are in. The wait also ends when the message is settled in another way.
    const auto isKnown = [this, awaits, question] { return questionsAnswered_ >= question || !awaits(); };
    auto known = engine::Until({this, isKnown});
    co_await engine::WhenAny(known, engine::RealSeconds(kLongestWait));
    // Checked once more, as the wait may have ended with the acknowledgement. Only this message is
    // handed over, so no other pending one is marked as failed.
    if (awaits()) co_await CatchUpAsync({message});
}

ChatMessages GroupConversation::Unanswered() const {
    ChatMessages messages = Session.Timeline();
    std::erase_if(messages, [](const ChatMessage& message) {
        return message.DeliveryState != ChatMessageDeliveryState::Pending;
    });
    return messages;
}

ChatMessages::iterator GroupConversation::CopyOf(const CachedMessage& message, ChatMessages& unanswered) {
    // An unset `isMyMessage` counts as another's, so callers must have it set for own messages.
    if (message.isMyMessage != true) return unanswered.end();
    return std::ranges::find(unanswered, ContentOf(message), &ChatMessage::Content);
}

// An acknowledgement names no message. It takes the oldest unanswered one with its text, so that a lost message stays
// unanswered, and else the oldest of all, since the server may have changed the text. Where nothing is unanswered, the
// player has written on another phone.
void GroupConversation::Acknowledge(const CachedMessage& message) {
    CachedMessage mine = message;
    // Set by hand because the acknowledgement can only concern the player, and because `CopyOf`
    // and `Map` go by it.
    mine.isMyMessage = true;
    ChatMessages unanswered = Unanswered();
    if (unanswered.empty()) return Receive(mine);
    const auto copy = CopyOf(mine, unanswered);
    Session.AddOrReconcileConfirmed(Map(mine, (copy == unanswered.end() ? unanswered.begin() : copy)->ClientMessageId));
}

// Expects confirmed messages only, as the server id is dereferenced. Stops at the first failure,
// which `Delete` has already reported: the earlier ones stay removed, and the toast of success is
// left out.
Task<> GroupConversation::DeleteMessagesAsync(ChatMessages messages, bool) {
    for (const ChatMessage& message : messages) {
        const ChatServerMessageId& id = *message.ServerMessageId;
        if (!co_await ReportMessageMenu::Delete(groupId_, id.Value)) co_return;
        Session.RemoveConfirmed(id);
    }
    GroupStaticTexts::Toast("DeleteMessageSuccessful");
}

}  // namespace social::groups
