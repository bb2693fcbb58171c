#pragma once
#include <set>

#include "engine/kernel/once_a_second.h"
#include "foundation/services/service_locator.h"
#include "inbox/messages/inbox_message.h"

namespace inbox {

/// The inbox's memory: the loaded list, its offline copy, the unread count, and what was shown or dismissed. All of it
/// ends with the account.
class AdvanceInboxRepositoryServiceImplementation final : public engine::Object, public foundation::Service {
public:
    static constexpr int MaxFetchAttempts = 3;
    static constexpr double UnreadCountFreshSeconds = 60;

    AdvanceInboxRepositoryServiceImplementation();
    static auto& Get() { return foundation::ServiceLocator::Find<AdvanceInboxRepositoryServiceImplementation>(); }

    const MessageList& Messages() const { return list_.messages; }
    bool HasMorePages() const { return list_.hasMorePages; }
    bool IsShowingCachedData() const { return list_.isCached; }
    /// Falls back to the offline copy; false when there is none.
    engine::Task<bool> RefreshFirstPage();
    /// Until the server answers; false when there is none.
    bool ShowStoredCopy();
    engine::Task<bool> LoadNextPage();
    MessagePtr FindMessage(const std::string& key) const;
    /// Hides the message for good.
    void DismissMessage(const InboxMessage& message);
    static bool IsDismissed(const InboxMessage& message);

    int UnreadCount() const;
    bool HasPrimedUnreadCount() const { return lastUnreadCountFetchTime_.has_value(); }
    /// Always sends a request.
    engine::Task<> PrimeUnreadCount();
    /// Sends none while the count is fresh or a request is under way.
    engine::Task<> EnsureUnreadCountPrimed();
    void RefreshUnreadCount() { refreshingCount_.Ask(); }
    engine::Event<int> OnUnreadCountChanged;

    /// The start-up popups that this player has not seen; none after a failure.
    engine::Task<MessageList> FetchPendingPopups();
    void MarkPopupAsShown(const InboxMessage& message);

private:
    struct LoadedList {
        MessageList messages;
        int loadedPage = 0;
        bool hasMorePages = false;
        bool isCached = false;
    };

    engine::Task<std::optional<InboxFeedResult>> FetchListPage(int page);
    engine::Task<> FetchUnreadCount();
    void AcceptPage(const InboxPage& page, int number);
    void Append(const MessageList& messages);
    void ClearList();
    void SetUnreadCount(int count);
    void ForgetAccount();

    LoadedList list_;
    int listVersion_ = 0;  // a next page of an older list is dropped
    std::optional<double> lastUnreadCountFetchTime_;
    std::optional<engine::Task<>> unreadCountFetch_;
    engine::OnceASecond refreshingCount_{{this, [this] { PrimeUnreadCount().Forget(); }}};
};
using AdvanceInboxRepositoryService = AdvanceInboxRepositoryServiceImplementation;

}  // namespace inbox
