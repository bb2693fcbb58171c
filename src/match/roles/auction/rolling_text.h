#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"

namespace match {

/// Replaces its label's text as the reel of a slot machine would.
class RollingText final : public engine::Component {
public:
    static const engine::TypeOf<RollingText> type;
    void SetText(const std::string& text);
    void RollTo(const std::string& text);

private:
    void PlaceCells(engine::Node& reel, double progress) const;

    engine::Ref<engine::Label> slot;
    int cellCount = 1;  // how far it rolls; the cells between the old and the new text show decoys
    engine::Tween roll_;
};

}  // namespace match
