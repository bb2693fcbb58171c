/*
 * Runs a bubble through growing, waiting and shrinking. One handle, motion_, holds whichever
 * motion is current, and each new motion kills the one before, so opening and closing never pull
 * at the scale together. With the default times the bubble begins to close after 2.5 seconds and
 * is gone after 3.
 */
#include "ui/widgets/bubble_handler.h"

using namespace engine;

namespace ui {

const TypeOf<BubbleHandler> BubbleHandler::type{
    "Features.Core.UI.BubbleHandler",
    {Optional("bubble", &BubbleHandler::bubble),
     Field("shouldDestroyAfterClosing", &BubbleHandler::shouldDestroyAfterClosing),
     Field("bubbleTime", &BubbleHandler::bubbleTime), Field("openingProccesTime", &BubbleHandler::openingProccesTime),
     Field("closingProccesTime", &BubbleHandler::closingProccesTime),
     Field("maxScaleSize", &BubbleHandler::maxScaleSize), Field("minScaleSize", &BubbleHandler::minScaleSize),
     Operation("OpenMessageBubble", &BubbleHandler::OpenMessageBubble),
     Operation("CloseBubbleInstantly", &BubbleHandler::CloseBubbleInstantly)}};

void BubbleHandler::OpenMessageBubble() {
    motion_.Kill();
    motion_ = Sequence(*this)
                  .Append(ScaleTo(maxScaleSize, openingProccesTime))
                  .AppendWait(bubbleTime)
                  .OnComplete(this, &BubbleHandler::CloseBubbleInstantly);
}

void BubbleHandler::CloseBubbleInstantly() {
    motion_.Kill();
    motion_ = ScaleTo(minScaleSize, closingProccesTime).OnComplete(this, [this] {
        // Destroys the component's own node, even if `bubble` names another one to scale. Opening
        // again before this point kills the tween and so keeps the node.
        if (shouldDestroyAfterClosing) GetNode().Destroy();
    });
}

Tween BubbleHandler::ScaleTo(double scale, double seconds) {
    return Tween::Scale(bubble ? *bubble : GetNode(), {scale, scale}, seconds).SetEase(Ease::OutQuad);
}

}  // namespace ui
