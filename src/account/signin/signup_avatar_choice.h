#pragma once
#include "engine/view/button.h"
#include "engine/view/graphics.h"

namespace account {

/// One avatar of the carousel. The chosen one is larger and has a tick.
class SignupAvatarChoice final : public engine::Component {
public:
    static const engine::TypeOf<SignupAvatarChoice> type;
    static constexpr double kUnselectedScale = 0.75, kScaleSeconds = 0.18;
    void Bind(const std::string& id, engine::Callback<void(std::string)> select);
    void SetSelected(bool isSelected, bool animate);

    void OnCreate() override;
    void OnDisable() override { SetSelected(selected_, false); }

private:
    engine::Ref<engine::Image> portrait;
    engine::Ref<engine::Node> tick, visual;
    std::string avatarId_;
    engine::Callback<void(std::string)> onSelected_;
    bool selected_ = false;
};

}  // namespace account
