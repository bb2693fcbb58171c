/*
 * Keeps a pixel buffer in step with the stage by redrawing only what changed. Update records the
 * frame as a list of steps, compares it with the list of the frame before, and collects the areas
 * that differ as a few boxes to redraw. While the size stays the same, the caller must pass pixels
 * that still hold the last frame, because the rest of them isn't touched.
 */
#include "engine/app/repainter.h"

#include "engine/view/stage.h"

namespace engine {
namespace {
constexpr double kLayoutWidth = 1080;
constexpr std::uint32_t kOpaqueBlack = 0xFF000000;

PixelBox Union(const PixelBox& a, const PixelBox& b) {
    return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

}  // namespace

const std::vector<PixelBox>& Repainter::Update(std::uint32_t* pixels, int width, int height, int strideBytes) {
    // The layout is 1080 units wide whatever the pixels: a width of 540 gives a scale of 0.5.
    const double scale = width / kLayoutWidth;
    currentSteps_.clear();
    Stage& stage = Stage::Get();
    stage.Place();
    {
        Painter notes(currentSteps_, width, height, scale);
        stage.Record(notes, currentSteps_);
    }
    changes_.clear();
    if (width != width_ || height != height_)
        changes_ = {{0, 0, width, height}};
    else
        FindChanges();
    width_ = width;
    height_ = height;
    // Done before the early return, so the next call compares with this frame. Swapping also keeps
    // the memory of both lists.
    std::swap(previousSteps_, currentSteps_);
    if (changes_.empty()) return changes_;
    for (auto& piece : stage.CutUp(changes_))
        for (int y = piece.box.y0; !piece.isCovered && y < piece.box.y1; ++y)
            std::fill_n(pixels + std::ptrdiff_t(y) * (strideBytes / 4) + piece.box.x0, piece.box.x1 - piece.box.x0,
                        kOpaqueBlack);
    Painter painter(pixels, width, height, strideBytes, scale, {0, 0, width, height});
    stage.Redraw(painter);
    return changes_;
}

// Steps that both frames have in the same order draw the same pixels. Only the other steps' areas are dirty.
void Repainter::FindChanges() {
    // A step that moved further than the look-ahead counts as new, which costs some redrawing but
    // leaves no wrong pixels.
    constexpr std::size_t kLookAhead = 100;
    std::size_t old = 0;
    for (auto& step : currentSteps_) {
        // From A B C to A X C: A matches, X isn't found and dirties its own area, then C is found
        // behind B, whose area becomes dirty as it was skipped.
        std::size_t same = old;
        const std::size_t end = std::min(previousSteps_.size(), old + kLookAhead);
        while (same < end && previousSteps_[same] != step)
            ++same;
        if (same == end) {
            AddChangedBox(step.where);
            continue;
        }
        for (; old < same; ++old)
            AddChangedBox(previousSteps_[old].where);
        ++old;
    }
    // Steps left over have vanished, and their areas must be redrawn to erase them.
    for (; old < previousSteps_.size(); ++old)
        AddChangedBox(previousSteps_[old].where);
}

// Merges nearby boxes and limits their number, since each costs a traversal of the scene.
void Repainter::AddChangedBox(PixelBox box) {
    constexpr std::size_t kMaxBoxes = 5;
    constexpr std::int64_t kTraversalCost = 20000;  // in pixels that could be drawn in the same time
    // Starts over after each merge, since the grown box may now be near one that was passed over.
    for (bool grown = true; grown;) {
        grown = false;
        for (std::size_t i = 0; i < changes_.size(); ++i) {
            const PixelBox both = Union(box, changes_[i]);
            // Two boxes of 100 by 100 with a gap of 50 join, as 25000 is below 40000. With a gap
            // of 300 they would take 50000 and stay apart.
            if (both.Size() > box.Size() + changes_[i].Size() + kTraversalCost) continue;
            box = both;
            changes_.erase(changes_.begin() + std::ptrdiff_t(i));
            grown = true;
            break;
        }
    }
    changes_.push_back(box);
    if (changes_.size() <= kMaxBoxes) return;
    std::size_t best = 0;  // the neighbour that the newest box joins at the least cost
    std::int64_t least = INT64_MAX;
    for (std::size_t i = 0; i + 1 < changes_.size(); ++i)
        if (auto cost = Union(box, changes_[i]).Size() - changes_[i].Size(); cost < least) {
            least = cost;
            best = i;
        }
    changes_.pop_back();
    const PixelBox joined = Union(box, changes_[best]);
    changes_.erase(changes_.begin() + std::ptrdiff_t(best));
    // Two of six boxes are gone by now, so adding the joined one makes five at most and the
    // recursion ends there.
    AddChangedBox(joined);
}

}  // namespace engine
