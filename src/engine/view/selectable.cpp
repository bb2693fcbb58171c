/*
 * Keeps a control's touch feedback going: presses and releases only set a flag, and OnFrame steps
 * a damped spring of the size towards the pressed or resting scale and writes it through Shrink. A
 * change of the `interactable` switch is found there too, by comparing it with `faded_`.
 */
#include "engine/view/selectable.h"

#include "engine/view/button.h"
#include "engine/view/off_look.h"

namespace engine {
namespace {
constexpr double kDisabledAlpha = 0.5;
constexpr double kGreyAlpha = 0.7;  // grey alone says much
constexpr double kPressedScale = 0.94;
constexpr double kSpringStiffness = 900;
constexpr double kSpringDamping = 38;
constexpr double kMaxStepSeconds = 1.0 / 30;  // the spring is unstable over longer steps
}  // namespace

const TypeOf<Selectable> Selectable::type{
    "Engine.Selectable",
    {Field("interactable", &Selectable::interactable), Field("feedback", &Selectable::feedback),
     Field("sound", &Selectable::sound)}};

bool Selectable::Interactable() const { return interactable && Enabled() && CanvasGroup::Interactable(GetNode()); }

void Selectable::OnFrame(double) {
    double now = Loop::Get().real.now, seconds = std::min(now - std::exchange(last_, now), kMaxStepSeconds);
    if (!feedback) return;
    if (faded_ == interactable) {  // its own switch changed
        faded_ = !interactable;
        // A CanvasGroup that is already on the node is left alone, so such a control doesn't fade.
        if (!fade_ && !GetNode().Find<CanvasGroup>()) fade_ = &GetNode().Add<CanvasGroup>();
        const double off = TurnsGrey(*this) ? kGreyAlpha : kDisabledAlpha;
        if (fade_) fade_->alpha = faded_ ? off : 1;
    }
    double goal = pressed_ ? kPressedScale : 1;
    if (size_ == goal && speed_ == 0) return;
    // The speed is updated before the size that uses it. From rest at 1 towards 0.94, a step of
    // 1/60 second gives a speed of -0.9 and a size of 0.985.
    speed_ += ((goal - size_) * kSpringStiffness - speed_ * kSpringDamping) * seconds;
    size_ += speed_ * seconds;
    if (std::abs(size_ - goal) < 0.0005 && std::abs(speed_) < 0.01) {
        size_ = goal;
        speed_ = 0;
    }
    Shrink(size_);
}

void Selectable::OnDisable() {
    pressed_ = false;
    size_ = 1;
    speed_ = 0;
    Shrink(1);
}

// Others may scale the node meanwhile: what they set counts as its size, and ours comes on top.
void Selectable::Shrink(double factor) {
    Node& node = GetNode();
    const Vec2 resting = factor == 1 ? Vec2() : SwingOffset<Vec2>::Resting(node.Life(), node.rect.scale);
    shrink_.Set(node.Life(), node.rect.scale, resting * (factor - 1));
}

void Selectable::PlaySound() const {
    if (Button::playSound && !sound.empty()) Button::playSound(sound);
}

}  // namespace engine
