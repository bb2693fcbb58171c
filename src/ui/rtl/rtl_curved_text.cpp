/*
 * Draws a label's text along a curve. RiseAt turns a share of the width into a height, Draw paints
 * the label once for each strip at that height, and Reach widens the label's area so that the
 * raised strips fit.
 */
#include "ui/rtl/rtl_curved_text.h"

#include "engine/kernel/utf8.h"

using namespace engine;

namespace ui {
namespace {

constexpr double kStripWidth = 2;

double Evaluate(const std::vector<Vec2>& keys, double x) {
    if (keys.empty()) return 0;
    // The keys must be sorted by x. Since the next key lies strictly beyond x and the previous one
    // doesn't, the division below is never by zero.
    const auto next = std::ranges::find_if(keys, [&](Vec2 key) { return key.x > x; });
    if (next == keys.begin()) return keys.front().y;
    if (next == keys.end()) return keys.back().y;
    const Vec2 previous = *std::prev(next);
    const double t = (x - previous.x) / (next->x - previous.x);
    // The weight flattens the curve at both keys. With the default curve, x = 0.25 gives t = 0.5
    // and a height of 0.5.
    return std::lerp(previous.y, next->y, t * t * (3 - 2 * t));
}

}  // namespace

const TypeOf<RTLCurvedText> RTLCurvedText::type{
    "FeatureUtilities.CustomRTLTools.RTLCurvedText",
    {Base<Label>(), Field("curve", &RTLCurvedText::curve), Field("curveStrength", &RTLCurvedText::curveStrength),
     Field("curveLengthCoefficient", &RTLCurvedText::curveLengthCoefficient)}};

double RTLCurvedText::RiseAt(double share) const {
    if (curveLengthCoefficient == 0) return 0;
    // Ten units of text at strength 5 and coefficient 1 rise by 50 where the curve is 1.
    return curveStrength * utf8::Units(Text()) / curveLengthCoefficient * Evaluate(curve, share);
}

// The text is drawn in narrow upright strips, each at its own height, so that joined letters stay joined.
void RTLCurvedText::Draw(Painter& painter) {
    const Area ink = Block()->Ink();
    const double left = BlockCorner().x + ink.x;
    const Area reach = Reach();
    for (double x = 0; x < ink.w; x += kStripWidth) {
        painter.Save();
        painter.Clip({left + x, reach.y, kStripWidth, reach.h});
        // The height is taken at the middle of the strip.
        painter.Transform(Affine::Move({0, RiseAt((x + kStripWidth / 2) / ink.w)}));
        Label::Draw(painter);
        painter.Restore();
    }
}

Area RTLCurvedText::Reach() {
    double farthest = 0;
    // Between two keys the curve never leaves their heights, so checking the keys finds the
    // farthest rise.
    for (Vec2 key : curve)
        farthest = std::max(farthest, std::abs(RiseAt(key.x)));
    return Label::Reach().Grown(farthest);
}

}  // namespace ui
