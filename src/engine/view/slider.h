#pragma once
#include "engine/view/selectable.h"

namespace engine {

class Slider : public Selectable, public DragHandler {
public:
    static const TypeOf<Slider> type;
    Slider() { sound.clear(); }
    Ref<Image> fill;
    Ref<Node> handle, fillNode;  // each moves by its anchors inside its own parent
    double low = 0, high = 1;
    bool whole = false;  // whole numbers only
    bool from_right = true;
    Event<double> changed;
    double Value() const { return value_; }
    void Set(double value, bool notify = true);
    void OnEnable() override { Set(value_, false); }
    void OnPress(Touch& t) override;  // follows the finger at once, unless a list around it may want the touch
    void OnClick(Touch& t) override { FollowTouch(t); }
    void OnDragBegin(Touch& t) override;
    void OnDrag(Touch& t) override { FollowTouch(t); }

private:
    void FollowTouch(Touch& t);
    double value_ = 0;
};

/// A filled bar in the house style: an image whose amount keeps round ends.
class ProgressBar : public Image {
public:
    static const TypeOf<ProgressBar> type;
    std::string style = "bar.fill";
    bool from_right = true;
    void Draw(Painter& painter) override;
    Vec2 Preferred() override { return {}; }
};

}  // namespace engine
