#pragma once
#include <span>

#include "engine/kernel/frame_budget.h"
#include "engine/view/layout.h"

namespace engine {

class ScrollView;

/// A node's layout components. Their roles are cached by class, which avoids a dynamic_cast for each.
struct Parts {
    /// Those that are switched on, whether their node is active or not.
    explicit Parts(const Node& node);
    enum class Role { None, Canvas, Group, Mask, Scroll, Layout, Fitter, Element, Graphic };
    static Role RoleOf(const Component& component);
    LayoutGroup* layout = nullptr;
    SizeFitter* fitter = nullptr;
    LayoutElement* element = nullptr;
    static Vec2 Preferred(const Node& node);  // the largest wish of its graphics
};

/// A flat list of all active nodes in drawing order, rebuilt only when the tree has changed.
class Stage {
public:
    /// Brings the list up to date.
    static Stage& Get();
    /// Computes transforms, visibility and which nodes receive touches.
    void Place();
    void Draw(Painter& painter) { DrawBatches(painter); }
    /// Records the steps of a frame into those of the painter, without what others hide.
    void Record(Painter& painter, std::vector<DrawingStep>& steps);
    /// A part of the frame that was just recorded.
    struct Piece {
        PixelBox box;
        int first;       // of the graphics that aren't hidden there
        bool isCovered;  // no pixel shows what was there before
    };
    /// Cuts parts of the frame into pieces that don't overlap, so that less of what is hidden has to be drawn.
    const std::vector<Piece>& CutUp(std::span<const PixelBox> parts);
    /// Draws the pieces that were cut last.
    void Redraw(Painter& painter);
    Graphic* At(Vec2 pixels);

    std::vector<Canvas*> roots;
    std::vector<Node*> layouts;          // nodes with a layout group or a size fitter
    std::vector<Node*> resizeListeners;  // nodes with a component that overrides OnResize
    std::uint64_t version = 0;

private:
    struct Item {
        Node* node;
        int parent, end;  // `end` is behind the last node below it
        int graphics, graphicsEnd;
        Canvas* canvas;
        CanvasGroup* group;
        Mask* mask;
        ScrollView* scroll;
        bool off;  // its canvas is switched off
        // From here on by Place.
        bool hidden, touched;
        int batch, cut;  // the canvas that draws it, the nearest mask above
        double alpha;
        Vec2 size;
        Affine world;
        PixelBox painted;  // by Record: by its graphics and those of the nodes below it
    };
    struct Batch {
        int item, layer, order;
        Canvas* root;
    };
    struct Cut {
        int end;
        Area seen;
    };
    /// What a graphic paints in the recorded frame.
    struct Painted {
        PixelBox box;
        int order = 0;  // among all of them
    };
    /// A graphic that hides all below it in an area.
    struct Cover {
        int order;              // that of the graphic
        std::size_t firstStep;  // of its own
        PixelBox area;
    };
    const Cover* CoverOf(const PixelBox& part) const;
    std::int64_t PixelsBelow(const Cover& cover, const PixelBox& part) const;
    void AddPieces(const PixelBox& part, std::span<const PixelBox> drawn);
    void AddPiecesAround(const PixelBox& part, const PixelBox& whole, std::span<const PixelBox> drawn);
    void FindAppearing();
    bool Appears(int item) const;
    void DrawAhead(Graphic& graphic, const Item& item, Painter& painter);
    void DrawBatches(Painter& painter);
    void Add(Node& node, int parent);
    void DrawBatch(const Batch& batch, Painter& painter, Area seen);
    void FadeContent(const Item& item, Painter& painter);
    bool IsShown(int item, int graphic, Painter& painter);
    bool IsRedrawn(const PixelBox& box) const;
    void NotePainted(int graphic, std::size_t firstStep);
    void CollectPainted();
    bool MaskHides(int mask, Vec2 world) const;

    std::vector<Item> items_;
    std::vector<Graphic*> graphics_;
    std::vector<Batch> batches_;  // back to front
    std::vector<Cut> cuts_;
    std::vector<Cover> covers_;
    std::vector<std::pair<int, int>> appearing_;    // the first item of each, and the end
    FrameBudget budgetAhead_{8};                    // for what is drawn ahead
    std::vector<DrawingStep>* recorded_ = nullptr;  // while Record runs
    std::vector<Painted> painted_;                  // for each graphic
    int drawn_ = 0;                                 // graphics, by Record
    std::vector<Piece> pieces_;
    std::vector<PixelBox> region_;  // where the next graphic is drawn
    bool redraws_ = false;          // while Redraw runs
};

}  // namespace engine
