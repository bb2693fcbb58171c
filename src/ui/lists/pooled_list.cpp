/*
 * Keeps a column of rows built from a pool and, for long lists in a vertical scroll view, builds
 * only those near the viewport, with spacers in place of the rest. A host component on the content
 * node calls Refresh after each frame; UpdateRows then works out the window, gives back the rows
 * outside it, binds those inside and lets Arrange put the children in order. It does nothing while
 * the window is the same and dirty_ is not set. Binding runs callbacks that may change or dispose
 * the list, hence the repeated Alive() checks.
 */
#include "ui/lists/pooled_list.h"

#include "engine/view/double_tap.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kSmallestHeight = 1;  // a row or a viewport up to this height is not laid out yet

/// Tells a list of the frames and the life of its content node.
struct PooledListHost final : Component {
    Callback<void()> tick;
    Callback<void()> enabled;
    Callback<void()> destroyed;

    void AfterFrame(double) override { tick(); }
    void OnEnable() override { enabled(); }
    void OnDestroy() override { destroyed(); }
};

/// The height that a column gives its child.
double HeightIn(const VerticalGroup& column, Node& child) {
    // A column that controls heights goes by the child's wish; otherwise the child keeps the size
    // it has.
    return column.control_height ? Layout::WishesOf(child).preferred.y : child.rect.Size().y;
}

double TopEdgeInParent(const Node& node) { return (node.rect.ToParent() * Vec2{0, node.rect.Local().Top()}).y; }

/// Doesn't go through world space, which is flat while a popup opens from scale 0.
Affine ToAncestor(const Node& node, const Node& ancestor) {
    Affine transform;
    // Each step puts the parent's transform in front, so the result maps the node's coordinates to
    // those of the ancestor.
    for (const Node* step = &node; step && step != &ancestor; step = step->Parent())
        transform = step->rect.ToParent() * transform;
    return transform;
}

}  // namespace

PooledListBase::PooledListBase(Node& content, std::string rowTemplate, RowPool::Hooks hooks, bool virtualize)
    : content_(&content),
      layout_(content.Find<VerticalGroup>()),
      pool_(Make<RowPool>(content, std::move(rowTemplate), std::move(hooks))) {
    ScrollView* scroll = content.FindAbove<ScrollView>();
    if (scroll && scroll->content.Get() == &content) scroll_ = scroll;
    const bool scrollsVertically = scroll_ && scroll_->vertical && !scroll_->horizontal;
    // Rows may be left out only in a column that runs downwards in a scroll view that moves just
    // vertically, as the window is worked out from the top. Other lists build all their rows.
    virtualize_ = virtualize && scrollsVertically && layout_ && !layout_->reverse;
    AttachHost();
}

void PooledListBase::AttachHost() {
    auto& host = content_->Add<PooledListHost>();
    host.tick = {this, &PooledListBase::Refresh};
    host.enabled = {this, &PooledListBase::OnEnabled};
    host.destroyed = {this, &PooledListBase::Dispose};
    host_ = &host;
}

// The rows are bound again after the frame: the nodes below the content are not enabled yet.
void PooledListBase::OnEnabled() {
    // An unbound row is bound again even if its snapshot is unchanged.
    for (auto& [index, row] : shown_)
        row.bound = false;
    dirty_ = true;
}

void PooledListBase::OnRetire() {
    pool_->Retire();
    shown_.clear();
    if (!content_) return;
    if (host_) host_->Destroy();
    for (const Ref<Node>& spacer : {above_, below_}) {
        if (!spacer) continue;
        spacer->SetActive(false);
        spacer->Destroy();
    }
}

void PooledListBase::Redraw() {
    // If a refresh is running, the call below returns at once, and the flag leaves the work to a
    // later one.
    dirty_ = true;
    Refresh();
}

std::vector<Node*> PooledListBase::BuiltNodes() const {
    std::vector<Node*> nodes;
    for (const auto& [index, row] : shown_)
        if (row.node) nodes.push_back(row.node.Get());
    return nodes;
}

void PooledListBase::ForgetClickedRow() {
    if (content_) ForgetClicked(*content_);
}

void PooledListBase::ScrollTo(int index) {
    Refresh();
    if (!Alive() || !scroll_ || !content_->Active() || index < 0 || index >= Count()) return;
    if (!shown_.contains(index) && IsWindowed()) {
        const RowGeometry rows = Geometry();
        const double range = content_->rect.Size().y - Viewport().rect.Size().y;
        // With start 20, row height 100 and spacing 10, row 30 begins at 3320; in a range of 10000
        // that is Vertical() 0.668. The jump only brings the row into the window, so that the
        // refresh builds it and Reveal has a node to show.
        const double rowTop = rows.start + index * (rows.rowHeight + rows.spacing);
        if (range > 0) scroll_->SetVertical(1 - std::min(rowTop / range, 1.0));
        Refresh();
    }
    const auto row = shown_.find(index);
    if (row != shown_.end() && row->second.node) scroll_->Reveal(*row->second.node);
    Refresh();
}

void PooledListBase::Refresh() {
    if (!Alive() || refreshing_ || !content_) return;
    // Inactive content waits, but a list that has become empty still gives its rows back.
    if (!content_->Active() && Count() > 0) return;
    refreshing_ = true;
    try {
        UpdateRows();
    } catch (...) {
        refreshing_ = false;
        // The failed pass may have cleared the flag already; setting it makes the next refresh try
        // again.
        dirty_ = true;
        throw;
    }
    refreshing_ = false;
}

void PooledListBase::UpdateRows() {
    CheckSizes();
    const bool windowed = IsWindowed();
    // An empty list gets the window 0 to -1, for which the loop builds nothing. No window at all
    // means that the viewport has no usable size yet; dirty_ then stays as it is for a later
    // frame.
    const std::optional<RowWindow> window = windowed ? VisibleWindow() : RowWindow{0, Count() - 1};
    if (!window || (!dirty_ && *window == window_)) return;

    // Cleared before any row is bound, so that a callback that sets it again gets another pass.
    const bool recheck = std::exchange(dirty_, false);
    // Comes before the binding, so that rows scrolled out can serve as the ones that come in.
    ReleaseRowsOutside(*window);
    // A callback may replace the items or dispose the list on the way.
    for (int index = window->first; index <= window->last && index < Count() && Alive(); ++index)
        UpdateRow(index, recheck);
    window_ = *window;
    if (Alive()) Arrange(windowed);
}

void PooledListBase::CheckSizes() {
    const double width = content_->rect.Size().x;
    const Vec2 viewport = scroll_ ? Viewport().rect.Size() : Vec2{};
    if (width == lastContentWidth_ && viewport == lastViewportSize_) return;
    lastContentWidth_ = width;
    lastViewportSize_ = viewport;
    // Another width can change a row's height, for instance when its text wraps differently.
    rowHeight_.reset();
    dirty_ = true;
}

bool PooledListBase::IsWindowed() {
    if (!virtualize_ || Count() < kWindowThreshold) return false;
    if (!rowHeight_) rowHeight_ = MeasureRow();
    // Negative spacing can cancel the height, as -40 does with 40; the rows would then not
    // advance, and no window could be worked out.
    return *rowHeight_ > kSmallestHeight && *rowHeight_ + layout_->spacing > 0;
}

// All rows are taken to be as high as the one that is measured.
double PooledListBase::MeasureRow() {
    // UpdateRow enters the row in shown_, so the row built for measuring is used or given back
    // like the others.
    if (BuiltNodes().empty()) UpdateRow(0, true);
    const std::vector<Node*> rows = BuiltNodes();
    if (rows.empty()) return 0;
    RebuildInPlace();
    return HeightIn(*layout_, *rows.front());
}

double PooledListBase::RowsStart() const {
    double start = layout_->top;
    for (const Own<Node>& child : content_->Children()) {
        if (!child->ActiveSelf() || IsOwnChild(*child)) continue;
        const LayoutElement* element = child->Find<LayoutElement>();
        if (element && element->ignore) continue;
        // With top 10, spacing 5 and one header 60 high, the rows start at 75. Arrange moves the
        // list's own children to the end, so the others stand above the rows.
        start += std::max(0.0, HeightIn(*layout_, *child)) + layout_->spacing;
    }
    return start;
}

bool PooledListBase::IsOwnChild(const Node& child) const {
    const auto isChild = [&](const Ref<Node>& node) { return node.Get() == &child; };
    return isChild(above_) || isChild(below_) || isChild(footer_) || std::ranges::any_of(pool_->InUse(), isChild);
}

RowGeometry PooledListBase::Geometry() const {
    // Reads rowHeight_ without a check, so it may run only after IsWindowed has returned true.
    return {.count = Count(), .start = RowsStart(), .rowHeight = *rowHeight_, .spacing = layout_->spacing};
}

std::optional<RowWindow> PooledListBase::VisibleWindow() const {
    const Area view = Viewport().rect.Local();
    if (view.h <= kSmallestHeight) return std::nullopt;
    const Affine toContent = ToAncestor(*content_, Viewport()).Inverse();
    const double contentTop = content_->rect.Local().Top();
    // y grows upwards, so subtracting from the content's top gives distances downwards: with the
    // top at 0, view edges at -300 and -1100 become 300 and 1100.
    const double top = contentTop - (toContent * Vec2{view.x, view.Top()}).y;
    const double bottom = contentTop - (toContent * Vec2{view.x, view.y}).y;
    if (bottom <= top) return std::nullopt;
    return Geometry().WindowFor(top, bottom);
}

void PooledListBase::ReleaseRowsOutside(RowWindow window) {
    std::vector<Ref<Node>> released;
    std::erase_if(shown_, [&](const auto& entry) {
        const auto& [index, row] = entry;
        if (row.node && window.Contains(index)) return false;
        released.push_back(row.node);
        return true;
    });
    // The pool gets the rows only when shown_ is complete again, not while entries are being
    // erased.
    for (const Ref<Node>& row : released)
        if (row) pool_->Give(*row);
}

void PooledListBase::UpdateRow(int index, bool recheck) {
    BuiltRow row = shown_.contains(index) ? shown_[index] : BuiltRow();
    if (row.node && row.bound && !recheck) return;
    // Taken before binding, so that a change made meanwhile shows as a difference at the next
    // recheck. A row without a snapshot is bound at each recheck.
    std::optional<std::string> snapshot = SnapshotOf(index);
    if (row.node && row.bound && snapshot && snapshot == row.snapshot) return;

    if (row.node && !pool_->CanReuse(*row.node)) pool_->Give(*std::exchange(row.node, nullptr));
    if (row.node)
        RowPool::UseOf(*row.node).End();
    else
        row.node = &pool_->Take();
    // Entered as unbound first: if BindRow throws, the list still knows the node and binds it at
    // the next try. If BindRow disposes the list, nothing is entered afterwards.
    shown_[index] = {.node = row.node};
    BindRow(*row.node, index);
    if (Alive()) shown_[index] = {.node = row.node, .bound = true, .snapshot = std::move(snapshot)};
}

void PooledListBase::Arrange(bool windowed) {
    const RowGeometry rows = windowed ? Geometry() : RowGeometry();
    // Of 200 rows with 20 to 35 built, the spacers stand for 20 above and 164 below. The calls
    // from here to the footer each make a node the last child, so their order is the order on the
    // screen.
    SetSpacer(above_, "Rows above", windowed ? rows.SpacerHeight(window_.first) : 0);
    for (Node* row : BuiltNodes())
        row->MakeLast();
    SetSpacer(below_, "Rows below", windowed ? rows.SpacerHeight(Count() - window_.last - 1) : 0);
    if (footer_) footer_->MakeLast();

    // A list without a window may have no scroll view, which RebuildInPlace needs.
    if (windowed)
        RebuildInPlace();
    else
        Layout::Rebuild(*content_);
}

// The content's top edge stays where it is, unless the scroll view holds on to the bottom edge.
void PooledListBase::RebuildInPlace() {
    const double top = TopEdgeInParent(*content_);
    Layout::Rebuild(*content_);
    // If the top edge was at 0 and the rebuild moved it to 50, the position goes down by 50.
    if (!scroll_->keep_bottom) content_->rect.position.y += top - TopEdgeInParent(*content_);
}

// Makes the spacer the content's last child. It is created when it is first needed.
void PooledListBase::SetSpacer(Ref<Node>& spacer, const char* name, double height) {
    // Lists that never leave rows out get no spacer nodes.
    if (!spacer && height <= 0) return;
    if (!spacer) spacer = &content_->AddChild(name);
    LayoutElement& element = spacer->FindOrAdd<LayoutElement>();
    element.min = {0, height};
    element.preferred = {0, height};
    spacer->rect.SetHeight(height);  // for a column that doesn't control heights
    spacer->SetActive(height > 0);
    spacer->MakeLast();
}

Node& PooledListBase::Viewport() const { return scroll_->viewport ? *scroll_->viewport : scroll_->GetNode(); }

}  // namespace ui
