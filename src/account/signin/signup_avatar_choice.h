#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"

namespace account {

/// One avatar of the carousel. The chosen one is larger and has a tick.
class SignupAvatarChoice final : public engine::Component {
public:
    static const engine::TypeOf<SignupAvatarChoice> type;
    static constexpr double UnselectedScale = 0.75, ScaleDuration = 0.18;
    void Bind(const std::string& id, engine::Callback<void(std::string)> select);
    void SetSelected(bool isSelected, bool animate);

    void OnCreate() override;
    void OnDisable() override { SetSelected(selected, false); }

private:
    engine::Ref<engine::Image> portrait;
    engine::Ref<engine::Node> tick, visual;
    std::string avatarId;
    engine::Callback<void(std::string)> onSelected;
    bool selected = false;
};

}  // namespace account
