#pragma once
#include "engine/kernel/type.h"
#include "engine/view/scroll_view.h"

namespace ui {

enum class ListEdge { Top, Bottom };

/// How much of the content is hidden beyond an edge of its scroll view, and beyond both together.
struct ScrollDistance {
    double toEdge = 0;
    double range = 0;
    static ScrollDistance Of(const engine::ScrollView& scroll, ListEdge edge);
};

/// Lies on a scroll view and loads one more page when the player scrolls to an edge. One request runs at a time, and
/// a page that was loaded isn't requested again. The screen loads the first page itself.
///
/// The defaults are the careful pace of the chats and the live matches; `PagedList` loads ahead and without a pause.
class Paginator final : public engine::Component {
public:
    static const engine::TypeOf<Paginator> type;

    ListEdge edge = ListEdge::Bottom;
    double lookAhead = 0;     // the edge counts as reached at this distance from it
    double gateSeconds = 2;   // after the edge was reached, reaching it again is ignored for so long
    bool needsArming = true;  // the first time the edge is reached loads nothing
    bool resetOnEnable = false;

    /// What identifies the next page, such as its address or an offset. None when there is nothing more to load.
    engine::Callback<std::optional<std::string>()> nextKey;
    /// Requests that page and adds its rows. False, or an exception, means that it failed and may be tried again.
    engine::Callback<engine::Task<bool>(std::string key)> loadPage;

    /// Loads the next page if the edge is reached. It runs by itself whenever the content moves or grows.
    void Execute();
    /// Forgets the last page's key and stops a load that is running.
    void Reset();
    bool IsLoading() const { return loading_; }

    void OnCreate() override;
    void OnEnable() override;

private:
    bool PassGate();
    engine::Task<> Load(std::string key, engine::Lifetime& request);

    engine::Ref<engine::ScrollView> scroll_;
    engine::Lifetime request_{this};
    std::optional<std::string> lastKey_;
    std::optional<double> lastAccepted_;
    bool armed_ = false;
    bool loading_ = false;
};

}  // namespace ui
