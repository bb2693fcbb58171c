#pragma once
#include <map>

#include "engine/view/layout.h"
#include "engine/view/scroll_view.h"
#include "ui/lists/row_window.h"
#include "ui/lists/view_pool.h"

namespace ui {

/// The part of `PooledList` that doesn't depend on the types of its rows and items.
class PooledListBase : public engine::Object {
public:
    static constexpr int kWindowThreshold = 50;  // the fewest items at which only the visible rows are built

    /// Binds the built rows again whose snapshot has changed; all of them when there is no snapshot function.
    void Redraw();
    bool IsDrawn() const { return !shown_.empty(); }
    /// Keeps a child of the content below the rows. All its other children are headers.
    void SetFooter(engine::Node& footer) { footer_ = &footer; }
    /// Scrolls an item's row into view, whether it is built or not.
    void ScrollTo(int index);
    /// Destroys the rows, as dropping the list does. Afterwards the list does nothing.
    void Dispose() { Retire(); }

protected:
    PooledListBase(engine::Node& content, std::string rowTemplate, engine::RowPool::Hooks hooks, bool virtualize);
    std::vector<engine::Node*> BuiltNodes() const;
    void ForgetClickedRow();

private:
    struct BuiltRow {
        engine::Ref<engine::Node> node;
        bool bound = false;
        std::optional<std::string> snapshot;  // of the item that it was bound to
    };

    virtual int Count() const = 0;
    virtual void BindRow(engine::Node& row, int index) = 0;
    virtual std::optional<std::string> SnapshotOf(int index) const = 0;

    void AttachHost();
    void OnEnabled();
    void OnRetire() override;
    void Refresh();
    void UpdateRows();
    void CheckSizes();
    bool IsWindowed();
    double MeasureRow();
    double RowsStart() const;
    bool IsOwnChild(const engine::Node& child) const;
    RowGeometry Geometry() const;
    std::optional<RowWindow> VisibleWindow() const;
    void ReleaseRowsOutside(RowWindow window);
    void UpdateRow(int index, bool recheck);
    void Arrange(bool windowed);
    void RebuildInPlace();
    void SetSpacer(engine::Ref<engine::Node>& spacer, const char* name, double height);
    engine::Node& Viewport() const;

    engine::Ref<engine::Node> content_;
    engine::Ref<engine::ScrollView> scroll_;
    engine::Ref<engine::VerticalGroup> layout_;
    engine::Ref<engine::Component> host_;
    engine::Ref<engine::Node> above_;
    engine::Ref<engine::Node> below_;
    engine::Ref<engine::Node> footer_;
    engine::Own<engine::RowPool> pool_;
    std::map<int, BuiltRow> shown_;
    RowWindow window_;
    std::optional<double> rowHeight_;
    double lastContentWidth_ = 0;
    engine::Vec2 lastViewportSize_;
    bool virtualize_ = false;
    bool dirty_ = false;
    bool refreshing_ = false;
};

template <class Row, class Data> struct ListOptions {
    std::string rowTemplate;
    /// Fills a row, which may have shown another item before. Listeners and tasks about the item are bound to `use`.
    engine::Callback<void(Row& row, const Data& item, int index, engine::Lifetime& use)> bind;
    /// Optional: all that `bind` reads of an item, as one text. A row is bound again only when that text changes.
    engine::Callback<std::string(const Data&)> snapshot;
    /// Switch it off when the rows differ in height.
    bool virtualize = true;
    RowHooks<Row> hooks;
};

/// Shows items as reused rows under a node. In the `VerticalGroup` of a vertical scroll view, a long list builds only
/// the rows in view; two spacers stand in for the others. Any other layout, such as a grid, gets all its rows.
template <class Row, class Data> class PooledList : public PooledListBase {
public:
    using Options = ListOptions<Row, Data>;

    PooledList(engine::Node& content, Options options)
        : PooledListBase(content, options.rowTemplate, options.hooks.ForNodes(&content), options.virtualize),
          options_(std::move(options)) {
        if (!options_.bind.Alive()) throw std::invalid_argument("a PooledList needs 'bind'");
    }

    /// Replaces the items. The scroll position stays.
    void Show(std::vector<Data> items) {
        if (!Alive()) return;
        if (items.size() < items_.size()) ForgetClickedRow();  // another item moves under the finger
        items_ = std::move(items);
        Redraw();
    }

    void Append(std::vector<Data> items) {
        if (!Alive()) return;
        items_.insert(items_.end(), std::make_move_iterator(items.begin()), std::make_move_iterator(items.end()));
        Redraw();
    }

    const std::vector<Data>& Items() const { return items_; }

    std::vector<Row*> BuiltRowsTopToBottom() const {
        std::vector<Row*> rows;
        for (engine::Node* node : BuiltNodes())
            rows.push_back(&RowHooks<Row>::ViewOf(*node));
        return rows;
    }

private:
    int Count() const override { return int(items_.size()); }

    void BindRow(engine::Node& row, int index) override {
        const Data item = items_[std::size_t(index)];  // a copy, because `bind` may replace the items
        options_.bind(RowHooks<Row>::ViewOf(row), item, index, engine::RowPool::UseOf(row));
    }

    std::optional<std::string> SnapshotOf(int index) const override {
        if (!options_.snapshot.Alive()) return std::nullopt;
        return options_.snapshot(items_[std::size_t(index)]);
    }

    Options options_;
    std::vector<Data> items_;
};

template <class Row, class Data>
engine::Own<PooledList<Row, Data>> MakePooledList(engine::Node& content, ListOptions<Row, Data> options) {
    return engine::Make<PooledList<Row, Data>>(content, std::move(options));
}

}  // namespace ui
