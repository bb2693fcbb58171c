#pragma once
#include "engine/view/canvas.h"

namespace engine {

enum class Corner { UpperLeft, UpperCenter, UpperRight, MiddleLeft, MiddleCenter, MiddleRight, LowerLeft, LowerCenter, LowerRight };

/// What a layout group may give the node; below 0 leaves it to the node's graphic or own group.
class LayoutElement : public Component {
public:
    static const TypeOf<LayoutElement> type;
    Vec2 min{-1, -1}, preferred{-1, -1}, flexible{-1, -1};
    bool ignore = false;
};

/// Places the active children of its node, whenever something in it changed, before the frame is drawn.
class LayoutGroup : public Component {
public:
    static const TypeOf<LayoutGroup> type;
    double left = 0, right = 0, top = 0, bottom = 0;  // padding
    Corner align = Corner::UpperCenter;
    struct Wish { Vec2 min, preferred, flexible; };
    virtual Wish Wishes() = 0;
    virtual void Arrange() = 0;
};

/// One row or one column.
class LineGroup : public LayoutGroup {
public:
    static const TypeOf<LineGroup> type;
    double spacing = 0;
    bool reverse = false;
    bool control_width = true, control_height = true;  // sets the children's sizes to what they wish
    bool expand_width = false, expand_height = false;  // shares out what is left
    Wish Wishes() override;
    void Arrange() override;
protected:
    explicit LineGroup(bool across) : across_(across) {}
private:
    bool across_;
};
class HorizontalGroup : public LineGroup { public: static const TypeOf<HorizontalGroup> type; HorizontalGroup() : LineGroup(true) {} };
class VerticalGroup : public LineGroup { public: static const TypeOf<VerticalGroup> type; VerticalGroup() : LineGroup(false) {} };

class GridGroup : public LayoutGroup {
public:
    static const TypeOf<GridGroup> type;
    Vec2 cell{100, 100}, spacing;
    int columns = 0, rows = 0;       // 0: as many as fit
    bool from_right = true;          // the first cell is on the right
    bool by_column = false;
    Wish Wishes() override;
    void Arrange() override;
};

/// Makes its node as large as its content wishes.
class SizeFitter : public Component {
public:
    static const TypeOf<SizeFitter> type;
    enum class Fit { Free, Min, Preferred };
    Fit width = Fit::Free, height = Fit::Free;
};

struct Layout {
    /// Something that counts for layouts changed at this node: they are rebuilt before the frame is drawn.
    static void Mark(Node& node);
    /// Rebuilds the node and everything below it now, so that sizes can be read on the next line.
    static void Rebuild(Node& node);
    /// Fits canvases to the screen and rebuilds all that is marked.
    static void Update();
    static LayoutGroup::Wish WishesOf(Node& node);
};

}  // namespace engine
