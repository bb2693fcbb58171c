/*
 * Fits nodes and canvases to the screen's shape or to the width that is visible. Some components
 * act once on creation or on enabling, while the canvas matchers and the two page-width components
 * check again every frame. Those two share VisibleWidth, which works in world units, so each
 * divides by a node's world scale before it compares with local sizes. ScaleTargetData holds tuned
 * values for six shapes and derives the others.
 */
#include "ui/responsive/responsive.h"

#include "engine/kernel/json.h"
#include "ui/util/presenter_utility.h"

using namespace engine;

namespace ui {

const TypeOf<GameObjectResponsiveHandler> GameObjectResponsiveHandler::type{
    "Features.Responsive.GameObjectResponsiveHandler",
    {Field("scaleTargetDataList", &GameObjectResponsiveHandler::scaleTargetDataList)}};
const TypeOf<MetaSideMargins> MetaSideMargins::type{"Features.Responsive.MetaSideMargins", {}};
const TypeOf<CanvasScalerMatcher> CanvasScalerMatcher::type{
    "Features.Responsive.CanvasScalerMatcher",
    {Optional("content", &CanvasScalerMatcher::content),
     Field("changeOffsetDuringMatching", &CanvasScalerMatcher::changeOffsetDuringMatching),
     Field("OFFSET_Y", &CanvasScalerMatcher::OFFSET_Y)}};
const TypeOf<GameMasterCanvasScalerMatcher> GameMasterCanvasScalerMatcher::type{
    "Features.Responsive.GameMasterCanvasScalerMatcher",
    {Base<CanvasScalerMatcher>(), Field("OFFSET_X_9_16", &GameMasterCanvasScalerMatcher::OFFSET_X_9_16),
     Field("OFFSET_X_Above_9_16", &GameMasterCanvasScalerMatcher::OFFSET_X_Above_9_16),
     Field("OFFSET_X_Below_9_16", &GameMasterCanvasScalerMatcher::OFFSET_X_Below_9_16)}};
const TypeOf<ResponsiveHeader> ResponsiveHeader::type{"Features.Responsive.ResponsiveHeader",
                                                      {Field("header", &ResponsiveHeader::header)}};
const TypeOf<ScaleToVisiblePageWidth> ScaleToVisiblePageWidth::type{
    "Features.Responsive.ScaleToVisiblePageWidth",
    {Field("designWidth", &ScaleToVisiblePageWidth::designWidth),
     Field("sideMargin", &ScaleToVisiblePageWidth::sideMargin)}};
const TypeOf<FitToVisiblePageWidth> FitToVisiblePageWidth::type{
    "Features.Responsive.FitToVisiblePageWidth",
    {Field("maxWidth", &FitToVisiblePageWidth::maxWidth), Field("sideMargin", &FitToVisiblePageWidth::sideMargin)}};

namespace {

constexpr double kPhoneAspect = 9.0 / 16;
constexpr double kPhoneTolerance = 0.01;
constexpr double kNarrowestTablet = 0.7;
constexpr double kSameShapeTolerance = 0.005;
constexpr double kMatchWidth = 0;
constexpr double kMatchBoth = 0.5;
constexpr double kMatchHeight = 1;
constexpr double kTabletFooterWidth = -380;

enum class Canvases { All, PagesOnly };

/// The visible width of the node's canvas, in world units; none when no camera shows it.
std::optional<double> VisibleWidth(const Node& node, Canvases canvases) {
    Canvas* canvas = CanvasOf(node);
    if (!canvas) return {};
    Canvas& root = canvas->Root();
    // The camera decides what is seen of a world canvas. For other modes the root canvas's own
    // width counts, unless the caller wants pages only.
    if (root.mode == Canvas::Mode::World)
        return Camera::Main() ? std::optional(Camera::Main()->Seen().x) : std::nullopt;
    if (canvases == Canvases::PagesOnly) return std::nullopt;
    return root.GetNode().rect.Size().x * root.GetNode().rect.ToWorld().a;
}

// Keeps the divisions below valid while a node is scaled to zero.
double OrOne(double scale) { return scale == 0 ? 1 : scale; }

}  // namespace

void Read(const Json& from, ScaleTargetData& to, Node& at) {
    Read(from["target"], to.targetTransform, at);
    for (std::size_t i = 0; i < to.shapes.size(); ++i) {
        const Json& shape = from[ScaleTargetData::kShapes[i].first];
        // The three numbers are scale, up and left. A shape that the JSON lacks keeps its entry,
        // by default scale 1 without a shift.
        if (!shape.IsNull()) to.shapes[i] = {shape[0].Number(), shape[1].Number(), shape[2].Number()};
    }
}

// Takes a listed shape as it is, and otherwise stretches the nearest one by its relative distance.
// For 1.6 the nearest is 2:3 at 1.5; as that is smaller, the next entry, 3:4, is compared. If
// their scales differ, the factor is 1 + 0.1 / 1.5 = 1.067, for the shifts too; if they are equal,
// it is 1. Where the nearest key is larger, the previous entry is compared and the factor is below
// 1.
ScaleTargetData::Shape ScaleTargetData::At(double heightToWidth) const {
    const auto distanceTo = [&](std::size_t i) { return std::abs(kShapes[i].second - heightToWidth); };
    for (std::size_t i = 0; i < shapes.size(); ++i)
        if (distanceTo(i) < kSameShapeTolerance) return shapes[i];
    std::size_t nearest = 0;
    for (std::size_t i = 1; i < shapes.size(); ++i)
        if (distanceTo(i) < distanceTo(nearest)) nearest = i;
    const double key = kShapes[nearest].second;
    const int sign = key > heightToWidth ? -1 : 1;
    const int next = int(nearest) + sign;
    const bool level =
        next >= 0 && next < int(shapes.size()) && shapes[std::size_t(next)].scale == shapes[nearest].scale;
    const double factor = level ? 1 : 1 + sign * distanceTo(nearest) / key;
    return {factor * shapes[nearest].scale, factor * shapes[nearest].up, factor * shapes[nearest].left};
}

void ScaleTargetData::SetLocalScaleBasedOnAspectRatio(double heightToWidth) {
    const Shape shape = At(heightToWidth);
    // Builds on the scale and position that the node has, so a second call would apply the shape
    // twice.
    targetTransform->rect.scale = targetTransform->rect.scale * shape.scale;
    targetTransform->rect.position += {shape.left, shape.up};
}

void GameObjectResponsiveHandler::OnCreate() {
    // Aspect is width by height, while the shapes are listed by height to width.
    for (auto& data : scaleTargetDataList)
        data.SetLocalScaleBasedOnAspectRatio(1 / Screen::Aspect());
}

void MetaSideMargins::OnCreate() {
    Screen::resized.Add(this, [this] { Match(); });
    Match();
}
// The small addition keeps the margins off at 9:16 itself, even if the aspect comes out slightly
// above it.
void MetaSideMargins::Match() { GetNode().Find<Canvas>()->SetEnabled(Screen::Aspect() > kPhoneAspect + 0.001); }

void CanvasScalerMatcher::Match() {
    const Rule rule = RuleFor(Screen::Aspect());
    GetNode().Find<Canvas>()->match = rule.match;
    if (changeOffsetDuringMatching) SetContentOffset(rule.offset);
}
CanvasScalerMatcher::Rule CanvasScalerMatcher::RuleFor(double aspect) const {
    // An aspect of 0.6 gets kMatchHeight, 0.555 gets kMatchBoth and 0.5 gets kMatchWidth.
    if (aspect > kPhoneAspect) return {kMatchHeight, OFFSET_Y};
    if (kPhoneAspect - aspect <= kPhoneTolerance) return {kMatchBoth, OFFSET_Y};
    return {kMatchWidth, OFFSET_Y};
}
CanvasScalerMatcher::Rule GameMasterCanvasScalerMatcher::RuleFor(double aspect) const {
    // The tolerance holds on both sides and is tested first, so 0.57 gets kMatchBoth here but
    // kMatchHeight in the base class. From there up to 0.7 the width is matched, as on narrow
    // screens.
    if (std::abs(aspect - kPhoneAspect) <= kPhoneTolerance) return {kMatchBoth, OFFSET_X_9_16};
    if (aspect >= kNarrowestTablet) return {kMatchHeight, OFFSET_X_Above_9_16};
    return {kMatchWidth, OFFSET_X_Below_9_16};
}

void ResponsiveHeader::OnEnable() {
    // A reference into the rect, so both assignments below change the header itself.
    double& width = header->rect.sizeDelta.x;
    width = PresenterUtility::CalcPresenterScale(50, -195).width;
    if (Camera* camera = Camera::Main()) width = std::min(width, camera->Seen().x);
}

void ScaleToVisiblePageWidth::OnCreate() {
    const Rect& rect = GetNode().rect;
    if (designWidth <= 0) designWidth = float(rect.Size().x);
    // The scale and position from before any fitting; Apply computes from these, so its results
    // don't add up over the frames.
    baseScale = lastWritten = rect.scale;
    baseX = rect.position.x;
}

double ScaleToVisiblePageWidth::Factor() const {
    const auto seen = VisibleWidth(GetNode(), Canvases::PagesOnly);
    const Node* parent = GetNode().Parent();
    // Uses the parent's scale because the node's own is what Apply writes. With 1080 visible, a
    // margin of 16 and a design width of 1200 it gives 1048 / 1200 = 0.873; it never enlarges.
    return seen && parent ? std::min(1.0, (*seen / OrOne(parent->rect.ToWorld().a) - 2 * sideMargin) / designWidth) : 1;
}

void ScaleToVisiblePageWidth::Apply() {
    Canvas* canvas = CanvasOf(GetNode());
    if (designWidth <= 0 || !canvas || canvas->Root().mode != Canvas::Mode::World) return;
    Rect& rect = GetNode().rect;
    // A scale that differs from the last one written here becomes the new base, so animations and
    // other code keep their effect.
    if ((rect.scale - lastWritten).Length() >= 1e-5) baseScale = rect.scale;  // someone else changed it
    const double factor = Factor();
    rect.scale = lastWritten = baseScale * factor;
    // Keeps the middle in place when the pivot is elsewhere. With pivot 0, width 1000, base scale
    // 1 and factor 0.8, the node moves by 0.2 * 0.5 * 1000 = 100.
    if (std::abs(rect.pivot.x - 0.5) > 1e-6)
        rect.position.x = baseX + (1 - factor) * (0.5 - rect.pivot.x) * rect.Size().x * baseScale.x;
}

void FitToVisiblePageWidth::OnCreate() {
    if (maxWidth <= 0) maxWidth = float(GetNode().rect.Size().x);
}

void FitToVisiblePageWidth::Apply() {
    const auto seen = VisibleWidth(GetNode(), Canvases::All);
    if (!seen) return;
    const double width = *seen / OrOne(GetNode().rect.ToWorld().a);
    // Skips changes below half a unit. OnEnable resets the stored width to -1, which gets past
    // this test.
    if (std::abs(width - lastVisibleWidth) < 0.5) return;
    lastVisibleWidth = width;
    // With a maximum of 900 and margins of 20, a visible width of 800 gives 760.
    GetNode().rect.SetWidth(std::min<double>(maxWidth, width - 2 * sideMargin));
}

MetaResponsiveUtilities::Scales MetaResponsiveUtilities::CalcPresenterScale() {
    const double aspect = Screen::Aspect();
    // Two slopes that meet in 1.25 at aspect 0.56 and fall to 1 at 0.75 and at 0.45. Neither is
    // clamped, so beyond those ends the scale drops below 1.
    const double scale =
        aspect >= 0.56 ? 1 + (aspect - 0.75) / (0.56 - 0.75) * 0.25 : 1 + (aspect - 0.45) / (0.56 - 0.45) * 0.25;
    return {scale, aspect >= 0.56 ? 1.25 : scale, CalcHudFooterWidth((aspect - 0.56) / (0.75 - 0.56), scale)};
}
double MetaResponsiveUtilities::CalcHudFooterWidth(double aspectPercent, double transformScale) {
    if (aspectPercent > 1) return kTabletFooterWidth;
    if (aspectPercent < 0) return 0;
    return aspectPercent * kTabletFooterWidth * transformScale;
}

}  // namespace ui
