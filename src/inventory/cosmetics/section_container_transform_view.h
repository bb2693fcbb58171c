// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include "engine/kernel/type.h"

namespace inventory {

/// Lets a page lay out a section at once after its items have changed.
class SectionContainerTransformView final : public engine::Component {
public:
    static const engine::TypeOf<SectionContainerTransformView> type;
    void RebuildContainer();

    engine::Ref<engine::Node> Transform;  // its own node when not set
};

}  // namespace inventory
