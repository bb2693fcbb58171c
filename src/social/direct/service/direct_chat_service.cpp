/*
 * Ties the socket, inbox, receipts, presence and open conversations of the one-to-one chat into
 * one unit that can be started and stopped. Live events pass from the socket to the inbox and then
 * to outside listeners, and are dropped while the service is stopped. The unread total follows the
 * store's commits, or the server's summary when nothing newer has come in. isActive_ gates events,
 * requests and the retry loop, so it is set before the first request goes out and cleared before
 * the socket closes. Conversations sit in one map and outlast their screen while they still have
 * something to send.
 */
#include "social/direct/service/direct_chat_service.h"

#include "chat/screen/chat_screen_parts.h"
#include "engine/app/app.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/retry_pause.h"
#include "social/direct/list/btn_private_chat.h"
#include "social/friends/add_friend_requester_service.h"
#include "social/page/social_page_controller.h"

namespace social {

using engine::Task;
using foundation::Data;

Task<> DirectChatConfiguration::LoadAsync() {
    if (const auto settings = co_await api_.GetConfigurationAsync()) Current = *settings;
    Changed.Raise();
}

void DirectChatConfiguration::Learn(const DirectChatApiException& refusal) {
    using Codes = DirectChatErrorCodes;
    // A refusal for another reason, such as NotFriends, matches no pair, so the settings stay as
    // they are and Changed is not raised.
    for (const auto& [code, flag] : {std::pair(Codes::ChatDisabled, &Current.feature_enabled),
                                     std::pair(Codes::StickersDisabled, &Current.stickers_enabled),
                                     std::pair(Codes::ReactionsDisabled, &Current.reactions_enabled),
                                     std::pair(Codes::EditingDisabled, &Current.editing_enabled)}) {
        if (!refusal.Is(code)) continue;
        *flag = false;
        Changed.Raise();
    }
}

// The address and token are handed over as functions, so the socket reads the values of the moment
// and not those from construction.
DirectChatService::DirectChatService(ChatManager& chatManager)
    : Store(chatManager, {this, &DirectChatService::MyId}),
      Socket([] { return Data<foundation::SocketIP>(); }, [] { return Data<foundation::AccessToken>(); }) {
    Store.Committed.Add(this, [this] { SetTotalUnread(Store.TotalUnread()); });
    // The id has to be kept here because MyId falls back on it. Presence is forgotten on a
    // disconnect, so each greeting subscribes again.
    Socket.Connected.Add(this, [this](const DirectChatConnectedEvent& greeting) {
        greetedId_ = greeting.data;
        FriendsPresence.Resubscribe();
    });
    Socket.ChatEventReceived.Add(this, &DirectChatService::OnChatEvent);
    Socket.ResyncRequired.Add(this, &DirectChatService::OnResyncRequired);
    Socket.Disconnected.Add(&FriendsPresence, &DirectChatFriendsPresence::Forget);
    Socket.EventReceived.Add(&FriendsPresence, &DirectChatFriendsPresence::Apply);
    FriendsPresence.Changed.Add(this, [this] { presenceChanged.Raise(); });
    Configuration.Changed.Add(this, &DirectChatService::OnConfigurationChanged);
    engine::App::focused.Add(this, &DirectChatService::OnFocusChanged);
    engine::App::quitting.Add(this, &DirectChatService::Stop);
}

void DirectChatService::OnRetire() {
    isActive_ = false;
    // The conversations were made with Receipts, so they go before it is retired.
    conversations_.clear();
    Socket.Close();
    Inbox.Retire();
    Receipts.Retire();
}

void DirectChatService::Start() {
    // A second Start does nothing. The flag must be up before the loading below, because CanSend
    // refuses requests while the service is neither active nor finishing.
    if (std::exchange(isActive_, true)) return;
    LoadSettingsAndSummary();
    Socket.OpenAsync();
    // The names are read again at each start, unless an earlier load is still running.
    if (!stickersLoading_ || stickersLoading_->Done())
        stickersLoading_ = WarnOnFailure(LoadStickerNames(), "Sticker names not loaded");
}

void DirectChatService::Stop() {
    isActive_ = false;
    // Whether something was on its way is settled now. CanSend then stays true only until
    // IsSending turns false, so a stopped service falls silent by itself.
    isFinishing_ = IsSending();
    // Without this, time spent stopped would count as time away at the next return of focus.
    leftAt_.reset();
    Socket.Close();
    FriendsPresence.Forget();
}

bool DirectChatService::IsSending() const {
    return std::ranges::any_of(conversations_, [](const auto& entry) { return entry.second->IsSending(); });
}

// Takes the first source that holds a positive number. atoi gives 0 for empty or non-numeric text,
// which moves on to the next one; the result is 0 until some source knows the player.
int DirectChatService::MyId() const {
    for (const std::string& text : {Data<foundation::ID>(), ChatCache::MyId()})
        if (const int id = std::atoi(text.c_str()); id > 0) return id;
    return greetedId_;
}

// A second tap on the same player while the chat is opening is ignored; a tap on another player
// stops the first opening.
void DirectChatService::OpenChat(BtnPrivateChatDto with) {
    if (opening_ && !opening_->Done()) {
        if (openingWith_ == with.PlayerId) return;
        opening_->Stop();  // the newer tap counts
    }
    openingWith_ = with.PlayerId;
    opening_ = BtnPrivateChat::Execute(*this, std::move(with));
}

Task<bool> DirectChatService::ShowConversation(int conversationId) {
    // The cheap question comes first: one conversation, and the whole feed only if the room is
    // still unknown after that.
    if (!Store.Has(conversationId)) co_await Inbox.RefreshAsync(conversationId);
    if (!Store.Has(conversationId)) co_await Inbox.SyncAsync();
    const std::string room = Store.RoomIdOf(conversationId);
    // Looked up after the waits, since the page may have closed in the meantime.
    const SocialPageController* page = SocialPageController::Find();
    if (room.empty() || !page) co_return false;
    co_return co_await page->GetNode().FindBelow<InitializeChatList_SocialService>()->OpenRoom(room);
}

// Conversations

SocialDirectChatController& DirectChatService::OpenConversation(const ChatCache& room) {
    const int id = room.conversationId;
    Inbox.OpenConversationId = id;
    // Indexing leaves an empty slot until the controller is made below. IsSending dereferences the
    // slots, so nothing in between may call it.
    auto& conversation = conversations_[id];
    if (conversation) return *conversation;

    DirectChatMessageMapper mapper{.me = {MyId(), Data<foundation::ProfileName>(), Data<foundation::AvatarID>()},
                                   .peerTheme = room.profileTheme,
                                   .stickerSlugOfName = {this, &DirectChatService::StickerSlugOf}};
    // A room's id is the peer's player id as text. For a deleted player the mapper gets no peer.
    if (!room.peerDeleted) mapper.peer = {std::atoi(room.id.c_str()), room.name, room.avatar};
    conversation = engine::Make<SocialDirectChatController>(id, std::move(mapper), Api, Receipts);
    conversation->Refused.Add(&Configuration, &DirectChatConfiguration::Learn);
    // The peer's id is copied because the room is only a reference and the handler runs much
    // later. When the server says the two are no longer friends, the friendship is ended here too
    // and the room is fetched again.
    conversation->Refused.Add(this, [this, id, peer = std::atoi(room.id.c_str())](const auto& refusal) {
        if (!refusal.Is(DirectChatErrorCodes::NotFriends)) return;
        foundation::ServiceLocator::Find<AddFriendRequesterService>().EndFriendship(peer);
        Inbox.RefreshAsync(id).Forget();
    });
    conversation->Session.SendingFailed.Add(this, [this](const chat::ChatMessage&) { ShowRoomsAnew(); });
    conversation->ShowKept(newestMessages_[id]);
    return *conversation;
}

// Keeps the newest messages for the next opening. A conversation that is still sending stays in
// the map until a later close finds it idle or the service retires.
void DirectChatService::CloseConversation(int conversationId) {
    // Another conversation may have been opened already; its mark must not be wiped.
    if (Inbox.OpenConversationId == conversationId) Inbox.OpenConversationId.reset();
    const auto found = conversations_.find(conversationId);
    if (found == conversations_.end()) return;
    SocialDirectChatController& conversation = *found->second;
    conversation.PutAway();
    newestMessages_[conversationId] = conversation.NewestMessages();
    if (!conversation.IsSending()) conversations_.erase(found);
}

std::string DirectChatService::UnsentTextIn(int conversationId) const {
    const auto open = conversations_.find(conversationId);
    if (open != conversations_.end() && open->second->IsSending()) return "";
    // One that was on its way as the game ended may have arrived if there are newer messages.
    const std::string newest = Store.LastMessageId(conversationId);
    // For example, a text written after message 50 is returned while 50 is the newest, and passed
    // over once 51 has come. A text with no message before it counts regardless.
    for (const auto& unsent : chat::ChatConversation::KeptUnder(SocialDirectChatController::NameFor(conversationId)))
        if (unsent.ClientId && (!unsent.After || newest == unsent.After->Value)) return unsent.Text;
    return "";
}

void DirectChatService::ForgetMessages(int conversationId) {
    newestMessages_.erase(conversationId);
    // The check keeps the index from creating an empty slot, which IsSending would then
    // dereference.
    if (conversations_.contains(conversationId)) conversations_[conversationId]->Session.Clear();
}

Task<std::optional<DirectChatPort::HistoryPage>> DirectChatService::GetMessages(int conversationId, int limit,
                                                                                std::string cursor) {
    try {
        // An answer without a body counts as an empty last page. Only a DirectChatApiException
        // gives nullopt, so callers can tell a failure from an empty history.
        const auto page = (co_await Api.GetMessagesAsync(conversationId, {limit, cursor}))
                              .value_or(DirectChatPageDto<DirectChatMessageDto>());
        HistoryPage history{.hasNext = !page.next.empty()};
        for (const auto& message : page.results)
            history.results.push_back({message.id, message.is_deleted});
        co_return history;
    } catch (const DirectChatApiException&) {
        co_return std::nullopt;
    }
}

// The ids go out in one request; nothing here splits them by HideBatchLimit.
Task<bool> DirectChatService::HideMessages(int conversationId, std::vector<std::string> messageIds) {
    try {
        co_await Api.HideMessagesAsync(conversationId, messageIds);
        co_return true;
    } catch (const DirectChatApiException&) {
        co_return false;
    }
}

Task<bool> DirectChatService::SetMutedAsync(int conversationId, bool muted) {
    try {
        // An answer without a conversation still counts as success, but then the inbox is not
        // updated.
        if (const auto conversation = co_await Api.SetMutedAsync(conversationId, muted)) Inbox.Accept(*conversation);
        co_return true;
    } catch (const DirectChatApiException& error) {
        WarnOfFailure("Mute not changed", error);
        co_return false;
    }
}

// Staying in step

void DirectChatService::OnChatEvent(const DirectChatEvent& event) {
    if (!isActive_) return;
    // The inbox takes its own copy of the event, so the work may go on after the socket's
    // reference has gone.
    Inbox.ApplyAsync(event).Forget();
    ChatEventReceived.Raise(event);
}

void DirectChatService::OnResyncRequired() {
    if (!isActive_) return;
    Inbox.SyncAsync().Forget();
    ResyncRequired.Raise();
}

void DirectChatService::OnFocusChanged(bool hasFocus) {
    // Comes before the check because CountUnread acts only while the service is stopped; an active
    // one asks through LoadSettingsAndSummary.
    if (hasFocus) CountUnread();
    if (!isActive_) return;
    // Losing focus stores the time; gaining it takes the time out again, so one absence causes at
    // most one resync. Focus gained with no stored time, as after a Stop, does nothing more.
    const auto leftAt = std::exchange(leftAt_, hasFocus ? std::nullopt : std::optional(DirectChatNow()));
    if (!hasFocus || !leftAt || DirectChatNow() - *leftAt < AwayLongEnough) return;
    LoadSettingsAndSummary();
    OnResyncRequired();
}

void DirectChatService::LoadSettingsAndSummary() {
    WarnOnFailure(Configuration.LoadAsync(), "Configuration not loaded").Forget();
    unreadQuestion_.Ask();
}

void DirectChatService::OnConfigurationChanged() {
    ShowRoomsAnew();  // the list of chats shows whether the chat is turned off
    // A load that is waiting between tries counts as running, so a quick stop and start does not
    // set off a second loop.
    const bool isLoading = reactionTypesLoading_ && !reactionTypesLoading_->Done();
    if (isActive_ && IsFeatureEnabled() && Configuration.Current.reactions_enabled && reactionTypes_.empty() &&
        !isLoading)
        reactionTypesLoading_ = LoadReactionTypes();
}

void DirectChatService::ShowRoomsAnew() { foundation::Raise(OnGetChat(), this); }

Task<> DirectChatService::LoadReactionTypes() {
    constexpr double kLongestPause = 60;
    // The condition is checked again after each pause, so stopping the service or turning
    // reactions off ends the loop. The next change of configuration can begin it anew.
    for (foundation::RetryPause pause(kLongestPause); isActive_ && Configuration.Current.reactions_enabled;
         co_await pause.Next()) {
        try {
            const auto types = co_await Api.GetReactionTypesAsync();
            // Leads to the pause as well, not straight to another request.
            if (!types) continue;
            reactionTypes_ = *types;
            // Types with equal priority keep the server's order.
            std::ranges::stable_sort(reactionTypes_, {}, &DirectChatReactionTypeDto::priority);
            co_return ReactionTypesChanged.Raise();
        } catch (const DirectChatApiException& error) {
            WarnOfFailure("Reaction types not loaded", error);
        }
    }
}

void DirectChatService::CountUnread() {
    if (!isActive_) countAgain_.Ask();
}

// False only for a failure that is worth another try; a final refusal counts as answered.
Task<bool> DirectChatService::RefreshSummary() {
    const int before = totalUnread_;
    try {
        const auto summary = co_await summaries_.GetSummaryAsync();
        // If the total was 5 when asked and an event made it 6 during the wait, the answer is
        // dropped.
        if (summary && totalUnread_ == before) SetTotalUnread(summary->total_unread);  // else a live event knows better
    } catch (const DirectChatApiException& error) {
        WarnOfFailure("Unread summary not loaded", error);
        co_return !error.IsRetryable();
    }
    co_return true;
}

void DirectChatService::SetTotalUnread(int total) {
    // A total below zero is shown as 0, and listeners hear only of a real change: -2 after 0
    // raises nothing.
    total = std::max(0, total);
    if (std::exchange(totalUnread_, total) != total) TotalUnreadChanged.Raise(total);
}

Task<> DirectChatService::LoadStickerNames() {
    const auto inventory = engine::Make<chat::GeneralPurposeChatStickerInventoryProvider>(
        engine::Callback<bool()>(this, &DirectChatService::IsActive));
    // Stickers without a name are skipped, and of two with the same name the later one wins. Names
    // from earlier loads stay.
    for (const auto stickers = co_await inventory->LoadAsync(); const auto& sticker : stickers)
        if (!chat::IsBlankText(sticker.CurrencyName)) stickerSlugsByName_[sticker.CurrencyName] = sticker.StickerSlug;
}

// Empty for an unknown name, which includes any name asked for before the load is done.
std::string DirectChatService::StickerSlugOf(const std::string& name) const {
    const auto found = stickerSlugsByName_.find(name);
    return found == stickerSlugsByName_.end() ? "" : found->second;
}

}  // namespace social
