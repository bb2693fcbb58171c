#pragma once
#include "engine/kernel/type.h"
#include "engine/view/scroll_view.h"

namespace ui {

enum class ListState {
    Loading,  // a spinner, no rows yet
    Rows,
    Empty,        // a picture and a text, which the screen's template may change
    Failed,       // a message and a retry button, no rows
    LoadingMore,  // rows, and a spinner below them
    FailedMore,   // rows, and a retry button below them
};

/// The frame of a list (template `ListView`): a scroll view, and what shows while it loads, is empty or has failed. A
/// list that has failed tries again by itself when the server answers again.
/// `PagedList` drives it. A screen that fills the content in another way calls `SetState` itself.
class ListView final : public engine::Component {
public:
    static const engine::TypeOf<ListView> type;

    engine::Ref<engine::ScrollView> scroll;
    engine::Ref<engine::Node> footer;  // the content's last child
    bool rowsAppear = true;            // false: the screen moves its rows itself
    engine::Event<> retryClicked;

    engine::Node& Content() const { return *scroll->content; }
    ListState State() const { return state_; }
    bool HasRows() const {
        return state_ == ListState::Rows || state_ == ListState::LoadingMore || state_ == ListState::FailedMore;
    }
    void SetState(ListState state);
    /// Changes the title of the empty state, as for another tab or a search.
    void SetEmptyTitle(const std::string& key);
    void ScrollToTop();

    void OnCreate() override;
    void OnEnable() override { RetryIfFailed(); }

private:
    void RetryIfFailed();
    void Retry() { retryClicked.Raise(); }

    engine::Ref<engine::Node> loading;
    engine::Ref<engine::Node> empty;
    engine::Ref<engine::Label> emptyTitle;
    engine::Ref<engine::Node> failed;
    engine::Ref<engine::Node> loadingMore;
    engine::Ref<engine::Node> failedMore;
    ListState state_ = ListState::Rows;
};

}  // namespace ui
