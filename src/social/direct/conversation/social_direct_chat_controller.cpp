/*
 * Keeps one direct conversation in step with the server. History pages, live events and a feed of
 * changes lead to Session's timeline, while known_ holds the matching server records by message
 * id. Apply and ApplyChange sort what arrives into Receive, Replace and Remove, which keep the two
 * together. The counters gaps_ and closedGaps_ tell whether messages may have been missed, and
 * nothing is marked read until they are level. Conversation state, server settings and refusals
 * meet in Availability, which decides whether the player can write.
 */
#include "social/direct/conversation/social_direct_chat_controller.h"

#include <span>

#include "engine/app/app.h"
#include "engine/device/texts.h"
#include "foundation/util/retry_pause.h"
#include "ui/toasts/failure_text.h"
#include "ui/toasts/toasts.h"

namespace social {

using namespace chat;
using engine::Task;
using engine::Texts;

void SocialDirectChatOutput::ShowChatSendingDisabled(const std::string& explanation) { ui::Toast(explanation); }

void SocialDirectChatOutput::ShowDeletedForMe(bool succeeded) {
    ShowChatToast(succeeded ? "direct_chat.toast.deleted_for_me" : "Global.Popup.Messages.Message.ChatDeleteFailed");
}

// The base is built before the members, so it reads mapper.me.Id before the mapper is moved into
// mapper_. The members follow in the header's order, which is why gateway_ is declared after the
// id, the API and the mapper it is built from.
SocialDirectChatController::SocialDirectChatController(int conversationId, DirectChatMessageMapper mapper,
                                                       DirectChatApi& api, DirectChatReceipts& receipts)
    : ChatConversation({PageSize, MaxTimelineItems}, {mapper.me.Id}, "[DirectChat] "),
      conversationId_(conversationId),
      mapper_(std::move(mapper)),
      api_(api),
      receipts_(receipts) {
    MessageActionsPresenter = {.CanDeleteOwnMessages = true, .CanDeleteMessagesForMe = true};
    SplitsLongTexts = true;
    KeepUnsentTextsAs(NameFor(conversationId));
    // Remember writes to known_ only, so this handler leaves the timeline alone.
    gateway_.MessageReceived.Add(this, &SocialDirectChatController::Remember);
    gateway_.Refused.Add(this, &SocialDirectChatController::OnRefused);
    // Receive can't mark messages while the game is in the background, so a change of the pause
    // state gives MarkRead another try. It checks the state itself.
    engine::App::paused.Add(this, [this](bool) { MarkRead(); });
}

// History

void SocialDirectChatController::ShowKept(const DirectChatMessages& messages) {
    // This closes no gap and sets no cursor, so in a fresh conversation the kept messages count as
    // possibly outdated: nothing is marked read, and a catch-up still loads the newest page.
    for (const auto& message : messages)
        Remember(message);
    Session.LoadNewestPage(mapper_.MapAll(messages));
}

DirectChatMessages SocialDirectChatController::NewestMessages() const {
    DirectChatMessages newest;
    // The timeline's end isn't the conversation's end here, and keeping it would pass old messages
    // off as the newest on the next visit.
    if (Session.HasNewerMessagesAvailable()) return newest;
    const ChatMessages& timeline = Session.Timeline();
    // span::last must not be asked for more than there is: a timeline of 12 gives 12, one of 200
    // gives 30. Messages without a server id take a place among these but are skipped, so fewer
    // may be returned.
    for (const auto& message : std::span(timeline).last(std::min<std::size_t>(timeline.size(), KeptNewestMessages)))
        if (message.ServerMessageId && known_.contains(message.ServerMessageId->Value))
            newest.push_back(known_.at(message.ServerMessageId->Value));
    return newest;
}

Task<> SocialDirectChatController::LoadNewestPage() { return CloseGap(FetchNewestPage()); }

Task<> SocialDirectChatController::FetchNewestPage() {
    // The map is ordered by id, so its last key is the newest message known before the request.
    const std::string knownBefore = known_.empty() ? "" : known_.rbegin()->first;
    ChatMessages page = co_await gateway_.LoadHistoryAsync(ChatHistoryQuery::Newest(Session.HistorySettings()));

    loadedUpTo_ = page.empty() ? "" : page.back().ServerMessageId->Value;
    // Set only once, so that reloading the newest page doesn't jump over changes the feed has yet
    // to deliver.
    if (!changesCursor_) changesCursor_ = {known_.contains(loadedUpTo_) ? known_.at(loadedUpTo_).created_time : ""};
    // What came live while the request was out may be newer than the page.
    for (auto live = known_.upper_bound(std::max(knownBefore, loadedUpTo_)); live != known_.end(); ++live)
        if (auto message = mapper_.Map(live->second)) page.push_back(std::move(*message));
    Session.LoadNewestPage(page);
}

Task<ChatPageNavigationResult> SocialDirectChatController::LoadPageAsync(ChatServerMessageId boundary,
                                                                         ChatHistoryDirection direction) {
    return direction == ChatHistoryDirection::Previous ? loadPrevious_.LoadPreviousAsync(std::move(boundary))
                                                       : loadNext_.LoadNextAsync(std::move(boundary));
}

Task<> SocialDirectChatController::CatchUpAsync() {
    // Counted before anything is fetched, so MarkRead holds back until a fetch succeeds.
    ++gaps_;
    return changesCursor_ ? CloseGap(FetchChanges()) : LoadNewestAsync();
}

Task<> SocialDirectChatController::CloseGap(Task<> fetching) {
    // Taken before the wait, because a fetch can't vouch for a gap that opens while it runs. If
    // this is gap 2 and a third opens meanwhile, closedGaps_ becomes 2, gaps_ is 3 and HasGap
    // stays true.
    const int gaps = gaps_;
    try {
        co_await fetching;
    } catch (const DirectChatApiException&) {
        KeepCatchingUp().Forget();
        throw;
    }
    // Fetches may finish out of order, and the maximum keeps an early one that ends late from
    // reopening a closed gap.
    closedGaps_ = std::max(closedGaps_, gaps);
    MarkRead();
}

Task<> SocialDirectChatController::KeepCatchingUp() {
    constexpr double kLongestPause = 30;
    // A failing CatchUpAsync calls this method again through CloseGap. The flag ends that inner
    // call at once, so a single loop runs.
    if (std::exchange(isCatchingUp_, true)) co_return;
    // Each round opens a new gap, and success closes all up to it: if gap 1 failed, a successful
    // retry is gap 2 and sets closedGaps_ to 2, which ends the loop.
    for (foundation::RetryPause pause(kLongestPause); isOnScreen.Alive() && HasGap();) {
        co_await pause.Next();
        co_await WarnOnFailure(CatchUpAsync(), "Conversation not caught up");
    }
    isCatchingUp_ = false;
}

void SocialDirectChatController::MarkRead() {
    if (IsSeen() && !engine::App::paused.IsOn() && !HasGap() && !known_.empty())
        receipts_.MarkRead(conversationId_, known_.rbegin()->first);
}

Task<> SocialDirectChatController::FetchChanges() {
    constexpr int kMaxPages = 50;
    DirectChatFeedCursor cursor = *changesCursor_;
    for (int pages = 0; pages < kMaxPages; ++pages) {
        const auto page = co_await api_.GetMessageChangesAsync(conversationId_, cursor);
        if (!page) break;
        for (const auto& message : page->results)
            ApplyChange(message);
        if (!page->next) break;
        // Moved on only after the whole page has been applied. If the third request fails, the
        // next catch-up starts there and doesn't repeat the first two.
        changesCursor_ = cursor = *page->next;
        if (!page->has_more) break;
    }
}

void SocialDirectChatController::ApplyChange(const DirectChatMessageDto& message) {
    // Deletions and changes to loaded messages go to Replace. Of the rest, only what is newer than
    // loadedUpTo_ was missed; an older message is passed over, since adding it would leave a hole
    // between it and the loaded ones.
    if (message.is_deleted || FindConfirmed(message.id))
        Replace(message);
    else if (DirectChatMessageIds::IsAfter(message.id, loadedUpTo_))
        Receive(message);
}

Task<bool> SocialDirectChatController::EnsureReplyTargetAsync(std::string id) {
    return loadQuoted_.LoadAsync(std::move(id));
}

// Live events

void SocialDirectChatController::Apply(const DirectChatEvent& event) {
    if (event.conversation_id != conversationId_) return;
    const bool isMine = event.player_id == mapper_.me.Id;
    if (event.Is(DirectChatEvent::MessageCreated) && event.message) {
        Receive(*event.message);
    } else if (event.Is(DirectChatEvent::MessageUpdated) && event.message) {
        DirectChatMessageDto updated = *event.message;
        updated.my_reaction = MyReactionTo(updated.id);  // both sides get the same event
        Replace(updated);
    } else if (event.Is(DirectChatEvent::MessageDeleted)) {
        Remove(event.message_ids);
    } else if (event.Is(DirectChatEvent::ReactionChanged)) {
        // The event's reaction_type belongs to whoever reacted. When that is the peer, our own
        // reaction is read from the timeline and only the counts come from the event.
        const std::string mine = isMine ? event.reaction_type : MyReactionTo(event.message_id);
        SetReactions(event.message_id, DirectChatMessageMapper::ReactionsOf(event.reaction_counts, mine));
    } else if (event.Is(DirectChatEvent::Receipt) && !isMine) {
        MovePeerPositions({event.last_read_id, event.last_delivered_id});
    }
}

void SocialDirectChatController::Remember(const DirectChatMessageDto& message) {
    if (!message.id.empty() && !message.is_deleted) known_[message.id] = message;
}

void SocialDirectChatController::Receive(const DirectChatMessageDto& message) {
    const auto mapped = mapper_.Map(message, gateway_.WaitingIdOf(message.client_msg_id));
    // Dropped before Remember, so that a message that can't be shown doesn't become the id
    // MarkRead sends.
    if (!mapped) return;
    Remember(message);
    Session.ReceiveLiveConfirmed(*mapped);
    Session.SortConfirmedByServerId();  // what was missed comes after what followed it
    if (!IsMine(*mapped)) MarkRead();
}

void SocialDirectChatController::Replace(const DirectChatMessageDto& message) {
    const auto mapped = mapper_.Map(message, gateway_.WaitingIdOf(message.client_msg_id));
    if (!mapped) return Remove({message.id});
    Remember(message);
    gateway_.NoteChange();
    Session.ReplaceConfirmed(*mapped);
}

void SocialDirectChatController::Remove(const Ids& ids) {
    gateway_.NoteChange();
    for (const std::string& id : ids) {
        // If the record stayed, FetchNewestPage could bring back a message that came and was
        // deleted during its request.
        known_.erase(id);
        if (!IsBlankText(id)) Session.RemoveConfirmed(ChatServerMessageId(id));
    }
}

std::string SocialDirectChatController::MyReactionTo(const std::string& id) const {
    const ChatMessage* message = FindConfirmed(id);
    return message ? message->Reactions.Mine : "";
}

void SocialDirectChatController::SetReactions(const std::string& id, ChatMessageReactions reactions) {
    // Both copies are updated because NewestMessages hands out the records, and the next visit
    // would otherwise start with old reactions.
    if (const auto record = known_.find(id); record != known_.end()) {
        record->second.reaction_counts = reactions.Counts;
        record->second.my_reaction = reactions.Mine;
    }
    if (const ChatMessage* message = FindConfirmed(id)) Session.ReplaceConfirmed(message->WithReactions(reactions));
}

// State

void SocialDirectChatController::MovePeerPositions(const DirectChatPositions& positions) {
    // Merged with the held positions rather than overwriting them, since OnRefused passes a state
    // without any. The event is raised only if the merge changed something.
    const DirectChatPositions furthest = peerPositions_.Furthest(positions);
    if (std::exchange(peerPositions_, furthest) != furthest) PeerPositionsChanged.Raise();
}

ChatMessageReceipt SocialDirectChatController::ReceiptOf(const ChatMessage& message) const {
    if (!message.ServerMessageId) return ChatMessageReceipt::None;
    const std::string& id = message.ServerMessageId->Value;
    // Read is tested first because a read message has been delivered too. With read at m5 and
    // delivered at m8, m4 is Read, m7 is Delivered and m9 is Sent.
    if (DirectChatMessageIds::IsAtOrBefore(id, peerPositions_.Read)) return ChatMessageReceipt::Read;
    if (DirectChatMessageIds::IsAtOrBefore(id, peerPositions_.Delivered)) return ChatMessageReceipt::Delivered;
    return ChatMessageReceipt::Sent;
}

void SocialDirectChatController::SetConversationState(const ConversationState& state) {
    // Remembered for OnRefused, because a refusal doesn't tell who ended the friendship.
    iEndedFriendship_ = state.iEndedFriendship;
    // The first reason that applies wins, so a deleted account hides a friendship that the player
    // ended. An empty explanation makes the conversation writable.
    if (state.peerDeleted)
        SetReadOnly(Texts::Get("direct_chat.account_is_deleted"));
    else if (state.iEndedFriendship)
        SetReadOnly(Texts::Get("friends.remove.done"));
    else
        SetReadOnly(state.isFriend ? "" : NotFriendsExplanation());
    MovePeerPositions(state.peerPositions);
}

void SocialDirectChatController::Configure(const DirectChatConfigurationDto& settings) {
    sendingEnabled_ = settings.feature_enabled;
    reactionsEnabled_ = settings.reactions_enabled;
    MaxMessageLength = settings.max_message_length;
    deleteBatchLimit_ = settings.hide_batch_limit;

    // Availability reads sendingEnabled_, so it must be asked after the new value is stored.
    const bool canWrite = Availability().IsSendingEnabled;
    MessageActionsPresenter.CanEditOwnMessages = canWrite && settings.editing_enabled;
    MessageActionsPresenter.CanReplyToMessages = canWrite;
    MessageActionsPresenter.CanReactToMessages = canWrite && settings.reactions_enabled;
    if (!canWrite) SuspendEditing();
    // Also covers the case where writing is allowed but editing is switched off, which the checks
    // on canWrite pass over.
    if (!MessageActionsPresenter.CanEditOwnMessages) CancelEditing();
    if (!canWrite) CancelReply();
}

std::string SocialDirectChatController::NotFriendsExplanation() const {
    const std::string name = mapper_.peer ? engine::Trimmed(mapper_.peer->Name) : "";
    return Texts::Get(name.empty() ? "direct_chat.not_friends" : "direct_chat.not_friends_with", {name});
}

void SocialDirectChatController::SetReadOnly(std::string explanation) {
    if (explanation == readOnlyExplanation_) return;
    readOnlyExplanation_ = std::move(explanation);
    if (IsReadOnly()) SuspendEditing();
    ReadOnlyChanged.Raise();
}

ChatSendingAvailability SocialDirectChatController::Availability() const {
    // The conversation's own reason goes before the server's switch, so a player who is no longer
    // a friend reads about that even while chat is turned off.
    if (IsReadOnly()) return ChatSendingAvailability::Disabled(readOnlyExplanation_);
    if (!sendingEnabled_) return ChatSendingAvailability::Disabled(Texts::Get("direct_chat.turned_off"));
    return ChatSendingAvailability::Enabled();
}

void SocialDirectChatController::OnRefused(const DirectChatApiException& refusal) {
    using Codes = DirectChatErrorCodes;
    Refused.Raise(refusal);
    if (refusal.Is(Codes::ChatInactive)) return;
    if (refusal.Is(Codes::ReactionsDisabled)) reactionsEnabled_ = false;
    // The timeline may still show a message the server no longer has, so the changes are fetched.
    // The failure toast below appears as well.
    if (refusal.Is(Codes::MessageNotFound)) WarnOnFailure(CatchUpAsync(), "Conversation not caught up").Forget();
    if (refusal.Is(Codes::NotFriends) || refusal.Is(Codes::PeerUnavailable))
        SetConversationState({.isFriend = false,
                              .iEndedFriendship = iEndedFriendship_,
                              .peerDeleted = refusal.Is(Codes::PeerUnavailable)});
    else if (refusal.Is(Codes::ChatDisabled))
        sendingEnabled_ = false;
    else if (refusal.Is(Codes::StickerNotOwned))
        return output_.ShowStickerNotOwned();
    else
        return ui::ToastFailure({.status = refusal.Status, .code = refusal.Code, .detail = refusal.Explanation});
    // Reached only after the state or the switch has been changed above, so Availability already
    // gives the new explanation.
    output_.ShowChatSendingDisabled(Availability().DisabledExplanation);
}

}  // namespace social
