/*
 * Merges history pages, live messages and the player's own unconfirmed messages into one timeline.
 * The set of confirmed server ids mirrors the confirmed messages in it, and inserting into that
 * set is how duplicates are noticed, so both must change together. A confirmed message takes the
 * place of the unconfirmed one with its client id. Two flags record whether the timeline reaches
 * the newest message; they decide whether a live message is appended or only announced as
 * available. Trimming at either end removes confirmed messages only, and trimming the newest ones
 * changes the flags.
 */
#include "chat/application/chat_session.h"

#include <ranges>

namespace chat {
namespace {

bool IsConfirmed(const ChatMessage& message) { return message.ServerMessageId.has_value(); }

bool IsPending(const ChatMessage& message) { return message.DeliveryState == ChatMessageDeliveryState::Pending; }

// Clan events are passed over even when they have a server id, so the newest id given out below is
// never that of a clan event.
bool CanBeBoundary(const ChatMessage& message) { return IsConfirmed(message) && !message.AsClanEvent(); }

void RequireHistoryMessage(const ChatMessage& message) {
    if (!IsConfirmed(message)) throw std::invalid_argument("History messages must have a server id.");
}

// The predicate holds a view of the id, so the text must outlive the search.
auto WithServerId(std::string_view id) {
    return [id](const ChatMessage& message) { return IsConfirmed(message) && message.ServerMessageId->Value == id; };
}

}  // namespace

ChatHistorySettings::ChatHistorySettings(int newestPageLimit, int maxTimelineItems)
    : NewestPageLimit(newestPageLimit), MaxTimelineItems(maxTimelineItems) {
    if (newestPageLimit < 1) throw std::out_of_range("Newest page limit must be positive.");
    if (maxTimelineItems < 1) throw std::out_of_range("Max timeline items must be positive.");
}

// Failed messages stay in the timeline but don't count as being sent.
bool ChatSession::IsSending() const { return std::ranges::any_of(timeline_, IsPending); }

bool ChatSession::Awaits(const ChatClientMessageId& clientMessageId) const {
    return std::ranges::any_of(timeline_, [&](const ChatMessage& message) {
        return !IsConfirmed(message) && message.ClientMessageId == clientMessageId;
    });
}

const ChatMessage* ChatSession::FindConfirmed(std::string_view serverMessageId) const {
    const auto found = std::ranges::find_if(timeline_, WithServerId(serverMessageId));
    return found == timeline_.end() ? nullptr : &*found;
}

// False for an id that is not in the timeline, unlike HasConfirmedAfter, which then looks at the
// whole timeline.
bool ChatSession::HasConfirmedBefore(const ChatServerMessageId& messageId) const {
    const auto found = std::ranges::find_if(timeline_, WithServerId(messageId.Value));
    return found != timeline_.end() && std::any_of(timeline_.begin(), found, CanBeBoundary);
}

bool ChatSession::HasConfirmedAfter(const ChatServerMessageId& messageId) const {
    const auto found = std::ranges::find_if(timeline_, WithServerId(messageId.Value));
    return std::any_of(found == timeline_.end() ? timeline_.begin() : found + 1, timeline_.end(), CanBeBoundary);
}

std::optional<ChatServerMessageId> ChatSession::TryGetNewestConfirmedMessageId() const {
    const auto found = std::find_if(timeline_.rbegin(), timeline_.rend(), CanBeBoundary);
    return found == timeline_.rend() ? std::nullopt : found->ServerMessageId;
}

// Messages still being sent survive, failed ones don't. With both flags down, the next live
// message that nobody awaits is not appended but only marks newer messages as available.
void ChatSession::Clear() {
    ++generation_;
    KeepOnlyPending();
    containsNewestMessageInTimeline_ = false;
    hasNewerMessagesAvailable_ = false;
    Cleared.Raise();
    Changed.Raise();
}

void ChatSession::LoadNewestPage(const ChatMessages& messages) {
    // Checked before anything changes, so a bad page throws and leaves the session as it was.
    std::ranges::for_each(messages, RequireHistoryMessage);
    // Has to be worked out before the timeline is cut down. An empty page for an empty timeline
    // with nothing newer raises no event.
    const bool changed = hasNewerMessagesAvailable_ || !messages.empty() || !timeline_.empty();
    KeepOnlyPending();
    DropPendingCopiesOf(messages);

    ChatMessages page;
    // Pages run from oldest to newest, so the end is kept: of 50 messages with a page size of 30,
    // the first 20 are left out.
    const auto kept = std::min<std::ptrdiff_t>(std::ssize(messages), PageSize());
    for (auto message = messages.end() - kept; message != messages.end(); ++message)
        if (confirmedServerMessageIds_.insert(*message->ServerMessageId).second) page.push_back(*message);
    // The page goes in front, so messages still being sent stay at the end.
    timeline_.insert(timeline_.begin(), page.begin(), page.end());
    SetReachesNewest(true);
    if (changed) Changed.Raise();
}

void ChatSession::LoadHistoryPage(const ChatMessages& messages, ChatHistoryDirection direction,
                                  const ChatNextPageOptions& next) {
    std::ranges::for_each(messages, RequireHistoryMessage);
    // The merge can change the flag without adding a message, and listeners must hear of that too.
    const bool hadNewer = hasNewerMessagesAvailable_;
    DropPendingCopiesOf(messages);
    const bool merged = direction == ChatHistoryDirection::Previous ? MergeOlder(messages) : MergeNewer(messages, next);
    if (merged || hadNewer != hasNewerMessagesAvailable_) Changed.Raise();
}

bool ChatSession::MergeOlder(const ChatMessages& page) {
    ChatMessages fresh;
    for (auto& message : page)
        if (confirmedServerMessageIds_.insert(*message.ServerMessageId).second) fresh.push_back(message);
    timeline_.insert(timeline_.begin(), fresh.begin(), fresh.end());

    bool trimmed = false;
    // Makes room at the newest end, since the reader is moving towards older messages. If A B C P
    // is one too long and P is unconfirmed, P is passed over and C erased, which leaves A B P.
    for (auto position = timeline_.end(); IsTooLong() && position != timeline_.begin();) {
        if (!IsConfirmed(*--position)) continue;
        position = Erase(position);
        trimmed = true;
    }
    // The newest messages are gone now, and a live message appended here would hide the gap.
    if (trimmed) SetReachesNewest(false);
    return trimmed || !fresh.empty();
}

bool ChatSession::MergeNewer(const ChatMessages& page, const ChatNextPageOptions& next) {
    Position position = timeline_.end();
    // The page belongs right after the boundary message, or at the start when that is no longer in
    // the timeline.
    if (next.afterBoundaryMessageId) {
        position = ConfirmedAt(*next.afterBoundaryMessageId);
        position = position == timeline_.end() ? timeline_.begin() : position + 1;
    }
    // Messages that are already known are a better guide than the boundary; the last of them in
    // the page decides.
    for (auto& message : page)
        if (const auto known = ConfirmedAt(*message.ServerMessageId); known != timeline_.end()) position = known + 1;

    // From the newest to the oldest, so that the page fits around the messages that are known.
    bool changed = false;
    // With A C in the timeline and the page A B C D, the position starts behind C. D goes there, C
    // is found, B is inserted before C, and A is found, which gives A B C D.
    for (auto message = page.rbegin(); message != page.rend(); ++message) {
        const bool isNew = confirmedServerMessageIds_.insert(*message->ServerMessageId).second;
        // Both branches give a fresh iterator, as an insertion can invalidate the old one.
        position = isNew ? timeline_.insert(position, *message) : ConfirmedAt(*message->ServerMessageId);
        changed |= isNew;
    }
    // Must be asked before trimming, which removes the excess that it reports.
    changed |= IsTooLong();
    TrimOldest();
    // When neither option is set, the flags stay as they are; when both are, having reached the
    // newest wins.
    if (next.reachedNewestBoundary || next.newerMessagesMayBeAvailable) SetReachesNewest(next.reachedNewestBoundary);
    return changed;
}

void ChatSession::AddPending(ChatMessage message) {
    if (IsConfirmed(message)) throw std::invalid_argument("Pending messages cannot have a server id.");
    // Sending again under the same client id replaces the earlier attempt and moves the message to
    // the end.
    if (const auto failed = PendingAt(message.ClientMessageId); failed != timeline_.end()) Erase(failed);
    timeline_.push_back(std::move(message));
    Changed.Raise();
}

void ChatSession::AddOrReconcileConfirmed(ChatMessage message) {
    if (!IsConfirmed(message)) throw std::invalid_argument("Confirmed messages must have a server id.");
    // The server's response and the live event may both bring the message; whichever comes second
    // changes nothing.
    if (!confirmedServerMessageIds_.insert(*message.ServerMessageId).second) return;
    // The confirmed message takes over the place of the unconfirmed one, so it doesn't jump in the
    // timeline.
    if (const auto pending = PendingAt(message.ClientMessageId); pending != timeline_.end())
        *pending = std::move(message);
    else
        timeline_.push_back(std::move(message));
    TrimOldest();
    Changed.Raise();
}

void ChatSession::MarkPendingFailed(const ChatClientMessageId& clientMessageId) {
    const auto pending = PendingAt(clientMessageId);
    // A repeated report of the same failure raises no second SendingFailed.
    if (pending == timeline_.end() || pending->DeliveryState == ChatMessageDeliveryState::Failed) return;
    *pending = pending->MarkFailed();
    // Handlers get a copy, because one that changes the timeline could move or erase the original.
    SendingFailed.Raise(ChatMessage(*pending));
    Changed.Raise();
}

void ChatSession::RemoveFailed(const ChatClientMessageId& clientMessageId) {
    const auto failed = PendingAt(clientMessageId);
    // A message that is still being sent can't be removed this way.
    if (failed == timeline_.end() || failed->DeliveryState != ChatMessageDeliveryState::Failed) return;
    Erase(failed);
    Changed.Raise();
}

void ChatSession::ReceiveLiveConfirmed(ChatMessage message) {
    RequireHistoryMessage(message);
    if (confirmedServerMessageIds_.contains(*message.ServerMessageId)) return;
    const bool isAwaited = PendingAt(message.ClientMessageId) != timeline_.end();
    const bool isFull = std::ssize(timeline_) >= historySettings_.MaxTimelineItems;
    // Adding to a full timeline would trim its oldest messages. While isReadingBack gives true,
    // the session stops following the newest ones instead, and this message is only announced.
    if (!isAwaited && isFull && isReadingBack.Alive() && isReadingBack()) containsNewestMessageInTimeline_ = false;
    // An awaited message is taken in even when the timeline doesn't reach the newest, because it
    // replaces its unconfirmed copy. Others are not stored, and only the first of them raises
    // Changed.
    if (containsNewestMessageInTimeline_ || isAwaited)
        AddOrReconcileConfirmed(std::move(message));
    else if (!std::exchange(hasNewerMessagesAvailable_, true))
        Changed.Raise();
}

void ChatSession::RemoveConfirmed(const ChatServerMessageId& serverMessageId) {
    const ChatServerMessageId id = serverMessageId;  // it may be the message's own
    const auto found = ConfirmedAt(id);
    const bool isShown = found != timeline_.end();
    if (isShown) Erase(found);
    // Raised even when the message isn't in the timeline, and after it has been erased when it
    // was.
    Removed.Raise(id);
    if (isShown) Changed.Raise();
}

void ChatSession::ReplaceConfirmed(ChatMessage message) {
    if (!IsConfirmed(message)) throw std::invalid_argument("Replacement messages must have a server id.");
    const auto found = ConfirmedAt(*message.ServerMessageId);
    if (found == timeline_.end()) return;
    *found = std::move(message);
    Changed.Raise();
}

void ChatSession::SortConfirmedByServerId() {
    auto confirmed = timeline_ | std::views::filter(IsConfirmed);
    if (std::ranges::is_sorted(confirmed, {}, &ChatMessage::ServerMessageId)) return;
    // A filtered view has no random access, so the messages are sorted in a copy and then moved
    // back into the places of the confirmed ones.
    ChatMessages sorted(confirmed.begin(), confirmed.end());
    std::ranges::sort(sorted, {}, &ChatMessage::ServerMessageId);
    std::ranges::move(sorted, confirmed.begin());
    // Puts messages still being sent last: 3 P 1 has become 1 P 3 and now becomes 1 3 P. Failed
    // messages keep their place among the confirmed ones.
    std::ranges::stable_partition(timeline_, std::not_fn(IsPending));
    Changed.Raise();
}

void ChatSession::KeepOnlyPending() {
    // Failed messages go as well, not just confirmed ones.
    std::erase_if(timeline_, std::not_fn(IsPending));
    confirmedServerMessageIds_.clear();
}

// Finds failed messages too, so callers that care check the delivery state themselves.
ChatSession::Position ChatSession::PendingAt(const ChatClientMessageId& clientMessageId) {
    return std::ranges::find_if(timeline_, [&](const ChatMessage& message) {
        return !IsConfirmed(message) && message.ClientMessageId == clientMessageId;
    });
}

ChatSession::Position ChatSession::ConfirmedAt(const ChatServerMessageId& serverMessageId) {
    return std::ranges::find_if(timeline_, WithServerId(serverMessageId.Value));
}

ChatSession::Position ChatSession::Erase(Position position) {
    // An id left in the set would make the message count as known when a page brings it again, and
    // it would be left out. It has to be read before the message is erased.
    if (position->ServerMessageId) confirmedServerMessageIds_.erase(*position->ServerMessageId);
    return timeline_.erase(position);
}

// The server can't give unconfirmed messages back, so trimming spares them.
void ChatSession::TrimOldest() {
    // The timeline can stay too long when only unconfirmed messages are left.
    for (auto position = timeline_.begin(); IsTooLong() && position != timeline_.end();)
        position = IsConfirmed(*position) ? Erase(position) : position + 1;
}

// A message whose confirmation was lost comes back in a page, and must not stand twice.
void ChatSession::DropPendingCopiesOf(const ChatMessages& page) {
    for (auto& message : page)
        if (const auto pending = PendingAt(message.ClientMessageId); pending != timeline_.end()) Erase(pending);
}

// Sets the flags as opposites; Clear is the place where both are false.
void ChatSession::SetReachesNewest(bool reaches) {
    containsNewestMessageInTimeline_ = reaches;
    hasNewerMessagesAvailable_ = !reaches;
}

}  // namespace chat
