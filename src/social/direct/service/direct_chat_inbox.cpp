/*
 * Keeps the list of conversations, their previews and unread counts in step with the server, fed
 * by paged syncs, single fetches and live events. DirectChatInbox decides what a piece of news
 * means, and the store writes it into chatList and notes in changed_ that there is something to
 * save. Commit then saves and announces the changes together, so it has to follow each group of
 * writes. DirectChatReceipts gathers the player's own marks and hands the server's answer back
 * through Accepted. changes_ counts the news of each conversation, which shows when an answer was
 * overtaken while it was awaited.
 */
#include "social/direct/service/direct_chat_inbox.h"

#include "account/user/user_model.h"
#include "foundation/data/data_manager.h"
#include "social/direct/conversation/direct_chat_gateway.h"

namespace social {

using engine::Json;
using engine::Task;

// Marks gather in waiting_ until the debounce is over, and the first one starts the timer. If
// message 5 and then message 8 are read within that time, Furthest keeps 8 and one request goes
// out.
void DirectChatReceipts::Mark(int conversationId, const DirectChatPositions& mark) {
    if (conversationId < 1) return;
    const DirectChatPositions& sent = sent_[conversationId];
    const bool isNews = DirectChatMessageIds::IsAfter(mark.Read, sent.Read) ||
                        DirectChatMessageIds::IsAfter(mark.Delivered, std::max(sent.Read, sent.Delivered));
    if (!isNews) return;
    const auto [waiting, isFirst] = waiting_.try_emplace(conversationId);
    waiting->second = waiting->second.Furthest(mark);
    if (isFirst) WarnOnFailure(SendAfterDebounce(conversationId), "Receipt not sent").Forget();
}

Task<> DirectChatReceipts::SendAfterDebounce(int conversationId) {
    co_await engine::RealSeconds(Debounce);
    // Mark starts this task right after adding the entry, so there is one to extract. Taking it
    // out lets a mark that comes during the request start a timer of its own.
    const DirectChatPositions marks = waiting_.extract(conversationId).mapped();
    const DirectChatPositions earlier = sent_[conversationId];
    // Recorded before the request, so that the same mark is not sent again while the answer is
    // awaited.
    sent_[conversationId] = earlier.Furthest(marks);
    // Reading includes delivery, so the delivered id is sent when it is ahead: with delivered 12
    // and read 8 both go out, with 8 and 8 just the read one.
    const std::string delivered = DirectChatMessageIds::IsAfter(marks.Delivered, marks.Read) ? marks.Delivered : "";
    try {
        if (const auto result = co_await api_.SendReceiptsAsync(conversationId, delivered, marks.Read))
            Accepted.Raise(conversationId, *result);
    } catch (const DirectChatApiException&) {
        // Taken back, so that the same mark counts as news again and a later call can send it. The
        // error goes on to the warning in Mark.
        sent_[conversationId] = earlier;
        throw;
    }
}

// The store

ChatCache* ChatManagerInboxStore::Find(int conversationId) const {
    const auto found = std::ranges::find(chatManager_->chatList, conversationId, &ChatCache::conversationId);
    return found == chatManager_->chatList.end() ? nullptr : found->get();
}

// Finding the room is enough to set changed_, even if the caller then writes the values it already
// had. An unknown conversation leaves the flag alone.
ChatCache* ChatManagerInboxStore::FindToChange(int conversationId) {
    ChatCache* room = Find(conversationId);
    changed_ |= room != nullptr;
    return room;
}

bool ChatManagerInboxStore::IsEmpty() const { return chatManager_->chatList.empty(); }

std::string ChatManagerInboxStore::RoomIdOf(int conversationId) const {
    const ChatCache* room = Find(conversationId);
    return room ? room->id : "";
}

std::string ChatManagerInboxStore::LastMessageId(int conversationId) const {
    const ChatCache* room = Find(conversationId);
    return room ? room->lastMessageId : "";
}

int ChatManagerInboxStore::TotalUnread() const {
    int total = 0;
    // Rooms without a server conversation or without messages add nothing to the total.
    for (const ChatRoom& room : chatManager_->chatList)
        if (room->conversationId > 0 && room->HasMessages()) total += room->notSeenMessagesCount.value_or(0);
    return total;
}

void ChatManagerInboxStore::Upsert(const DirectChatConversationDto& conversation) {
    const auto& peer = conversation.peer;
    // A deleted peer has no id, so the negated conversation id stands in: conversation 57 becomes
    // "-57", which can't clash with a positive player id.
    const std::string id = std::to_string(peer ? peer->id : -conversation.id);
    // The search goes by conversation, because the room's id changes from the peer's to the
    // negative one when the peer is deleted. Searching by id would miss the existing room.
    ChatCache* room = Find(conversation.id);
    if (!room) room = chatManager_->GetChat(id, "").get();

    // Has to be set before SetUnread below, which looks the room up by this number and also sets
    // changed_ for everything written here.
    room->conversationId = conversation.id;
    room->id = id;
    room->name = peer ? peer->profile_name : DirectChatMessageMapper::DeletedAccountName();
    // A blank avatar leaves the picture the room already has.
    if (peer && !engine::IsBlank(peer->avatar.current)) room->avatar = peer->avatar.current;
    room->profileTheme = peer ? account::ProfileThemeReader::ReadThemeName(peer->profile_theme) : "";
    room->lastReadId = conversation.last_read_id;
    room->lastDeliveredId = conversation.last_delivered_id;
    room->peerLastReadId = conversation.peer_last_read_id;
    room->peerLastDeliveredId = conversation.peer_last_delivered_id;
    room->peerDeleted = !peer;
    room->isFriend = peer && conversation.is_friend;
    // The player's own ending of the friendship is remembered on this side: by the room, or by
    // endedFriendships_ after Clear has removed the room. Being friends again switches it off.
    room->iEndedFriendship = !room->isFriend && (room->iEndedFriendship || endedFriendships_.contains(id));
    room->muted = conversation.muted;
    SetUnread(conversation.id, conversation.unread_count);
    // Without a last message an empty one is passed, which ShowPreview turns into the placeholder
    // dated with updated_time.
    ShowPreview(*room, conversation.last_message.value_or(DirectChatMessageDto()), conversation.updated_time);
}

// A deleted message or one without an id leaves the room with a placeholder and no lastMessageId.
// A time that can't be parsed becomes the present.
void ChatManagerInboxStore::ShowPreview(ChatCache& room, const DirectChatMessageDto& message,
                                        const std::string& fallbackTime) const {
    const bool isShown = !message.is_deleted && !message.id.empty();
    room.lastMessageId = isShown ? message.id : "";
    // Clears the old preview before it is filled, so that nothing of the previous message remains
    // in fields not set below.
    CachedMessage& preview = room.lastMessage = {};
    preview.id = isShown ? message.id : room.id;
    preview.message = isShown ? DirectChatMessageMapper::PreviewText(message) : ChatCache::noMessage;
    preview.dateTime =
        foundation::ParseDateTime(isShown ? message.created_time : fallbackTime).value_or(DirectChatNow());
    preview.sender = {.uuid = room.id, .profileName = room.name, .avatarId = room.avatar};
    if (!isShown) return;
    preview.isRead = true;
    preview.isMyMessage = message.sender_id == myId_();
    if (*preview.isMyMessage) preview.sender = {.uuid = std::to_string(myId_())};
}

void ChatManagerInboxStore::SetLastMessage(int conversationId, const DirectChatMessageDto& message) {
    if (ChatCache* room = FindToChange(conversationId)) ShowPreview(*room, message, "");
}

void ChatManagerInboxStore::AddUnread(int conversationId) {
    if (ChatCache* room = Find(conversationId)) SetUnread(conversationId, room->notSeenMessagesCount.value_or(0) + 1);
}

// This store keeps a bare count, so the list of unseen messages is emptied. Zero and negative
// counts are stored as no value, which readers take as 0.
void ChatManagerInboxStore::SetUnread(int conversationId, int unreadCount) {
    ChatCache* room = FindToChange(conversationId);
    if (!room) return;
    room->notSeenMessages.clear();
    room->notSeenMessagesCount = unreadCount > 0 ? std::optional(unreadCount) : std::nullopt;
}

// Positions move forward here, not back: with 20 already read, a late receipt for 15 changes
// nothing.
void ChatManagerInboxStore::SetOwnPositions(int conversationId, const DirectChatPositions& positions) {
    ChatCache* room = FindToChange(conversationId);
    if (!room) return;
    room->lastReadId = DirectChatMessageIds::Max(room->lastReadId, positions.Read);
    room->lastDeliveredId = DirectChatMessageIds::Max(room->lastDeliveredId, positions.Delivered);
}

void ChatManagerInboxStore::SetPeerPositions(int conversationId, const DirectChatPositions& positions) {
    ChatCache* room = FindToChange(conversationId);
    if (!room) return;
    room->peerLastReadId = DirectChatMessageIds::Max(room->peerLastReadId, positions.Read);
    room->peerLastDeliveredId = DirectChatMessageIds::Max(room->peerLastDeliveredId, positions.Delivered);
}

// Notes who was unfriended before the rooms go, because Upsert needs it when it builds them again.
// An empty list doesn't count as a change.
void ChatManagerInboxStore::Clear() {
    for (const ChatRoom& room : chatManager_->chatList)
        if (room->iEndedFriendship) endedFriendships_.insert(room->id);
    changed_ |= !chatManager_->chatList.empty();
    chatManager_->chatList.clear();
}

void ChatManagerInboxStore::Commit() {
    // The flag is cleared before the announcements, so a change made by a listener is kept for the
    // next Commit.
    if (!std::exchange(changed_, false)) return;
    chatManager_->UpdateChatListCache();
    foundation::Raise(OnGetChat());
    Committed.Raise();
}

std::optional<DirectChatFeedCursor> DataFieldDirectChatCursorStore::Load() const {
    const auto stored = Json::TryParse(foundation::Data<foundation::DirectChatInboxCursor>());
    if (!stored || !stored->IsMap()) return {};
    const auto saved = engine::FromJson<SavedCursor>(*stored);
    // A cursor saved for another player is ignored, as it would skip changes this player has not
    // received. Without a cursor the sync starts from the beginning.
    return saved.player_id == myId() ? saved.cursor : std::nullopt;
}

void DataFieldDirectChatCursorStore::Save(const DirectChatFeedCursor& cursor) const {
    foundation::SetData<foundation::DirectChatInboxCursor>(engine::ToJson(SavedCursor{myId(), cursor}).Text());
}

// The inbox

DirectChatInbox::DirectChatInbox(DirectChatApi& api, ChatManagerInboxStore& store, DirectChatReceipts& receipts,
                                 engine::Callback<int()> myId)
    : api_(api), store_(store), receipts_(receipts), myId_(std::move(myId)) {
    receipts.Accepted.Add(this, &DirectChatInbox::OnReceiptAccepted);
}

// A call during a running sync gets the same task and asks it for one more round, so its caller
// also waits for changes that the current round may have missed.
Task<bool> DirectChatInbox::SyncAsync() {
    if (syncing_ && !syncing_->Done())
        syncAgain_ = true;
    else
        syncing_ = SyncUntilSettled();
    return *syncing_;
}

Task<bool> DirectChatInbox::SyncUntilSettled() {
    bool succeeded = false;
    do {
        // Cleared before the round starts, so a request that comes in during it leads to another.
        // The result returned is that of the last round.
        syncAgain_ = false;
        succeeded = false;
        try {
            co_await SyncOnce();
            succeeded = true;
        } catch (const DirectChatApiException& error) {
            WarnOfFailure("Inbox not synced", error);
        }
        // Runs after a failure too, since earlier pages may already have changed rooms.
        store_.Commit();
    } while (syncAgain_);
    co_return succeeded;
}

Task<> DirectChatInbox::SyncOnce() {
    // A cursor without its rooms, as when they could not be read, would never bring them back.
    auto cursor = store_.IsEmpty() ? std::nullopt : cursors_.Load();
    // Without a cursor the server sends the whole list, so the old rooms are removed first;
    // otherwise those it no longer names would stay.
    if (!cursor) store_.Clear();
    for (int pages = 0; pages < MaxPagesPerSync; ++pages) {
        // A copy from before the request, against which each conversation is checked when the page
        // arrives.
        const auto asOf = changes_;
        const auto page = co_await api_.GetInboxChangesAsync(cursor.value_or(FeedBeginning()));
        if (!page) break;
        for (const auto& conversation : page->results) {
            const auto before = asOf.find(conversation.id);
            Take(conversation);
            // If the count was 3 before the request and is 4 now, news came in between and the
            // page may be older than that news. The conversation is then fetched by itself. One
            // with no entry counts as 0.
            if (changes_[conversation.id] != (before == asOf.end() ? 0 : before->second))
                RefreshAsync(conversation.id).Forget();
        }
        store_.Commit();
        co_await engine::EndOfFrame();  // or the stored cursor would run ahead of the rooms
        cursor = page->next;
        if (cursor) cursors_.Save(*cursor);
        if (!cursor || !page->has_more) break;
    }
}

// Besides storing the conversation, reports its last message as delivered if it is the peer's and
// lies beyond the delivered position. The open conversation is left out.
void DirectChatInbox::Take(const DirectChatConversationDto& conversation) {
    if (conversation.id < 1) return;
    store_.Upsert(conversation);
    const auto& last = conversation.last_message;
    if (!last || IsMine(*last) || OpenConversationId == conversation.id) return;
    if (DirectChatMessageIds::IsAfter(last->id, conversation.last_delivered_id))
        receipts_.MarkDelivered(conversation.id, last->id);
}

// The count goes up so that a sync page requested earlier isn't trusted over this answer. The
// store is committed before the event, because listeners look up the room in the list.
void DirectChatInbox::Accept(const DirectChatConversationDto& conversation) {
    ++changes_[conversation.id];
    Take(conversation);
    store_.Commit();
    ConversationAccepted.Raise(conversation);
}

Task<> DirectChatInbox::RefreshAsync(int conversationId) {
    try {
        constexpr int kMostQuestions = 3;
        std::optional<DirectChatConversationDto> conversation;
        // asOf starts at -1, which no count equals, so the server is asked at least once. If the
        // count goes from 4 to 5 during the request, it is asked again; if it then stays at 5, the
        // loop ends. The third answer is accepted in any case, so steady traffic can't keep this
        // going.
        for (int asked = 0, asOf = -1; asked < kMostQuestions && asOf != changes_[conversationId]; ++asked) {
            asOf = changes_[conversationId];
            conversation = co_await api_.GetConversationAsync(conversationId);
        }
        if (conversation) Accept(*conversation);
    } catch (const DirectChatApiException& error) {
        WarnOfFailure(fmt::format("Conversation {} not fetched", conversationId), error);
    }
}

/// However many events ask for it, the server is asked at once and then each second.
void DirectChatInbox::RefreshSoon(int conversationId) {
    outdated_.insert(conversationId);
    auto& refreshing = refreshing_[conversationId];
    if (!refreshing || refreshing->Done()) refreshing = RefreshWhileOutdated(conversationId);
}

Task<> DirectChatInbox::RefreshWhileOutdated(int conversationId) {
    constexpr double kPause = 1;
    // The mark is erased before the fetch, so an event that arrives during the fetch or the pause
    // sets it again and brings another round.
    while (outdated_.erase(conversationId) > 0) {
        co_await RefreshAsync(conversationId);
        co_await engine::RealSeconds(kPause);
    }
}

Task<> DirectChatInbox::ApplyAsync(DirectChatEvent event) {
    const int id = event.conversation_id;
    if (id < 1 || event.Is(DirectChatEvent::ReactionChanged)) co_return;
    // Counted before anything is decided, so requests under way notice even an event that leads to
    // a fetch.
    ++changes_[id];
    const std::string lastId = store_.LastMessageId(id);
    // When the last message is deleted, the one before it must become the preview. The store
    // doesn't hold it, so the server is asked.
    const bool losesLast = event.Is(DirectChatEvent::MessageDeleted) && std::ranges::count(event.message_ids, lastId);
    if (!store_.Has(id) || losesLast) co_return RefreshSoon(id);
    if (event.Is(DirectChatEvent::MessageCreated) && event.message)
        ApplyCreated(id, *event.message);
    else if (event.Is(DirectChatEvent::MessageUpdated) && event.message && event.message->id == lastId)
        store_.SetLastMessage(id, *event.message);
    else if (event.Is(DirectChatEvent::Receipt))
        ApplyReceipt(event);
    store_.Commit();
}

void DirectChatInbox::ApplyCreated(int conversationId, const DirectChatMessageDto& message) {
    // The same message can arrive by event and by sync. With 30 as the last one, another 30 or a
    // late 28 is dropped, and the unread count doesn't grow twice.
    if (message.is_deleted || !DirectChatMessageIds::IsAfter(message.id, store_.LastMessageId(conversationId))) return;
    store_.SetLastMessage(conversationId, message);
    // Having written in the conversation, the player counts as having read it up to that message.
    if (IsMine(message)) {
        store_.SetUnread(conversationId, 0);
        store_.SetOwnPositions(conversationId, {message.id, message.id});
    } else if (OpenConversationId != conversationId) {
        store_.AddUnread(conversationId);
        receipts_.MarkDelivered(conversationId, message.id);
    }
}

void DirectChatInbox::ApplyReceipt(const DirectChatEvent& event) {
    const int id = event.conversation_id;
    const DirectChatPositions positions{event.last_read_id, event.last_delivered_id};
    // A receipt from the peer moves the peer's positions and leaves the player's unread count
    // alone.
    if (event.player_id != myId_()) return store_.SetPeerPositions(id, positions);
    store_.SetOwnPositions(id, positions);
    // The player may have read elsewhere. With 30 as the last message, a read position of 30
    // clears the count; one of 25 leaves it, since how many of the rest are unread isn't known
    // here.
    if (!DirectChatMessageIds::IsAfter(store_.LastMessageId(id), positions.Read)) store_.SetUnread(id, 0);
}

// The server's count replaces the one kept by adding up events. Raising changes_ makes answers
// requested before this receipt be asked for again.
void DirectChatInbox::OnReceiptAccepted(int conversationId, const DirectChatReceiptResultDto& result) {
    ++changes_[conversationId];
    store_.SetOwnPositions(conversationId, {result.last_read_id, result.last_delivered_id});
    store_.SetUnread(conversationId, result.unread_count);
    store_.Commit();
}

}  // namespace social
