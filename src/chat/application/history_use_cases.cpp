/*
 * Brings pages of chat history from the gateway into the session for scrolling, quoted messages,
 * catching up after a gap and the return to the newest message. Requests take turns in a queue,
 * which use cases can share. Ordinary pages carry the session's generation, so one asked for
 * before a Clear is dropped. Paging keeps its cursors and running requests, and catching up is a
 * single background loop that goes round again while gaps are reported. Both forget their state
 * when the session raises Cleared.
 */
#include "chat/application/history_use_cases.h"

#include "foundation/util/log.h"

namespace chat {

using engine::Task;

ChatHistoryUseCase::ChatHistoryUseCase(ChatSession& session, ChatHistoryGateway& gateway, ChatHistoryOptions options)
    : session_(session),
      gateway_(gateway),
      availability_(options.availability),
      requestQueue_(options.requestQueue ? *options.requestQueue : ownQueue_) {}

// The generation is taken when the request joins the queue, not when its turn comes. A Clear
// during the wait thus drops it before the gateway is called.
Task<ChatPageNavigationResult> ChatHistoryUseCase::EnqueuePage(ChatHistoryQuery query) {
    auto load = [this, query, generation = session_.Generation()] { return LoadPage(query, generation); };
    return requestQueue_.Enqueue<ChatPageNavigationResult>({this, load});
}

// A dropped page is answered with FromCache, because Exhausted would make Load remember the cursor
// as the end of the history.
Task<ChatPageNavigationResult> ChatHistoryUseCase::LoadPage(ChatHistoryQuery query, int generation) {
    if (generation != session_.Generation()) co_return ChatPageNavigationResult::FromCache();
    const ChatMessages page = co_await gateway_.LoadHistoryAsync(query);
    if (generation != session_.Generation()) co_return ChatPageNavigationResult::FromCache();

    // A short page proves that the end is reached, a full one doesn't: with a limit of 30, 29
    // messages set reachedNewestBoundary and 30 set newerMessagesMayBeAvailable. An empty Next
    // page is merged too, since it carries that news.
    const bool isFull = std::ssize(page) >= query.Limit;
    if (!query.OffsetMessageId)
        session_.LoadNewestPage(page);
    else if (query.Direction == ChatHistoryDirection::Next)
        session_.LoadHistoryPage(page, query.Direction,
                                 {.reachedNewestBoundary = !isFull,
                                  .afterBoundaryMessageId = query.OffsetMessageId,
                                  .newerMessagesMayBeAvailable = isFull});
    else if (!page.empty())
        session_.LoadHistoryPage(page, query.Direction);
    OnPageMerged(page);
    co_return page.empty() ? ChatPageNavigationResult::Exhausted() : ChatPageNavigationResult::FromGateway();
}

ChatPagingUseCase::ChatPagingUseCase(ChatSession& session, ChatHistoryGateway& gateway, ChatHistoryOptions options)
    : ChatHistoryUseCase(session, gateway, options) {
    session.Cleared.Add(this, [this] {
        requestsByCursor_.clear();
        exhaustedCursors_.clear();
    });
}

Task<ChatPageNavigationResult> ChatPagingUseCase::Load(ChatServerMessageId boundary, ChatHistoryDirection direction) {
    const bool older = direction == ChatHistoryDirection::Previous;
    const bool isAtHand = older ? session_.HasConfirmedBefore(boundary) : session_.HasConfirmedAfter(boundary);
    if (isAtHand || !IsHistoryActive()) co_return ChatPageNavigationResult::FromCache();
    if (exhaustedCursors_.contains(boundary)) co_return ChatPageNavigationResult::Exhausted();

    std::erase_if(requestsByCursor_, [](auto& entry) { return entry.second.Done(); });
    const auto running = requestsByCursor_.find(boundary);
    auto request =
        running != requestsByCursor_.end() ? running->second : EnqueuePage({boundary, direction, session_.PageSize()});
    // Stored before the wait, so that a second call for this boundary finds the request. The
    // boundary alone can be the key as long as one object pages in one direction.
    requestsByCursor_.insert_or_assign(boundary, request);
    const auto result = co_await request;
    // Only the old end is final: newer messages can still be written.
    if (older && !result.PageAvailable()) exhaustedCursors_.insert(boundary);
    co_return result;
}

Task<bool> LoadQuotedChatMessageUseCase::LoadAsync(std::string id) {
    if (session_.FindConfirmed(id)) co_return true;
    if (IsBlankText(id) || !IsHistoryActive()) co_return false;
    // Both requests of LoadPageOf form one operation, so no other page of this queue comes between
    // them. It calls the gateway directly, because an EnqueuePage awaited inside would wait behind
    // the very operation that awaits it.
    auto load = [this, id] { return LoadPageOf(ChatServerMessageId(id)); };
    co_return co_await RequestQueue().Enqueue<bool>({this, load});
}

// A page leaves its cursor out, so it begins at the message before the quoted one.
Task<bool> LoadQuotedChatMessageUseCase::LoadPageOf(ChatServerMessageId id) {
    const int generation = session_.Generation();
    const ChatMessages before = co_await gateway_.LoadHistoryAsync(ChatHistoryQuery::Previous(id, session_.PageSize()));
    const auto cursor = before.empty() ? std::nullopt : before.back().ServerMessageId;
    const ChatMessages page =
        co_await gateway_.LoadHistoryAsync({cursor, ChatHistoryDirection::Next, session_.PageSize()});
    const bool isThere = std::ranges::count(page, std::optional(id), &ChatMessage::ServerMessageId) > 0;
    if (!isThere || generation != session_.Generation()) co_return false;

    const auto isShown = [this](const ChatMessage& message) {
        return session_.FindConfirmed(message.ServerMessageId->Value);
    };
    // Where the page meets the timeline, the part before the first shown message is added: with 50
    // to 52 fetched and 52 shown, 50 and 51 go in front.
    if (const auto shown = std::ranges::find_if(page, isShown); shown != page.end()) {
        session_.LoadHistoryPage({page.begin(), shown}, ChatHistoryDirection::Previous);
    } else {
        // Beside the rest, the page would hide a gap. It takes the rest's place, and paging goes on from it.
        session_.LoadNewestPage(page);
        session_.LoadHistoryPage({}, ChatHistoryDirection::Next, {.newerMessagesMayBeAvailable = true});
    }
    co_return session_.FindConfirmed(id.Value) != nullptr;
}

ResumeChatHistoryUseCase::ResumeChatHistoryUseCase(ChatSession& session, ChatHistoryGateway& gateway,
                                                   ChatParticipantId ownId, ChatHistoryOptions options)
    : ChatHistoryUseCase(session, gateway, options), ownId_(ownId) {
    // Run can be stopped at a wait, short of the lines that reset isRunning_ and isFilling_.
    // Without the resets here, the next FetchMissed would start no new run.
    session.Cleared.Add(this, [this] {
        untilCleared_.End();
        prePauseBoundary_.reset();
        gapBoundary_.reset();
        hasGap_ = false;
        mayHaveChanged_ = false;
        isRunning_ = false;
        isFilling_ = false;
    });
}

void ResumeChatHistoryUseCase::CapturePrePauseBoundary() {
    if (!prePauseBoundary_) prePauseBoundary_ = LastMessageBeforeGap();
}

void ResumeChatHistoryUseCase::FetchMissed() {
    const auto prePauseBoundary = std::exchange(prePauseBoundary_, std::nullopt);
    // A gap that still waits keeps its earlier boundary, since fetching from there covers the
    // later gap as well. This comes before Run, which reads both fields.
    if (!std::exchange(hasGap_, true)) gapBoundary_ = prePauseBoundary ? prePauseBoundary : LastMessageBeforeGap();
    if (!std::exchange(isRunning_, true)) Run(untilCleared_).Forget();
}

void ResumeChatHistoryUseCase::ReceiveLive(ChatMessage message) {
    // Must precede the merge: the boundary could otherwise be this very message, and what was
    // missed before it would not be fetched.
    if (RequestQueue().IsBusy()) FetchMissed();
    session_.ReceiveLiveConfirmed(std::move(message));
}

// The player's own messages prove nothing: their requests confirm them while the socket is down.
std::optional<ChatServerMessageId> ResumeChatHistoryUseCase::LastMessageBeforeGap() const {
    std::optional<ChatServerMessageId> boundary;
    for (const ChatMessage& message : session_.Timeline())
        if (message.ServerMessageId && !message.AsClanEvent() && message.AuthorId != ownId_)
            boundary = message.ServerMessageId;
    return boundary;
}

Task<> ResumeChatHistoryUseCase::Run(engine::Lifetime&) {
    constexpr double kRetrySeconds = 5;
    while (hasGap_ && IsHistoryActive()) {
        while (RequestQueue().IsBusy())
            co_await engine::NextFrame();
        // The flags are taken before the fetch, so a gap reported during it sets hasGap_ again and
        // brings another pass.
        hasGap_ = false;
        const bool mayHaveChanged = std::exchange(mayHaveChanged_, false);
        const auto boundary = gapBoundary_;
        try {
            co_await FillGap(untilCleared_, boundary);
            if (mayHaveChanged) co_await UpdateNewest(untilCleared_);
            continue;
        } catch (const engine::Cancelled&) {
            throw;
        } catch (const std::exception& error) {
            foundation::LogWarning("[Chat] Missed messages were not loaded: {}", error.what());
        }
        // Puts back what was taken. This attempt's boundary replaces one set meanwhile, as it is
        // the earlier, and a mayHaveChanged_ set meanwhile survives.
        hasGap_ = true;
        mayHaveChanged_ |= mayHaveChanged;
        gapBoundary_ = boundary;
        co_await engine::RealSeconds(kRetrySeconds);
    }
    isRunning_ = false;
}

Task<> ResumeChatHistoryUseCase::FillGap(engine::Lifetime&, std::optional<ChatServerMessageId> boundary) {
    // A reader who is far back in the history gets the rest by paging.
    if (session_.HasNewerMessagesAvailable() && !session_.Timeline().empty() && !isFilling_) co_return;
    // An error leaves this set. The retry then gets past the check above, even if pages merged
    // before the error left newer messages available.
    isFilling_ = true;
    if (boundary && !session_.FindConfirmed(boundary->Value)) boundary.reset();
    // With 200 items and pages of 50, four pages are fetched from the boundary on. If newer
    // messages still remain, the fifth request is for the newest page.
    int pagesLeft = session_.HistorySettings().MaxTimelineItems / session_.PageSize();
    do {
        // Where the gap has no known beginning, or is longer than the timeline, the newest page starts afresh.
        const bool continues = boundary && pagesLeft-- > 0;
        co_await EnqueuePage(continues ? ChatHistoryQuery::Next(*boundary, session_.PageSize())
                                       : ChatHistoryQuery::Newest(session_.HistorySettings()));
        boundary = lastPageEnd_;
    } while (session_.HasNewerMessagesAvailable());
    isFilling_ = false;
}

// What the socket changes while the page is under way is newer than the page, and stays.
Task<> ResumeChatHistoryUseCase::UpdateNewest(engine::Lifetime&) {
    if (session_.HasNewerMessagesAvailable()) co_return;
    const ChatMessages shown = session_.Timeline();
    auto load = [this] { return gateway_.LoadHistoryAsync(ChatHistoryQuery::Newest(session_.HistorySettings())); };
    const ChatMessages page = co_await RequestQueue().Enqueue<ChatMessages>({this, load});

    // The loop goes from old to new, and unless the page is short, a missing message counts as
    // deleted only after one that the page has. With pages of 3, a timeline of 1 to 5 and a page
    // of 2, 4 and 5, message 1 stays, being older than the page, and 3 is removed.
    bool isCovered = std::ssize(page) < session_.PageSize();  // by the page: what it lacks was deleted
    for (const ChatMessage& message : shown) {
        if (!message.ServerMessageId || message.AsClanEvent()) continue;
        const auto present = std::ranges::find(page, message.ServerMessageId, &ChatMessage::ServerMessageId);
        isCovered |= present != page.end();
        const ChatMessage* held = session_.FindConfirmed(message.ServerMessageId->Value);
        if (!isCovered || !held || *held != message) continue;
        if (present == page.end())
            session_.RemoveConfirmed(*message.ServerMessageId);
        else if (*present != message)
            session_.ReplaceConfirmed(*present);
    }
}

void ResumeChatHistoryUseCase::OnPageMerged(const ChatMessages& page) {
    lastPageEnd_.reset();
    for (const ChatMessage& message : page)
        if (!message.AsClanEvent()) lastPageEnd_ = message.ServerMessageId;
}

Task<> ScrollToNewestMessagesUseCase::ScrollToNewestAsync() {
    if (!IsHistoryActive()) co_return;
    // EnqueuePage returns normally even when a Clear made it drop the page, so the generation
    // decides whether the view may jump.
    const int generation = session_.Generation();
    co_await EnqueuePage(ChatHistoryQuery::Newest(session_.HistorySettings()));
    if (generation == session_.Generation()) outputPort_.JumpViewportToBottom();
}

}  // namespace chat
