#include "ui/lists/leaderboard_list_view.h"

#include <charconv>

#include "engine/view/layout.h"
#include "foundation/data/data_manager.h"
#include "ui/lists/list_appear_animation.h"

using namespace engine;

namespace ui {

LeaderboardListView& LeaderboardListView::For(Node& rowParent) {
    auto* scroll = rowParent.FindAbove<ScrollView>();
    if (!scroll) throw std::logic_error("'" + rowParent.Path() + "' is in no scroll view");
    auto& list = scroll->GetNode().FindOrAdd<LeaderboardListView>();
    list.Initialize(*scroll);
    return list;
}

int LeaderboardListView::LocalPlayerId() {
    const std::string& text = foundation::Data<foundation::ID>();
    int id = std::numeric_limits<int>::min();
    std::from_chars(text.data(), text.data() + text.size(), id);
    return id;
}

void LeaderboardListView::Initialize(ScrollView& scroll) {
    if (scroll_) return;
    scroll_ = &scroll;
    if (auto* layout = scroll.content->Find<LayoutGroup>()) layout->SetEnabled(false);
    if (auto* fitter = scroll.content->Find<SizeFitter>()) fitter->SetEnabled(false);
    scroll.changed.Add(this, [this](Vec2) {
        Refresh();
        UpdatePinnedRow();
    });
}

void LeaderboardListView::SetNodes(const std::string& rowTemplate, int count, Callback<void(Node&, int)> bind,
                                   int pinnedIndex, Arrival arrival) {
    const bool isInPlace = arrival == Arrival::InPlace && rowTemplate == rowTemplate_ && scroll_->content->Active();
    if (!isInPlace) ReleaseAllRows();
    if (rowTemplate != rowTemplate_) {
        rowTemplate_ = rowTemplate;
        parkedRows_ = Make<ViewPool<Node>>(*scroll_->content, rowTemplate);
        geometry_.reset();
    }
    bindRow_ = std::move(bind);
    rowCount_ = std::max(count, 0);
    pinnedIndex_ = pinnedIndex < rowCount_ ? pinnedIndex : -1;
    if (isInPlace)
        BindShownRows();
    else
        ReplayAppear();
    Refresh();
}

void LeaderboardListView::BindShownRows() {
    ReleaseRowsOutside(0, rowCount_ - 1);
    for (auto& [index, row] : boundRows_) {
        if (!row.node) continue;
        if (index == pinnedIndex_)
            parkedRows_->Return(*std::exchange(row.node, nullptr));
        else
            bindRow_(*row.node, index);
    }
    boundRows_.erase(pinnedIndex_);
}

void LeaderboardListView::SetPinnedRow(Node& row) {
    if (pinnedRow_.node.Get() == &row) return;
    pinnedRow_ = {.node = &row};
    pinnedHome_ = &CreatePinnedHome(row);
    ReplayAppear();
}

/// The home holds the row's place in its parent's layout, so that the row itself can move freely.
Node& LeaderboardListView::CreatePinnedHome(Node& row) {
    Node& home = row.Parent()->AddChild(row.name + " Home");
    home.SetIndex(row.Index());
    home.rect.CopyFrom(row.rect);
    auto& wishes = row.FindOrAdd<LayoutElement>();
    auto& copy = home.Add<LayoutElement>();
    copy.min = wishes.min;
    copy.preferred = wishes.preferred;
    copy.flexible = wishes.flexible;
    copy.ignore = std::exchange(wishes.ignore, true);
    return home;
}

void LeaderboardListView::SetHeader(Node& header) {
    header_ = &header;
    geometry_.reset();
    ReleaseAllRows();
    Refresh();
}

void LeaderboardListView::MeasureGeometry() {
    Geometry& geometry = geometry_.emplace(Geometry{});
    Node& sample = parkedRows_->Get();
    geometry.rowHeight = sample.rect.Size().y;
    parkedRows_->Return(sample);
    if (auto* layout = scroll_->content->Find<VerticalGroup>()) {
        geometry.firstRowTop = layout->top;
        geometry.rowSpacing = layout->spacing;
        geometry.bottomPadding = layout->bottom;
        geometry.left = layout->left;
        geometry.right = layout->right;
    }
    if (!header_ || !header_->ActiveSelf()) return;
    const double height = header_->rect.Size().y;
    PlaceRow(*header_, geometry.firstRowTop, height);
    geometry.firstRowTop += height + geometry.rowSpacing;
}

void LeaderboardListView::PlaceRow(Node& row, double top, double height) const {
    row.rect.anchorMin = {0, 1};
    row.rect.anchorMax = {1, 1};
    row.rect.pivot = {0.5, 0.5};
    row.rect.SetOffsets({geometry_->left, -top - height}, {-geometry_->right, -top});
}

void LeaderboardListView::ApplyContentHeight() {
    const double rowsEnd = geometry_->SlotTop(rowCount_) - (rowCount_ > 0 ? geometry_->rowSpacing : 0);
    scroll_->content->rect.SetHeight(std::max(0.0, rowsEnd + geometry_->bottomPadding));
}

std::pair<double, double> LeaderboardListView::GetViewportSpan() const {
    const Rect& content = scroll_->content->rect;
    const auto corners = Viewport().rect.WorldCorners();
    const double contentTop = content.Local().Top();
    return {contentTop - content.FromWorld(corners[1]).y, contentTop - content.FromWorld(corners[0]).y};
}

void LeaderboardListView::Refresh() {
    if (!parkedRows_ || !scroll_->content->Active()) return;
    if (!geometry_) MeasureGeometry();
    ApplyContentHeight();
    if (geometry_->RowPitch() <= 0) return ReleaseAllRows();
    const auto [top, bottom] = GetViewportSpan();
    const auto indexAt = [&](double y) {
        return int(std::floor((y - geometry_->firstRowTop) / geometry_->RowPitch()));
    };
    const int first = std::max(indexAt(top) - BufferRows, 0);
    const int last = std::min(indexAt(bottom) + BufferRows, rowCount_ - 1);
    ReleaseRowsOutside(first, last);

    std::optional<int> firstVisible;
    for (int index = first; index <= last; ++index) {
        if (index == pinnedIndex_) continue;
        if (staggerPending_ && !boundRows_.contains(index) && --bindingsLeft_ < 0) return;
        Row& row = RowAt(index);
        const double slotTop = geometry_->SlotTop(index);
        const bool visible = slotTop < bottom && slotTop + geometry_->rowHeight > top;
        if (visible && !firstVisible) firstVisible = index;
        if (visible && !row.shown)
            StartAppear(row, staggerPending_ ? ListAppearAnimation::StaggerDelay(index - *firstVisible) : 0);
        if (!visible && row.shown) SetHidden(row);
    }
}

LeaderboardListView::Row& LeaderboardListView::RowAt(int index) {
    Row& row = boundRows_[index];
    if (row.node) return row;
    row.node = &parkedRows_->Get();
    PlaceRow(*row.node, geometry_->SlotTop(index), geometry_->rowHeight);
    bindRow_(*row.node, index);
    SetHidden(row);
    return row;
}

void LeaderboardListView::ReleaseRowsOutside(int first, int last) {
    std::erase_if(boundRows_, [&](auto& bound) {
        if (bound.first >= first && bound.first <= last) return false;
        if (bound.second.node) parkedRows_->Return(*bound.second.node);
        return true;
    });
}

void LeaderboardListView::ReplayAppear() {
    for (auto& [index, row] : boundRows_)
        SetHidden(row);
    SetHidden(pinnedRow_);
    staggerPending_ = true;
}

void LeaderboardListView::AfterFrame(double) {
    if (!scroll_) return;
    if (staggerPending_) {
        Refresh();
        staggerPending_ = bindingsLeft_ < 0;
        if (!pinnedRow_.shown) StartAppear(pinnedRow_, 0);
    }
    bindingsLeft_ = kBindingsPerFrame;
    const double step = step_.Next();
    for (auto& [index, row] : boundRows_)
        StepAppear(row, step);
    StepAppear(pinnedRow_, step);
    UpdatePinnedRow();
}

void LeaderboardListView::UpdatePinnedRow() {
    if (!pinnedRow_.node || !pinnedHome_ || !pinnedRow_.node->Active()) return;
    const double homeTop = pinnedHome_->rect.WorldBounds().Top();
    double target = homeTop;
    if (pinnedIndex_ >= 0 && geometry_) {
        const Rect& content = scroll_->content->rect;
        const double slot = (content.ToWorld() * Vec2{0, content.Local().Top() - geometry_->SlotTop(pinnedIndex_)}).y;
        target = std::max(homeTop, std::min(slot, Viewport().rect.WorldBounds().Top()));
    }
    const Vec2 place = pinnedHome_->rect.WorldPosition() + Vec2{0, target - homeTop};
    constexpr double kNoticeable = 0.01;
    Rect& rect = pinnedRow_.node->rect;
    if ((rect.WorldPosition() - place).Length() > kNoticeable) rect.SetWorldPosition(place);
}

void LeaderboardListView::SetHidden(Row& row) {
    row.shown = false;
    row.elapsed.reset();
    if (row.node) ListAppearAnimation::Apply(*row.node, &row.node->FindOrAdd<CanvasGroup>(), 0);
}

void LeaderboardListView::StartAppear(Row& row, double delay) {
    row.shown = true;
    row.elapsed = -delay;
}

void LeaderboardListView::StepAppear(Row& row, double step) {
    if (!row.elapsed || !row.node) return;
    *row.elapsed += step;
    const double progress = std::clamp(*row.elapsed / ListAppearAnimation::Duration, 0.0, 1.0);
    ListAppearAnimation::Apply(*row.node, row.node->Find<CanvasGroup>(), progress);
    if (progress == 1) row.elapsed.reset();
}

}  // namespace ui
