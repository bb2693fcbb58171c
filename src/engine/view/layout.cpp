/*
 * Gives nodes their sizes and places once per frame, after the frame's other updates, by repeating
 * passes until nothing moves. In a pass from parents to children, a fitter first sizes its node by
 * what WishesOf reports, then the node's group works out where its children go. Groups only note
 * places through Put; Layout::Arrange compares them with the last ones and writes the rectangles.
 * Components that listen are then told of new sizes, and as their answers may disturb the layout,
 * Update starts again. Rebuild does the same at once for one branch of the tree. The counter
 * "round" and the flag "settling" are shared by all of it and decide when a measured wish may be
 * used again.
 */
#include "engine/view/layout.h"

#include "engine/draw/fonts.h"
#include "engine/kernel/world.h"
#include "engine/view/stage.h"

namespace engine {
namespace {
constexpr int kMaxPasses = 8;  // a layout that never settles must not hang the frame
// Bounds Rebuild when OnResize handlers keep changing sizes.
constexpr int kMaxRebuilds = 4;
constexpr double kRoundingError = 0.01;

std::uint64_t round = 1;  // a group is measured once in each pass
// True while Settle runs. WishesOf then relies on the wishes of the current round, and Update
// returns at once.
bool settling = false;

// The size that the node has of its own, on one axis: what a layout gave it doesn't count.
double OwnPart(double now, double given, double own) { return std::abs(now - given) < 1e-6 ? own : now; }
bool Same(Vec2 a, Vec2 b) { return std::abs(a.x - b.x) < 1e-6 && std::abs(a.y - b.y) < 1e-6; }

// Saves the node's own size before the given one is overwritten. A node of 100 that is given 150
// keeps 100 as its own; if code then sets it to 80, that differs from the given 150, and 80
// becomes its own at the next call.
void AssignSize(Rect& rect, Vec2 size) {
    const Vec2 now = rect.Size();
    rect.sizes.own = {OwnPart(now.x, rect.sizes.given.x, rect.sizes.own.x),
                      OwnPart(now.y, rect.sizes.given.y, rect.sizes.own.y)};
    rect.sizes.given = size;
    rect.SetSize(size);
}

// Left, upper = 0; center = 0.5; right, lower = 1.
Vec2 Share(Corner corner) { return {int(corner) % 3 / 2., int(corner) / 3 / 2.}; }

/// How much smaller a row is drawn that was too wide for its place.
struct Shrunk final : Component {
    // The part of the full scale at which the row is drawn now; 1 when it isn't shrunk.
    double factor = 1;
    Vec2 fullScale;
};

double ShrunkBy(const Node& row) {
    // Skips the search for rows at plain scale, which aren't shrunk.
    const auto* shrunk = row.rect.scale == Vec2{1, 1} ? nullptr : row.Find<Shrunk>();
    return shrunk ? shrunk->factor : 1;
}

/// A row is drawn smaller as a whole, unless its node draws something itself or is as wide as its content.
bool CanShrink(const Node& row) {
    const auto* fitter = Parts(row).fitter;
    return !(fitter && fitter->width != SizeFitter::Fit::Free) && !row.Find<Graphic>() && !row.Find<Mask>();
}

bool IsRowThatShrinks(const Node& node) {
    return dynamic_cast<HorizontalGroup*>(Parts(node).layout) && CanShrink(node);
}

// Takes the least width of the row's content, padding included, and scales the row to fit: 300 of
// room for 400 gives 0.75. Once there is room again the factor returns to 1 and the full scale is
// restored.
double ShrinkToFit(Node& row, double least) {
    const double width = row.rect.Size().x, before = ShrunkBy(row);
    const bool isTooWide = width > 0 && least > width + kRoundingError && CanShrink(row);
    const double factor = isTooWide ? width / least : 1;
    if (factor == before) return factor;
    auto& shrunk = row.FindOrAdd<Shrunk>();
    // Taken only when leaving full size; reading it from a row already shrunk would multiply one
    // shrinking by the next.
    if (before == 1) shrunk.fullScale = row.rect.scale;
    shrunk.factor = factor;
    row.rect.scale = shrunk.fullScale * factor;
    return factor;
}

}  // namespace

const TypeOf<LayoutElement> LayoutElement::type{
    "Engine.LayoutElement",
    {Field("min", &LayoutElement::min), Field("preferred", &LayoutElement::preferred),
     Field("flexible", &LayoutElement::flexible), Field("ignore", &LayoutElement::ignore)}};
const TypeOf<LayoutGroup> LayoutGroup::type{
    "Engine.LayoutGroup",
    {Field("left", &LayoutGroup::left), Field("right", &LayoutGroup::right), Field("top", &LayoutGroup::top),
     Field("bottom", &LayoutGroup::bottom), Field("align", &LayoutGroup::align)}};
const TypeOf<LineGroup> LineGroup::type{
    "Engine.LineGroup",
    {Base<LayoutGroup>(), Field("spacing", &LineGroup::spacing), Field("reverse", &LineGroup::reverse),
     Field("control_width", &LineGroup::control_width), Field("control_height", &LineGroup::control_height),
     Field("expand_width", &LineGroup::expand_width), Field("expand_height", &LineGroup::expand_height)}};
const TypeOf<HorizontalGroup> HorizontalGroup::type{"Engine.HorizontalGroup", {Base<LineGroup>()}};
const TypeOf<VerticalGroup> VerticalGroup::type{"Engine.VerticalGroup", {Base<LineGroup>()}};
const TypeOf<GridGroup> GridGroup::type{
    "Engine.GridGroup",
    {Base<LayoutGroup>(), Field("cell", &GridGroup::cell), Field("spacing", &GridGroup::spacing),
     Field("columns", &GridGroup::columns), Field("rows", &GridGroup::rows),
     Field("from_right", &GridGroup::from_right), Field("by_column", &GridGroup::by_column)}};
const TypeOf<SizeFitter> SizeFitter::type{"Engine.SizeFitter",
                                          {Field("width", &SizeFitter::width), Field("height", &SizeFitter::height)}};

// The corner counts from the parent's upper left, with y downwards. A negative size leaves the
// child's size on that axis alone.
void LayoutGroup::Put(Node& child, Vec2 corner, Vec2 size) { places_.push_back({&child, corner, size}); }

// Refills and returns the same list at each call, so a reference to it holds only the latest
// result. Inactive children and those that ask to be ignored take no place.
const std::vector<Node*>& LayoutGroup::Members() {
    members_.clear();
    for (auto& child : GetNode().Children()) {
        if (!child->ActiveSelf()) continue;
        const auto* element = Parts(*child).element;
        if (!element || !element->ignore) members_.push_back(child.get());
    }
    return members_;
}

// A size that the group doesn't set is taken as it is.
LayoutGroup::Wish LineGroup::WishOf(Node& child) const {
    Wish wish;
    // Measuring goes down through the child's whole branch, so it is skipped when the group sets
    // neither axis.
    if (control_width || control_height) wish = Layout::WishesOf(child);
    const Vec2 size = child.rect.Size();
    if (!control_width) {
        wish.min.x = wish.preferred.x = size.x;
        wish.flexible.x = 0;
    }
    if (!control_height) {
        wish.min.y = wish.preferred.y = size.y;
        wish.flexible.y = 0;
    }
    // Applies even to an axis that the group doesn't set: the child's slot then grows while the
    // child keeps its size inside it.
    if (expand_width) wish.flexible.x = std::max(wish.flexible.x, 1.);
    if (expand_height) wish.flexible.y = std::max(wish.flexible.y, 1.);
    return wish;
}

// Adds up wishes along the line and takes the largest across it; the member pointers let rows and
// columns share the code. Three children of 50 with spacing 10 and padding 5 at both ends wish for
// 150 + 20 + 10 = 180.
LayoutGroup::Wish LineGroup::Wishes() {
    double Vec2::* along = Across() ? &Vec2::x : &Vec2::y;
    double Vec2::* other = Across() ? &Vec2::y : &Vec2::x;
    Wish all;
    auto& members = Members();
    for (Node* child : members) {
        const Wish wish = WishOf(*child);
        for (auto part : {&Wish::min, &Wish::preferred, &Wish::flexible}) {
            (all.*part).*along += (wish.*part).*along;
            (all.*part).*other = std::max((all.*part).*other, (wish.*part).*other);
        }
    }
    // The check for no members matters: size() - 1 is unsigned and would wrap round.
    const double gaps = members.empty() ? 0 : spacing * double(members.size() - 1);
    for (auto part : {&Wish::min, &Wish::preferred}) {
        (all.*part).*along += gaps;
        all.*part += Vec2{left + right, top + bottom};
        // A row 40 high that is drawn at 0.75 takes up just 30 in its parent.
        if (Across()) (all.*part).y *= ShrunkBy(GetNode());
    }
    return all;
}

// Measures all members, shrinks a row that can't hold their least widths, then shares out the room
// and notes a place for each. Positions run from left to right or from top to bottom even in
// reversed lines; only the choice of member is reversed.
void LineGroup::Arrange() {
    double Vec2::* along = Across() ? &Vec2::x : &Vec2::y;
    double Vec2::* other = Across() ? &Vec2::y : &Vec2::x;
    const bool setsAlong = Across() ? control_width : control_height,
               setsOther = Across() ? control_height : control_width;
    auto& members = Members();
    wishes_.clear();
    double min = 0, preferred = 0, flexible = 0;
    for (Node* child : members) {
        const Wish& wish = wishes_.emplace_back(WishOf(*child));
        min += wish.min.*along;
        preferred += wish.preferred.*along;
        flexible += wish.flexible.*along;
    }
    const double gaps = members.empty() ? 0 : spacing * double(members.size() - 1);
    // What is drawn smaller has more room in its own units, and grows around its pivot.
    const Rect& rect = GetNode().rect;
    const double factor = Across() ? ShrinkToFit(GetNode(), left + min + gaps + right) : 1;
    const Vec2 whole = rect.Size() * (1 / factor), gained = whole - rect.Size(), share = Share(align);
    // Scaling happens around the pivot, so the start moves back by the pivot's part of the gain. A
    // row of 300 at 0.75 has 400 units, 100 more; with its pivot in the middle it starts at -50
    // and again fills its place exactly.
    const Vec2 start = Vec2{left, top} - gained * Vec2{rect.pivot.x, 1 - rect.pivot.y};
    const Vec2 room = whole - Vec2{left + right, top + bottom};
    const double free = room.*along - gaps;
    // Too little room takes from all between their preferred and least sizes; what is left goes to the flexible ones.
    const double lack = preferred > min ? std::clamp((free - min) / (preferred - min), 0., 1.) : 1;
    const double extra = flexible > 0 ? std::max(0., free - preferred) / flexible : 0;

    // For rows, kFromRight sets the usual order and "reverse" turns it round; columns heed
    // "reverse" alone.
    const bool fromEnd = reverse != (Across() && Layout::kFromRight);
    // What is left over once lengths are settled. It is 0 if flexible members take it or members
    // give way between preferred and least, and negative if even the least sizes don't fit: 100
    // free for 130 gives -30.
    const double rest = flexible > 0 && free > preferred ? 0 : free - std::max(min, std::min(free, preferred));
    double at = start.*along + rest * (rest > 0 ? share.*along : fromEnd);  // too long a line runs out at its end
    for (std::size_t i = 0; i < members.size(); ++i) {
        const std::size_t index = fromEnd ? members.size() - 1 - i : i;
        const Wish& wish = wishes_[index];
        const double least = wish.min.*along,
                     length = least + (wish.preferred.*along - least) * lack + wish.flexible.*along * extra;
        const Vec2 now = members[index]->rect.Size();
        Vec2 corner, size{-1, -1};
        // A child whose length isn't set keeps it and is aligned within its slot.
        corner.*along = setsAlong ? at : at + (length - now.*along) * (share.*along);
        if (setsAlong) size.*along = length;
        double breadth = now.*other;
        if (setsOther) {
            breadth = std::min(room.*other, wish.flexible.*other > 0 ? room.*other : wish.preferred.*other);
            // The least breadth wins over the room, except for a row in a column that can shrink:
            // it gets the narrower breadth, and its own Arrange scales it down.
            if (breadth < wish.min.*other && (Across() || !IsRowThatShrinks(*members[index])))
                breadth = wish.min.*other;
            size.*other = breadth;
        }
        corner.*other = start.*other + (room.*other - breadth) * (share.*other);
        Put(*members[index], corner, size);
        at += length + spacing;
    }
}

// Returns columns, then rows, rounding up with whole numbers: 7 cells in 3 columns need (7 + 2) /
// 3 = 3 rows. Without fixed counts it takes as many columns as fit, at least one. One spacing is
// added to the width because n cells have n - 1 gaps: 320 for cells of 100 with spacing 10 gives
// 330 / 110 = 3, and the 0.001 guards an exact fit against rounding.
std::pair<int, int> GridGroup::Shape(int count, double width) const {
    if (columns > 0) return {columns, std::max(rows, (count + columns - 1) / columns)};
    if (rows > 0) return {(count + rows - 1) / rows, rows};
    const int fit = std::max(1, int((width - left - right + spacing.x + 0.001) / (cell.x + spacing.x)));
    return {fit, (count + fit - 1) / fit};
}

LayoutGroup::Wish GridGroup::Wishes() {
    const int count = int(Members().size());
    auto [across, down] = Shape(count, GetNode().rect.Size().x);
    auto room = [&](int x, int y) {
        return Vec2{left + right + std::max(0., x * (cell.x + spacing.x) - spacing.x),
                    top + bottom + std::max(0., y * (cell.y + spacing.y) - spacing.y)};
    };
    const bool free = columns == 0 && rows == 0;
    // A free grid prefers to be about square, 4 columns for 10 cells, and can go down to a single
    // column. Its height follows from the present width, so it may change once the width has.
    const Vec2 preferred = room(free ? int(std::ceil(std::sqrt(count))) : across, down);
    return {{free ? room(1, 1).x : preferred.x, preferred.y}, preferred, {}};
}

void GridGroup::Arrange() {
    auto& members = Members();
    const int count = int(members.size());
    // Without members, "across" would become 0 below and then divide.
    if (count == 0) return;
    auto [across, down] = Shape(count, GetNode().rect.Size().x);
    // Cut down to the columns and rows really used, so that a part-filled grid is aligned by what
    // it shows.
    across = std::min(across, count);
    down = std::min(down, by_column ? count : (count + across - 1) / across);
    const Vec2 step = cell + spacing, share = Share(align);
    const Vec2 room = GetNode().rect.Size() - Vec2{left + right, top + bottom} -
                      (step * Vec2{double(across), double(down)} - spacing);
    const Vec2 start = Vec2{left, top} + room * share;
    for (int i = 0; i < count; ++i) {
        // With two rows filled by column, cell 3 lands in column 1, row 1. Mirroring afterwards
        // leaves the order of filling untouched.
        int x = by_column ? i / down : i % across, y = by_column ? i % down : i / across;
        if (from_right) x = across - 1 - x;
        Put(*members[std::size_t(i)], start + step * Vec2{double(x), double(y)}, cell);
    }
}

Vec2 Layout::OwnSize(const Node& node) {
    const Vec2 now = node.rect.Size();
    const auto& sizes = node.rect.sizes;
    return {OwnPart(now.x, sizes.given.x, sizes.own.x), OwnPart(now.y, sizes.given.y, sizes.own.y)};
}

LayoutGroup::Wish Layout::WishesOf(Node& node) {
    // Outside Settle, sizes may have changed since the last measurement, so a new round makes
    // groups measure again.
    if (!settling) ++round;
    Parts parts(node);
    LayoutGroup::Wish wish;
    if (LayoutGroup* group = parts.layout) {
        if (group->measured_ != round) {
            group->wish_ = group->Wishes();
            group->measured_ = round;
        }
        wish = group->wish_;
    }
    const Vec2 own = OwnSize(node), shown = parts.layout ? Vec2{} : Parts::Preferred(node);
    LayoutElement* element = parts.element;
    if (element) element->Measure();
    for (auto axis : {&Vec2::x, &Vec2::y}) {
        // Negative values of an element mean "not set", so 0 is a real wish.
        const double flexible = element ? element->flexible.*axis : -1;
        if (!parts.layout) {
            wish.preferred.*axis = shown.*axis;
            // What says nothing keeps its size; if it is flexible it takes just its share.
            if (shown.*axis <= 0 && flexible <= 0) wish.min.*axis = wish.preferred.*axis = own.*axis;
        }
        if (!element) continue;
        if (element->min.*axis >= 0) wish.min.*axis = element->min.*axis;
        if (element->preferred.*axis >= 0) {
            wish.preferred.*axis = element->preferred.*axis;
            // Without this, the last line of the loop would lift the preferred size back to the
            // content's least: content of at least 120 with a preferred size of 80 would end at
            // 120.
            if (element->min.*axis < 0) wish.min.*axis = std::min(wish.min.*axis, wish.preferred.*axis);
        }
        if (flexible >= 0) wish.flexible.*axis = flexible;
        wish.preferred.*axis = std::max(wish.preferred.*axis, wish.min.*axis);
    }
    return wish;
}

// Gives all children their places again as soon as one of them should have another. True when a size changed, or the
// scale of a row, whose height follows it.
bool Layout::Arrange(LayoutGroup& group) {
    const Vec2 scale = group.GetNode().rect.scale;
    group.places_.clear();
    Guarded("layout", [&] { group.Arrange(); });
    bool changed = !Same(group.GetNode().rect.scale, scale);
    // The exchange stands first so that the mark is cleared even when the places differ. A marked
    // group writes its places again although they are the same, which puts back children that were
    // moved in the meantime.
    if (!std::exchange(group.marked_, false) && group.places_ == group.last_) return changed;
    for (auto& place : group.places_) {
        Rect& rect = place.child->rect;
        const Vec2 before = rect.Size();
        const Vec2 size{place.size.x < 0 ? before.x : place.size.x, place.size.y < 0 ? before.y : place.size.y};
        if (place.size.x >= 0 || place.size.y >= 0) AssignSize(rect, size);
        // With both anchors at the parent's upper left corner, sizeDelta is the size itself and
        // the position is an offset from that corner.
        rect.anchorMin = rect.anchorMax = {0, 1};
        rect.sizeDelta = size;
        // Moves from the child's corner to its pivot and turns y upwards: corner 10, 20 with size
        // 100 by 40 and a central pivot gives 60, -40.
        rect.position = {place.corner.x + size.x * rect.pivot.x, -place.corner.y - size.y * (1 - rect.pivot.y)};
        changed |= !Same(size, before);
    }
    std::swap(group.places_, group.last_);
    return changed;
}

bool Layout::FitSize(Node& node, const SizeFitter& fitter) {
    using Fit = SizeFitter::Fit;
    LayoutGroup* above = nullptr;
    // Where the parent's group sets an axis, the fitter leaves it alone; otherwise the two would
    // overwrite each other in every pass. A child that the group ignores is free to fit itself.
    if (node.Parent()) above = Parts(*node.Parent()).layout;
    if (auto* element = Parts(node).element; element && element->ignore) above = nullptr;
    const auto wish = WishesOf(node);
    const Vec2 now = node.rect.Size();
    Vec2 size = now;
    if (fitter.width != Fit::Free && !(above && above->SetsWidth()))
        size.x = fitter.width == Fit::Min ? wish.min.x : wish.preferred.x;
    if (fitter.height != Fit::Free && !(above && above->SetsHeight()))
        size.y = fitter.height == Fit::Min ? wish.min.y : wish.preferred.y;
    if (Same(size, now)) return false;
    AssignSize(node.rect, size);
    return true;
}

// From the top down, by the sizes that hold so far.
bool Layout::RunPass(const std::vector<Node*>& layouts) {
    // Makes earlier measurements void. Within the pass they are kept, so a size changed late in it
    // may reach its parents only in the next one.
    ++round;
    bool changed = false;
    for (Node* node : layouts) {
        Parts parts(*node);
        // The fitter goes first, so that the group divides the size that its node has just got.
        if (parts.fitter) changed |= FitSize(*node, *parts.fitter);
        if (parts.layout) changed |= Arrange(*parts.layout);
    }
    return changed;
}

// Widths settle in the first pass and dependent heights in the second; size fitters may need a few more.
void Layout::Settle(const std::vector<Node*>& layouts) {
    // Restores the former value instead of false, so that a nested call doesn't end the outer
    // one's state.
    const bool outer = std::exchange(settling, true);
    for (int i = 0; i < kMaxPasses && RunPass(layouts); ++i) {}
    settling = outer;
}

// Returns true if any OnResize ran, since that may have changed the layout again.
bool Layout::NotifyResized(const std::vector<Node*>& nodes) {
    // Compared after each node's handlers: if they changed the tree, the pointers in the list may
    // no longer hold. The nodes not reached still differ from their notified size and get their
    // turn when the caller gathers the list again.
    const std::uint64_t tree = Node::changes;
    bool notified = false;
    for (Node* node : nodes) {
        const Vec2 size = node->rect.Size();
        if (Same(node->rect.sizes.notified, size)) continue;
        node->rect.sizes.notified = size;
        // Goes by index and asks for the count each time, because a handler may add components
        // while the loop runs.
        for (std::size_t i = 0; i < node->Components().size(); ++i)
            if (auto& c = *node->Components()[i]; c.HearsResize() && c.Enabled())
                Guarded("OnResize", [&] { c.OnResize(); });
        notified = true;
        if (tree != Node::changes) break;
    }
    return notified;
}

// Makes the nearest group write its children's places at its next turn, even if it works out the
// same ones.
void Layout::Mark(Node& node) {
    if (auto* group = node.FindAbove<LayoutGroup>()) group->marked_ = true;
}

void Layout::Rebuild(Node& node) {
    for (int i = 0; i < kMaxRebuilds; ++i) {
        // Gathered anew in each round, since OnResize may have added or removed nodes.
        std::vector<Node*> layouts, resizeListeners;
        auto collect = [&](auto& self, Node& at) -> void {
            Parts parts(at);
            // Marks groups in the first round alone; later rounds write only what differs.
            if (parts.layout && i == 0) parts.layout->marked_ = true;
            if (parts.layout || parts.fitter) layouts.push_back(&at);
            for (auto& c : at.Components())
                if (c->HearsResize() && c->Enabled()) {
                    // One entry per node is enough, as NotifyResized goes through all its
                    // components.
                    resizeListeners.push_back(&at);
                    break;
                }
            for (auto& child : at.Children())
                if (child->ActiveSelf()) self(self, *child);
        };
        collect(collect, node);
        Settle(layouts);
        if (!NotifyResized(resizeListeners)) break;
    }
}

Event<> Layout::settled;

// Canvases are fitted first, as their size is what the layouts below divide. Another round follows
// only if a listener was told of a new size; with at most 8 rounds of 8 passes, a frame has an
// upper bound of 64.
void Layout::Update() {
    if (settling) return;
    for (int i = 0; i < kMaxPasses; ++i) {
        Stage& stage = Stage::Get();
        for (Canvas* canvas : stage.roots)
            canvas->Fit();
        Settle(stage.layouts);
        if (!NotifyResized(stage.resizeListeners)) break;
    }
}

// May be called often: it acts once in each life of the world, so that a new life gets its own
// listener and the present one doesn't get two. The "settled" event follows Update, so its
// listeners see the frame's final sizes.
void Layout::Begin() {
    static LifeMark begun;
    World& world = World::Get();
    if (begun == world.Life()) return;
    begun = world.Life();
    Fonts::Load();
    Loop::Get().lateUpdate.Add(&world, [](double) {
        Update();
        settled.Raise();
    });
}

}  // namespace engine
