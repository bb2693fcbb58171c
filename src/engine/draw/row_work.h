#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// Collects what has to be done to the rows of a picture, and then does it band by band: a band's pixels stay in the
/// processor's cache from the lowest drawing to the uppermost. Several threads share the bands if that is worth it.
class RowWork {
public:
    using DrawColumns = std::function<void(int row, int begin, int end)>;

    /// `weight` is the time that a pixel takes, in that of a copied one.
    void Add(const std::vector<PixelBox>& region, const PixelBox& box, int weight, DrawColumns draw);
    /// Only on the main thread.
    void DoAll();

private:
    struct Part {
        PixelBox box;
        std::size_t drawing;
    };
    void DoBand(int begin, int end) const;

    std::vector<DrawColumns> drawings_;
    std::vector<Part> parts_;
    std::int64_t cost_ = 0;
};

}  // namespace engine
