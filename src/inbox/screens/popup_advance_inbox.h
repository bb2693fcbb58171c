#pragma once
#include <set>

#include "inbox/screens/message_views.h"
#include "ui/lists/list_view.h"
#include "ui/lists/view_pool.h"
#include "ui/popups/base_popup.h"

namespace inbox {

/// The inbox: a row for each message of the repository, and further pages as the player scrolls.
class Popup_AdvanceInbox final : public ui::BasePopup {
public:
    static const engine::TypeOf<Popup_AdvanceInbox> type;

    /// That news message opens and scrolls into view as soon as its page is there.
    Popup_AdvanceInbox& Setup(std::optional<int> focusNewsId = {});
    void Refresh();
    void RefreshDelayed(double seconds);
    void OnCreate() override;

private:
    using Row = AdvanceInboxMessageView;
    using Pool = ui::ViewPool<Row>;

    engine::Task<> LoadFirstPage();
    engine::Task<> LoadNextPage();
    void LoadMore();
    void FetchNews();
    void DrawNewRows();
    void ArrangeRows();
    Row& AddRow(const MessagePtr& message);
    void RemoveRow(Row& row);
    void ClearRows();
    void ShowExpanded(Row& expanded);
    Row* FindRow(const std::string& key) const;
    void FocusRequestedRow();
    double ScrollableHeight() const;
    Pool& PoolFor(const InboxMessage& message);

    engine::Ref<ui::ListView> list;
    double loadMoreThreshold = 0.15;  // 0 is the bottom, 1 the top

    std::map<std::string, engine::Own<Pool>> pools_;  // by template
    std::vector<engine::Ref<Row>> views_;
    std::set<std::string> renderedKeys_;
    std::string focusKey_;
    engine::Ref<Row> opened_;           // the latest, which may be closed again
    engine::Lifetime rendering_{this};  // ends with each refresh, and the loads with it
    bool isLoading_ = false, hasNews_ = false;
    int unreadCount_ = 0;
};

/// Keeps the inbox's entry on the home page, and the unread count on it, while the inbox is on.
class AdvanceInboxUnreadBadge final : public engine::Object, public foundation::Service {
public:
    static constexpr int kMaxDisplayedCount = 9;
    AdvanceInboxUnreadBadge();

private:
    void Bind();
    void Apply(int count);
};

}  // namespace inbox
