// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "ui/lists/paginator.h"

namespace ui {

/// Lies on a scroll view and calls an action in the last quarter before its end, once until `FinishLoading`. It is for
/// presenters that get their pages through a port instead of awaiting them.
class LoadObjectsScrollView final : public engine::Component {
public:
    static const engine::TypeOf<LoadObjectsScrollView> type;
    static constexpr double kThreshold = 0.25;

    bool isEndLessFromUp = false;
    bool isEndLessFromDown = false;  // wins when both are set

    void SetScrollEndReachedAction(engine::Callback<void()> action) { onEndReached_ = std::move(action); }
    void SetCanLoadMore(bool canLoadMore) { canLoadMore_ = canLoadMore; }
    void FinishLoading() { isLoading_ = false; }

    void OnCreate() override;

private:
    void OnScrolled();

    engine::Ref<engine::ScrollView> scroll_;
    engine::Callback<void()> onEndReached_;
    bool isLoading_ = false;
    bool canLoadMore_ = true;
};

}  // namespace ui
