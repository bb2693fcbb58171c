#pragma once
#include "engine/kernel/type.h"
#include "engine/motion/tween.h"

namespace ui {

/// A speech bubble that grows, stays for a while and closes by itself. Times are in seconds.
class BubbleHandler final : public engine::Component {
public:
    static const engine::TypeOf<BubbleHandler> type;

    engine::Ref<engine::Node> bubble;  // what is scaled; the own node unless set
    bool shouldDestroyAfterClosing = false;
    double bubbleTime = 2;
    double openingProccesTime = 0.5;
    double closingProccesTime = 0.5;
    double maxScaleSize = 1;
    double minScaleSize = 0;

    /// An open bubble starts its time again.
    void OpenMessageBubble();
    /// Starts to close without waiting for `bubbleTime`.
    void CloseBubbleInstantly();

private:
    engine::Tween ScaleTo(double scale, double seconds);

    engine::Tween motion_;
};

}  // namespace ui
