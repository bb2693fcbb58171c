#pragma once
#include "engine/draw/painter.h"

namespace engine {

/// The screen: its size in pixels and the safe area between notches.
struct Screen {
    static int width, height;
    static Area safe;  // in pixels, from the lower left
    static Event<> resized;
    static double Aspect() { return double(width) / height; }
    static void Resize(int width, int height);  // the window tells it; tests may too
};

/// Centres the screen on its node.
class Camera : public Component {
public:
    static const TypeOf<Camera> type;
    static Camera* Main();                  // the first active one, or null
    double size = 960;                      // half the height that is seen, in world units
    Vec2 ScreenToWorld(Vec2 pixels) const;  // pixels from the lower left of the screen
    Vec2 WorldToScreen(Vec2 world) const;
    Vec2 Seen() const { return {2 * size * Screen::Aspect(), 2 * size}; }  // how much of the world

private:
    void OnEnable() override;
};

/// The root of a drawn tree. A root canvas fits its rectangle to the screen; a nested one only changes the drawing
/// order. Disabling a canvas hides its descendants, whose components keep running.
class Canvas : public Component {
public:
    static const TypeOf<Canvas> type;
    enum class Mode { Screen, World };  // World: stays where it is and is seen through the camera
    Mode mode = Mode::Screen;
    Vec2 reference{1080, 1920};  // layout units of a root canvas ...
    /// ... kept in width (match 0), height (1) or between; or wholly in view (Expand), or filling it (Shrink).
    enum class Scaling { Match, Expand, Shrink };
    Scaling scaling = Scaling::Match;
    double match = 0;
    bool own_order = false;  // a nested canvas with its own layer and order; masks above it don't cut it
    std::string layer = "Default";
    int order = 0;
    int id = 0;
    bool catches_touches = true;  // off: nothing below it is touched

    Canvas& Root();
    bool IsRoot() const;
    double Scale() const { return ScaleOn(Screen::width, Screen::height); }  // pixels per layout unit
    double ScaleOn(double width, double height) const;                       // the same on a screen of that size
    /// A point of the screen, in pixels from the lower left, as a point of this canvas's world, and back.
    Vec2 ScreenToWorld(Vec2 pixels) const;
    Vec2 WorldToScreen(Vec2 world) const;
    void Fit();  // takes the screen's size now instead of at the next frame

    /// Layers from the back to the front. Unknown ones count as "Default".
    static std::vector<std::string> layers;

private:
    void OnCreate() override;
};
Canvas* CanvasOf(const Node& node);  // the nearest at or above it, or null
/// A point of the screen in the node's own space, seen from its pivot, and back.
Vec2 ScreenToLocal(const Node& node, Vec2 pixels);
Vec2 LocalToScreen(const Node& node, Vec2 local);

/// Fades and blocks all below it.
class CanvasGroup : public Component {
public:
    static const TypeOf<CanvasGroup> type;
    double alpha = 1;
    bool interactable = true, blocks_touches = true, ignore_parents = false;
    /// Whether all groups at and above the node let its controls work.
    static bool Interactable(const Node& node);
};

/// Clips drawing and touches of its descendants to its rectangle.
class Mask : public Component {
public:
    static const TypeOf<Mask> type;
    double radius = 0;
};

/// Something that is drawn. The base of images, labels and every picture of a game's own.
class Graphic : public Component {
public:
    static const TypeOf<Graphic> type;
    Color color;              // tints; its alpha counts
    double render_alpha = 1;  // apart from the colour, for fading that must not touch it
    bool catches_touches = true;
    /// Draws into `node.rect.Local()`. The painter already has the node's transform, the groups' alpha and
    /// `render_alpha`; applying `color` is up to Draw. May be called several times a frame, so it must change no state.
    virtual void Draw(Painter& painter) = 0;
    /// The bounds of everything that Draw paints, shadows included.
    virtual Area Reach() { return GetNode().rect.Local().Grown(100); }
    /// The preferred size in a layout; with 0 the node keeps its own.
    virtual Vec2 Preferred() { return {}; }
    virtual bool Hit(Vec2 local) { return GetNode().rect.Local().Contains(local); }
    /// Whether it is enabled, not transparent, and not wholly clipped or off the screen. Ignores what covers it.
    bool OnScreen() const;

private:
    friend class Stage;
    bool failed_ = false;  // an error in Draw is logged once, not with every frame
};

/// Draws every canvas of the world, back to front.
void DrawWorld(Painter& painter);
/// The graphic under a point of the screen that catches touches, or null.
Graphic* GraphicAt(Vec2 pixels);

}  // namespace engine
