/*
 * Converts points between screen pixels, world units and a node's own space, and works out whether
 * a graphic can be seen. Every conversion starts from the middle of the screen; a Screen canvas
 * then applies its own scale, while a World canvas goes through the first enabled camera. The
 * static size in Screen feeds all of this, so a root canvas has to be fitted again after a resize
 * before its rectangle matches. Drawing and touch lookup both have the stage place the nodes
 * before they use it.
 */
#include "engine/view/canvas.h"

#include "engine/view/stage.h"

namespace engine {
namespace {
std::vector<Ref<Camera>> cameras;
}

const TypeOf<Camera> Camera::type{"Engine.Camera", {Field("size", &Camera::size)}};
const TypeOf<Canvas> Canvas::type{
    "Engine.Canvas",
    {Field("mode", &Canvas::mode), Field("reference", &Canvas::reference), Field("scaling", &Canvas::scaling),
     Field("match", &Canvas::match), Field("own_order", &Canvas::own_order), Field("layer", &Canvas::layer),
     Field("order", &Canvas::order), Field("id", &Canvas::id), Field("catches_touches", &Canvas::catches_touches)}};
const TypeOf<CanvasGroup> CanvasGroup::type{
    "Engine.CanvasGroup",
    {Field("alpha", &CanvasGroup::alpha), Field("interactable", &CanvasGroup::interactable),
     Field("blocks_touches", &CanvasGroup::blocks_touches), Field("ignore_parents", &CanvasGroup::ignore_parents)}};
const TypeOf<Mask> Mask::type{"Engine.Mask", {Field("radius", &Mask::radius)}};
const TypeOf<Graphic> Graphic::type{"Engine.Graphic",
                                    {Field("color", &Graphic::color), Field("render_alpha", &Graphic::render_alpha),
                                     Field("catches_touches", &Graphic::catches_touches)}};

int Screen::width = 1080, Screen::height = 1920;
Area Screen::safe{0, 0, 1080, 1920};
Event<> Screen::resized;

void Screen::Resize(int newWidth, int newHeight) {
    // At least one pixel each way, because Aspect() and the conversions divide by these sizes.
    width = std::max(1, newWidth);
    height = std::max(1, newHeight);
    // A narrower safe area set earlier is lost here. It is replaced before the event, so listeners
    // already read the new values.
    safe = {0, 0, double(width), double(height)};
    resized.Raise();
}

static Vec2 Middle() { return {Screen::width / 2., Screen::height / 2.}; }

Camera* Camera::Main() {
    for (auto& camera : cameras)
        if (camera && camera->Enabled()) return camera.Get();
    return nullptr;
}

void Camera::OnEnable() {
    // Without this, a camera that is switched off and on again would be listed twice. Disabled
    // cameras stay in the list, and Main() skips them.
    std::erase(cameras, Ref<Camera>(this));
    AddPruned(cameras, Ref<Camera>(this), [](auto& c) { return bool(c); });
}

// Only the height sets the zoom: with size 960 on a screen 1920 high, one pixel is one world unit,
// and the middle pixel lands on the camera's node.
Vec2 Camera::ScreenToWorld(Vec2 pixels) const {
    return (pixels - Middle()) * (2 * size / Screen::height) + GetNode().rect.WorldPosition();
}
Vec2 Camera::WorldToScreen(Vec2 world) const {
    return (world - GetNode().rect.WorldPosition()) * (Screen::height / (2 * size)) + Middle();
}

std::vector<std::string> Canvas::layers = {"Default", "Popup", "Profile", "Toast", "Loading"};

bool Canvas::IsRoot() const { return !GetNode().Parent() || !GetNode().Parent()->FindAbove<Canvas>(); }

Canvas& Canvas::Root() {
    Canvas* root = this;
    while (Node* above = root->GetNode().Parent()) {
        Canvas* next = above->FindAbove<Canvas>();
        if (!next) break;
        root = next;
    }
    return *root;
}

// Match blends the two ratios by powers, not by a plain average. A 2160 x 1920 screen with a 1080
// x 1920 reference has ratios 2 and 1: match 0.5 gives about 1.41, Expand 1 and Shrink 2.
double Canvas::ScaleOn(double width, double height) const {
    const double across = width / reference.x, up = height / reference.y;
    if (scaling == Scaling::Expand) return std::min(across, up);
    if (scaling == Scaling::Shrink) return std::max(across, up);
    return std::pow(across, 1 - match) * std::pow(up, match);
}

// Uses the scale of this very canvas, so callers with a nested one go through Root() first. A
// World canvas without a camera is treated as if its reference height filled the screen.
Vec2 Canvas::ScreenToWorld(Vec2 pixels) const {
    if (mode == Mode::Screen) return (pixels - Middle()) * (1 / Scale());
    if (Camera* camera = Camera::Main()) return camera->ScreenToWorld(pixels);
    return (pixels - Middle()) * (reference.y / Screen::height);
}

Vec2 Canvas::WorldToScreen(Vec2 world) const {
    if (mode == Mode::Screen) return world * Scale() + Middle();
    if (Camera* camera = Camera::Main()) return camera->WorldToScreen(world);
    return world * (Screen::height / reference.y) + Middle();
}

void Canvas::Fit() {
    if (mode != Mode::Screen || !IsRoot()) return;
    Rect& rect = GetNode().rect;
    rect.anchorMin = rect.anchorMax = rect.pivot = {0.5, 0.5};
    // With both anchors in one point, sizeDelta is the whole size. A 1080 x 2400 screen with a
    // 1080 x 1920 reference and match 0 has scale 1, so the canvas becomes 1080 x 2400 units.
    rect.sizeDelta = Vec2{double(Screen::width), double(Screen::height)} * (1 / Scale());
    rect.scale = {1, 1};
    rect.rotation = 0;
    rect.SetWorldPosition({});
}

void Canvas::OnCreate() {
    Layout::Begin();
    Fit();
}

Canvas* CanvasOf(const Node& node) { return node.FindAbove<Canvas>(); }

Vec2 ScreenToLocal(const Node& node, Vec2 pixels) {
    Canvas* canvas = CanvasOf(node);
    return node.rect.FromWorld(canvas ? canvas->Root().ScreenToWorld(pixels) : pixels - Middle());
}

Vec2 LocalToScreen(const Node& node, Vec2 local) {
    Canvas* canvas = CanvasOf(node);
    Vec2 world = node.rect.ToWorld() * local;
    return canvas ? canvas->Root().WorldToScreen(world) : world + Middle();
}

bool CanvasGroup::Interactable(const Node& node) {
    for (const Node* n = &node; n; n = n->Parent())
        if (auto* group = n->Find<CanvasGroup>(); group && group->SwitchedOn()) {
            if (!group->interactable) return false;
            // The group's own flag was checked first, so ignoring the parents can't unlock a group
            // that is itself off.
            if (group->ignore_parents) return true;
        }
    return true;
}

bool Graphic::OnScreen() const {
    if (!Enabled() || render_alpha <= 0) return false;
    const Area box = GetNode().rect.WorldBounds();
    const Canvas* root = nullptr;
    bool fades = true, cuts = true;
    for (const Node* node = &GetNode(); node; node = node->Parent()) {
        auto* group = fades ? node->Find<CanvasGroup>() : nullptr;
        if (group && group->SwitchedOn()) {
            if (group->alpha <= 0) return false;
            fades = !group->ignore_parents;
        }
        // A mask cuts its descendants, not the graphic on its own node.
        auto* mask = cuts && node != &GetNode() ? node->Find<Mask>() : nullptr;
        if (mask && mask->SwitchedOn() && !node->rect.WorldBounds().Overlaps(box)) return false;
        if (auto* canvas = node->Find<Canvas>()) {
            if (!canvas->SwitchedOn()) return false;
            // The walk goes upwards, so the last canvas it meets is the root, whose conversion is
            // needed below.
            root = canvas;
            // This follows the mask check, so a mask on the canvas's own node still cuts; only
            // those further up are ignored.
            cuts &= !canvas->own_order;
        }
    }
    if (!root) return false;
    const Vec2 low = root->WorldToScreen({box.x, box.y}), high = root->WorldToScreen({box.Right(), box.Top()});
    return Area{0, 0, double(Screen::width), double(Screen::height)}.Overlaps(
        {low.x, low.y, high.x - low.x, high.y - low.y});
}

void DrawWorld(Painter& painter) {
    Stage& stage = Stage::Get();
    stage.Place();
    stage.Draw(painter);
}

Graphic* GraphicAt(Vec2 pixels) {
    Stage& stage = Stage::Get();
    stage.Place();
    return stage.At(pixels);
}

}  // namespace engine
