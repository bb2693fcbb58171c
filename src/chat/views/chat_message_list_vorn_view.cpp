/*
 * Keeps a pooled row for each timeline item, stacks the rows in one tall content node and scrolls
 * it. A delta goes through ApplyDelta, which notes a row being read, hands over, releases and
 * binds rows, lays them out and then puts the noted row back where it was. Scroll offsets count
 * from the content's bottom, so 0 is the newest message. RefreshScrollState compares the offset
 * with the last known state and raises the events for the bottom, the movement and the top. Spare
 * rows are built and coming texts laid out over several frames, to keep the work of a new page
 * small.
 */
#include "chat/views/chat_message_list_vorn_view.h"

#include "chat/views/moved_content.h"
#include "engine/kernel/frame_budget.h"

namespace chat {

using namespace engine;

namespace {
constexpr double kContentPadding = 16;
constexpr double kButtonRestingHeight = 16;
constexpr double kReplyHighlightSeconds = 2;
}  // namespace

void Read(const Json& from, ChatReactionIcon& to, Node&) {
    to = {from["slug"].String(), Sprite::Named(from["sprite"].String())};
}

using List = ChatMessageListVornView;
// Members that aren't listed, such as dragSelectScrollSpeed, keep the defaults from the header.
const TypeOf<List> List::type{
    "Gloamtide.Features.Chat.ChatMessageListVornView",
    {Field("scrollRect", &List::scrollRect), Field("content", &List::content),
     Field("chatMessagePool", &List::chatMessagePool), Field("chatMessageToolTip", &List::chatMessageToolTip),
     Field("scrollToBottomButton", &List::scrollToBottomButton), Field("selectionBar", &List::selectionBar),
     Field("selectionCountText", &List::selectionCountText), Field("reactionIcons", &List::reactionIcons),
     Field("prewarmPerType", &List::prewarmPerType), Field("bottomThreshold", &List::bottomThreshold),
     Field("topThreshold", &List::topThreshold), Field("messageTopGap", &List::messageTopGap),
     Field("groupedMessageTopGap", &List::groupedMessageTopGap), Field("dragSelectEdge", &List::dragSelectEdge),
     Operation("DeleteSelection", &List::DeleteSelection), Operation("CancelSelection", &List::CancelSelection),
     Operation("ScrollToBottomClicked", &List::OnScrollToBottomClicked)}};

void ChatMessageListVornView::OnCreate() {
    // While the list glides to the bottom, its own movement must not ask for an older page.
    scrollRect->changed.Add(this, [this](Vec2) {
        RefreshScrollState(IsAnimatingScrollToBottom() ? TopEvent::Suppressed : TopEvent::Allowed);
    });
    scrollRect->dragBegan.Add(this, [this] {
        scrollToBottomTween_.Kill();
        wasInTopZone_ = false;  // pulling again asks again, as after a page that failed
    });
}

void ChatMessageListVornView::OnResize() {
    // Taken before the rows are laid out again. At the bottom no anchor is needed, since an
    // unchanged offset keeps the same distance from the end.
    const auto anchor = IsAtBottom() ? std::nullopt : CaptureAnchor({});
    ArrangeRows();
    if (anchor) RestoreAnchor(*anchor);
}

void ChatMessageListVornView::SetPresence(ChatPresenceSource* presence) {
    auto refresh = [this] {
        for (Row* row : orderedItems_)
            row->RefreshPresence();
    };
    // The old source must lose its listener before it is replaced, or it would go on refreshing
    // these rows. Null is allowed and leaves the rows without a source.
    if (environment_.presence) environment_.presence->Changed.Remove(this);
    environment_.presence = presence;
    if (presence) presence->Changed.Add(this, refresh);
    refresh();
}

void ChatMessageListVornView::SetExtraBottomInset(double inset) {
    extraBottomInset_ = std::max(0.0, inset);
    // RefreshSelection also sets the viewport's bottom edge, which is where the inset takes
    // effect.
    RefreshSelection();
}

void ChatMessageListVornView::AddReactionIcon(const std::string& slug, const Sprite& icon) {
    if (slug.empty() || !icon) return;
    fetchedReactionIcons_[slug] = icon;
    RebindRows();
}

void ChatMessageListVornView::RebindRows() {
    // Binds a copy, because the row's own item is what Bind replaces.
    for (Row* row : orderedItems_)
        row->Bind(ChatTimelineItemPresentation(row->Item()), environment_);
    OnResize();
}

Sprite ChatMessageListVornView::ReactionIcon(const std::string& slug) const {
    // The list's own icons win over fetched ones; a slug found in neither gives an empty sprite.
    if (const auto own = std::ranges::find(reactionIcons, slug, &ChatReactionIcon::slug); own != reactionIcons.end())
        return own->icon;
    const auto fetched = fetchedReactionIcons_.find(slug);
    return fetched == fetchedReactionIcons_.end() ? Sprite() : fetched->second;
}

// Rows

void ChatMessageListVornView::ApplyDelta(const ChatTimelineListDelta& delta, ChatViewportRetention viewportRetention) {
    // Must be read before the tween is killed; the glide is started again below from the new
    // offset.
    const bool wasGliding = IsAnimatingScrollToBottom();
    scrollToBottomTween_.Kill();
    // Also before a scroll to the bottom, which then glides from where the player was.
    const auto anchor = CaptureAnchor(delta.RemovedViewIds);

    // Goes before the releases. A pending row that has moved to its confirmed id is no longer
    // found under the old one, so ReleaseRow leaves it alone.
    HandOverConfirmedRows(delta);
    for (auto& viewId : delta.RemovedViewIds)
        ReleaseRow(viewId);
    // An empty list is being filled for the first time or afresh, and its rows appear without an
    // arrival.
    const bool hadRows = !itemsById_.empty();
    for (auto* items : {&delta.UpdatedItems, &delta.AddedItems})
        for (auto& item : *items)
            BindRow(item);
    orderedItems_.clear();
    for (auto& viewId : delta.OrderedViewIds)
        if (Row* row = FindRow(viewId)) orderedItems_.push_back(row);

    // Precedes the layout and the anchor, as it can change the viewport's height.
    RefreshSelection();
    ArrangeRows();
    // The anchor's row may have left the list, for instance when BindRow swapped it for one from
    // another pool. Without an anchor there was no row to hold on to, and the list goes to the
    // bottom.
    if (anchor && std::ranges::count(orderedItems_, anchor->Item)) RestoreAnchor(*anchor);
    if (!anchor) SetScrollOffset(0);
    if (hadRows) PlayArrivals(delta);
    // The reserve is counted from the rows now in the list, so a run begun for the earlier rows is
    // ended.
    whileWarming_.End();
    WarmReserve().StopWith(whileWarming_);

    if (viewportRetention == ChatViewportRetention::DeferToBottomScroll) return;
    if (wasGliding) ScrollToBottom(true);
    // Saved here because the refresh on the next line overwrites it.
    const bool wasInTopZone = wasInTopZone_;
    RefreshScrollState(TopEvent::Suppressed);
    if (delta.AddedItems.empty()) return;
    // A few rows leave the reader at the same end of the window, which must then ask for the next page again.
    if (wasInTopZone) wasInTopZone_ = false;
    // Makes the next refresh report the bottom even though the value hasn't changed.
    reportBottomAgain_ = wasAtBottom_;
}

// The engine keeps the texts that it has shaped, so a spare row can do it for all.
Task<> ChatMessageListVornView::Prepare(ChatTimelineItems coming) {
    constexpr double kMillisecondsPerFrame = 1.5;
    co_await NextFrame();  // this one has taken in the page
    FrameBudget budget(kMillisecondsPerFrame);
    for (const auto& item : coming) {
        if (item.Kind != ChatTimelineItemKind::Text) continue;
        // Checked before a row and not during it, so each frame handles at least one text and a
        // long one can exceed the budget.
        if (budget.IsSpent()) {
            co_await NextFrame();
            budget.Restart();
        }
        auto& pool = ItemPool().For(item);
        // Taken and given back with no wait in between, so a task that ends while waiting holds no
        // row.
        Row& row = pool.Get(*chatMessagePool);
        row.Bind(item, environment_);
        // The same width as in ArrangeRows, so that the texts are laid out as they will be shown.
        row.Measure(scrollRect->GetNode().rect.Size().x);
        pool.Release(row);
    }
}

ChatMessageItemViewPool& ChatMessageListVornView::ItemPool() {
    // Built on first use, which may be Prepare and not a delta, so the row prefabs have to be set
    // before either.
    if (!itemPool_) itemPool_.emplace(rowPrefabs_, *chatMessagePool, prewarmPerType);
    return *itemPool_;
}

ChatMessageListVornView::Row* ChatMessageListVornView::FindRow(const std::string& viewId) const {
    // Keys are view ids. Callers that have a server id put "server:" before it.
    const auto found = itemsById_.find(viewId);
    return found == itemsById_.end() ? nullptr : found->second;
}

ChatMessageListVornView::Row& ChatMessageListVornView::TakeRow(const ChatTimelineItemPresentation& item) {
    Row& row = ItemPool().For(item).Get(*content);
    // The row is returned unbound; the caller must bind it to the item, as BindRow does.
    ListenTo(row);
    itemsById_[item.ViewId] = &row;
    return row;
}

void ChatMessageListVornView::ReleaseRow(const std::string& viewId) {
    Row* row = FindRow(viewId);
    // An id without a row is normal, as after a handover.
    if (!row) return;
    itemsById_.erase(viewId);
    // Forgotten with the row, so that the message can arrive again if it comes back.
    shownMessageIds_.erase(row->Item().ClientMessageId);
    ItemPool().For(row->Item()).Release(*row);
}

void ChatMessageListVornView::BindRow(const ChatTimelineItemPresentation& item) {
    Row* row = FindRow(item.ViewId);
    // Another kind of item may need another prefab, which a bound row can't turn into. It goes
    // back to its pool and a fitting one is taken.
    if (row && &ItemPool().For(row->Item()) != &ItemPool().For(item)) {
        ReleaseRow(item.ViewId);
        row = nullptr;
    }
    (row ? *row : TakeRow(item)).Bind(item, environment_);
}

// A confirmed message takes over the row of its pending copy, so that its arrival and its sticker play on.
void ChatMessageListVornView::HandOverConfirmedRows(const ChatTimelineListDelta& delta) {
    for (auto& item : delta.AddedItems) {
        const std::string pendingId = "client:" + item.ClientMessageId;
        if (!std::ranges::count(delta.RemovedViewIds, pendingId)) continue;
        // Moves the map entry without touching the row. If "client:a1" leaves as "server:57" comes
        // with client id a1, the row is now found as "server:57", and BindRow gives it the
        // confirmed data.
        if (auto entry = itemsById_.extract(pendingId)) itemsById_[item.ViewId] = entry.mapped();
        // Marks the message as shown, so that PlayArrivals doesn't play it a second time.
        shownMessageIds_.insert(item.ClientMessageId);
    }
}

void ChatMessageListVornView::ArrangeRows() {
    const double width = scrollRect->GetNode().rect.Size().x;
    double y = kContentPadding;
    std::optional<int> previousAuthor;
    for (Row* row : orderedItems_) {
        const bool isMessage = row->Item().Kind != ChatTimelineItemKind::ClanEvent;
        const bool grouped = isMessage && previousAuthor == row->Item().AuthorId;
        // With the default gaps, three rows of 40 by authors 7, 7 and 9 start at 16, 56 and 102,
        // and the content is 158 high. The first message, and one right after a clan event, gets
        // no gap.
        if (previousAuthor && isMessage) y += grouped ? groupedMessageTopGap : messageTopGap;
        previousAuthor = isMessage ? std::optional(row->Item().AuthorId) : std::nullopt;

        // Set before measuring, so that the height is that of the row as it will be shown.
        row->SetGroupedUnderPrevious(grouped);
        const double height = row->Measure(width);
        PlaceAt(row->GetNode(), {0, y}, {width, height});
        y += height;
    }
    content->rect.SetHeight(y + kContentPadding);
}

// Only rows at the end of the window arrive, and not those of a whole page.
void ChatMessageListVornView::PlayArrivals(const ChatTimelineListDelta& delta) {
    const auto& order = delta.OrderedViewIds;
    // As many places at the end as there are added items. With 2 added to a list of 10, only the
    // last two places count, so older messages put in at the top don't play.
    const auto tail = order.end() - std::min(std::ssize(order), std::ssize(delta.AddedItems));
    // With a page size of 1, a single new message would count as a whole page, hence the second
    // condition.
    const bool isWholePage = std::ssize(delta.AddedItems) >= inactivePageReserve_ && inactivePageReserve_ > 1;
    if (isWholePage) return;
    int count = 0;
    for (auto& item : delta.AddedItems) {
        if (std::find(tail, order.end(), item.ViewId) == order.end()) continue;
        // The insert succeeds once for each client id until its row is released. A message without
        // a client id can't be tracked and plays whenever it is added here.
        if (item.ClientMessageId.empty() || shownMessageIds_.insert(item.ClientMessageId).second)
            ChatMessageMotion::Arrive(FindRow(item.ViewId)->Body(), item.IsMine, count++);
    }
}

// One spare row a frame, of the kind that is scarcest, so that the next page finds its rows built.
Task<> ChatMessageListVornView::WarmReserve() {
    co_await NextFrame();
    std::map<ChatMessageItemViewPool::Pool*, int> held;
    for (Row* row : orderedItems_)
        ++held[&ItemPool().For(row->Item())];
    while (!held.empty()) {
        int spare = 0;
        for (auto& [pool, count] : held)
            spare += pool->CountInactive();
        if (spare >= inactivePageReserve_) co_return;
        // Rows in use less spare ones. A pool with 20 in use and 5 spare lacks 15 and goes before
        // one with 3 in use and none spare.
        auto deficit = [](auto& entry) { return entry.second - entry.first->CountInactive(); };
        std::ranges::max_element(held, {}, deficit)->first->WarmOne();
        co_await NextFrame();
    }
}

// Scrolling

bool ChatMessageListVornView::IsAtBottom() const {
    // A content that fits counts as being at the bottom. With a range of 2000 and the default
    // threshold, so does any offset up to 20.
    return !ContentTallerThanViewport() || ScrollOffset() <= bottomThreshold * ScrollRange() ||
           IsAnimatingScrollToBottom();
}

// The offset isn't clamped here; callers do that where they need it.
void ChatMessageListVornView::SetScrollOffset(double offset) { MoveContentTo(*scrollRect, -offset); }

double ChatMessageListVornView::TopOffsetOf(const Row& row) const {
    // The row's depth in the content less the part hidden above the viewport. At a depth of 500,
    // with a range of 1000 and an offset of 600, 400 is hidden and the result is 100. Rows that
    // start above the viewport give a negative number.
    return -row.GetNode().rect.OffsetMax().y - (ScrollRange() - ScrollOffset());
}

// Never a day's separator: that moves up when older messages of its day arrive.
std::optional<ChatMessageListVornView::VisibleItemAnchor> ChatMessageListVornView::CaptureAnchor(
    const std::vector<std::string>& leaving) const {
    std::optional<VisibleItemAnchor> nearest;
    for (Row* row : orderedItems_) {
        if (row->Item().IsDaySeparator() || std::ranges::count(leaving, row->Item().ViewId)) continue;
        nearest = {row, TopOffsetOf(*row)};
        // Stops at the first row whose lower edge reaches the viewport's top. If none does, the
        // last suitable row remains.
        if (nearest->ViewportTopOffset + row->GetNode().rect.Size().y >= 0) break;
    }
    return nearest;
}

void ChatMessageListVornView::RestoreAnchor(VisibleItemAnchor anchor) {
    // If a row of 40 is added below, the anchor slips from 100 to 60, and an offset of 200 becomes
    // 240 to bring it back.
    const double offset = ScrollOffset() - (TopOffsetOf(*anchor.Item) - anchor.ViewportTopOffset);
    // Doesn't go below the bottom, unless the list is already pulled past it; then it goes no
    // further than that.
    SetScrollOffset(std::max(offset, std::min(0.0, ScrollOffset())));
}

void ChatMessageListVornView::RefreshScrollState(TopEvent topEvent) {
    const bool atBottom = IsAtBottom(), again = std::exchange(reportBottomAgain_, false);
    // The exchange stands first so that the state is stored even when a repeat is due.
    if (std::exchange(wasAtBottom_, atBottom) != atBottom || again) AtBottomChanged.Raise(atBottom);

    const double moved = ScrollOffset() - std::exchange(lastScrollOffset_, ScrollOffset());
    ScrollMovementChanged.Raise(moved < 0   ? ChatViewportMovement::Downward
                                : moved > 0 ? ChatViewportMovement::Upward
                                            : ChatViewportMovement::Stationary);

    const bool inTopZone = IsInTopZone();
    // Raised on entering the zone, not while staying in it. A suppressed entry is stored as well,
    // so the event then waits until the zone is left or the flag is reset.
    const bool entered = !std::exchange(wasInTopZone_, inTopZone) && inTopZone;
    if (entered && topEvent == TopEvent::Allowed) ScrolledToTop.Raise();
}

void ChatMessageListVornView::ScrollToBottom(bool animated) {
    scrollToBottomTween_.Kill();
    if (animated && scrollRect->Dragging()) return;  // the finger decides
    scrollRect->Stop();
    if (animated && ScrollOffset() > 1) {
        scrollToBottomTween_ = Tween::Number(*this, ScrollOffset(), 0, scrollToBottomDurationSeconds,
                                             [this](double offset) { SetScrollOffset(offset); });
        scrollToBottomTween_.SetEase(Ease::OutQuad).SetRealTime();
    } else {
        SetScrollOffset(0);
    }
    // A running glide already counts as being at the bottom, so listeners hear of it at the start.
    RefreshScrollState(TopEvent::Suppressed);
}

bool ChatMessageListVornView::JumpToReplyTarget(const std::string& serverMessageId) {
    Row* row = FindRow("server:" + serverMessageId);
    if (!row) return false;
    scrollToBottomTween_.Kill();
    scrollRect->Stop();
    // How far the row's centre lies below the viewport's. A row of 100 at 50 in a viewport of 600
    // gives -200, so the offset grows by 200. Rows near either end are held by the clamp and don't
    // reach the centre.
    const double belowCentre = TopOffsetOf(*row) + (row->GetNode().rect.Size().y - ViewportHeight()) / 2;
    SetScrollOffset(std::clamp(ScrollOffset() - belowCentre, 0.0, std::max(0.0, ScrollRange())));
    // Silently, so that the jump asks for no page.
    wasAtBottom_ = IsAtBottom();
    wasInTopZone_ = IsInTopZone();
    lastScrollOffset_ = ScrollOffset();
    row->HighlightReplyTarget(kReplyHighlightSeconds);
    return true;
}

void ChatMessageListVornView::SetScrollToBottomButtonVisible(bool visible) {
    if (std::exchange(isScrollToBottomButtonVisible_, visible) == visible) return;
    Node& root = scrollToBottomButton->GetNode();
    auto& group = *root.Find<CanvasGroup>();
    // Takes effect at once, before the button has faded.
    scrollToBottomButton->interactable = visible;
    // Drops an unfinished animation, so that the end of an earlier hide can't switch off a button
    // that is being shown.
    Tween::Kill(root);
    if (visible) root.SetActive(true);

    const double seconds = scrollToBottomButtonVisibilityDuration;
    // With the defaults, the button rests at 16 and hides at -8. It is switched on before it moves
    // in, and off after it has moved out.
    const double y = kButtonRestingHeight - (visible ? 0 : scrollToBottomButtonHiddenSlideDistance);
    Sequence(root)
        .Append(Tween::MoveY(root, y, seconds).SetEase(visible ? Ease::OutCubic : Ease::InCubic))
        .Join(Tween::Fade(group, visible ? 1 : 0, seconds))
        .Call(&root, [&root, visible] { root.SetActive(visible); })
        .SetRealTime();
}

}  // namespace chat
