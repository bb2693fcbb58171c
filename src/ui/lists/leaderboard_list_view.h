#pragma once
#include "engine/view/canvas.h"
#include "engine/view/scroll_view.h"
#include "ui/lists/view_pool.h"
#include "ui/util/frame_step.h"

namespace ui {

/// The list of every ranking: thousands of equally high rows from a handful of nodes. The player's own row is a node
/// outside the list. It rests at its home below, and rides in its slot while that is in view.
///
///     auto& list = LeaderboardListView::For(view->Content());
///     list.SetPinnedRow(ownRow->GetNode());
///     list.SetRows<Row>("Row", int(rows_.size()), {this, [this](Row& row, int index) { row.Setup(rows_[index]); }},
///                       LeaderboardListView::FindLocalPlayerIndex(rows_, &RowData::userId));
class LeaderboardListView final : public engine::Component {
public:
    static constexpr int BufferRows = 1;  // bound beyond each edge of the viewport

    /// The list of the scroll view around `rowParent`. It is added on first use, and replaces the content's layout.
    static LeaderboardListView& For(engine::Node& rowParent);

    /// -1 when the signed-in player is not among the rows.
    template <class T, class IdOf> static int FindLocalPlayerIndex(const std::vector<T>& rows, IdOf userIdOf) {
        const auto own = std::ranges::find(rows, LocalPlayerId(), userIdOf);
        return own == rows.end() ? -1 : int(own - rows.begin());
    }

    /// How rows take the place of those that are shown. Newer data of the same ranking belongs in place.
    enum class Arrival { OneByOne, InPlace };

    /// No row is bound at `pinnedIndex`: that slot is the own row's.
    template <class T>
    void SetRows(const std::string& rowTemplate, int count, engine::Callback<void(T&, int)> bind, int pinnedIndex,
                 Arrival arrival = Arrival::OneByOne) {
        const auto bindNode = [bind](engine::Node& row, int index) { bind(RowHooks<T>::ViewOf(row), index); };
        SetNodes(rowTemplate, count, {this, bindNode}, pinnedIndex, arrival);
    }
    void SetPinnedRow(engine::Node& row);
    /// A child of the content that stays above the first row. Set it again after switching it on or off.
    void SetHeader(engine::Node& header);

    void OnEnable() override { ReplayAppear(); }
    void AfterFrame(double) override;

private:
    static constexpr int kBindingsPerFrame = 2;  // while the list opens; its rows appear one by one anyway

    struct Row {
        engine::Ref<engine::Node> node;
        bool shown = false;
        std::optional<double> elapsed;  // while it appears; negative during its delay
    };
    /// Distances run down from the content's top edge.
    struct Geometry {
        double firstRowTop = 0, rowHeight = 0, rowSpacing = 0, bottomPadding = 0, left = 0, right = 0;
        double RowPitch() const { return rowHeight + rowSpacing; }
        double SlotTop(int index) const { return firstRowTop + RowPitch() * index; }
    };

    static int LocalPlayerId();
    void Initialize(engine::ScrollView& scroll);
    void SetNodes(const std::string& rowTemplate, int count, engine::Callback<void(engine::Node&, int)> bind,
                  int pinnedIndex, Arrival arrival);
    void BindShownRows();
    void Refresh();
    void MeasureGeometry();
    void ApplyContentHeight();
    std::pair<double, double> GetViewportSpan() const;
    Row& RowAt(int index);
    void PlaceRow(engine::Node& row, double top, double height) const;
    void ReleaseRowsOutside(int first, int last);
    void ReleaseAllRows() { ReleaseRowsOutside(0, -1); }
    void ReplayAppear();
    void UpdatePinnedRow();
    engine::Node& Viewport() const { return scroll_->viewport ? *scroll_->viewport : scroll_->GetNode(); }
    static engine::Node& CreatePinnedHome(engine::Node& row);
    static void SetHidden(Row& row);
    static void StartAppear(Row& row, double delay);
    static void StepAppear(Row& row, double step);

    engine::Ref<engine::ScrollView> scroll_;
    engine::Ref<engine::Node> header_;
    std::string rowTemplate_;
    engine::Own<ViewPool<engine::Node>> parkedRows_;
    engine::Callback<void(engine::Node&, int)> bindRow_;
    int rowCount_ = 0;
    int pinnedIndex_ = -1;
    std::optional<Geometry> geometry_;
    std::map<int, Row> boundRows_;
    Row pinnedRow_;
    engine::Ref<engine::Node> pinnedHome_;
    bool staggerPending_ = false;
    int bindingsLeft_ = kBindingsPerFrame;
    FrameStep step_;
};

}  // namespace ui
