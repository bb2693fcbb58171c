#pragma once
#include "engine/view/canvas.h"

namespace engine {

enum class Corner {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

/// Size hints for a layout group. A negative value defers to the node's graphic or its own group.
class LayoutElement : public Component {
public:
    static const TypeOf<LayoutElement> type;
    Vec2 min{-1, -1}, preferred{-1, -1}, flexible{-1, -1};
    bool ignore = false;
    /// Called before the numbers are read: an element of a game's own works them out here.
    virtual void Measure() {}
};

/// Places the active children of its node before the frame is drawn, whenever something that counts for it changed. In
/// between, children may be moved and scaled freely, as by tweens. A child gets its anchors at the upper left corner.
class LayoutGroup : public Component {
public:
    static const TypeOf<LayoutGroup> type;
    double left = 0, right = 0, top = 0, bottom = 0;  // padding
    Corner align = Corner::UpperCenter;
    struct Wish {
        Vec2 min, preferred, flexible;
    };
    virtual Wish Wishes() = 0;
    /// Calls Put for each child.
    virtual void Arrange() = 0;
    /// Whether it sets its children's widths and heights.
    virtual bool SetsWidth() const { return true; }
    virtual bool SetsHeight() const { return true; }

protected:
    /// The child's upper left corner, right and down from this node's, and its size; one below 0 stays as it is.
    void Put(Node& child, Vec2 corner, Vec2 size);
    /// The children that count, in order.
    const std::vector<Node*>& Members();

private:
    friend struct Layout;
    void OnEnable() override { marked_ = true; }
    struct Place {
        Node* child;
        Vec2 corner, size;
        bool operator==(const Place&) const = default;
    };
    std::vector<Place> places_, last_;
    std::vector<Node*> members_;
    bool marked_ = true;
    std::uint64_t measured_ = 0;  // the pass in which `wish_` was computed
    Wish wish_;
};

/// One row or one column.
class LineGroup : public LayoutGroup {
public:
    static const TypeOf<LineGroup> type;
    double spacing = 0;
    bool reverse = false;                              // the last child comes first
    bool control_width = true, control_height = true;  // sets the children's sizes to what they wish
    bool expand_width = false, expand_height = false;  // shares out what is left
    Wish Wishes() override;
    void Arrange() override;
    bool SetsWidth() const override { return control_width; }
    bool SetsHeight() const override { return control_height; }

private:
    virtual bool Across() const = 0;
    Wish WishOf(Node& child) const;
    std::vector<Wish> wishes_;
};
class HorizontalGroup : public LineGroup {
public:
    static const TypeOf<HorizontalGroup> type;

private:
    bool Across() const override { return true; }
};
class VerticalGroup : public LineGroup {
public:
    static const TypeOf<VerticalGroup> type;

private:
    bool Across() const override { return false; }
};

class GridGroup : public LayoutGroup {
public:
    static const TypeOf<GridGroup> type;
    Vec2 cell{100, 100}, spacing;
    int columns = 0, rows = 0;  // 0: as many as fit
    bool from_right = true;     // the first cell is on the right, as in rows
    bool by_column = false;     // fills a column before it begins the next
    Wish Wishes() override;
    void Arrange() override;

private:
    std::pair<int, int> Shape(int count, double width) const;  // columns and rows
};

/// Resizes its node to its content. An axis that a parent group controls is left to that group.
class SizeFitter : public Component {
public:
    static const TypeOf<SizeFitter> type;
    enum class Fit { Free, Min, Preferred };
    Fit width = Fit::Free, height = Fit::Free;
};

struct Layout {
    /// Texts are read from the right, so rows begin there: the first child of a row is its rightmost.
    static constexpr bool kFromRight = true;

    /// Forces the nearest group at or above the node to place its children again before the frame is drawn.
    static void Mark(Node& node);
    /// Rebuilds the node and everything below it now, so that sizes can be read on the next line.
    static void Rebuild(Node& node);
    /// Makes Update run every frame, after the components' callbacks. The first canvas calls it.
    static void Begin();
    /// Fits canvases to the screen, rebuilds what changed and calls OnResize.
    static void Update();
    /// Follows Update in every frame: the last moment to move something before the picture is drawn.
    static Event<> settled;
    static LayoutGroup::Wish WishesOf(Node& node);
    /// The size that a node was made with or got from code, whatever groups and fitters made of it since.
    static Vec2 OwnSize(const Node& node);

private:
    friend class Stage;
    static void Settle(const std::vector<Node*>& layouts);
    static bool RunPass(const std::vector<Node*>& layouts);
    static bool Arrange(LayoutGroup& group);
    static bool FitSize(Node& node, const SizeFitter& fitter);
    static bool NotifyResized(const std::vector<Node*>& nodes);
};

}  // namespace engine
