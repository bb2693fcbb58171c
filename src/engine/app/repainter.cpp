#include "engine/app/repainter.h"

#include "engine/view/canvas.h"

namespace engine {
namespace {

PixelBox Both(const PixelBox& a, const PixelBox& b) {
    return {std::min(a.x0, b.x0), std::min(a.y0, b.y0), std::max(a.x1, b.x1), std::max(a.y1, b.y1)};
}

}  // namespace

const std::vector<PixelBox>& Repainter::Update(std::uint32_t* pixels, int width, int height, int stride_bytes) {
    const double scale = width / 1080.;
    now_.clear();
    {
        Painter notes(now_, width, height, scale);
        DrawWorld(notes);
    }
    changes_.clear();
    if (width != width_ || height != height_)
        changes_ = {{0, 0, width, height}};
    else
        FindChanges();
    width_ = width;
    height_ = height;
    std::swap(before_, now_);
    for (auto& part : changes_) {
        for (int y = part.y0; y < part.y1; ++y)
            std::fill_n(pixels + std::ptrdiff_t(y) * (stride_bytes / 4) + part.x0, part.x1 - part.x0, 0xFF000000u);
        Painter painter(pixels, width, height, stride_bytes, scale, part);
        DrawWorld(painter);
    }
    return changes_;
}

// Steps that both frames have in the same order lay the same pixels; wherever none but those drew, the picture stays.
void Repainter::FindChanges() {
    constexpr std::size_t kLookAhead = 100;
    std::size_t old = 0;
    for (auto& step : now_) {
        std::size_t same = old;
        const std::size_t end = std::min(before_.size(), old + kLookAhead);
        while (same < end && before_[same] != step)
            ++same;
        if (same == end) {
            Add(step.where);
            continue;
        }
        for (; old < same; ++old)
            Add(before_[old].where);
        ++old;
    }
    for (; old < before_.size(); ++old)
        Add(before_[old].where);
}

// A few boxes without much between them: each costs a walk of its own.
void Repainter::Add(PixelBox box) {
    constexpr std::size_t kMost = 5;
    constexpr std::int64_t kWalk = 20000;  // pixels that are drawn in the time of a walk
    for (bool grown = true; grown;) {
        grown = false;
        for (std::size_t i = 0; i < changes_.size(); ++i) {
            const PixelBox both = Both(box, changes_[i]);
            if (both.Size() > box.Size() + changes_[i].Size() + kWalk) continue;
            box = both;
            changes_.erase(changes_.begin() + std::ptrdiff_t(i));
            grown = true;
            break;
        }
    }
    changes_.push_back(box);
    if (changes_.size() <= kMost) return;
    std::size_t best = 0;  // the neighbour that the newest box joins at the least cost
    std::int64_t least = INT64_MAX;
    for (std::size_t i = 0; i + 1 < changes_.size(); ++i)
        if (auto cost = Both(box, changes_[i]).Size() - changes_[i].Size(); cost < least) {
            least = cost;
            best = i;
        }
    changes_.pop_back();
    const PixelBox joined = Both(box, changes_[best]);
    changes_.erase(changes_.begin() + std::ptrdiff_t(best));
    Add(joined);
}

}  // namespace engine
