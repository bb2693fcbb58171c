#pragma once
#include "engine/motion/tween.h"
#include "engine/view/graphics.h"
#include "foundation/screens/page.h"
#include "ui/navigation/feature_activation_service.h"

namespace lobby {

/// The menu that folds down from the top of the home scene. It has an entry for each thing that a feature serves by the
/// HomeBoard.
class HamburgerMenu final : public foundation::Page {
public:
    static const engine::TypeOf<HamburgerMenu> type;
    /// Opens below the node.
    HamburgerMenu& Setup(engine::Node& openedFrom);
    void Close() override;
    void Back() override {
        if (!isAnimation) Close();
    }

private:
    void AnimationOpen(double seconds);
    void AnimationClose(double seconds);
    std::vector<engine::CanvasGroup*> VisibleItems() const;

    engine::Ref<engine::Node> contentTransform, itemsParent;
    engine::Vec2 offsetFromButton{0, -16};
    double panelOpenDuration = 0.18, itemDelay = 0.04, itemDuration = 0.16, closeDuration = 0.22;
    engine::Tween menuSequence;
    bool isAnimation = false;  // it opens or closes just now
};

}  // namespace lobby
