#pragma once
#include "engine/view/graphics.h"
#include "engine/view/pointer.h"

namespace engine {

/// Moves its content behind its viewport.
class ScrollView : public Component, public DragHandler, public WheelHandler {
public:
    static const TypeOf<ScrollView> type;
    Ref<Node> content, viewport;  // the viewport is the own node when not set
    Ref<Node> bar;                // shows how far it is, inside its parent
    bool horizontal = false, vertical = true;
    enum class Movement { Unlimited, Elastic, Clamped };
    Movement movement = Movement::Elastic;
    double elasticity = 0.1, deceleration = 0.135;
    bool inertia = true;
    double fade = 48;  // how far content fades out towards an edge behind which there is more of it
    bool keep_bottom =
        false;  // content that grows does so upwards, past what is being read, as in a chat; set it before it shows
    Event<Vec2> changed;  // once a frame in which the content moved or grew
    Event<> dragBegan, dragEnded;
    /// 0 at the lower or left end, 1 at the upper or right one.
    Vec2 Normalized() const;
    /// Layouts that wait are rebuilt first, so the place holds.
    void SetNormalized(Vec2 to);
    double Vertical() const { return Normalized().y; }
    void SetVertical(double to);
    void SetHorizontal(double to);
    Vec2 velocity;
    void Stop() { velocity = {}; }
    /// How far it fades out now: towards the left and lower edges, and towards the right and upper ones.
    struct Fading {
        Vec2 low, high;
    };
    Fading FadingNow() const;
    /// Brings a node of the content into view, with so much room around it.
    void Reveal(const Node& node, double margin = 0);
    bool Dragging() const { return dragging_; }

    void OnDragReady(Touch&) override { Stop(); }  // a finger that lands on a moving list holds it
    void OnDragBegin(Touch&) override;
    void OnDrag(Touch&) override;
    void OnDragEnd(Touch&) override;
    void OnWheel(Touch&) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame(double) override;
    void AfterFrame(double) override;

private:
    Node& View() const { return viewport ? *viewport : GetNode(); }
    Area BoundsOf(const Node& node) const;  // in the viewport's space
    Vec2 Pull() const;                      // the way back to where the content fills its view
    void Move(Vec2 by);
    bool dragging_ = false;
    Vec2 grabbed_, from_, movedFrom_;  // the finger and the content when the drag began, the content a frame ago
    double last_ = 0;
    Area seen_, shown_;  // the viewport and the content, when `changed` was last looked at
};

/// A drag that runs across a control's own direction goes to the next handler above that can use it. False: none takes
/// it.
bool PassDragOn(Touch& touch, const Node& from, bool horizontal, bool vertical);

}  // namespace engine
