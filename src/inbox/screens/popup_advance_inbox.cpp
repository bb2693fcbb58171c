/*
 * Shows the inbox as a list that loads page by page, and puts the count of unread messages on the
 * home page's menu. Setup starts loading the first page: a stored copy is drawn at once if there
 * is one, and is replaced only if the answer differs. Loads are tied to rendering_, so a Refresh
 * stops the one before, and isLoading_ keeps another page from starting beside them. renderedKeys_
 * holds what has been drawn, so drawing again adds only new messages.
 */
#include "inbox/screens/popup_advance_inbox.h"

#include "engine/device/texts.h"
#include "engine/motion/tween.h"
#include "foundation/application/look_again.h"
#include "foundation/services/game_events.h"
#include "foundation/util/log.h"
#include "inbox/messages/advance_inbox_activation_service.h"
#include "inbox/messages/advance_inbox_repository_service.h"
#include "net/socket/socket_io_manager.h"
#include "social/api/social_server_manager.h"
#include "ui/home/home_board.h"
#include "ui/toasts/toasts.h"

namespace inbox {

using namespace engine;
using foundation::ServiceLocator;
using Repository = AdvanceInboxRepositoryService;
using AdvanceInboxActionResolver::Resolve;

const TypeOf<Popup_AdvanceInbox> Popup_AdvanceInbox::type{
    "Features.AdvanceInbox.Popup_AdvanceInbox",
    {Base<ui::BasePopup>(), Field("list", &Popup_AdvanceInbox::list),
     Field("loadMoreThreshold", &Popup_AdvanceInbox::loadMoreThreshold)}};

namespace {

// The order matters. A message with both a reward and a code is a reward row until the claim, then
// a code row. A claimed reward stays a reward row only if closing is all that is left; with a link
// it becomes a news row.
const char* RowTemplateFor(const InboxMessage& message) {
    using enum InboxMessageType;
    const InboxActionKind action = Resolve(message);
    if (action == InboxActionKind::Claim) return "AdvanceInboxRewardMessageView";
    if (!AdvanceInboxActionResolver::GetGiftCode(message).empty()) return "AdvanceInboxGiftCodeMessageView";
    if (message.HasClaimedReward() && action == InboxActionKind::Close) return "AdvanceInboxRewardMessageView";
    if (message.Type == FriendRequest || message.Type == MatchInvite) return "AdvanceInboxRequestMessageView";
    return "AdvanceInboxNewsMessageView";
}

void OpenInboxPopup() {
    if (auto* popup = foundation::Popups().OpenPopup<Popup_AdvanceInbox>()) popup->Setup();
}

}  // namespace

void Popup_AdvanceInbox::OnCreate() {
    BasePopup::OnCreate();
    list->scroll->changed.Add(this, [this](Vec2) {
        // Vertical() is 1 at the top and 0 at the end. Content that fits the view counts as near
        // the end.
        const bool isNearEnd = ScrollableHeight() <= 0 || list->scroll->Vertical() <= loadMoreThreshold;
        // After a failed page the state isn't Rows, so scrolling doesn't ask again; only the retry
        // button does.
        if (isNearEnd && list->State() == ui::ListState::Rows) LoadMore();
        FetchNews();
    });
    // A failed further page is asked for alone, which keeps the rows; after other failures the
    // list starts over.
    list->retryClicked.Add(this, [this] { list->State() == ui::ListState::FailedMore ? LoadMore() : Refresh(); });
    // What was listed counts as read, so only a message that isn't there yet makes the count grow.
    unreadCount_ = Repository::Get().UnreadCount();
    Repository::Get().OnUnreadCountChanged.Add(this, [this](int count) {
        // With 3 stored, a count of 2 is no news and is stored; a 3 after that is. FetchNews
        // follows in both cases, as earlier news may still be waiting.
        if (count > std::exchange(unreadCount_, count)) hasNews_ = true;
        FetchNews();
    });
    foundation::Listen<foundation::LookAgain>(this, [this] {
        // A list that came from the stored copy is worth another load even if no count has grown.
        hasNews_ |= Repository::Get().IsShowingCachedData();
        FetchNews();
    });
}

// `focusNewsId` names a news message to open and scroll to once it is listed. While the inbox is
// off nothing is loaded, and the popup closes itself after a delay.
Popup_AdvanceInbox& Popup_AdvanceInbox::Setup(std::optional<int> focusNewsId) {
    focusKey_ = focusNewsId ? InboxMessage::KeyOf(InboxSource::News, *focusNewsId) : "";
    if (IsInboxActive()) {
        Refresh();
    } else {
        foundation::LogWarning("[AdvanceInbox] The popup was opened while the feature is inactive; closing it.");
        Close({}, kCloseDelay);
    }
    return *this;
}

void Popup_AdvanceInbox::Refresh() {
    // A load that is stopped here leaves isLoading_ set; the new one sets it too and clears it
    // when it is done.
    rendering_.End();
    LoadFirstPage().StopWith(rendering_);
}

/// News come to the top of the list, where they don't push away what the player reads.
void Popup_AdvanceInbox::FetchNews() {
    const bool isAtTop = ScrollableHeight() <= 0 || list->scroll->Vertical() >= 1;
    // The news aren't lost: hasNews_ stays set until a later call finds the list idle and at its
    // top.
    if (!hasNews_ || isLoading_ || !isAtTop) return;
    hasNews_ = false;
    Refresh();
}

void Popup_AdvanceInbox::RefreshDelayed(double seconds) {
    if (Enabled() && IsInboxActive()) DelayCall(seconds, {this, &Popup_AdvanceInbox::Refresh});
}

Task<> Popup_AdvanceInbox::LoadFirstPage() {
    // Stays set while the stored copy is drawn, so that ArrangeRows can't start another page
    // before the answer is here.
    isLoading_ = true;
    const std::string focusKey = focusKey_;  // on the stored copy and again on what replaces it
    if (views_.empty()) {
        if (Repository::Get().ShowStoredCopy())
            DrawNewRows();
        else
            list->SetState(ui::ListState::Loading);
    }
    const bool loaded = co_await Repository::Get().RefreshFirstPage();
    // Clearing the rows would end their bindings, and the outcome of a running action would be
    // lost.
    while (!std::ranges::all_of(views_, [](auto& view) { return view->CanReuse(); }))
        co_await NextFrame();  // the player has tapped something in the stored copy
    // Cleared before the rows are drawn, so that a first page that doesn't fill the view can load
    // the next.
    isLoading_ = false;
    // Decides whether the drawn row still fits the message. The resolved action is part of it
    // because it helps to choose the template.
    const auto isSame = [](auto& view, auto& message) {
        const InboxMessage& shown = *view->Message();
        return shown.Key() == message->Key() && shown.Body == message->Body && Resolve(shown) == Resolve(*message);
    };
    // Taken before the rows are cleared, since the opened row may then serve another message.
    const std::string openedKey = opened_ && opened_->IsExpanded() ? opened_->Message()->Key() : "";
    // The comparison covers order and number too. If all is equal the rows stay as they are, and
    // DrawNewRows finds nothing to add.
    if (!loaded || !std::ranges::equal(views_, Repository::Get().Messages(), isSame)) {
        ClearRows();
        // Drawing the stored copy may have used the key up, so the new rows get it again.
        focusKey_ = focusKey;
    }
    if (!loaded) co_return list->SetState(ui::ListState::Failed);
    DrawNewRows();
    if (Row* opened = FindRow(openedKey)) opened->Focus();
    if (Repository::Get().IsShowingCachedData()) ui::Toast(Texts::Get("inbox.stored_copy"));
}

void Popup_AdvanceInbox::LoadMore() {
    if (!isLoading_ && Repository::Get().HasMorePages()) LoadNextPage().StopWith(rendering_);
}

// Clears isLoading_ before drawing, so that ArrangeRows can go on to the next page while the view
// isn't full.
Task<> Popup_AdvanceInbox::LoadNextPage() {
    isLoading_ = true;
    list->SetState(ui::ListState::LoadingMore);
    const bool loaded = co_await Repository::Get().LoadNextPage();
    isLoading_ = false;
    if (loaded) co_return DrawNewRows();
    foundation::LogWarning("[AdvanceInbox] The next page could not be loaded.");
    list->SetState(ui::ListState::FailedMore);
}

void Popup_AdvanceInbox::DrawNewRows() {
    list->SetState(ui::ListState::Rows);
    for (auto& message : Repository::Get().Messages())
        if (renderedKeys_.insert(message->Key()).second) AddRow(message);
    // New rows are added behind the footer, so it has to move to the end again.
    list->footer->MakeLast();
    ArrangeRows();
}

// The layout is rebuilt first, as the focus and the check for free room below both read its
// heights.
void Popup_AdvanceInbox::ArrangeRows() {
    if (views_.empty()) list->SetState(ui::ListState::Empty);
    Layout::Rebuild(GetNode());
    FocusRequestedRow();
    if (ScrollableHeight() <= 0) LoadMore();
}

// Keeps one pool for each template and makes it when first asked for. The handler for Dismissed is
// added when a row is created and not at each Setup, so a reused row doesn't get it twice.
Popup_AdvanceInbox::Pool& Popup_AdvanceInbox::PoolFor(const InboxMessage& message) {
    const std::string name = RowTemplateFor(message);
    Own<Pool>& pool = pools_[name];
    if (pool) return *pool;
    const ui::RowHooks<Row> hooks{
        .onCreate = {this, [this](Row& row) { row.Dismissed.Add(this, &Popup_AdvanceInbox::RemoveRow); }},
        .release = [](Row& row) { row.ReleaseBinding(); },
        .canReuse = [](Row& row) { return row.CanReuse(); }};
    pool = Make<Pool>(list->Content(), name, hooks);
    return *pool;
}

Popup_AdvanceInbox::Row& Popup_AdvanceInbox::AddRow(const MessagePtr& message) {
    Row& row = PoolFor(*message).Get();
    row.GetNode().name = message->Key();
    row.Setup(message, {this, &Popup_AdvanceInbox::ShowExpanded});
    views_.push_back(&row);
    return row;
}

/// One whose reward is claimed may have a code, a link or a table besides: that takes its place.
void Popup_AdvanceInbox::RemoveRow(Row& row) {
    // Message and place are taken before the row goes back, since AddRow may bind this same row
    // anew.
    const MessagePtr message = row.Message();
    const std::size_t place = row.GetNode().Index();
    std::erase_if(views_, [&](auto& view) { return view.Get() == &row; });
    // Each pool is asked, because after a claim the message may resolve to another template than
    // the one this row came from.
    for (auto& [name, pool] : pools_)
        pool->Return(row);
    // Goes around renderedKeys_, which still holds the key; for the same reason DrawNewRows
    // doesn't bring back a dismissed message.
    if (Repository::Get().FindMessage(message->Key())) AddRow(message).GetNode().SetIndex(place);
    ArrangeRows();
}

void Popup_AdvanceInbox::ClearRows() {
    for (auto& [name, pool] : pools_)
        pool->GiveAll();
    views_.clear();
    // Must be emptied together with the rows, or DrawNewRows would take the messages for drawn and
    // skip them.
    renderedKeys_.clear();
}

void Popup_AdvanceInbox::ShowExpanded(Row& expanded) {
    constexpr double kSeconds = 0.3;  // a little longer than rows take to grow and to shrink
    opened_ = &expanded;
    for (auto& view : views_)
        if (view.Get() != &expanded) view->Collapse();
    // Reveals the row at each step, since its place shifts while the others shrink. The Ref is
    // tested in case the node is gone by then.
    Tween::Steps(*list->scroll, kSeconds, [this, row = Ref<Node>(&expanded.GetNode())](double) {
        if (row) list->scroll->Reveal(*row);
    });
}

// How much of the content lies outside the view; zero or less means that all of it fits.
double Popup_AdvanceInbox::ScrollableHeight() const {
    return list->Content().rect.Size().y - list->scroll->GetNode().rect.Size().y;
}

Popup_AdvanceInbox::Row* Popup_AdvanceInbox::FindRow(const std::string& key) const {
    const auto found = std::ranges::find(views_, key, [](auto& view) { return view->Message()->Key(); });
    return found == views_.end() ? nullptr : found->Get();
}

void Popup_AdvanceInbox::FocusRequestedRow() {
    Row* found = FindRow(focusKey_);
    // The key is kept, so a message on a later page is still focused when that page is drawn.
    if (!found) return;
    // Cleared so that later drawing doesn't pull the player back to this row.
    focusKey_.clear();
    found->Focus();
    // The opened row has grown, so the heights are worked out again before the scroll is set.
    Layout::Rebuild(GetNode());
    if (ScrollableHeight() <= 0) return;
    // A layout group anchors its children at its upper edge.
    const double offset = -found->GetNode().rect.OffsetMax().y / ScrollableHeight();
    list->scroll->Stop();
    list->scroll->SetVertical(1 - std::clamp(offset, 0.0, 1.0));
}

// Find gives references here, so the activation service and the socket manager must be registered
// before a badge is made. The item gets its action and its text only when Bind runs, on a change
// of activation.
AdvanceInboxUnreadBadge::AdvanceInboxUnreadBadge() {
    ServiceLocator::Find<AdvanceInboxActivationService>().OnActivationChanged.Add(this, &AdvanceInboxUnreadBadge::Bind);
    Repository::Get().OnUnreadCountChanged.Add(this, &AdvanceInboxUnreadBadge::Apply);
    foundation::Listen<foundation::MainMenuLoaded_GameStartupEvent>(this, [] {
        if (IsInboxActive()) Repository::Get().EnsureUnreadCountPrimed().Forget();
    });
    // A friend request that arrives or is answered changes what is unread, so both ask for a new
    // count.
    const auto refresh = [] {
        if (IsInboxActive()) Repository::Get().RefreshUnreadCount();
    };
    ServiceLocator::Find<net::SocketIOManager>().OnFriendRequestReceived.Add(this, [refresh](auto&) { refresh(); });
    foundation::Listen<social::FriendRequestAnswered>(this, refresh);
    foundation::Listen<foundation::LookAgain>(this, refresh);
}

void AdvanceInboxUnreadBadge::Bind() {
    // While the inbox is off the menu item is served an empty callback. The badge is written again
    // afterwards, since its text depends on the activation too.
    const auto open = IsInboxActive() ? Callback<void()>(this, OpenInboxPopup) : Callback<void()>();
    ServiceLocator::Find<ui::HomeBoard>().Serve(ui::HamburgerMenuItems::INBOX, open);
    Apply(Repository::Get().UnreadCount());
}

// A count of 0, or an inbox that is off, gives an empty text. A count equal to kMaxDisplayedCount
// is still written as a number; one more gives the text for overflow.
void AdvanceInboxUnreadBadge::Apply(int count) {
    std::string text;
    if (IsInboxActive() && count > 0)
        text = count > kMaxDisplayedCount ? Texts::Get("inbox.UnreadBadgeOverflow") : std::to_string(count);
    ServiceLocator::Find<ui::HomeBoard>().SetBadge(ui::HamburgerMenuItems::INBOX, text);
}

}  // namespace inbox
