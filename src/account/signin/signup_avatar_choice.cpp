#include "account/signin/signup_avatar_choice.h"

#include "assets/avatars/avatar_image.h"
#include "engine/motion/tween.h"

using namespace engine;

namespace account {

const TypeOf<SignupAvatarChoice> SignupAvatarChoice::type{
    "Features.Authentication.SignupAvatarChoice",
    {Field("portrait", &SignupAvatarChoice::portrait), Field("tick", &SignupAvatarChoice::tick),
     Field("visual", &SignupAvatarChoice::visual)}};

void SignupAvatarChoice::OnCreate() {
    GetNode().Find<Button>()->clicked.Add(this, [this] { onSelected(avatarId); });
}

void SignupAvatarChoice::Bind(const std::string& id, Callback<void(std::string)> select) {
    avatarId = id;
    onSelected = std::move(select);
    assets::AvatarImage::SetAvatarIcon(*portrait, id);
}

void SignupAvatarChoice::SetSelected(bool isSelected, bool animate) {
    const bool isNew = std::exchange(selected, isSelected) != isSelected && isSelected;
    Tween::Kill(*visual);
    Tween::Kill(*tick);
    tick->SetActive(selected);
    tick->rect.scale = {1, 1};
    const Vec2 target = Vec2{1, 1} * (selected ? 1 : UnselectedScale);
    if (!animate) {
        visual->rect.scale = target;
        return;
    }
    Tween::Scale(*visual, target, ScaleDuration).SetEase(selected ? Ease::OutBack : Ease::OutQuad).SetRealTime();
    if (!isNew) return;
    tick->rect.scale = {};
    Tween::Scale(*tick, {1, 1}, 0.22).SetEase(Ease::OutBack, 2).SetDelay(0.05).SetRealTime();
}

}  // namespace account
