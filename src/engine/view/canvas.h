#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// The game's picture on the device: its size in pixels and the free area between notches.
struct Screen {
    static int width, height;
    static Area safe;  // in pixels, from the lower left
    static Event<> resized;
    static double Aspect() { return double(width) / height; }
};

/// Looks at the world: what lies around `position` is in the middle of the screen. Code moves it.
class Camera : public Component {
public:
    static const TypeOf<Camera> type;
    static Camera* Main();  // the first active one, or null
    double size = 960;      // half the height that is seen, in world units
    Vec2 ScreenToWorld(Vec2 pixels) const;  // pixels from the lower left of the screen
    Vec2 WorldToScreen(Vec2 world) const;
};

/// The top of a tree that is drawn. A root canvas fits its rectangle to the screen; one below another only takes a place
/// of its own in the drawing order, and may catch touches apart.
class Canvas : public Component {
public:
    static const TypeOf<Canvas> type;
    enum class Mode { Screen, World };  // World: stays where it is and is seen through the camera
    Mode mode = Mode::Screen;
    Vec2 reference{1080, 1920};  // layout units of a root canvas ...
    double match = 0;            // ... kept in width (0), height (1) or between
    bool own_order = false;      // a nested canvas with its own layer and order
    std::string layer = "Default";
    int order = 0;
    int id = 0;

    Canvas& Root();
    bool IsRoot() const;
    double Scale() const;  // pixels per layout unit
    /// A point of the screen, in pixels from the lower left, as a point of this canvas's world, and back.
    Vec2 ScreenToWorld(Vec2 pixels) const;
    Vec2 WorldToScreen(Vec2 world) const;
    void Fit();  // takes the screen's size now instead of at the next frame

    /// Layers from the back to the front. Unknown ones count as "Default".
    static std::vector<std::string> layers;
};
Canvas* CanvasOf(const Node& node);  // the nearest above, or null
/// A point of the screen in the node's own space, seen from its pivot.
Vec2 ScreenToLocal(const Node& node, Vec2 pixels);

/// Fades and blocks all below it.
class CanvasGroup : public Component {
public:
    static const TypeOf<CanvasGroup> type;
    double alpha = 1;
    bool interactable = true, blocks_touches = true, ignore_parents = false;
};

/// Cuts what lies below to its own rectangle.
class Mask : public Component {
public:
    static const TypeOf<Mask> type;
    double radius = 0;
};

/// Something that is drawn. The base of images, labels and every picture of a game's own.
class Graphic : public Component {
public:
    static const TypeOf<Graphic> type;
    Color color;               // tints; its alpha counts
    double render_alpha = 1;   // apart from the colour, for fading that must not touch it
    bool catches_touches = true;
    /// Draws into its own rectangle (`node.rect.Local()`); the painter already stands in its space.
    virtual void Draw(Painter& painter) = 0;
    /// What a layout should give it; 0 says nothing.
    virtual Vec2 Preferred() { return {}; }
    virtual bool Hit(Vec2 local) { return GetNode().rect.Local().Contains(local); }
};

/// Draws every canvas of the world, back to front.
void DrawWorld(Painter& painter);
/// The graphic under a point of the screen that catches touches, or null.
Graphic* GraphicAt(Vec2 pixels);

}  // namespace engine
