#pragma once
#include "engine/motion/swing_state.h"
#include "engine/view/graphics.h"
#include "engine/view/pointer.h"

namespace engine {

/// What all controls share: it can be switched off, and shows how it is touched.
class Selectable : public Component, public PressHandler {
public:
    static const TypeOf<Selectable> type;
    bool Interactable() const;  // also by the groups above
    bool interactable = true;
    bool feedback = true;  // shrinks a little while pressed, and fades when off
    std::string sound = "ButtonClick";

    void OnFrame(double) override;
    void OnDisable() override;
    void OnPress(Touch&) override { pressed_ = Interactable(); }
    void OnRelease(Touch&) override { pressed_ = false; }
    void OnLeave(Touch&) override { pressed_ = false; }

protected:
    void PlaySound() const;

private:
    void Shrink(double factor);
    bool pressed_ = false, faded_ = false;
    double size_ = 1, speed_ = 0, last_ = 0;  // of the press motion, a soft spring
    SwingOffset<Vec2> shrink_;
    Ref<CanvasGroup> fade_;
};

}  // namespace engine
