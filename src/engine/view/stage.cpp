/*
 * Flattens the active node trees into one list, parents before children, and draws and hit-tests
 * from it. Get rebuilds the list when nodes have changed; Place then has to run, as it fills in
 * sizes, transforms, visibility and the batches that drawing and At rely on. Record draws
 * everything, notes what each graphic painted and drops steps that later opaque areas hide. CutUp
 * uses those notes to split changed parts into pieces, and Redraw paints only what touches these
 * pieces.
 */
#include "engine/view/stage.h"

#include <typeinfo>

#include "engine/draw/opaque_areas.h"
#include "engine/kernel/world.h"
#include "engine/view/draw_ahead.h"
#include "engine/view/scroll_view.h"

namespace engine {
namespace {

// Without rotation two opposite corners give the box; otherwise all four are needed, since any of
// them may be the outermost.
Area BoxOf(const Affine& space, const Area& area) {
    if (space.b == 0 && space.c == 0) {
        Vec2 a = space * Vec2{area.x, area.y}, b = space * Vec2{area.Right(), area.Top()};
        return {std::min(a.x, b.x), std::min(a.y, b.y), std::abs(b.x - a.x), std::abs(b.y - a.y)};
    }
    Vec2 low{1e30, 1e30}, high{-1e30, -1e30};
    for (Vec2 corner :
         {Vec2{area.x, area.y}, Vec2{area.x, area.Top()}, Vec2{area.Right(), area.y}, Vec2{area.Right(), area.Top()}}) {
        Vec2 p = space * corner;
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

// Areas that don't meet give a width or height of 0, not a negative one.
Area Intersection(const Area& a, const Area& b) {
    double x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::max(0., std::min(a.Right(), b.Right()) - x), std::max(0., std::min(a.Top(), b.Top()) - y)};
}

// The origin lies on the pivot: a width of 100 with pivot 0.5 runs from -50 to 50. The size is
// passed in because Place has already worked it out.
Area LocalOf(const Node& node, Vec2 size) {
    return {-node.rect.pivot.x * size.x, -node.rect.pivot.y * size.y, size.x, size.y};
}

void Include(const PixelBox& box, PixelBox& all) {
    // An empty box has corners too, which would stretch the union towards them.
    if (box.Empty()) return;
    all = all.Empty() ? box
                      : PixelBox{std::min(all.x0, box.x0), std::min(all.y0, box.y0), std::max(all.x1, box.x1),
                                 std::max(all.y1, box.y1)};
}

// An unknown layer counts as "Default"; if that is missing as well, the index is the number of
// layers, which sorts behind all of them.
int LayerIndex(const std::string& layer) {
    auto& all = Canvas::layers;
    auto found = std::find(all.begin(), all.end(), layer);
    if (found == all.end()) found = std::find(all.begin(), all.end(), "Default");
    return int(found - all.begin());
}

std::vector<Ref<Node>> appearingNodes;

}  // namespace

void DrawAhead(Node& node) { appearingNodes.emplace_back(&node); }

// The casts run once for each concrete type, and the answer is kept. Where a type fits several
// roles, the first test that matches decides.
Parts::Role Parts::RoleOf(const Component& component) {
    static std::unordered_map<const std::type_info*, Role> known;
    auto [at, added] = known.try_emplace(&typeid(component));
    if (added) {
        auto is = [&]<class T>(T*) { return dynamic_cast<const T*>(&component) != nullptr; };
        at->second = is((Graphic*)nullptr)         ? Role::Graphic
                     : is((LayoutGroup*)nullptr)   ? Role::Layout
                     : is((LayoutElement*)nullptr) ? Role::Element
                     : is((SizeFitter*)nullptr)    ? Role::Fitter
                     : is((CanvasGroup*)nullptr)   ? Role::Group
                     : is((Mask*)nullptr)          ? Role::Mask
                     : is((ScrollView*)nullptr)    ? Role::Scroll
                     : is((Canvas*)nullptr)        ? Role::Canvas
                                                   : Role::None;
    }
    return at->second;
}

// Of several components with the same role the last one counts. The static casts hold because
// RoleOf has found the role with a dynamic cast.
Parts::Parts(const Node& node) {
    for (auto& c : node.Components()) {
        if (!c->SwitchedOn()) continue;
        switch (RoleOf(*c)) {
        case Role::Layout: layout = static_cast<LayoutGroup*>(c.get()); break;
        case Role::Fitter: fitter = static_cast<SizeFitter*>(c.get()); break;
        case Role::Element: element = static_cast<LayoutElement*>(c.get()); break;
        default: break;
        }
    }
}

// Width and height are taken apart: wishes of 100 by 20 and 40 by 60 give 100 by 60.
Vec2 Parts::Preferred(const Node& node) {
    Vec2 largest;
    for (auto& c : node.Components())
        if (c->SwitchedOn() && RoleOf(*c) == Role::Graphic) {
            const Vec2 wish = static_cast<Graphic&>(*c).Preferred();
            largest = {std::max(largest.x, wish.x), std::max(largest.y, wish.y)};
        }
    return largest;
}

Stage& Stage::Get() {
    static Stage stage;
    if (stage.version != Node::changes) {
        stage.version = Node::changes;
        stage.items_.clear();
        stage.graphics_.clear();
        stage.roots.clear();
        stage.layouts.clear();
        stage.resizeListeners.clear();
        for (Node* root : World::Get().Roots())
            stage.Add(*root, -1);
    }
    return stage;
}

// Appends the node and then its subtree, so that a subtree is the run from its index up to `end`,
// and skipping to `end` skips all of it. An inactive node leaves out its children too.
void Stage::Add(Node& node, int parent) {
    if (!node.ActiveSelf()) return;
    const int index = int(items_.size());
    Item item{.node = &node, .parent = parent, .graphics = int(graphics_.size())};
    item.cut = parent < 0 ? -1 : items_[std::size_t(parent)].cut;  // until Place: the root canvas above
    bool laysOut = false, hasListener = false;
    for (auto& c : node.Components()) {
        const auto role = Parts::RoleOf(*c);
        if (role == Parts::Role::Canvas) {
            item.canvas = static_cast<Canvas*>(c.get());
            // A disabled canvas is still noted, so that Place can hide what lies below it; other
            // disabled components are passed over.
            item.off = !c->Enabled();
            if (item.cut < 0) {
                roots.push_back(item.canvas);
                item.cut = index;
            }
        }
        if (!c->Enabled()) continue;
        hasListener |= c->HearsResize();
        switch (role) {
        case Parts::Role::Graphic: graphics_.push_back(static_cast<Graphic*>(c.get())); break;
        case Parts::Role::Group: item.group = static_cast<CanvasGroup*>(c.get()); break;
        case Parts::Role::Mask: item.mask = static_cast<Mask*>(c.get()); break;
        case Parts::Role::Scroll: item.scroll = static_cast<ScrollView*>(c.get()); break;
        case Parts::Role::Layout:
        case Parts::Role::Fitter: laysOut = true; break;
        default: break;
        }
    }
    if (laysOut) layouts.push_back(&node);
    if (hasListener) resizeListeners.push_back(&node);
    item.graphicsEnd = int(graphics_.size());
    items_.push_back(item);
    for (auto& child : node.Children())
        Add(*child, index);
    // Reached by index, because adding the children may have moved the list's storage.
    items_[std::size_t(index)].end = int(items_.size());
}

// One pass forwards is enough, since a parent stands before its children and is finished when they
// read it. Items start out hidden under `outside`, so nodes with no canvas above them stay hidden;
// the root canvas lifts that.
void Stage::Place() {
    static const Item outside{
        .node = nullptr, .parent = -1, .hidden = true, .touched = true, .batch = -1, .cut = -1, .alpha = 1};
    batches_.clear();
    for (int i = 0; i < int(items_.size()); ++i) {
        Item& item = items_[std::size_t(i)];
        const Item& above = item.parent < 0 ? outside : items_[std::size_t(item.parent)];
        const Rect& rect = item.node->rect;
        item.size = rect.Size(above.size);
        item.world = rect.ToParent(above.size, above.node ? above.node->rect.pivot : Vec2{});
        if (above.node) item.world = above.world * item.world;
        item.hidden = above.hidden;
        item.alpha = above.alpha;
        item.touched = above.touched;
        item.batch = above.batch;
        // A mask cuts its children, not its own node, so the parent is looked at. Without one
        // there, the nearest mask further up is inherited.
        item.cut = above.node && above.mask ? item.parent : above.cut;
        if (item.canvas) {
            const bool root = above.batch < 0;
            if (root) item.hidden = false;
            if (item.off) item.hidden = true;
            item.touched &= item.canvas->catches_touches;
            if (root || item.canvas->own_order) {
                item.batch = i;
                // A canvas with its own order leaves the masks above it behind, for drawing and
                // for touches alike.
                item.cut = -1;
                Canvas* view = root ? item.canvas : nullptr;
                for (auto& batch : batches_)
                    if (!root && batch.item == above.batch) view = batch.root;
                batches_.push_back({i, LayerIndex(item.canvas->layer), item.canvas->order, view});
            }
        }
        if (item.group) {
            // Group alphas multiply: 0.5 inside 0.5 gives 0.25, but 0.5 when the inner group
            // ignores its parents.
            item.alpha = item.group->alpha * (item.group->ignore_parents ? 1 : above.alpha);
            item.touched = item.group->blocks_touches && (item.group->ignore_parents || item.touched);
        }
    }
    // The item index comes last, so canvases of equal layer and order keep their tree order. From
    // here on a batch is known by its item, not by its place in the list.
    auto key = [](const Batch& batch) { return std::tuple(batch.layer, batch.order, batch.item); };
    std::sort(batches_.begin(), batches_.end(), [&](auto& a, auto& b) { return key(a) < key(b); });
}

// Covers are added in drawing order, so searching from the back finds the topmost one that holds
// the whole part.
const Stage::Cover* Stage::CoverOf(const PixelBox& part) const {
    const auto covers = [&](auto& cover) { return (part & cover.area) == part; };
    const auto found = std::find_if(covers_.rbegin(), covers_.rend(), covers);
    return found == covers_.rend() ? nullptr : &*found;
}

// Counts the pixels painted beneath the cover, once for each graphic, so stacked graphics add up
// to more than the part's own size.
std::int64_t Stage::PixelsBelow(const Cover& cover, const PixelBox& part) const {
    std::int64_t pixels = 0;
    for (auto& painted : painted_)
        if (painted.order < cover.order) pixels += (painted.box & part).Size();
    return pixels;
}

const std::vector<Stage::Piece>& Stage::CutUp(std::span<const PixelBox> parts) {
    pieces_.clear();
    // Each part is cut against those before it, so overlapping parts don't give overlapping
    // pieces.
    for (std::size_t i = 0; i < parts.size(); ++i)
        AddPieces(parts[i], parts.first(i));
    return pieces_;
}

// Overlaps with earlier parts are cut out first. Then the topmost cover that hides enough painting
// takes its share as a piece of its own, and the rest goes through again. That rest needs no
// `drawn` list, as it no longer meets an earlier part. Each round takes out a box that isn't
// empty, which ends the recursion.
void Stage::AddPieces(const PixelBox& part, std::span<const PixelBox> drawn) {
    constexpr std::int64_t kFewPixels = 300000;
    if (part.Empty()) return;
    for (auto& other : drawn)
        if (const PixelBox both = part & other; !both.Empty()) return AddPiecesAround(both, part, drawn);
    const auto hidesMuch = [&](auto& cover) { return PixelsBelow(cover, part & cover.area) > kFewPixels; };
    const auto found = std::find_if(covers_.rbegin(), covers_.rend(), hidesMuch);
    const PixelBox piece = found == covers_.rend() ? part : part & found->area;
    const Cover* cover = CoverOf(piece);
    pieces_.push_back({piece, cover ? cover->order : 0, cover != nullptr});
    AddPiecesAround(piece, part, {});
}

// Two strips over the full width and two beside the part, with no overlap. Around 20,30..60,70 in
// 0,0..100,100 they hold 3000, 800, 1600 and 3000 pixels, which with the part's 1600 make 10000.
// Strips without area are dropped by AddPieces.
void Stage::AddPiecesAround(const PixelBox& part, const PixelBox& whole, std::span<const PixelBox> drawn) {
    AddPieces({whole.x0, whole.y0, whole.x1, part.y0}, drawn);
    AddPieces({whole.x0, part.y0, part.x0, part.y1}, drawn);
    AddPieces({part.x1, part.y0, whole.x1, part.y1}, drawn);
    AddPieces({whole.x0, part.y1, whole.x1, whole.y1}, drawn);
}

void Stage::Record(Painter& painter, std::vector<DrawingStep>& steps) {
    covers_.clear();
    // Empties what was reported earlier, or it would count as the first graphic's.
    OpaqueAreas::Take();
    FindAppearing();
    recorded_ = &steps;
    drawn_ = 0;
    painted_.assign(graphics_.size(), {});
    DrawBatches(painter);
    recorded_ = nullptr;
    CollectPainted();
    if (covers_.empty()) return;
    std::size_t kept = 0;
    // Only the topmost cover needs a look: the ones before it start at earlier steps, so a step it
    // doesn't hide isn't hidden by them either. A cover's own graphic starts at `firstStep` and is
    // kept.
    for (std::size_t i = 0; i < steps.size(); ++i)
        if (const Cover* cover = CoverOf(steps[i].where); !cover || i >= cover->firstStep) steps[kept++] = steps[i];
    steps.resize(kept);
}

// Has to follow each recorded draw at once, because it takes the steps from `firstStep` to the
// end, and the opaque areas reported since the last call, as this graphic's.
void Stage::NotePainted(int graphic, std::size_t firstStep) {
    Painted& painted = painted_[std::size_t(graphic)];
    painted.order = drawn_++;
    for (std::size_t i = firstStep; i < recorded_->size(); ++i)
        Include((*recorded_)[i].where, painted.box);
    for (auto& area : OpaqueAreas::Take())
        covers_.push_back({painted.order, firstStep, area});
}

void Stage::CollectPainted() {
    for (auto& item : items_) {
        item.painted = {};
        for (int g = item.graphics; g < item.graphicsEnd; ++g)
            Include(painted_[std::size_t(g)].box, item.painted);
    }
    // Backwards, so that a node's box already holds its whole subtree when it is added to its
    // parent's.
    for (auto item = items_.rbegin(); item != items_.rend(); ++item)
        if (item->parent >= 0) Include(item->painted, items_[std::size_t(item->parent)].painted);
}

void Stage::FindAppearing() {
    appearing_.clear();
    // Nodes that are gone, have no CanvasGroup or can already be seen need no preparing; the
    // others wait for the next recording too.
    std::erase_if(appearingNodes, [](auto& node) {
        const auto* group = node ? node->template Find<CanvasGroup>() : nullptr;
        return !group || group->alpha > 0;
    });
    for (auto& node : appearingNodes)
        if (auto item = std::ranges::find(items_, node.Get(), &Item::node); item != items_.end())
            appearing_.emplace_back(int(item - items_.begin()), item->end);
    budgetAhead_.Restart();
}

bool Stage::Appears(int item) const {
    return recorded_ &&
           std::ranges::any_of(appearing_, [item](auto& range) { return range.first <= item && item < range.second; });
}

// Draws for what the drawing prepares on the way, then takes back its steps and opaque areas, so
// that nothing of it shows or counts as a cover.
void Stage::DrawAhead(Graphic& graphic, const Item& item, Painter& painter) {
    if (budgetAhead_.IsSpent()) return;
    const std::size_t steps = recorded_->size();
    const std::size_t saved = painter.Save();
    painter.Transform(item.world);
    Guarded("drawing ahead", [&] { graphic.Draw(painter); });
    painter.RestoreTo(saved);
    recorded_->resize(steps);
    OpaqueAreas::Take();
}

void Stage::Redraw(Painter& painter) {
    redraws_ = true;
    painter.DrawLater();
    DrawBatches(painter);
    painter.DrawNow();
    redraws_ = false;
}

// An item's painted box includes its children, so a miss lets DrawBatch skip the subtree.
bool Stage::IsRedrawn(const PixelBox& box) const {
    return std::ranges::any_of(pieces_, [&](auto& piece) { return !(piece.box & box).Empty(); });
}

void Stage::DrawBatches(Painter& painter) {
    const double base = painter.Space().a;  // the painter's pixels for a layout unit of its own
    for (auto& batch : batches_) {
        // What a root canvas sees of its world, as screen corners.
        Vec2 low = batch.root->ScreenToWorld({0, 0}),
             high = batch.root->ScreenToWorld({double(Screen::width), double(Screen::height)});
        // A canvas that sees 10 units on a screen 1000 high, with a base of 2, gets 1000 / 10 / 2
        // = 50. The transform below puts the middle of its view on the painter's origin.
        const double scale = Screen::height / (high.y - low.y) / base;
        Vec2 middle = (low + high) * 0.5;
        painter.Save();
        painter.Transform({scale, 0, 0, scale, -middle.x * scale, -middle.y * scale});
        DrawBatch(batch, painter, {low.x, low.y, high.x - low.x, high.y - low.y});
        painter.Restore();
    }
}

/// Whether the graphic has to be drawn now. One that is about to appear is only prepared.
bool Stage::IsShown(int item, int graphic, Painter& painter) {
    if (redraws_) {
        const Painted& painted = painted_[std::size_t(graphic)];
        region_.clear();
        // Graphics beneath a piece's cover are left out there, and the region keeps the others
        // inside the pieces they touch.
        for (auto& piece : pieces_)
            if (painted.order >= piece.first && !(piece.box & painted.box).Empty()) region_.push_back(piece.box);
        painter.SetRegion(region_);
        return !region_.empty();
    }
    const Item& at = items_[std::size_t(item)];
    Graphic& shown = *graphics_[std::size_t(graphic)];
    const bool isClear = at.alpha * shown.render_alpha <= 0;
    if (isClear && !Appears(item)) return false;
    if (shown.color.a <= 0 || !BoxOf(at.world, shown.Reach()).Overlaps(cuts_.back().seen)) return false;
    if (isClear) DrawAhead(shown, at, painter);
    return !isClear;
}

/// What else lies in a scroll view, such as a button over a chat, stays as it is.
void Stage::FadeContent(const Item& item, Painter& painter) {
    if (item.parent < 0) return;
    const Item& view = items_[std::size_t(item.parent)];
    // Only the node set as content, directly below a masked view and in the same batch, is faded.
    if (!view.scroll || !view.mask || view.batch != item.batch || view.scroll->content != item.node) return;
    const auto fading = view.scroll->FadingNow();
    painter.Save();
    painter.FadeEdges(BoxOf(view.world, LocalOf(*view.node, view.size)), fading.low * std::abs(view.world.a),
                      fading.high * std::abs(view.world.d));
    // Pairs with the Save above: DrawBatch restores the painter when it passes the item's end.
    cuts_.push_back({item.end, cuts_.back().seen});
}

// Walks the batch's subtree in order. `cuts_` runs in step with the painter's saved states, apart
// from its first entry, which has no Save; each entry is undone once the walk reaches its end.
void Stage::DrawBatch(const Batch& batch, Painter& painter, Area seen) {
    const int end = items_[std::size_t(batch.item)].end;
    cuts_.clear();
    cuts_.push_back({end, seen});
    for (int i = batch.item; i < end;) {
        while (i >= cuts_.back().end) {
            painter.Restore();
            cuts_.pop_back();
        }
        const Item& item = items_[std::size_t(i)];
        const bool isElsewhere = redraws_ && !IsRedrawn(item.painted);
        // A nested canvas with its own order is skipped here, since it has a batch of its own.
        if (item.hidden || item.batch != batch.item || isElsewhere) {
            i = item.end;
            continue;
        }
        FadeContent(item, painter);
        for (int g = item.graphics; g < item.graphicsEnd; ++g) {
            if (!IsShown(i, g, painter)) continue;
            Graphic& graphic = *graphics_[std::size_t(g)];
            const double alpha = item.alpha * graphic.render_alpha;
            const std::size_t firstStep = recorded_ ? recorded_->size() : 0;
            const std::size_t saved = painter.Save();
            painter.Transform(item.world);
            if (alpha < 1) painter.Fade(alpha);
            try {
                graphic.Draw(painter);
                graphic.failed_ = false;
            } catch (...) {
                // Logged once, until the graphic draws without an error again, so a lasting
                // failure doesn't fill the log each frame.
                if (!std::exchange(graphic.failed_, true)) LogException(("drawing " + item.node->Path()).c_str());
            }
            painter.RestoreTo(saved);
            if (recorded_) NotePainted(g, firstStep);
        }
        if (item.mask) {
            const Area local = LocalOf(*item.node, item.size), box = BoxOf(item.world, local);
            const Area left = Intersection(box, cuts_.back().seen);
            if (left.w <= 0 || left.h <= 0) {
                i = item.end;
                continue;
            }
            painter.Save();
            // A rotated mask is clipped in its own space. The inverse then undoes the transform
            // but keeps the clip, because the children's transforms start from the world's space.
            if (item.world.b == 0 && item.world.c == 0) {
                painter.Clip(box, item.mask->radius * std::abs(item.world.a));
            } else {
                painter.Transform(item.world);
                painter.Clip(local, item.mask->radius);
                painter.Transform(item.world.Inverse());
            }
            cuts_.push_back({item.end, left});
        }
        ++i;
    }
    while (cuts_.size() > 1) {
        painter.Restore();
        cuts_.pop_back();
    }
}

// Whether any mask above hides the point.
bool Stage::MaskHides(int mask, Vec2 world) const {
    // A mask's own `cut` names the next mask above it, so this follows the chain until -1.
    for (; mask >= 0; mask = items_[std::size_t(mask)].cut) {
        const Item& item = items_[std::size_t(mask)];
        if (!LocalOf(*item.node, item.size).Contains(item.world.Inverse() * world)) return true;
    }
    return false;
}

// Runs against the drawing order, through batches, items and graphics, so the first hit is the
// topmost. Alpha plays no part: a fully transparent graphic can still be hit.
Graphic* Stage::At(Vec2 pixels) {
    for (auto batch = batches_.rbegin(); batch != batches_.rend(); ++batch) {
        const Vec2 world = batch->root->ScreenToWorld(pixels);
        for (int i = items_[std::size_t(batch->item)].end - 1; i >= batch->item; --i) {
            const Item& item = items_[std::size_t(i)];
            if (item.batch != batch->item || item.hidden || !item.touched || item.graphics == item.graphicsEnd)
                continue;
            // Such a transform has no inverse, which the hit test below needs.
            if (item.world.a * item.world.d == item.world.b * item.world.c) continue;  // scaled down to nothing
            for (int g = item.graphicsEnd - 1; g >= item.graphics; --g) {
                Graphic& graphic = *graphics_[std::size_t(g)];
                if (graphic.catches_touches && graphic.Hit(item.world.Inverse() * world) && !MaskHides(item.cut, world))
                    return &graphic;
            }
        }
    }
    return nullptr;
}

}  // namespace engine
