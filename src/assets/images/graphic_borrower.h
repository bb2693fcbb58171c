#pragma once
#include "engine/view/canvas.h"

namespace assets {

/// A component, such as a cosmetic slot, that has taken over the graphic of its node and can hand it back.
struct GraphicBorrower {
    virtual ~GraphicBorrower() = default;
    virtual void Cancel() = 0;

    /// Call it before drawing into a graphic that may have shown a cosmetic.
    static void Reclaim(engine::Graphic& graphic) {
        if (auto* borrower = graphic.GetNode().Find<GraphicBorrower>()) borrower->Cancel();
    }
};

}  // namespace assets
