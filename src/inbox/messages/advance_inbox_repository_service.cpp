/*
 * Holds the loaded messages and keeps them in step with the server, the stored copy and the
 * player's dismissals. A refresh replaces the list with page one, LoadNextPage extends it, and
 * both go through Append, which filters. The unread count takes its own path: it is fetched,
 * stored, and announced when it changes. Keys of shown popups and dismissed messages are stored as
 * comma-separated text, and ForgetAccount empties all of this.
 */
#include "inbox/messages/advance_inbox_repository_service.h"

#include "engine/kernel/strings.h"
#include "foundation/application/account_lifetime.h"
#include "foundation/data/data_manager.h"
#include "foundation/util/log.h"
#include "inbox/messages/advance_inbox_gateway_service.h"
#include "inbox/messages/message_actions.h"

namespace inbox {

using engine::Task;
using namespace foundation;

namespace {

constexpr char ShownPopupSeparator = ',';

// Blank parts are skipped and repeats merge: "a, ,b,a" gives a and b.
template <class Field> std::set<std::string> StoredKeys() {
    std::set<std::string> keys;
    for (auto& part : engine::Split(Data<Field>(), ShownPopupSeparator))
        if (!engine::IsBlank(part)) keys.insert(engine::Trimmed(part));
    return keys;
}

// Writes only when the key is new. A key must not contain the separator, or it would be read back
// as two.
template <class Field> void StoreKey(const std::string& key) {
    auto keys = StoredKeys<Field>();
    if (keys.insert(key).second) SetData<Field>(engine::Join({keys.begin(), keys.end()}, {&ShownPopupSeparator, 1}));
}

}  // namespace

AdvanceInboxRepositoryServiceImplementation::AdvanceInboxRepositoryServiceImplementation() {
    WhenAccountEnds({this, &AdvanceInboxRepositoryService::ForgetAccount});
}

void AdvanceInboxRepositoryService::ForgetAccount() {
    // Also raises the list's version, so a next page still on its way for the old account is not
    // added.
    ClearList();
    lastUnreadCountFetchTime_.reset();
    unreadCountFetch_.reset();
    SetData<AdvanceInboxCache>("");
    SetData<AdvanceInboxShownPopups>("");
    SetData<AdvanceInboxDismissedMessages>("");
    // Comes last, so that listeners to the count find everything else already cleared.
    SetUnreadCount(0);
}

// The attempts follow each other without a pause, and the failure of each is logged.
Task<std::optional<InboxFeedResult>> AdvanceInboxRepositoryService::FetchListPage(int page) {
    for (int attempt = 1; attempt <= MaxFetchAttempts; ++attempt) {
        auto fetched = co_await ServiceLocator::Find<AdvanceInboxGatewayService>().FetchList(page);
        if (fetched.feed) co_return fetched.feed;
        LogWarning("[AdvanceInbox] List fetch failed (attempt {}): {}", attempt, fetched.failure);
    }
    co_return std::nullopt;
}

Task<bool> AdvanceInboxRepositoryService::RefreshFirstPage() {
    // The old list stays visible while the request runs and is cleared only once a new page is
    // there.
    if (const auto feed = co_await FetchListPage(1)) {
        ClearList();
        SetData<AdvanceInboxCache>(feed->RawJson);
        AcceptPage(feed->Page, 1);
        co_return true;
    }
    co_return ShowStoredCopy();
}

bool AdvanceInboxRepositoryService::ShowStoredCopy() {
    const auto cached = AdvanceInboxGatewayService::ParseCachedPage(Data<AdvanceInboxCache>());
    if (!cached || cached->Messages.empty()) return false;
    ClearList();
    Append(cached->Messages);
    // ClearList has left hasMorePages false, so LoadNextPage sends nothing while the stored copy
    // is shown.
    list_.loadedPage = 1;
    list_.isCached = true;
    return true;
}

// True means that nothing failed, not that messages were added: it is also the answer when there
// are no more pages or the page came too late.
Task<bool> AdvanceInboxRepositoryService::LoadNextPage() {
    if (!list_.hasMorePages) co_return true;
    // Taken before the wait. If a refresh moves the version from 4 to 5 meanwhile, the page
    // belongs to the old list and is dropped.
    const int version = listVersion_;
    const int page = list_.loadedPage + 1;
    const auto feed = co_await FetchListPage(page);
    if (feed && version == listVersion_) AcceptPage(feed->Page, page);
    co_return feed.has_value();
}

void AdvanceInboxRepositoryService::ClearList() {
    list_ = {};
    ++listVersion_;
}

void AdvanceInboxRepositoryService::AcceptPage(const InboxPage& page, int number) {
    Append(page.Messages);
    list_.loadedPage = number;
    list_.hasMorePages = page.HasNextPage;
    // The list holds the same message objects, so this marks them as read there too. The stored
    // raw text is not touched.
    for (auto& message : page.Messages)
        message->IsRead = true;
    RefreshUnreadCount();
}

void AdvanceInboxRepositoryService::Append(const MessageList& messages) {
    const auto dismissed = StoredKeys<AdvanceInboxDismissedMessages>();
    for (auto& message : messages) {
        const std::string key = message->Key();
        // Pages can overlap when messages arrive between two requests; the copy that is already
        // listed stays.
        if (dismissed.contains(key) || AdvanceInboxActionResolver::IsSettled(*message) || FindMessage(key)) continue;
        list_.messages.push_back(message);
    }
}

MessagePtr AdvanceInboxRepositoryService::FindMessage(const std::string& key) const {
    const auto found = std::ranges::find(list_.messages, key, &InboxMessage::Key);
    return found == list_.messages.end() ? nullptr : *found;
}

void AdvanceInboxRepositoryService::DismissMessage(const InboxMessage& message) {
    const std::string key = message.Key();
    StoreKey<AdvanceInboxDismissedMessages>(key);
    std::erase_if(list_.messages, [&](auto& listed) { return listed->Key() == key; });
}

bool AdvanceInboxRepositoryService::IsDismissed(const InboxMessage& message) {
    return StoredKeys<AdvanceInboxDismissedMessages>().contains(message.Key());
}

int AdvanceInboxRepositoryService::UnreadCount() const { return std::max(0, Data<AdvanceInboxUnreadCount>()); }

void AdvanceInboxRepositoryService::SetUnreadCount(int count) {
    if (count == UnreadCount()) return;
    SetData<AdvanceInboxUnreadCount>(count);
    OnUnreadCountChanged.Raise(count);
}

Task<> AdvanceInboxRepositoryService::FetchUnreadCount() {
    const auto count = co_await ServiceLocator::Find<AdvanceInboxGatewayService>().FetchUnreadCount();
    // After a failure the old count and the old time both stay, so the next
    // EnsureUnreadCountPrimed is not held back by a failed try.
    if (!count) co_return;
    lastUnreadCountFetchTime_ = engine::Loop::Get().real.now;
    SetUnreadCount(*count);
}

// The task is kept so that EnsureUnreadCountPrimed can wait for it instead of sending a second
// request.
Task<> AdvanceInboxRepositoryService::PrimeUnreadCount() { return unreadCountFetch_.emplace(FetchUnreadCount()); }

Task<> AdvanceInboxRepositoryService::EnsureUnreadCountPrimed() {
    const double now = engine::Loop::Get().real.now;
    // After a fetch at second 100, a call at 159 returns at once and a call at 160 asks again.
    if (lastUnreadCountFetchTime_ && now - *lastUnreadCountFetchTime_ < UnreadCountFreshSeconds) co_return;
    co_await (unreadCountFetch_ && !unreadCountFetch_->Done() ? *unreadCountFetch_ : PrimeUnreadCount());
}

Task<MessageList> AdvanceInboxRepositoryService::FetchPendingPopups() {
    auto fetched = co_await ServiceLocator::Find<AdvanceInboxGatewayService>().FetchPopups(1);
    if (!fetched.feed) {
        LogWarning("[AdvanceInbox] Popup fetch failed: {}", fetched.failure);
        co_return MessageList();
    }
    const auto shown = StoredKeys<AdvanceInboxShownPopups>();
    MessageList popups = fetched.feed->Page.Messages;
    // Popups with a claimed reward are dropped even if they were never marked as shown.
    std::erase_if(popups, [&](auto& message) {
        return !message->IsPopup || shown.contains(message->Key()) || message->HasClaimedReward();
    });
    co_return popups;
}

void AdvanceInboxRepositoryService::MarkPopupAsShown(const InboxMessage& message) {
    StoreKey<AdvanceInboxShownPopups>(message.Key());
}

}  // namespace inbox
