#pragma once
#include <algorithm>
#include <array>
#include <cmath>

namespace engine {

/// A point or a size in layout units; y grows upwards.
struct Vec2 {
    double x = 0, y = 0;
    friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
    friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
    friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
    friend Vec2 operator*(Vec2 a, double k) { return {a.x * k, a.y * k}; }
    Vec2& operator+=(Vec2 b) { return *this = *this + b; }
    bool operator==(const Vec2&) const = default;
    double Length() const { return std::hypot(x, y); }
};

/// An axis-aligned rectangle: its lower left corner and its size.
struct Area {
    double x = 0, y = 0, w = 0, h = 0;
    double Right() const { return x + w; }
    double Top() const { return y + h; }
    Vec2 Center() const { return {x + w / 2, y + h / 2}; }
    Vec2 Size() const { return {w, h}; }
    bool Contains(Vec2 p) const { return p.x >= x && p.x < x + w && p.y >= y && p.y < y + h; }
    bool Overlaps(const Area& o) const { return x < o.Right() && o.x < Right() && y < o.Top() && o.y < Top(); }
    Area Grown(double by) const { return {x - by, y - by, w + 2 * by, h + 2 * by}; }
    bool operator==(const Area&) const = default;
};

/// A 2D affine transform.
struct Affine {
    double a = 1, b = 0, c = 0, d = 1, x = 0, y = 0;
    Vec2 operator*(Vec2 p) const { return {a * p.x + c * p.y + x, b * p.x + d * p.y + y}; }
    Affine operator*(const Affine& o) const {
        return {a * o.a + c * o.b, b * o.a + d * o.b,     a * o.c + c * o.d,
                b * o.c + d * o.d, a * o.x + c * o.y + x, b * o.x + d * o.y + y};
    }
    /// The inverse transform; a singular one (scale 0) maps everything to the origin.
    Affine Inverse() const {
        double det = a * d - b * c;
        if (det == 0) return {0, 0, 0, 0, 0, 0};
        return {d / det, -b / det, -c / det, a / det, (c * y - d * x) / det, (b * x - a * y) / det};
    }
    static Affine Move(Vec2 by) { return {1, 0, 0, 1, by.x, by.y}; }
    static Affine Scale(Vec2 by) { return {by.x, 0, 0, by.y, 0, 0}; }
    static Affine Turn(double degrees) {
        double r = degrees * M_PI / 180, s = std::sin(r), k = std::cos(r);
        return {k, s, -s, k, 0, 0};
    }
    bool operator==(const Affine&) const = default;
};

class Node;

/// A node's rectangle: anchored in its parent's rectangle and placed by its pivot. The fields may be set at any time;
/// everything else is computed on demand.
class Rect {
public:
    explicit Rect(const Node& node) : node_(&node) {}
    Rect(const Rect&) = delete;

    Vec2 anchorMin{0.5, 0.5}, anchorMax{0.5, 0.5};  // fractions of the parent's size
    Vec2 pivot{0.5, 0.5};                           // fraction of its size; the centre of rotation and scale
    Vec2 position;                                  // anchored position: the pivot, seen from the anchors
    Vec2 sizeDelta{100, 100};                       // the size minus the distance between the anchors
    Vec2 scale{1, 1};
    double rotation = 0;  // degrees, counterclockwise; may exceed 360

    /// Copies the whole placement.
    void CopyFrom(const Rect& other);
    /// Anchors at the parent's edges, with these distances kept free.
    void Stretch(double left = 0, double bottom = 0, double right = 0, double top = 0);

    Vec2 Size() const;
    void SetSize(Vec2 size);
    void SetWidth(double width) { SetSize({width, Size().y}); }
    void SetHeight(double height) { SetSize({Size().x, height}); }
    /// The rectangle relative to its pivot.
    Area Local() const;
    /// Distances of the lower left and the upper right corner from their anchors.
    Vec2 OffsetMin() const { return position - sizeDelta * pivot; }
    Vec2 OffsetMax() const { return position + sizeDelta * (Vec2{1, 1} - pivot); }
    void SetOffsets(Vec2 min, Vec2 max);

    /// The pivot, relative to the parent's pivot.
    Vec2 LocalPosition() const;
    void SetLocalPosition(Vec2 to) { position += to - LocalPosition(); }
    Vec2 WorldPosition() const { return ToWorld() * Vec2{}; }
    void SetWorldPosition(Vec2 to);
    /// Lower left, upper left, upper right, lower right.
    std::array<Vec2, 4> WorldCorners() const;
    /// The axis-aligned bounding box of the corners.
    Area WorldBounds() const;

    Affine ToParent() const { return Parent() ? ToParent(Parent()->Size(), Parent()->pivot) : ToParent({}, {}); }
    Affine ToWorld() const;
    Vec2 FromWorld(Vec2 point) const { return ToWorld().Inverse() * point; }

    // Faster forms for callers that already know the parent's size, such as a tree traversal.
    Vec2 Size(Vec2 parent) const { return parent * (anchorMax - anchorMin) + sizeDelta; }
    Affine ToParent(Vec2 parent, Vec2 parentPivot) const;

    /// Layout state: the node's own size, the size a layout last assigned, and the size OnResize last reported.
    struct Sizes {
        Vec2 own, given{-1, -1}, notified{-1, -1};
    } sizes;

private:
    const Rect* Parent() const;
    const Node* node_;
};

}  // namespace engine
