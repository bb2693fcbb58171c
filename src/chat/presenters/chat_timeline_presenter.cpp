/*
 * Turns a session's timeline into rows and keeps a window of them in step with a list. RowsOf
 * pairs messages with local sent times and adds day separators; PresentRow then makes the texts,
 * ids and flags. RowsOf also gathers the writers' names that reply quotes fall back on, so it has
 * to run first. The incremental presenter remembers the rows on show. Refreshing, paging and
 * revealing each pick a stretch of rows, and all end in ApplyWindow, which stores the new window
 * and sends the list the difference.
 */
#include "chat/presenters/chat_timeline_presenter.h"

#include <ranges>

#include "engine/device/texts.h"
#include "engine/kernel/enums.h"
#include "foundation/util/utility.h"

namespace chat {
namespace {

using engine::Texts;
using foundation::DateTime;
using Day = std::chrono::sys_days;
using Item = ChatTimelineItemPresentation;

// Expects local time; a UTC time near midnight could fall on the wrong day.
Day DayOf(DateTime local) { return std::chrono::floor<std::chrono::days>(local); }
Day Today() { return DayOf(foundation::ToLocal(foundation::Utility::GetDateTimeUtc())); }

// Nothing when the entry is missing or can't be parsed. Such a message gets no time text and no
// separator of its own.
std::optional<DateTime> LocalSentTime(const ChatMessage& message) {
    const std::string* text = message.FindMetadata(ChatSentTime::Key);
    const auto time = text ? foundation::ParseDateTime(*text) : std::nullopt;
    if (!time) return {};
    return foundation::ToLocal(*time);
}

std::string DayLabel(Day day) {
    const Day today = Today();
    if (day == today) return Texts::Get("chat.time.today");
    // A day in the future gives a negative difference and so falls through to the plain date.
    if ((today - day).count() == 1) return Texts::Get("chat.time.yesterday");
    const auto date = foundation::ToSolarDate(day);
    const std::string label = fmt::format("{} {}", date.day, Texts::Get("chat.month." + std::to_string(date.month)));
    // The year is added only when it isn't the current one of the solar calendar.
    return date.year == foundation::ToSolarDate(today).year ? label : fmt::format("{} {}", label, date.year);
}

std::string DaySeparatorId(Day day) {
    // The array size counts the closing zero, so 11 - 1 keeps the ten characters of the date. The
    // id comes from the date and not from the label, so it stays the same when "today" becomes
    // "yesterday".
    return "day:" + foundation::FormatDateTime(day).substr(0, std::size("yyyy-MM-dd") - 1);
}

Item DaySeparator(Day day) {
    Item item;
    item.ViewId = DaySeparatorId(day);
    item.Kind = ChatTimelineItemKind::ClanEvent;
    item.Text = DayLabel(day);
    return item;
}

/// -1 when there is none.
int FindIndex(const ChatTimelineItems& items, const std::string& viewId) {
    const auto found = std::ranges::find(items, viewId, &Item::ViewId);
    return found == items.end() ? -1 : int(found - items.begin());
}

int FindRow(const ChatTimelineRows& rows, const std::string& serverMessageId) {
    const auto found = std::ranges::find_if(rows, [&](const ChatTimelineRow& row) {
        // Separators have no message and pending messages no server id, so both are tested before
        // the value is read.
        return row.message && row.message->ServerMessageId && row.message->ServerMessageId->Value == serverMessageId;
    });
    return found == rows.end() ? -1 : int(found - rows.begin());
}

/// Also finds a pending row that has been confirmed since.
int FindRow(const ChatTimelineRows& rows, const Item& shown) {
    // A row shown as pending has only its client id, which the confirmed message still carries, so
    // the search below finds it under either state.
    if (!shown.ServerMessageId.empty()) return FindRow(rows, shown.ServerMessageId);
    const auto found = std::ranges::find_if(rows, [&](const ChatTimelineRow& row) {
        // RowsOf gives every row without a message a sent time, so it can be read here unchecked.
        if (shown.IsDaySeparator()) return !row.message && DaySeparatorId(DayOf(*row.sent)) == shown.ViewId;
        return row.message && row.message->ClientMessageId.Value == shown.ClientMessageId;
    });
    return found == rows.end() ? -1 : int(found - rows.begin());
}

// The first confirmed message that isn't a clan event, in the direction of the iterators; reverse
// ones give the newest.
template <class Iterator> std::optional<ChatServerMessageId> FirstBoundary(Iterator begin, Iterator end) {
    const auto found = std::find_if(begin, end, [](const Item& item) {
        return item.Kind != ChatTimelineItemKind::ClanEvent && !item.ServerMessageId.empty();
    });
    if (found == end) return {};
    return ChatServerMessageId(found->ServerMessageId);
}

}  // namespace

std::string SentTimeText(DateTime local) {
    // Whole calendar days, not spans of 24 hours: a message from 23:59 is a day old at 00:01.
    const auto age = (Today() - DayOf(local)).count();
    // Skips the ten characters of the date and the separator after it, then takes five. A sender's
    // clock that runs ahead gives a negative age and is shown as a time, too.
    if (age <= 0) return foundation::FormatDateTime(local).substr(std::size("yyyy-MM-dd"), std::size("HH:mm") - 1);
    if (age == 1) return Texts::Get("chat.time.yesterday");
    if (age < 7) return Texts::Get("chat.time.days", {std::to_string(age)});
    // The divisions round down: 13 days are 1 week, 34 days 4 weeks, and 35 days 1 month.
    if (age < 35) return Texts::Get("chat.time.weeks", {std::to_string(age / 7)});
    return Texts::Get("chat.time.months", {std::to_string(age / 30)});
}

ChatMessageActionsPresentation ChatMessageActionsPresenter::Present(const ChatMessage& message,
                                                                    ChatParticipantId currentParticipantId) const {
    // Without a server id there is nothing that the server could act on, and clan events offer no
    // actions.
    if (!message.ServerMessageId || message.AsClanEvent()) return {};
    const bool isMine = message.AuthorId == currentParticipantId;
    // Reporting has no switch and depends only on the author. Editing also needs text content,
    // because EditText throws for anything else.
    return {.CanReply = CanReplyToMessages,
            .CanReact = CanReactToMessages,
            .CanDeleteForMe = CanDeleteMessagesForMe,
            .CanReport = !isMine,
            .CanEdit = isMine && CanEditOwnMessages && message.AsText(),
            .CanDelete = CanDeleteAnyMessage || (isMine && CanDeleteOwnMessages)};
}

void ScrollToBottomPresenter::Present(ChatViewportState state) const {
    // Standing still hides the button as well, even far from the newest message.
    if (!state.IsAtNewestMessage && state.Movement == ChatViewportMovement::Downward)
        outputPort.ShowScrollToBottomButton();
    else
        outputPort.HideScrollToBottomButton();
}

std::string ClanEventMessagePresenter::Present(const ClanEventChatContent& content) {
    auto parameter = [&](const char* key, const char* missing = "?") -> std::string {
        const auto found = content.Parameters.find(key);
        return found == content.Parameters.end() || found->second.empty() ? missing : found->second;
    };
    // The empty default matters here: with "?" a missing sentence would not be blank and would be
    // shown as the event's text.
    if (content.Kind == ClanEventKind::Unknown && !IsBlankText(parameter("message", ""))) return parameter("message");
    const std::string key = "chat.event." + engine::EnumName(content.Kind) + "ClanEventTextFactory";
    if (!Texts::Has(key)) return Texts::Get("chat.event.UnknownEventText");
    // The texts pick their parameters by position, so this order must match them. An event that
    // lacks one shows "?" in its place if its text uses it.
    return Texts::Get(key, {parameter("player_name"), parameter("days"), parameter("level"), parameter("item_id")});
}

ChatTimelinePresentation ChatTimelinePresenter::Present(const ChatSession& session,
                                                        ChatParticipantId currentParticipantId) {
    ChatTimelinePresentation presentation{.HasNewerMessagesAvailable = session.HasNewerMessagesAvailable()};
    for (const ChatTimelineRow& row : RowsOf(session))
        presentation.Items.push_back(PresentRow(row, currentParticipantId));
    return presentation;
}

ChatTimelineRows ChatTimelinePresenter::RowsOf(const ChatSession& session) {
    // Names are gathered over the whole timeline before any row is presented, so a quote can name
    // a writer who appears only further down. The last name that isn't empty wins, and clearing
    // keeps names of another session out.
    writersById_.clear();
    for (auto& message : session.Timeline()) {
        const std::string* name = message.FindMetadata(ChatMessageMetadata::SENDER_NAME_KEY);
        if (name && !name->empty()) writersById_[message.AuthorId.Value] = *name;
    }
    ChatTimelineRows rows;
    std::set<Day> days;  // a sender's wrong clock must not give two rows one id
    for (auto& message : session.Timeline()) {
        const auto sent = LocalSentTime(message);
        // insert reports true only for a new day: messages of the 21st, 20th and 21st get two
        // separators, and the third message none.
        if (sent && options_.separateDays && days.insert(DayOf(*sent)).second) rows.push_back({nullptr, sent});
        // The row points at the session's message, so rows must be used up before the timeline
        // changes.
        rows.push_back({&message, sent});
    }
    return rows;
}

Item ChatTimelinePresenter::PresentMessage(const ChatMessage& message, ChatParticipantId currentParticipantId) const {
    // Doesn't gather names; a quote without one uses those of the latest RowsOf.
    return PresentRow({&message, LocalSentTime(message)}, currentParticipantId);
}

Item ChatTimelinePresenter::PresentRow(const ChatTimelineRow& row, ChatParticipantId currentParticipantId) const {
    if (!row.message) return DaySeparator(DayOf(*row.sent));
    const ChatMessage& message = *row.message;
    Item item{actionsPresenter_.Present(message, currentParticipantId)};
    item.ClientMessageId = message.ClientMessageId.Value;
    if (message.ServerMessageId) item.ServerMessageId = message.ServerMessageId->Value;
    item.ViewId = message.ServerMessageId ? "server:" + item.ServerMessageId : "client:" + item.ClientMessageId;

    if (auto* text = message.AsText()) {
        item.Text = text->Text;
    } else if (auto* sticker = message.AsSticker()) {
        item.Kind = ChatTimelineItemKind::Sticker;
        item.StickerId = sticker->StickerId;
    } else {
        // The content has three kinds, so whatever is neither text nor sticker must be a clan
        // event, and the pointer below isn't null.
        item.Kind = ChatTimelineItemKind::ClanEvent;
        item.Text = ClanEventMessagePresenter::Present(*message.AsClanEvent());
    }

    item.AuthorId = message.AuthorId.Value;
    item.IsMine = message.AuthorId == currentParticipantId;
    item.SenderName = SenderNameOf(message);
    if (auto* theme = message.FindMetadata(ChatMessageMetadata::SENDER_THEME_KEY)) item.SenderTheme = *theme;
    const std::string* avatar = message.FindMetadata(ChatMessageMetadata::AVATAR_ID_KEY);
    // The author's id stands in only for a missing entry; an empty one is passed on as it is.
    item.AvatarId = avatar ? *avatar : std::to_string(item.AuthorId);

    if (row.sent) item.TimeText = SentTimeText(*row.sent);
    item.IsPending = message.DeliveryState == ChatMessageDeliveryState::Pending;
    item.IsFailed = message.DeliveryState == ChatMessageDeliveryState::Failed;
    item.IsEdited = message.IsEdited;
    if (message.Reply) item.Reply = PresentReply(*message.Reply);
    item.Reactions = PresentReactions(message.Reactions);
    item.MyReaction = message.Reactions.Mine;
    // The provider is asked only about the player's own confirmed messages, and only while it is
    // alive.
    if (item.IsMine && message.ServerMessageId && options_.receiptProvider.Alive())
        item.Receipt = options_.receiptProvider(message);
    return item;
}

ChatReplyPresentation ChatTimelinePresenter::PresentReply(const ChatMessageReply& reply) const {
    ChatReplyPresentation quote{.ServerMessageId = reply.MessageId ? reply.MessageId->Value : "",
                                .SenderName = reply.AuthorName,
                                .Excerpt = reply.Excerpt,
                                .IsUnavailable = reply.IsUnavailable};
    // A name inside the quote comes first. The lookup helps with quotes that carry just the
    // author's id.
    if (quote.SenderName.empty() && reply.AuthorId && writersById_.contains(*reply.AuthorId))
        quote.SenderName = writersById_.at(*reply.AuthorId);
    if (quote.Excerpt.empty() && reply.IsSticker) quote.Excerpt = Texts::Get("chat.sticker");
    return quote;
}

std::vector<ChatReactionPresentation> ChatTimelinePresenter::PresentReactions(
    const ChatMessageReactions& reactions) const {
    const auto& labelOf = options_.reactionLabelProvider;
    std::vector<ChatReactionPresentation> chips;
    for (auto& [slug, count] : reactions.Counts)
        chips.push_back({slug, labelOf.Alive() ? labelOf(slug) : slug, count, slug == reactions.Mine});
    std::sort(chips.begin(), chips.end(),
              [](auto& a, auto& b) { return std::tie(b.Count, a.Slug) < std::tie(a.Count, b.Slug); });
    return chips;
}

void IncrementalChatTimelinePresenter::Refresh(const ChatSession& session, ChatParticipantId currentParticipantId,
                                               ChatRefreshOptions options) {
    const auto rows = timelinePresenter_.RowsOf(session);
    ChatTimelineItems target;
    // While the player reads further up, only rows already on show are presented again. New
    // messages stay out of the window, and rows that have left the timeline drop out.
    if (!options.scrollToBottom && !isAtBottom_)
        for (auto& shown : visibleItems_)
            if (const int index = FindRow(rows, shown); index >= 0)
                target.push_back(timelinePresenter_.PresentRow(rows[index], currentParticipantId));
    // Also true for an empty target, so this covers the list at the bottom, a requested scroll,
    // the first refresh, and a window whose messages are all gone. Each gets the newest rows.
    if (std::ranges::all_of(target, &Item::IsDaySeparator))
        target = PresentAll(RowsEndingAt(rows, int(rows.size())), currentParticipantId);

    ApplyWindow(session, rows, std::move(target),
                options.scrollToBottom ? ChatViewportRetention::DeferToBottomScroll
                                       : ChatViewportRetention::PreserveVisibleAnchor);
    // Comes after ApplyWindow, so the list already has the newest rows when it is told to scroll
    // to them.
    if (options.scrollToBottom) ScrollToBottom(options.animatedScroll);
}

void IncrementalChatTimelinePresenter::Navigate(const ChatSession& session, ChatParticipantId currentParticipantId,
                                                ChatHistoryDirection direction,
                                                ChatPageNavigationResult navigationResult) {
    // RowsBeside reads the last visible row, so an empty window has to stop here.
    if (!navigationResult.PageAvailable() || visibleItems_.empty()) return;
    const auto rows = timelinePresenter_.RowsOf(session);
    ApplyWindow(session, rows, PresentAll(RowsBeside(rows, direction), currentParticipantId));
}

ChatTimelineItems IncrementalChatTimelinePresenter::ComingItems(const ChatSession& session,
                                                                ChatParticipantId currentParticipantId,
                                                                ChatHistoryDirection direction) const {
    if (visibleItems_.empty()) return {};
    const auto rows = timelinePresenter_.RowsOf(session);
    auto coming = PresentAll(RowsBeside(rows, direction), currentParticipantId);
    // Works out the window that Navigate would show and keeps only the rows not yet on show; the
    // window itself stays as it is.
    std::erase_if(coming, [this](const Item& item) { return FindIndex(visibleItems_, item.ViewId) >= 0; });
    return coming;
}

std::span<const ChatTimelineRow> IncrementalChatTimelinePresenter::RowsBeside(const ChatTimelineRows& rows,
                                                                              ChatHistoryDirection direction) const {
    int end = 0;
    if (direction == ChatHistoryDirection::Next) {
        const int last = FindRow(rows, visibleItems_.back());
        // With the last visible row at 49 and pages of 20, the end is 70, so rows 50 to 69 come
        // in. If that row has left the timeline, the window goes to the newest end.
        end = last < 0 ? int(rows.size()) : last + pageSize_ + 1;
    } else {
        // A separator moves up with its day's older messages, so the first message tells where the window is.
        const auto first = std::ranges::find_if_not(visibleItems_, &Item::IsDaySeparator);
        const int index = first == visibleItems_.end() ? 0 : FindRow(rows, *first);
        // With the first message at 30 and pages of 20 the window starts at 10. A message that
        // wasn't found gives -1, which ends up at 0.
        const int start = std::max(0, index - pageSize_);
        // Starting at 1 would leave the topmost separator alone outside the window, so it is taken
        // in as well.
        const bool onlySeparatorIsLeft = start == 1 && !rows.front().message;
        end = (onlySeparatorIsLeft ? 0 : start) + ActiveItemCap();
    }
    return RowsEndingAt(rows, end);
}

bool IncrementalChatTimelinePresenter::RevealMessage(const ChatSession& session, ChatParticipantId participantId,
                                                     const std::string& serverMessageId) {
    const auto rows = timelinePresenter_.RowsOf(session);
    const int index = FindRow(rows, serverMessageId);
    if (index < 0) return false;
    // Set before the window changes, so that the next Refresh keeps the revealed message in place
    // and doesn't jump to the newest rows.
    isAtBottom_ = false;
    // Up to a page of newer rows follows the message: at index 40 with pages of 20, the window
    // ends after row 60.
    ApplyWindow(session, rows, PresentAll(RowsEndingAt(rows, index + pageSize_ + 1), participantId));
    return true;
}

std::optional<ChatServerMessageId> IncrementalChatTimelinePresenter::TryGetOldestVisibleServerMessageId() const {
    // The page before the first message would bring nothing new if a whole page of clan events stands above it.
    auto rows = visibleItems_ | std::views::filter([](const Item& item) { return !item.IsDaySeparator(); });
    const auto firstMessage =
        std::ranges::find_if(rows, [](const Item& item) { return item.Kind != ChatTimelineItemKind::ClanEvent; });
    // With pages of 20 and 25 clan events on top, the oldest event's id is the boundary; with 5 on
    // top, the first message's id is.
    if (std::ranges::distance(rows.begin(), firstMessage) >= pageSize_)
        return ChatServerMessageId(rows.front().ServerMessageId);
    return FirstBoundary(visibleItems_.begin(), visibleItems_.end());
}

std::optional<ChatServerMessageId> IncrementalChatTimelinePresenter::TryGetNewestVisibleServerMessageId() const {
    return FirstBoundary(visibleItems_.rbegin(), visibleItems_.rend());
}

void IncrementalChatTimelinePresenter::SetAtBottom(bool atBottom) {
    // This also decides whether the next Refresh follows the newest rows or keeps the ones on
    // show.
    isAtBottom_ = atBottom;
    UpdateButton();
}

void IncrementalChatTimelinePresenter::ScrollToBottom(bool animated) {
    // Set before the list is told, so a call back from it already finds the new state.
    isAtBottom_ = true;
    outputPort_.ScrollToBottom(animated);
    UpdateButton();
}

std::span<const ChatTimelineRow> IncrementalChatTimelinePresenter::RowsEndingAt(const ChatTimelineRows& rows,
                                                                                int end) const {
    // Callers may pass an end beyond the rows. With 65 rows and a cap of 60, an end of 70 becomes
    // 65 and the window is rows 5 to 64.
    end = std::clamp(end, 0, int(rows.size()));
    return {rows.begin() + std::max(0, end - ActiveItemCap()), rows.begin() + end};
}

ChatTimelineItems IncrementalChatTimelinePresenter::PresentAll(std::span<const ChatTimelineRow> rows,
                                                               ChatParticipantId currentParticipantId) const {
    ChatTimelineItems items;
    for (const ChatTimelineRow& row : rows)
        items.push_back(timelinePresenter_.PresentRow(row, currentParticipantId));
    return items;
}

void IncrementalChatTimelinePresenter::ApplyWindow(const ChatSession& session, const ChatTimelineRows& rows,
                                                   ChatTimelineItems target, ChatViewportRetention retention) {
    ChatTimelineListDelta delta;
    for (auto& shown : visibleItems_)
        if (FindIndex(target, shown.ViewId) < 0) delta.RemovedViewIds.push_back(shown.ViewId);
    for (auto& item : target) {
        delta.OrderedViewIds.push_back(item.ViewId);
        const int shown = FindIndex(visibleItems_, item.ViewId);
        if (shown < 0)
            delta.AddedItems.push_back(item);
        else if (visibleItems_[shown] != item)
            delta.UpdatedItems.push_back(item);
    }
    // A row added, removed or moved makes the two sequences differ, so only changed contents need
    // a test of their own.
    const bool sameOrder = std::ranges::equal(visibleItems_, delta.OrderedViewIds, {}, &Item::ViewId);

    // The list may call back from ApplyDelta, so the state is final before.
    const bool endsEarly = !target.empty() && FindRow(rows, target.back()) != int(rows.size()) - 1;
    lastHasNewerMessagesAvailable_ = session.HasNewerMessagesAvailable() || endsEarly;
    visibleItems_ = std::move(target);
    if (!sameOrder || !delta.UpdatedItems.empty()) outputPort_.ApplyDelta(delta, retention);
    // Runs even without a delta, because newer messages can become available while the visible
    // rows stay the same.
    UpdateButton();
}

}  // namespace chat
