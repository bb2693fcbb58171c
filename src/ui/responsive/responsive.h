// Kept for code outside this repository, see docs/architecture.md.
#pragma once
#include <array>

#include "engine/view/layout.h"

/// Components that fit screens to phones and tablets where anchors and layouts are not enough.
namespace ui {

/// A node's scale and shift on screens of six shapes; other shapes are derived from the nearest one.
///
///     "GameObjectResponsiveHandler": {"scaleTargetDataList": [
///       {"target": "Moon", "9:20": [1.1, 0, 40], "9:17": [1, 0, 0], ...}]}
struct ScaleTargetData {
    struct Shape {
        double scale = 1;
        double up = 0;
        double left = 0;
    };
    /// By height to width. The order counts: the next in this list tells whether sizes differ around the nearest shape.
    static constexpr std::array<std::pair<const char*, double>, 6> kShapes{
        {{"9:20", 20 / 9.0}, {"9:17", 17 / 9.0}, {"9:16", 16 / 9.0}, {"9:18", 2}, {"2:3", 1.5}, {"3:4", 4 / 3.0}}};
    engine::Ref<engine::Node> targetTransform;
    std::array<Shape, 6> shapes;

    Shape At(double heightToWidth) const;
    void SetLocalScaleBasedOnAspectRatio(double heightToWidth);
};
void Read(const engine::Json& from, ScaleTargetData& to, engine::Node& at);

/// Applies `ScaleTargetData` to its nodes.
class GameObjectResponsiveHandler final : public engine::Component {
public:
    static const engine::TypeOf<GameObjectResponsiveHandler> type;
    void OnCreate() override;  // once, for the screen as it is then

private:
    std::vector<ScaleTargetData> scaleTargetDataList;
};

/// Switches its canvas on when the screen is wider than phones are, to decorate the margins.
class MetaSideMargins final : public engine::Component {
public:
    static const engine::TypeOf<MetaSideMargins> type;
    void OnCreate() override;

private:
    void Match();
};

/// Decides whether a match's canvas keeps its width or its height.
class CanvasScalerMatcher : public engine::Component {
public:
    static const engine::TypeOf<CanvasScalerMatcher> type;
    void OnEnable() override { Match(); }
    void OnFrame(double) override { Match(); }
    virtual void SetContentOffset(float offset) { content->rect.position.y = offset; }

protected:
    struct Rule {
        double match;
        float offset;
    };
    virtual Rule RuleFor(double aspect) const;
    engine::Ref<engine::Node> content;
    bool changeOffsetDuringMatching = false;

private:
    void Match();
    float OFFSET_Y = -44.44f;
};

/// The same for the game master's screen, whose content shifts sideways.
class GameMasterCanvasScalerMatcher final : public CanvasScalerMatcher {
public:
    static const engine::TypeOf<GameMasterCanvasScalerMatcher> type;
    void SetContentOffset(float offset) override { content->rect.position.x = offset; }

private:
    Rule RuleFor(double aspect) const override;
    float OFFSET_X_9_16 = -44.44f;
    float OFFSET_X_Above_9_16 = -44.44f;
    float OFFSET_X_Below_9_16 = -44.44f;
};

/// A header that gets narrower on wide screens, and is never wider than the camera sees.
class ResponsiveHeader final : public engine::Component {
public:
    static const engine::TypeOf<ResponsiveHeader> type;
    void OnEnable() override;

private:
    engine::Ref<engine::Node> header;
};

/// Keeps a block of the home scene's pages within what the camera sees, by making it smaller.
class ScaleToVisiblePageWidth final : public engine::Component {
public:
    static const engine::TypeOf<ScaleToVisiblePageWidth> type;
    void OnCreate() override;
    void OnEnable() override { Apply(); }
    void AfterFrame(double) override { Apply(); }

private:
    void Apply();
    double Factor() const;
    float designWidth = 0;  // 0 takes the node's own width
    float sideMargin = 16;
    engine::Vec2 baseScale{1, 1};
    engine::Vec2 lastWritten{1, 1};
    double baseX = 0;
};

/// The same by reducing the width, for a block whose layout can follow.
class FitToVisiblePageWidth final : public engine::Component {
public:
    static const engine::TypeOf<FitToVisiblePageWidth> type;
    void OnCreate() override;
    void OnEnable() override {
        lastVisibleWidth = -1;
        Apply();
    }
    void AfterFrame(double) override { Apply(); }

private:
    void Apply();
    float maxWidth = 0;
    float sideMargin = 0;
    double lastVisibleWidth = -1;
};

/// Scales for the home scene, and its footer's width, by the screen's aspect.
struct MetaResponsiveUtilities {
    struct Scales {
        double first;
        double second;
        double footer;
    };
    static Scales CalcPresenterScale();
    static double CalcHudFooterWidth(double aspectPercent, double transformScale);
};

}  // namespace ui
