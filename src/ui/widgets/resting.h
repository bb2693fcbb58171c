#pragma once
#include "engine/view/selectable.h"

namespace ui {

/// A control can't be used as long as this lives, such as while its last change is on its way to the server:
///
///     const ui::Resting rest(*toggle);
///     if (!co_await accepted) toggle->SetSilently(!isOn);
///
/// It wakes up in any case, also when the call is cancelled because the same one is still open.
class Resting {
public:
    explicit Resting(engine::Selectable& control) : control_(&control) { control.interactable = false; }
    ~Resting() {
        if (control_) control_->interactable = true;
    }
    Resting(const Resting&) = delete;

private:
    engine::Ref<engine::Selectable> control_;
};

}  // namespace ui
